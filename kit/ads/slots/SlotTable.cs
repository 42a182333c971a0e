namespace Corvane.Ads;

/// <summary>The slots of one kind by their names. It owns them: a slot that leaves is disposed.</summary>
sealed class SlotTable<T>(string noNameWarning) where T : class, IDisposable
{
    readonly Dictionary<string, T> slots = [];

    public T? this[string? name] => name == null ? null : slots.GetValueOrDefault(name);

    public bool IsNamed(string? name, string? warning = null)
    {
        if (!string.IsNullOrEmpty(name)) return true;
        Logger.LogWarning(warning ?? noNameWarning);
        return false;
    }

    /// <summary>False when there is one of this name already.</summary>
    public bool Add(string? name, Func<string, T> make)
    {
        if (name == null || slots.ContainsKey(name)) return false;
        slots[name] = make(name);
        return true;
    }

    public T? GetOrCreate(string? name, Action<string?> create)
    {
        if (!IsNamed(name)) return null;
        if (this[name] == null) create(name);
        return this[name];
    }

    public void Destroy(string? name)
    {
        if (name != null && slots.Remove(name, out var slot)) slot.Dispose();
    }

    public void DestroyAll()
    {
        foreach (var name in slots.Keys.ToArray()) Destroy(name);
    }
}

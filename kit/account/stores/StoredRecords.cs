namespace Corvane.Account;

/// <summary>A list of records as one text of the preferences, with at most one record for each id.</summary>
sealed class StoredRecords<T>(PreferencesBase preferences, string appId, string prefix, Func<T, long> idOf)
    : IDisposable
    where T : class, IIdentityRecord<T>
{
    readonly string key = $"{prefix}_{appId}";
    bool isDisposed = !Given.All((preferences, "preferences"), (appId, "appId"), (prefix, "preferencesKey"));

    bool IsUsable => Preconditions.False(isDisposed, "isDisposed");

    /// <summary>What cannot be read is passed over.</summary>
    public List<T>? Read()
    {
        if (!IsUsable) return null;
        var records = Json.Deserialize(preferences.GetString(key)) as List<object?> ?? [];
        return [.. records.OfType<JsonObject>().Select(T.Parse).OfType<T>()];
    }

    /// <summary>Takes the place of the one with the same id.</summary>
    public void Save(T record)
    {
        if (!Preconditions.NotNull(record, "record") || Read() is not { } records) return;
        var place = records.FindIndex(other => idOf(other) == idOf(record));
        if (place < 0) records.Add(record);
        else records[place] = record;
        Write(records);
    }

    public void Delete(long id)
    {
        if (Read() is { } records) Write(records.Where(record => idOf(record) != id));
    }

    public void DeleteAll()
    {
        if (!IsUsable) return;
        preferences.DeleteKey(key);
        preferences.Save();
    }

    public void Dispose() => isDisposed = true;

    void Write(IEnumerable<T> records)
    {
        preferences.SetString(key, Json.Serialize(records.Select(record => record.ToJson()).ToList()));
        preferences.Save();
    }
}

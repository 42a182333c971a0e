namespace Corvane.Core;

public sealed class PropertyUpdatedEventArgs<TProp>(TProp property) : EventArgs
{
    public TProp Property { get; } = property;
}

/// <summary>Announces which property of a model object has changed.</summary>
public sealed class PropertyUpdatedNotifier<TProp>
{
    public event EventHandler<PropertyUpdatedEventArgs<TProp>>? PropertyUpdated;

    /// <summary>Stores and announces the value; false when it was the same.</summary>
    public bool TryNotifyPropertyUpdated<T>(ref T current, T value, TProp property)
    {
        if (EqualityComparer<T>.Default.Equals(current, value)) return false;
        current = value;
        NotifyPropertyUpdated(property);
        return true;
    }

    public void NotifyPropertyUpdated(TProp property) => PropertyUpdated?.Invoke(this, new(property));
}

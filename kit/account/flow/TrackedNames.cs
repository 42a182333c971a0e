namespace Corvane.Account;

/// <summary>
/// What each value of an enumeration is counted as, in their order. Any other is logged and counted as unknown.
/// </summary>
sealed class TrackedNames<T>(string unknown, string[] names) where T : struct, Enum
{
    public string this[T value]
    {
        get
        {
            if (Enum.IsDefined(value)) return names[Convert.ToInt32(value)];
            Log<AuthenticationFlowTracking>.Error("Unexpected {0}: {1}", typeof(T).Name, value);
            return unknown;
        }
    }
}

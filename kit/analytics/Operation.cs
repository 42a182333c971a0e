namespace Corvane.Analytics;

/// <summary>
/// Reporting must not disturb the game: what goes wrong in an operation is logged, and it answers false.
/// </summary>
static class Operation<TOwner>
{
    public static bool IsAlive(bool disposed, string operation) => !disposed
        || Preconditions.False(disposed, "{0} was already disposed when calling {1}()", typeof(TOwner).Name, operation);

    public static bool Try(string operation, Action body)
    {
        try
        {
            body();
            return true;
        }
        catch (Exception e)
        {
            return Fail(operation, e);
        }
    }

    /// <summary>For what runs in every frame, and so cannot afford a function to be tried.</summary>
    public static bool Fail(string operation, Exception e)
    {
        Log<TOwner>.Error(e, operation + "() failed");
        return false;
    }
}

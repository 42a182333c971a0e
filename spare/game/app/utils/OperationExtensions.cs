namespace Pictaro.App;

public static class OperationExtensions
{
    /// <summary>A routine that waits for the operation.</summary>
    public static IEnumerator<object?> YieldReturn(this EngineOperation operation)
    {
        yield return operation;
    }
}

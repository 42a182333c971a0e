namespace Corvane.Core;

/// <summary>
/// Is told of every file that is read or written. It is switched off, so that none of them costs more.
/// </summary>
public static class StorageProfiler
{
    public static bool IsEnabled => StorageRegistrationExecutor.Activated;

    public static bool TryActivate()
    {
        StorageRegistrationExecutor.Activate();
        return IsEnabled;
    }

    public static void RegisterStorageInputTransfer(string file, ulong dataSize) =>
        StorageRegistrationExecutor.Input(file, dataSize);
    public static void RegisterStorageOutputTransfer(string file, ulong dataSize) =>
        StorageRegistrationExecutor.Output(file, dataSize);
    public static void RegisterStorageInputTransfer(Stream inputStream) { }
    public static void RegisterStorageOutputTransfer(Stream outputStream) { }

    public static StorageProfilingResult? GetStorageProfilingResult() => null;
    public static ProfilerState? SaveState() => null;
    public static void SetState(ProfilerState? profilerState) { }
    public static void Reset() => StorageScopeManager.Instance.Reset();
    public static void Dispose() => StorageScopeManager.Instance.Dispose();
}

/// <summary>The switch between the profiler and <see cref="StorageScopeManager"/>: here it passes nothing on.</summary>
public static class StorageRegistrationExecutor
{
    public static bool Activated => false;
    public static void Activate() { }
    public static void Input(string file, ulong dataSize) { }
    public static void Output(string file, ulong dataSize) { }
}

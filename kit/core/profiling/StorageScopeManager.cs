/*
 * Attributes storage transfers to the place in the code that caused them. Creating a StorageScope
 * has the manager count the call and makes its uid current for the thread; disposing it brings
 * back the uid of the enclosing scope. Register then books a transfer under the current uid, if
 * there is one, under its file and in the total. The state is touched only under accessLock, while
 * instanceLock guards the making and dropping of the shared instance.
 */
using System.Reflection;

namespace Corvane.Core;

/// <summary>A place in the code. Until it is disposed, the transfers of its thread count for it.</summary>
public sealed class StorageScope : IDisposable
{
    /// <summary>
    /// The initializer runs before the constructor body, so it still sees the uid of the outer
    /// scope, which OnScopeBegin then overwrites.
    /// </summary>
    readonly string? parentStorageScopeUid = CurrentStorageScopeUid;

    public StorageScope(string storageScopeName, string storageScopeUid) =>
        StorageScopeManager.Instance.OnScopeBegin(storageScopeName, storageScopeUid);

    /// <summary>
    /// One value per thread: a thread started inside a scope begins with null, outside of it.
    /// </summary>
    [field: ThreadStatic]
    public static string? CurrentStorageScopeUid { get; internal set; }
    public static bool IsStorageScope => CurrentStorageScopeUid != null;

    public bool IsDisposed { get; private set; }

    public void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        CurrentStorageScopeUid = parentStorageScopeUid;
    }
}

/// <summary>Counts transfers by place in the code, by file and in all.</summary>
public sealed class StorageScopeManager : IDisposable
{
    static readonly Lock instanceLock = new();
    static StorageScopeManager? instance;

    readonly Lock accessLock = new();
    ProfilerState state = new();

    StorageScopeManager() { }

    public static StorageScopeManager Instance { get { lock (instanceLock) return instance ??= new(); } }
    public static bool WasInstanceCreated => instance != null;

    public bool IsDisposed { get; private set; }

    public void OnScopeBegin(string name, string uid)
    {
        lock (accessLock)
        {
            // The first name given for a uid stays; later scopes with that uid only raise its
            // count.
            state.UsedScopeInfos.TryAdd(uid, new(name));
            state.UsedScopeInfos[uid].NumberOfCalls++;
        }
        StorageScope.CurrentStorageScopeUid = uid;
    }

    public void RegisterStorageInputTransfer(string file, ulong dataSize, MethodBase methodBase) =>
        Register(isInput: true, file, dataSize, methodBase);

    public void RegisterStorageOutputTransfer(string file, ulong dataSize, MethodBase methodBase) =>
        Register(isInput: false, file, dataSize, methodBase);

    public StorageProfilingResult GetStorageProfilingResult()
    {
        var now = SaveState();
        return new(
            [.. now.UsedScopeInfos.Values],
            [.. now.FileTransferInfos.Select(file => new FileTransferInfo(file.Key, file.Value))],
            now.TotalTransferInfo);
    }

    public ProfilerState SaveState() { lock (accessLock) return new(state); }
    public void SetState(ProfilerState profilerState) { lock (accessLock) state = new(profilerState); }
    public void Reset() { lock (accessLock) state.Reset(); }

    /// <summary>The next use makes a new one.</summary>
    public void Dispose()
    {
        IsDisposed = true;
        // An instance that is disposed late must not drop its successor, hence the comparison.
        lock (instanceLock)
            if (instance == this) instance = null;
    }

    void Register(bool isInput, string file, ulong size, MethodBase method)
    {
        var fileId = ToFileId(file);
        // The text of the method includes its parameter types, which keeps overloads apart.
        var caller = $"{method.DeclaringType?.Name}/{method}";
        lock (accessLock)
        {
            // Only the innermost scope gets the transfer. Its record may be gone after Reset or
            // SetState; the file and the total still count.
            if (StorageScope.CurrentStorageScopeUid is { } uid)
                state.UsedScopeInfos.GetValueOrDefault(uid)?.TransferInfo.Add(isInput, size, caller);
            state.FileTransferInfos.TryAdd(fileId, new());
            state.FileTransferInfos[fileId].Add(isInput, size, caller);
            state.TotalTransferInfo.Add(isInput, size, caller);
        }
    }

    static string ToFileId(string file)
    {
        try
        {
            // Makes different spellings of one path share an entry: on Unix, /tmp/a/../b/ and
            // /tmp/b both become /tmp/b.
            return Path.GetFullPath(file).TrimEnd(Path.DirectorySeparatorChar, Path.AltDirectorySeparatorChar);
        }
        catch (Exception e) when (e is ArgumentException or IOException)
        {
            Log<StorageScopeManager>.Error(e, "Cannot get full path for {0}", file);
            return file;
        }
    }
}

/*
 * Keeps the sizes and callers of storage transfers, grouped by scope, by file and in total.
 * ProfilerState holds one StorageTransferInfo for each file and one for the total, and reaches
 * those of the scopes through StorageScopeInfo. Add puts a transfer into one such record, and the
 * figures are worked out from its lists when they are read. Nothing here takes a lock, so callers
 * that share a state between threads must guard it themselves.
 */
namespace Corvane.Core;

/// <summary>What was read and written, and by whom.</summary>
public sealed class StorageTransferInfo()
{
    readonly HashSet<string> transferCallers = [];

    public StorageTransferInfo(StorageTransferInfo other) : this()
    {
        InputBytesList.AddRange(other.InputBytesList);
        OutputBytesList.AddRange(other.OutputBytesList);
        transferCallers.UnionWith(other.transferCallers);
    }

    /// <summary>One size for each transfer.</summary>
    public List<ulong> InputBytesList { get; } = [];
    public List<ulong> OutputBytesList { get; } = [];

    public ulong InputBytes => Sum(InputBytesList);
    public ulong OutputBytes => Sum(OutputBytesList);
    public ulong InputTransfers => (ulong)InputBytesList.Count;
    public ulong OutputTransfers => (ulong)OutputBytesList.Count;
    public string[] TransferCallers => [.. transferCallers];
    /// <summary>
    /// Goes by the number of transfers, not by bytes: a single input of 0 bytes is detected
    /// although InputBytes stays 0.
    /// </summary>
    public bool IsTransferDetected => InputTransfers + OutputTransfers > 0;

    internal void Add(bool isInput, ulong size, string caller)
    {
        (isInput ? InputBytesList : OutputBytesList).Add(size);
        transferCallers.Add(caller);
    }

    /// <summary>
    /// LINQ's own Sum has no overload for ulong; the seed 0 is also the result for an empty list.
    /// </summary>
    internal static ulong Sum(IEnumerable<ulong> sizes) => sizes.Aggregate(0ul, (sum, size) => sum + size);
}

public sealed class StorageScopeInfo(string scopeName)
{
    public string ScopeName => scopeName;
    public ulong NumberOfCalls { get; internal set; }
    public StorageTransferInfo TransferInfo { get; } = new();
}

public sealed record FileTransferInfo(string FileName, StorageTransferInfo TransferInfo);

public sealed class ProfilerState()
{
    /// <summary>The copy shares the records of the scopes, and nothing else.</summary>
    public ProfilerState(ProfilerState other) : this()
    {
        foreach (var (id, scope) in other.UsedScopeInfos) UsedScopeInfos[id] = scope;
        foreach (var (id, file) in other.FileTransferInfos) FileTransferInfos[id] = new(file);
        TotalTransferInfo = new(other.TotalTransferInfo);
    }

    /// <summary>
    /// Goes by the uid of the scope, not by its name, so two entries may carry the same ScopeName.
    /// </summary>
    public Dictionary<string, StorageScopeInfo> UsedScopeInfos { get; } = new(1024);
    public Dictionary<string, StorageTransferInfo> FileTransferInfos { get; } = new(512);
    public StorageTransferInfo TotalTransferInfo { get; private set; } = new();

    public void Reset()
    {
        UsedScopeInfos.Clear();
        FileTransferInfos.Clear();
        // Replaced, not emptied: whoever got the old object keeps its figures.
        TotalTransferInfo = new();
    }
}

/*
 * Holds the figures of a profiling and renders them as text or as JSON records. ToString builds
 * the text with PrintTransferInfo, once for the total, then for each scope and each file.
 * GetSummary builds its records from the files alone and leaves the scopes out. Both take averages
 * from Mean, but only the records round them.
 */
using System.Globalization;
using System.Text;

namespace Corvane.Core;

public sealed record StorageProfilingResult(
    List<StorageScopeInfo> StorageScopeInfos, List<FileTransferInfo> FileTransferInfos,
    StorageTransferInfo TotalTransferInfo)
{
    const int SignificantDigits = 6;

    /// <summary>
    /// Gives the first scope of that name, as names may repeat, or null if there is none.
    /// </summary>
    public StorageScopeInfo? GetStorageScopeInfo(string scopeName) =>
        StorageScopeInfos.Find(scope => scope.ScopeName == scopeName);

    public static string PrintTransferInfo(StorageTransferInfo info) => string.Format(
        CultureInfo.InvariantCulture,
        "output={0} bytes ({1} transfers), input={2} bytes ({3} transfers), "
        + "output_average={4} bytes, input_average={5} bytes",
        info.OutputBytes, info.OutputTransfers, info.InputBytes, info.InputTransfers,
        Mean(info.OutputBytesList), Mean(info.InputBytesList));

    public override string ToString()
    {
        var text = new StringBuilder($"\nStorage Profiling Results:\nTotal: {PrintTransferInfo(TotalTransferInfo)}");
        text.Append("\n------------\nStorage transfer per places in code:\n");
        foreach (var scope in StorageScopeInfos)
        {
            text.Append($"Place: \"{scope.ScopeName}\" {PrintTransferInfo(scope.TransferInfo)}");
            text.Append($", calls={scope.NumberOfCalls}\n");
        }
        text.Append("\n------------\nStorage transfer per files:\n");
        foreach (var (name, info) in FileTransferInfos) text.Append($"File: \"{name}\" {PrintTransferInfo(info)}\n");
        return text.ToString();
    }

    /// <summary>One record for each file, then one with their sums.</summary>
    public List<JsonObject> GetSummary(string runId)
    {
        // Taken once, so that the records of one call share the same time.
        var now = DateTime.Now.ToString("o", CultureInfo.InvariantCulture);
        List<JsonObject> records = [];
        foreach (var (name, info) in FileTransferInfos)
        {
            var record = Begin("storageProfiling");
            record["file"] = name;
            Describe(record, "inputBytes", info.InputBytesList);
            Describe(record, "outputBytes", info.OutputBytesList);
            record["inputTransfers"] = info.InputTransfers;
            record["outputTransfers"] = info.OutputTransfers;
            record["fileCallers"] = info.TransferCallers;
        }
        // Comes last, and also when there are no files: two files give three records, none gives
        // just this one with sums of 0.
        var sums = Begin("storageProfilingSummary");
        sums["inputBytesSummary"] = Sum(info => info.InputBytes);
        sums["outputBytesSummary"] = Sum(info => info.OutputBytes);
        sums["inputTransfersSummary"] = Sum(info => info.InputTransfers);
        sums["outputTransfersSummary"] = Sum(info => info.OutputTransfers);
        return records;

        JsonObject Begin(string type)
        {
            records.Add(new() { ["dateTime"] = now, ["runId"] = runId, ["profilingType"] = type });
            return records[^1];
        }
    }

    ulong Sum(Func<StorageTransferInfo, ulong> figure) =>
        StorageTransferInfo.Sum(FileTransferInfos.Select(file => figure(file.TransferInfo)));

    static void Describe(JsonObject record, string direction, List<ulong> sizes)
    {
        // Sorts a copy, so the list keeps the order of the transfers. No transfers count as a
        // single 0, which lets the indexing below work and makes the figures 0.
        ulong[] sorted = sizes.Count == 0 ? [0] : [.. sizes.Order()];
        // The two positions meet for an odd count and lie on both sides of the middle for an even
        // one: 10, 20, 40, 100 takes positions 1 and 2 and gives 30. The cast comes first so that
        // the addition is done in double and cannot wrap.
        var median = ((double)sorted[(sorted.Length - 1) / 2] + sorted[sorted.Length / 2]) / 2;
        record[direction + "Total"] = StorageTransferInfo.Sum(sizes);
        record[direction + "Min"] = sorted[0];
        record[direction + "Max"] = sorted[^1];
        record[direction + "Mean"] = Round(Mean(sizes));
        record[direction + "Median"] = Round(median);
    }

    /// <summary>
    /// Without the check, an empty list would divide 0 by 0 in double and give NaN.
    /// </summary>
    static double Mean(List<ulong> sizes) =>
        sizes.Count == 0 ? 0 : (double)StorageTransferInfo.Sum(sizes) / sizes.Count;

    static double Round(double value)
    {
        if (value == 0) return 0;
        // Brings the value to between 0.1 and 1, where decimals are significant digits: 1234567.8
        // has the scale 10000000, becomes 0.12345678, is rounded to 0.123457 and returns as
        // 1234570. Zero has no logarithm and has left above.
        var scale = Math.Pow(10, Math.Floor(Math.Log10(value)) + 1);
        return scale * Math.Round(value / scale, SignificantDigits);
    }
}

using System.Text.RegularExpressions;

namespace Corvane.Core;

public static class FileUtil
{
    public static byte[] ReadAllBytes(string path)
    {
        var bytes = File.ReadAllBytes(path);
        StorageProfiler.RegisterStorageInputTransfer(path, (ulong)bytes.Length);
        return bytes;
    }

    public static void WriteAllBytes(string path, byte[] bytes)
    {
        File.WriteAllBytes(path, bytes);
        StorageProfiler.RegisterStorageOutputTransfer(path, (ulong)bytes.Length);
    }

    /// <summary>
    /// Calls back for every file below the folder whose path matches; the paths have forward slashes.
    /// </summary>
    public static Result<string> RecurseFiles(string folderPath, Regex? pattern, Action<string> action)
    {
        try
        {
            foreach (var file in Directory.GetFiles(folderPath))
                if (pattern == null || pattern.IsMatch(file)) action(file.Replace('\\', '/'));
            foreach (var folder in Directory.GetDirectories(folderPath))
                if (RecurseFiles(folder, pattern, action) is { IsSuccessful: false } failed) return failed;
            return Result<string>.Success();
        }
        catch (Exception e)
        {
            return Result<string>.Error("Could not recurse files.", exception: e);
        }
    }
}

/// <summary>
/// A browser keeps its files in a database and has to be told when to write them. No other platform does.
/// </summary>
public static class WebGLSyncFileWrapper
{
    public static Task<string> SyncFilesWithDb()
    {
        Engine.Log(LogKind.Error, "This method should only be called on WebGL platform, and not on Vaelo Editor.");
        return Task.FromResult("Invalid Platform");
    }
}

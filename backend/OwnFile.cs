namespace Pictaro.Backend;

/// <summary>Files that only their owner may read, whatever folder they lie in.</summary>
static class OwnFile
{
    const UnixFileMode Owner = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    public static FileStream Open(
        string path, FileMode mode, FileShare others = FileShare.None, FileOptions how = FileOptions.None)
    {
        KeepFromOthers(path);
        var options = new FileStreamOptions { Mode = mode, Access = FileAccess.Write, Share = others, Options = how };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = Owner;
        return new(path, options);
    }

    /// <summary>One from before may be open to them.</summary>
    public static void KeepFromOthers(string path)
    {
        if (OperatingSystem.IsWindows() || !File.Exists(path))
            return;
        try
        {
            File.SetUnixFileMode(path, File.GetUnixFileMode(path) & Owner);
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            // Some disks know no owners.
        }
    }
}

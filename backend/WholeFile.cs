namespace Pictaro.Backend;

/// <summary>Writes a file in one step: a power cut leaves the old one or the new one.</summary>
static class WholeFile
{
    /// <summary>Only its owner may read it.</summary>
    public static void Write(string path, byte[] content)
    {
        var next = path + ".new";
        var ownersAlone = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            ownersAlone.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var file = new FileStream(next, ownersAlone))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }
        File.Move(next, path, overwrite: true);
    }
}

namespace Pictaro.Backend;

/// <summary>Writes a file in one step: a power cut leaves the old one or the new one.</summary>
public static class WholeFile
{
    public static void Write(string path, byte[] content)
    {
        var next = path + ".new";
        // Some network disks take everything, and have no room only when it has to be there. Flushing says nothing.
        using (var file = OwnFile.Open(next, FileMode.Create, how: FileOptions.WriteThrough))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }
        File.Move(next, path, overwrite: true);
    }
}

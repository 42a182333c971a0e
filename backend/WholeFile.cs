namespace Pictaro.Backend;

/// <summary>Writes a file in one step: a power cut leaves the old one or the new one.</summary>
public static class WholeFile
{
    public static void Write(string path, byte[] content)
    {
        var next = path + ".new";
        using (var file = OwnFile.Open(next, FileMode.Create))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }
        File.Move(next, path, overwrite: true);
    }
}

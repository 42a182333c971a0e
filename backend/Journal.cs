namespace Pictaro.Backend;

/// <summary>The server's log: a small file beside the data, begun anew when it has grown.</summary>
sealed class Journal : IDisposable
{
    const long Largest = 4 * 1024 * 1024;

    readonly string path;
    readonly Lock writing = new();
    StreamWriter file;

    public Journal(string folder)
    {
        path = Path.Combine(folder, "server.log");
        file = Open();
    }

    StreamWriter Open()
    {
        var isShort = File.Exists(path) && new FileInfo(path).Length < Largest;
        return new(OwnFile.Open(path, isShort ? FileMode.Append : FileMode.Create, FileShare.Read)) { AutoFlush = true };
    }

    public void Write(string line)
    {
        lock (writing)
            try
            {
                if (file.BaseStream.Length >= Largest)
                {
                    Dispose();
                    file = Open();
                }
                // Whatever the calendar of this computer.
                file.WriteLine(string.Create(CultureInfo.InvariantCulture,
                    $"{DateTime.UtcNow:yyyy-MM-dd HH:mm:ss.fff} {line.ReplaceLineEndings(" | ")}"));
            }
            catch (IOException)
            {
                // The disk is full. Whoever tells of a fault must not fall over it.
            }
    }

    public void Dispose()
    {
        try
        {
            file.Dispose();
        }
        catch (IOException)
        {
            // What the full disk has not taken of the last line is lost.
        }
    }
}

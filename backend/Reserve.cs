namespace Pictaro.Backend;

/// <summary>
/// Room on the disk that is kept free for the next start: on a full one the database could not even be read. What is
/// saved then is refused until there is room again.
/// </summary>
sealed class Reserve
{
    public const int Size = 1024 * 1024;

    readonly string path;

    public Reserve(string path)
    {
        this.path = path;
        File.Delete(path);
    }

    /// <summary>For work that leaves more room than it takes.</summary>
    public void Lend(Action work)
    {
        // A start has it already.
        if (!File.Exists(path))
            return;
        try
        {
            File.Delete(path);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The disk can only be read.
            return;
        }
        work();
        Fill();
    }

    /// <summary>As much of it as there is.</summary>
    public void Fill()
    {
        try
        {
            using var file = OwnFile.Open(path, FileMode.Create);
            file.Write(new byte[Size]);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The disk is full now.
        }
    }
}

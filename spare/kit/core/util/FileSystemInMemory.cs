using System.Runtime.InteropServices;
using System.Text;
using Node = System.Collections.Generic.Dictionary<string, object>;

namespace Corvane.Core;

/// <summary>A tree of files that lives as long as this object and can pretend that the disk is full.</summary>
public sealed class FileSystemInMemory : IFileSystem, IFileSystemDirectory, IFileSystemFile
{
    public static readonly string Separator = Path.DirectorySeparatorChar.ToString();

    const string DirectoryGiven = "path specified a directory.";

    readonly Node root;
    readonly string cwd;

    /// <summary>A directory maps names to directories and to files, which are plain bytes.</summary>
    public FileSystemInMemory(Node? root = null, string? cwd = null)
    {
        this.root = root ?? [];
        this.cwd = cwd ?? Separator;
    }

    public bool StorageIsFull { get; set; }
    public IFileSystemDirectory Directory => this;
    public IFileSystemFile File => this;

    public IFileStreamWrapper FileStream(string path, FileMode mode) =>
        FileStream(path, mode, FileAccess.ReadWrite, FileShare.None);

    /// <summary>
    /// Opens for reading, or creates for writing; what was written is in the file once the stream is disposed.
    /// </summary>
    public IFileStreamWrapper FileStream(string path, FileMode mode, FileAccess access, FileShare share)
    {
        switch (mode)
        {
            case FileMode.Open:
                return new FileStreamInMemory(new MemoryStream(File.ReadAllBytes(path), writable: false));
            case FileMode.Create or FileMode.CreateNew:
                if (mode == FileMode.CreateNew || !File.Exists(path)) File.WriteAllBytes(path, []);
                return new FileStreamInMemory(
                    new OnDisposeStream(written => File.WriteAllBytes(path, written.ToArray()), CheckSpace));
            default:
                throw new NotImplementedException();
        }
    }

    string[] IFileSystemDirectory.GetDirectories(string path) =>
        [.. Existing(path).Where(entry => entry.Value is Node).Select(entry => Path.Combine(path, entry.Key))];

    string[] IFileSystemDirectory.GetFiles(string path) =>
        [.. Existing(path).Where(entry => entry.Value is byte[])
            .Select(entry => Path.Combine(Absolute(path), entry.Key))];

    void IFileSystemDirectory.CreateDirectory(string path) => GetDirectory(path, true);
    bool IFileSystemDirectory.Exists(string path) => GetDirectory(path) != null;

    void IFileSystemDirectory.Delete(string path, bool recursive)
    {
        var (parent, name) = Locate(path);
        if (parent?.GetValueOrDefault(name) is not { } entry) throw new DirectoryNotFoundException();
        if (entry is not Node directory)
            throw new IOException("A file with the same name and location specified by path exists.");
        if (directory.Count > 0 && !recursive) throw new IOException("The directory specified by path is not empty.");
        parent.Remove(name);
    }

    void IFileSystemDirectory.Move(string sourceDirName, string destDirName)
    {
        const string invalid =
            "The path specified by sourceDirName is invalid (for example, it is on an unmapped drive)";
        var source = GetDirectory(sourceDirName) ?? throw new DirectoryNotFoundException(invalid + ".");
        if (GetDirectory(destDirName) != null)
            throw new IOException("destDirName already exists. See the Note in the Remarks section.");
        if (Absolute(destDirName).StartsWith(Absolute(sourceDirName) + Separator, StringComparison.Ordinal))
            throw new IOException("A directory cannot be moved into itself.");
        var (parent, name) = Locate(destDirName);
        (parent ?? throw new DirectoryNotFoundException(invalid))[name] = source;
        Directory.Delete(sourceDirName, recursive: true);
    }

    void IFileSystemFile.WriteAllText(string path, string contents) =>
        File.WriteAllBytes(path, Encoding.UTF8.GetBytes(contents));

    void IFileSystemFile.WriteAllBytes(string path, byte[] bytes)
    {
        if (bytes.Length > 0) CheckSpace();
        var (parent, name) = Locate(path);
        if (parent == null) throw new DirectoryNotFoundException();
        if (parent.GetValueOrDefault(name) is Node) throw new UnauthorizedAccessException();
        parent[name] = bytes;
    }

    string IFileSystemFile.ReadAllText(string path) => Encoding.UTF8.GetString(File.ReadAllBytes(path));

    /// <summary>Knows only texts without empty lines, as the last line break leaves one empty piece already.</summary>
    string[] IFileSystemFile.ReadAllLines(string path)
    {
        var pieces = File.ReadAllText(path).Split(Environment.NewLine);
        var lines = Array.FindAll(pieces, piece => piece != "");
        return pieces.Length - lines.Length < 2 ? lines : throw new NotImplementedException();
    }

    byte[] IFileSystemFile.ReadAllBytes(string path)
    {
        var (parent, name) = Locate(path);
        return parent?.GetValueOrDefault(name) switch
        {
            byte[] bytes => bytes,
            null => throw new DirectoryNotFoundException(),
            _ => throw new UnauthorizedAccessException(DirectoryGiven),
        };
    }

    bool IFileSystemFile.Exists(string path)
    {
        try { return File.ReadAllBytes(path) != null; }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return false; }
    }

    void IFileSystemFile.Move(string sourceFileName, string destFileName)
    {
        if (!File.Exists(sourceFileName)) throw new FileLoadException("sourceFileName was not found.");
        if (File.Exists(destFileName)) throw new IOException("destFileName already exists.");
        // Written first, so that a full disk or a missing folder loses nothing.
        File.WriteAllBytes(destFileName, File.ReadAllBytes(sourceFileName));
        File.Delete(sourceFileName);
    }

    void IFileSystemFile.Delete(string path)
    {
        var (parent, name) = Locate(path);
        if (parent == null) throw new DirectoryNotFoundException();
        if (parent.GetValueOrDefault(name) is Node) throw new UnauthorizedAccessException(DirectoryGiven);
        parent.Remove(name);
    }

    void IFileSystemFile.SetAttributes(string path, FileAttributes fileAttributes)
    {
        if (fileAttributes != FileAttributes.Normal) throw new NotImplementedException();
    }

    void CheckSpace()
    {
        if (StorageIsFull) throw new ExternalException("Disk Full", 39);
    }

    string Absolute(string path) => path.StartsWith(Separator) ? path : Path.Combine(cwd, path);

    (Node? Parent, string Name) Locate(string path) =>
        (GetDirectory(Path.GetDirectoryName(path) ?? ""), Path.GetFileName(path));

    Node Existing(string path) =>
        GetDirectory(path)
            ?? throw new DirectoryNotFoundException(
                "The specified path is not found or is invalid (for example, it is on an unmapped drive).");

    Node? GetDirectory(string path, bool creating = false)
    {
        var node = root;
        foreach (var piece in Absolute(path).Split([Path.DirectorySeparatorChar, Path.AltDirectorySeparatorChar],
            StringSplitOptions.RemoveEmptyEntries))
        {
            if (!node.TryGetValue(piece, out var entry))
            {
                if (!creating) return null;
                node[piece] = entry = new Node();
            }
            node = entry as Node ?? throw new IOException("The directory specified by path is a file");
        }
        return node;
    }

    sealed class FileStreamInMemory(MemoryStream stream) : IFileStreamWrapper
    {
        public Stream Stream => stream;
        public void Flush(bool toDisk) => stream.Flush();
        public void Dispose() => stream.Dispose();
    }
}

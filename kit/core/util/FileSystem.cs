/*
 * Passes file work on to System.IO through small interfaces, and reports the size of whole-file
 * reads and writes to StorageProfiler. Each report follows the transfer, so one that throws is not
 * counted. Texts are measured here, while byte arrays go through FileUtil, which does its own
 * reporting. Streams are handed out in a wrapper that the caller must dispose, and this code
 * reports nothing for them.
 */
namespace Corvane.Core;

/// <summary>The files of the machine, behind interfaces so that tests can refuse or lose writes.</summary>
public interface IFileSystem
{
    IFileSystemDirectory Directory { get; }
    IFileSystemFile File { get; }
    /// <summary>
    /// FileSystem leaves access and sharing to the platform's defaults: reading and writing (only
    /// writing for Append), with other openers allowed to read.
    /// </summary>
    IFileStreamWrapper FileStream(string path, FileMode mode);
    IFileStreamWrapper FileStream(string path, FileMode mode, FileAccess access, FileShare share);
}

public interface IFileSystemFile
{
    void WriteAllText(string path, string contents);
    void WriteAllBytes(string path, byte[] bytes);
    string ReadAllText(string path);
    string[] ReadAllLines(string path);
    byte[] ReadAllBytes(string path);
    bool Exists(string path);
    void Move(string sourceFileName, string destFileName);
    void Delete(string path);
    void SetAttributes(string path, FileAttributes fileAttributes);
}

public interface IFileSystemDirectory
{
    string[] GetDirectories(string path);
    string[] GetFiles(string path);
    void CreateDirectory(string path);
    bool Exists(string path);
    /// <summary>
    /// Without recursive, the platform refuses to delete a folder that still has something in it.
    /// The default applies to calls through this interface.
    /// </summary>
    void Delete(string path, bool recursive = false);
    void Move(string sourceDirName, string destDirName);
}

/// <summary>
/// Owns the stream it exposes: disposing the wrapper closes the stream, so don't use the stream
/// after that.
/// </summary>
public interface IFileStreamWrapper : IDisposable
{
    Stream Stream { get; }
    /// <summary>With true, through to the disk.</summary>
    void Flush(bool toDisk);
}

public sealed class FileSystem : IFileSystem
{
    public IFileSystemDirectory Directory { get; } = new FileSystemDirectory();
    /// <summary>
    /// These two properties take the short names File and Directory, so the nested classes have to
    /// write out System.IO.
    /// </summary>
    public IFileSystemFile File { get; } = new FileSystemFile();

    public IFileStreamWrapper FileStream(string path, FileMode mode) =>
        new FileStreamInSystem(new FileStream(path, mode));
    public IFileStreamWrapper FileStream(string path, FileMode mode, FileAccess access, FileShare share) =>
        new FileStreamInSystem(new FileStream(path, mode, access, share));

    sealed class FileSystemFile : IFileSystemFile
    {
        public void WriteAllText(string path, string contents)
        {
            System.IO.File.WriteAllText(path, contents);
            StorageProfiler.RegisterStorageOutputTransfer(path, SizeOf(contents));
        }

        public string ReadAllText(string path)
        {
            var text = System.IO.File.ReadAllText(path);
            StorageProfiler.RegisterStorageInputTransfer(path, SizeOf(text));
            return text;
        }

        public string[] ReadAllLines(string path)
        {
            var lines = System.IO.File.ReadAllLines(path);
            // Line ends are not counted: the lines "ab" and "c" register 4 + 2 = 6 bytes.
            StorageProfiler.RegisterStorageInputTransfer(path, StorageTransferInfo.Sum(lines.Select(SizeOf)));
            return lines;
        }

        /// <summary>
        /// Measures the text in memory at two bytes a character, not the file: "abc" counts as 6,
        /// though it takes 3 bytes in UTF-8. Null counts as 0.
        /// </summary>
        static ulong SizeOf(string? text) => (ulong)(text?.Length ?? 0) * sizeof(char);

        /// <summary>
        /// FileUtil registers the transfer itself; doing so here as well would count it twice.
        /// </summary>
        public void WriteAllBytes(string path, byte[] bytes) => FileUtil.WriteAllBytes(path, bytes);
        public byte[] ReadAllBytes(string path) => FileUtil.ReadAllBytes(path);
        public bool Exists(string path) => System.IO.File.Exists(path);
        /// <summary>
        /// Throws if the target exists, so callers that replace a file must delete the target
        /// first.
        /// </summary>
        public void Move(string sourceFileName, string destFileName) =>
            System.IO.File.Move(sourceFileName, destFileName);
        /// <summary>
        /// A missing file is no error, but a missing folder in the path is.
        /// </summary>
        public void Delete(string path) => System.IO.File.Delete(path);
        public void SetAttributes(string path, FileAttributes fileAttributes) =>
            System.IO.File.SetAttributes(path, fileAttributes);
    }

    sealed class FileSystemDirectory : IFileSystemDirectory
    {
        public string[] GetDirectories(string path) => System.IO.Directory.GetDirectories(path);
        public string[] GetFiles(string path) => System.IO.Directory.GetFiles(path);
        public void CreateDirectory(string path) => System.IO.Directory.CreateDirectory(path);
        public bool Exists(string path) => System.IO.Directory.Exists(path);
        public void Delete(string path, bool recursive) => System.IO.Directory.Delete(path, recursive);
        public void Move(string sourceDirName, string destDirName) =>
            System.IO.Directory.Move(sourceDirName, destDirName);
    }

    sealed class FileStreamInSystem(FileStream stream) : IFileStreamWrapper
    {
        public Stream Stream => stream;
        /// <summary>
        /// With false, the buffer only goes to the operating system, which may still hold the data
        /// when the power fails.
        /// </summary>
        public void Flush(bool toDisk) => stream.Flush(toDisk);
        public void Dispose() => stream.Dispose();
    }
}

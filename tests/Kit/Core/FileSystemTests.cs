/*
 * Holds the file system in memory to the behaviour of the real disk, and checks the bookkeeping of
 * storage transfers. Use runs one script of steps against any IFileSystem and writes down each
 * answer or error name, so that two runs can be compared as lists. Try turns an exception into the
 * name of its type, which lets expected failures be compared like values. The steps of the script
 * build on each other, so their order matters.
 */
using Corvane.Core;

namespace Kit.Tests.Core;

public class FileSystemTests
{
    [Fact]
    public void The_tree_in_memory_behaves_like_the_disk()
    {
        var folder = Directory.CreateTempSubdirectory("kit-").FullName;
        var memory = new FileSystemInMemory();
        // The temporary folder already exists on the disk, so the tree in memory needs it as well
        // before both get the same script.
        memory.Directory.CreateDirectory(folder);
        try
        {
            // Both runs use the same root, because some answers contain full paths.
            Assert.Equal(Use(new FileSystem(), folder), Use(memory, folder));
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    [Fact]
    public void A_full_disk_refuses_content_and_loses_nothing()
    {
        var system = new FileSystemInMemory();
        // This has to be written while there is still room, so that the refused move further down
        // has something to lose.
        system.File.WriteAllText("/a", "kept");
        var stream = system.FileStream("/b", FileMode.Create);
        stream.Stream.WriteByte(1);
        system.StorageIsFull = true;
        // A file without content can still be made when the storage is full, so this call stands
        // outside Try and would fail the test if it threw.
        system.File.WriteAllBytes("/empty", []);
        string[] errors =
        [
            Try(() => stream.Flush(true)), Try(stream.Stream.Flush), Try(stream.Dispose),
            Try(() => system.File.Move("/a", "/c")),
        ];
        Assert.All(errors, error => Assert.Equal("ExternalException", error));
        Assert.Equal("kept", system.File.ReadAllText("/a"));
    }

    /// <summary>
    /// Bars stand for line breaks. "x||y" has one empty piece between the breaks and reads as x and
    /// y, while "x||y|" has a second one after the last break and is refused.
    /// </summary>
    [Theory]
    [InlineData("x||y", "x y")]
    [InlineData("x||y|", "NotImplementedException")]
    public void The_tree_in_memory_drops_one_empty_line_and_no_more(string text, string expected)
    {
        var bytes = System.Text.Encoding.UTF8.GetBytes(text.Replace("|", Environment.NewLine));
        // The nested dictionaries are folders and the byte array is a file. The second argument is
        // the current folder, so "f" leads to /a/f.
        var system = new FileSystemInMemory(new() { ["a"] = new Dictionary<string, object> { ["f"] = bytes } }, "/a");
        var lines = "";
        var error = Try(() => lines = string.Join(' ', system.File.ReadAllLines("f")));
        // One of the two parts is always empty: lines stays "" when the read throws, and error is
        // "" when it succeeds.
        Assert.Equal(expected, error + lines);
    }

    [Fact]
    public void Transfers_are_counted_by_place_and_by_file()
    {
        using var manager = StorageScopeManager.Instance;
        var caller = typeof(FileSystemTests).GetMethod(nameof(Transfers_are_counted_by_place_and_by_file))!;
        using (new StorageScope("outer", "1"))
        {
            // A transfer belongs to the innermost open scope, which is why "outer" later reports
            // an output of 0 bytes.
            using (new StorageScope("inner", "2")) manager.RegisterStorageOutputTransfer("/b", 123456789, caller);
            // The sizes add up to 16 in 4 transfers, so the average is 4, the least 1 and the
            // greatest 10. Sorted they are 1, 2, 3, 10, which puts the median at 2.5.
            foreach (var size in new ulong[] { 1, 3, 2, 10 }) manager.RegisterStorageInputTransfer("/a/", size, caller);
        }
        var saved = manager.SaveState();
        // Setting the saved state back has to undo this transfer, otherwise the input would be
        // 1016 bytes.
        manager.RegisterStorageInputTransfer("/a", 1000, caller);
        manager.SetState(saved);

        var result = manager.GetStorageProfilingResult();
        Assert.Contains(
            "Place: \"outer\" output=0 bytes (0 transfers), input=16 bytes (4 transfers), "
            + "output_average=0 bytes, input_average=4 bytes, calls=1\n",
            result.ToString());
        var summary = result.GetSummary("run");
        // The mean comes back with six significant digits, 123457000 for 123456789, while the
        // total in the last row is exact.
        Assert.Equal(123457000, (double)summary[0]["outputBytesMean"]!, 0.001);
        // The transfers were registered under "/a/" but are listed under the full path without the
        // closing slash.
        Assert.Equal([Path.GetFullPath("/a"), 16ul, 1ul, 10ul, 4.0, 2.5], summary[1].Values.Skip(3).Take(6));
        Assert.Equal(["storageProfilingSummary", 16ul, 123456789ul, 4ul, 1ul], summary[2].Values.Skip(2));
    }

    // What every step answers, or the kind of its error.
    static List<string> Use(IFileSystem system, string root)
    {
        string At(string path) => Path.Combine(root, path);
        var log = new List<string>();
        void Step(Func<object?> step)
        {
            object? answer = null;
            var error = Try(() => answer = step());
            // An error name takes the place of the answer. Lists are sorted first, since the two
            // systems need not list their entries in the same order.
            log.Add(error != ""
                ? error
                : answer is string[] many ? string.Join(",", many.Order()) : answer?.ToString() ?? "");
        }

        void Do(Action step) => Step(() => { step(); return null; });
        // The folder a does not exist yet, so this step compares how both treat a missing parent.
        Do(() => system.File.WriteAllText(At("a/f"), "x"));
        Do(() => system.Directory.CreateDirectory(At("a/b")));
        Do(() => system.File.WriteAllText(At("a/f"), $"é{Environment.NewLine}z{Environment.NewLine}"));
        Step(() => string.Join("|", system.File.ReadAllLines(At("a/f"))));
        Step(() => system.File.ReadAllBytes(At("a/f")).Length);
        Step(() => system.Directory.GetFiles(At("a")));
        Step(() => system.Directory.GetDirectories(At("a")));
        Step(() => system.File.Exists(At("a/b")));
        // The folder still holds f and b, and the call does not ask for a recursive delete. The
        // moves that follow need both of them.
        Do(() => system.Directory.Delete(At("a")));
        Do(() => system.File.Move(At("a/f"), At("a/b/g")));
        Do(() => system.Directory.Move(At("a/b"), At("c")));
        Step(() => system.File.ReadAllText(At("c/g")));
        using (var stream = system.FileStream(At("c/h"), FileMode.Create, FileAccess.Write, FileShare.None))
        {
            stream.Stream.Write([1, 2, 3]);
            stream.Flush(true);
        }
        Step(() => system.File.ReadAllBytes(At("c/h")).Length);
        // The writer is disposed first and closes the inner stream, so the outer one is then
        // disposed over a stream that is already closed.
        using (var stream = system.FileStream(At("c/h"), FileMode.Create))
        using (var writer = new StreamWriter(stream.Stream))
            writer.Write("closed by its writer");
        Step(() => system.File.ReadAllText(At("c/h")));
        // A folder cannot move into itself. The steps below still look for it under its old name.
        Do(() => system.Directory.Move(At("c"), At("c/inside")));
        using (var stream = system.FileStream(At("c/h"), FileMode.Open, FileAccess.Read, FileShare.None))
            Step(() => stream.Stream.Length);
        Do(() => system.File.Delete(At("c/h")));
        Do(() => system.File.Delete(At("c/h")));
        Do(() => system.Directory.Delete(At("c"), true));
        Step(() => system.Directory.Exists(At("c")));
        return log;
    }

    /// <summary>
    /// Gives the name of the exact exception type, or "" when the step went through, so a subclass
    /// does not pass for its base.
    /// </summary>
    static string Try(Action step)
    {
        try
        {
            step();
            return "";
        }
        catch (Exception e)
        {
            return e.GetType().Name;
        }
    }
}

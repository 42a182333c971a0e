using System.Buffers.Binary;

using Microsoft.Data.Sqlite;

namespace Pictaro.Backend.Store;

/// <summary>
/// The file beside the database in which the last changes lie until they are moved to their place. SQLite takes what it
/// can read of it, and says nothing of the rest.
/// </summary>
sealed class ChangeLog
{
    const int HeaderLength = 32, FrameHeaderLength = 24;

    /// <summary>The last bit tells in which order the bytes of a number are added up.</summary>
    const uint Magic = 0x377F0682;

    /// <summary>The first bytes of the database.</summary>
    readonly byte[] head = new byte[100];
    readonly string database;

    /// <param name="database">Not open yet: on some systems its locks would go when it is closed here.</param>
    public ChangeLog(string database)
    {
        this.database = Path.GetFullPath(database);
        File = database + "-wal";
        using var file = new FileStream(database, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        file.ReadAtLeast(head, head.Length, throwOnEndOfStream: false);
    }

    public string File { get; }

    /// <summary>
    /// Somebody has put a copy in the place of the database that it was written for. SQLite would mix the two.
    /// </summary>
    /// <param name="mark">Of the database that it was written for, see <see cref="Database.TakeMark"/>.</param>
    public bool IsOfAnother(int mark)
    {
        const int versionPlace = 60, markPlace = 68;
        // Earlier versions left all of their first evening in the log, and neither in the file.
        return head.AsSpan().StartsWith("SQLite format 3\0"u8) && Number(head, versionPlace) > 0
            && (int)Number(head, markPlace) != mark;
    }

    /// <summary>
    /// Earlier versions left no mark. No counter ever goes back, and so a log that sets one back, or does not fit at
    /// all, was written for an older copy.
    /// </summary>
    public bool SetsBack() => System.IO.File.Exists(File) && Count("mode=ro") < Count("immutable=1");

    /// <summary>With the log, or of the file alone. None where that can't be read. Changes nothing in them.</summary>
    long? Count(string how)
    {
        const int malformed = 11;
        try
        {
            var source = $"{new Uri(database).AbsoluteUri}?{how}";
            using var connection = new SqliteConnection(
                new SqliteConnectionStringBuilder { DataSource = source, Pooling = false }.ToString());
            connection.Open();
            using var command = connection.CreateCommand();
            command.CommandText = "SELECT value FROM counters WHERE name = 'token'";
            return command.ExecuteScalar() as long?;
        }
        catch (SqliteException problem)
        {
            return problem.SqliteErrorCode == malformed ? 0 : null;
        }
    }

    public void Delete() => System.IO.File.Delete(File);

    /// <summary>
    /// Whether all is there that was once stored in it: each page belongs to those before it by its checksum. Of the
    /// change that was just being written the end may be missing.
    /// </summary>
    public bool IsWhole()
    {
        if (!System.IO.File.Exists(File))
            return false;
        using var file = new FileStream(File, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        var header = new byte[HeaderLength];
        if (file.ReadAtLeast(header, HeaderLength, throwOnEndOfStream: false) < HeaderLength)
            return file.Length == 0;
        var magic = Number(header, 0);
        var sum = Add(default, header.AsSpan(0, 24), magic);
        if ((magic & ~1u) != Magic || sum != (Number(header, 24), Number(header, 28)))
            return false;

        var isDamaged = false;
        var frame = new byte[FrameHeaderLength + Number(header, 8)];
        while (file.ReadAtLeast(frame, frame.Length, throwOnEndOfStream: false) == frame.Length)
        {
            // Pages of an older log lie behind all others. Between them it is damage.
            if (!frame.AsSpan(8, 8).SequenceEqual(header.AsSpan(16, 8)))
            {
                isDamaged = true;
                continue;
            }
            sum = Add(Add(sum, frame.AsSpan(0, 8), magic), frame.AsSpan(FrameHeaderLength), magic);
            isDamaged |= sum != (Number(frame, 16), Number(frame, 20));
            // The last page of a change that was stored says how large the file is then.
            if (isDamaged && Number(frame, 4) > 0)
                return false;
        }
        return true;
    }

    static uint Number(byte[] bytes, int at) => BinaryPrimitives.ReadUInt32BigEndian(bytes.AsSpan(at));

    static (uint, uint) Add((uint First, uint Second) sum, ReadOnlySpan<byte> bytes, uint magic)
    {
        var isBigEndian = (magic & 1) == 1;
        for (; bytes.Length >= 8; bytes = bytes[8..])
        {
            sum.First += Read(bytes) + sum.Second;
            sum.Second += Read(bytes[4..]) + sum.First;
        }
        return sum;

        uint Read(ReadOnlySpan<byte> word) => isBigEndian
            ? BinaryPrimitives.ReadUInt32BigEndian(word)
            : BinaryPrimitives.ReadUInt32LittleEndian(word);
    }
}

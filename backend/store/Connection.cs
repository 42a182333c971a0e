using System.Runtime.InteropServices;

using Microsoft.Data.Sqlite;

namespace Pictaro.Backend.Store;

/// <summary>One connection to the file, with its statements kept prepared. Values are named $1, $2 and so on.</summary>
sealed partial class Connection : IDisposable
{
    /// <summary>
    /// One process has the file, and its connections share the index of the log in memory. From a file that is mapped
    /// there, a full disk ends the process on some file systems. Windows has neither.
    /// </summary>
    static readonly string? kindOfAccess = OperatingSystem.IsWindows() ? null : "unix-excl";

    readonly SqliteConnection connection;
    readonly Dictionary<string, SqliteCommand> prepared = [];

    public Connection(string file)
    {
        connection = new SqliteConnection(
            new SqliteConnectionStringBuilder { DataSource = file, Pooling = false, Vfs = kindOfAccess }.ToString());
        connection.Open();
        Run("PRAGMA busy_timeout = 10000");
        Run("PRAGMA synchronous = FULL");
        // A large drawing goes to the disk in one piece, when it is committed, and not page by page.
        Run("PRAGMA cache_spill = OFF");
    }

    /// <summary>In the ticks of the computer.</summary>
    long deadline = long.MaxValue;

    /// <summary>Bytes that are in use.</summary>
    public long Size => First("SELECT (page_count - freelist_count) * page_size "
        + "FROM pragma_page_count, pragma_freelist_count, pragma_page_size", row => row.GetInt64(0));

    /// <summary>At the path of its file there is none any more, or another one. On Windows that can't happen.</summary>
    public bool HasLostFile
    {
        get
        {
            const int hasMoved = 20;
            var answer = 0;
            AskOfFile(connection.Handle!, "main", hasMoved, ref answer);
            return answer != 0;
        }
    }

    /// <summary>Since this was last asked.</summary>
    public int CountWrittenPages()
    {
        const int cacheWrite = 9;
        SQLitePCL.raw.sqlite3_db_status(connection.Handle, cacheWrite, out var pages, out _, resetFlg: 1);
        return pages;
    }

    /// <summary>Work that goes on for longer is refused at its next statement or row.</summary>
    public T Within<T>(TimeSpan limit, Func<Connection, T> work)
    {
        deadline = Environment.TickCount64 + (long)limit.TotalMilliseconds;
        try
        {
            return work(this);
        }
        finally
        {
            deadline = long.MaxValue;
        }
    }

    /// <summary>What the running change wants done once it is on the disk.</summary>
    internal List<Action> Deferred { get; } = [];

    /// <summary>For what is kept in memory as well: a change that is taken back must not show there.</summary>
    public void AfterCommit(Action action) => Deferred.Add(action);

    /// <summary>Lets statements of this connection call the function by that name.</summary>
    public void Define<T>(string name, Func<string, T> function) => connection.CreateFunction(name, function);

    /// <summary>Runs a statement and says how many rows it changed.</summary>
    public int Run(string sql, params ReadOnlySpan<object?> values) => Prepare(sql, values).ExecuteNonQuery();

    public T? First<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        using var reader = Prepare(sql, values).ExecuteReader();
        return reader.Read() ? read(reader) : default;
    }

    public List<T> All<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        using var reader = Prepare(sql, values).ExecuteReader();
        var rows = new List<T>();
        while (reader.Read())
        {
            RequireTime();
            rows.Add(read(reader));
        }
        return rows;
    }

    void RequireTime()
    {
        if (Environment.TickCount64 > deadline)
            throw new CutOff();
    }

    SqliteCommand Prepare(string sql, ReadOnlySpan<object?> values)
    {
        RequireTime();
        if (!prepared.TryGetValue(sql, out var command))
        {
            command = connection.CreateCommand();
            command.CommandText = sql;
            for (var i = 1; i <= values.Length; i++)
                command.Parameters.Add(new SqliteParameter { ParameterName = "$" + i });
            prepared[sql] = command;
        }
        for (var i = 0; i < values.Length; i++)
            command.Parameters[i].Value = values[i] ?? DBNull.Value;
        return command;
    }

    /// <summary>The last connection to end would else move the last changes to their place, and delete their file.</summary>
    public void LeaveFiles()
    {
        const int noCheckpointOnClose = 1006;
        SQLitePCL.raw.sqlite3_db_config(connection.Handle, noCheckpointOnClose, 1, out _);
    }

    public void Dispose()
    {
        foreach (var command in prepared.Values)
            command.Dispose();
        connection.Dispose();
    }

    [LibraryImport("e_sqlite3", EntryPoint = "sqlite3_file_control", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int AskOfFile(SQLitePCL.sqlite3 database, string name, int question, ref int answer);
}

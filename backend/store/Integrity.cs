namespace Pictaro.Backend.Store;

/// <summary>Finds a damaged page at the start, before anything is written beside it.</summary>
static class Integrity
{
    /// <summary>Bytes. So much is read in a moment.</summary>
    const long LargestReadWhole = 64 * 1024 * 1024;

    /// <summary>The tables that make a file large, with the column by which their rows lie in it.</summary>
    static readonly Dictionary<string, string> bulky = new()
    {
        ["records"] = "rowid",
        ["answers"] = "player",
        ["events"] = "rowid",
        ["reported_drawings"] = "rowid",
    };

    /// <summary>Of the bulky tables of a large file only the way to the first and the last row is tried.</summary>
    public static void Check(Connection db)
    {
        var size = db.First("SELECT page_count * page_size FROM pragma_page_count, pragma_page_size",
            row => row.GetInt64(0));
        foreach (var table in db.All("SELECT name FROM sqlite_schema WHERE type = 'table'", row => row.GetString(0)))
        {
            if (size > LargestReadWhole && bulky.TryGetValue(table, out var place))
                db.First($"SELECT (SELECT min({place}) FROM {table}), (SELECT max({place}) FROM {table})", row => true);
            else if (db.First("SELECT * FROM pragma_quick_check($1)", row => row.GetString(0), table) != "ok")
                throw new InvalidDataException($"The table {table} is damaged.");
        }
    }
}

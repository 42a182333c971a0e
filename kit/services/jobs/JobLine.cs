namespace Corvane.Services;

/// <summary>What makes a line of a job file one that can be read again.</summary>
static class JobLine
{
    const int CheckedCharacters = 32;

    /// <summary>
    /// What is wrong with the line, if anything. A file that was damaged shows it near the start of a line.
    /// </summary>
    public static string? FindFault(string? line)
    {
        if (string.IsNullOrEmpty(line)) return "Serialized string is null or empty";
        if (line.Length < 3) return "Serialized string is too short";
        for (var i = Math.Min(line.Length, CheckedCharacters) - 1; i >= 0; i--)
            if (char.IsControl(line[i]) && !char.IsWhiteSpace(line[i]))
                return $"Serialized string contains wrong char with code {(int)line[i]} at position {i}";
        var comma = line.LastIndexOf(',');
        if (comma < 0) return "Serialized string does not contain 'comma' as separator";
        return comma == line.Length - 1 ? "Serialized string ends with 'comma'" : null;
    }

    public static TJob Read<TJob>(string line, IJobSerializer<TJob> serializer)
    {
        var comma = line.LastIndexOf(',');
        return serializer.Deserialize(line[..comma], line[(comma + 1)..]);
    }
}

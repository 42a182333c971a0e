using System.Globalization;

namespace Vaelo;

/// <summary>The files in which Linux tells of the machine, as "name: value" or a value alone. Null elsewhere.</summary>
static class SystemFile
{
    public static string? Text(string path, string name = "")
    {
        try
        {
            if (!File.Exists(path)) return null;
            var line = File.ReadLines(path).FirstOrDefault(each => each.StartsWith(name, StringComparison.Ordinal));
            return line?.Split(':', 2)[^1].Trim();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    /// <summary>Without the unit that may follow it.</summary>
    public static double? Number(string path, string name = "") =>
        double.TryParse(Text(path, name)?.Split(' ')[0], CultureInfo.InvariantCulture, out var number) ? number : null;
}

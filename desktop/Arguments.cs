using System.Text.RegularExpressions;

namespace Pictaro.Desktop;

/// <summary>What the program was asked for on the command line.</summary>
sealed partial record Arguments(string Profile, int? Port, string? Server, bool Headless, bool Watched = false)
{
    public const string UsualProfile = "player";

    /// <summary>What a watched window takes beside the names of objects.</summary>
    public const string LoseCard = "lose card";

    const string Usage = """
        Pictaro

          --profile NAME   play as somebody else: every profile is a player of its own
          --server ADDRESS play on another computer, by the address that its owner has been told there
          --port N         play with the back end of this port; without one there it is started
          --headless       no window; takes commands on the standard input, see docs/working.md
          --watched        a window that tells the state of each object named on the standard input
          serve --open     the back end alone, open to other computers; see also docs/working.md
        """;

    const string WrongName = """
        cannot be a profile. Its name has up to 40 letters, digits, blanks, "-"
        and "_", and is none that Windows keeps for itself, such as "con", "nul" or "com1".
        """;

    const string Dash = "[-‐‑–—−]";

    /// <summary>
    /// Whoever has typed the program's name already, or dragged it into the terminal, pastes the whole line that he was
    /// sent behind it.
    /// </summary>
    public static string[] WithoutOwnName(string[] typed) => [.. typed.SkipWhile(part => OwnName().IsMatch(part))];

    /// <summary>The option that is meant, whatever a chat has made of its dashes.</summary>
    public static string NameOf(string option) => Dashes().Replace(option, "").ToLowerInvariant();

    /// <summary>Null when there is nothing to start, after telling why.</summary>
    public static Arguments? Read(string[] typed)
    {
        var read = new Arguments(UsualProfile, null, null, false);
        // What stands before the first option, and then each name with its value.
        var parts = Option().Split(string.Join(' ', typed));
        var isUnderstood = parts[0] == "";
        for (var i = 1; i < parts.Length; i += 2)
        {
            var value = parts[i + 1].Trim();
            switch (parts[i].ToLowerInvariant())
            {
                case "headless" when value == "":
                    read = read with { Headless = true };
                    break;
                case "watched" when value == "":
                    read = read with { Watched = true };
                    break;
                case "server" when value != "":
                    read = read with { Server = value };
                    break;
                case "port" when ushort.TryParse(value, out var port) && port > 0:
                    read = read with { Port = port };
                    break;
                case "profile" when IsName(value):
                    read = read with { Profile = value };
                    break;
                case "profile" when value != "":
                    Engine.Tell($"\"{value}\" {WrongName}");
                    return null;
                default:
                    isUnderstood = false;
                    break;
            }
        }
        if (isUnderstood) return read;
        Engine.Tell(Usage);
        return null;
    }

    /// <summary>The name becomes that of a folder.</summary>
    static bool IsName(string name) =>
        name.Length is > 0 and <= 40 && name.All(c => char.IsLetterOrDigit(c) || c is '-' or '_' or ' ')
            && !NameOfDevice().IsMatch(name);

    /// <summary>
    /// Some chats make one long dash of two. Whoever types a friend's line by hand sees one there, or a space behind
    /// them, writes a capital, or leaves out the space where the line breaks.
    /// </summary>
    [GeneratedRegex(
        $@"(?<!\S){Dash}(?:{Dash}|\s)*(headless|watched|profile|server|port)[\s:=]*",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex Option();

    [GeneratedRegex($"^{Dash}+")]
    private static partial Regex Dashes();

    [GeneratedRegex(@"(^|[\\/])Pictaro(\.Desktop)?(\.exe)?$", RegexOptions.IgnoreCase)]
    private static partial Regex OwnName();

    [GeneratedRegex("^(con|prn|aux|nul|(com|lpt)[0-9])$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex NameOfDevice();
}

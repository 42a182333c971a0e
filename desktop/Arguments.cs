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
        cannot be a profile. Its name has up to 40 letters, digits, "-" and "_",
        and is none that Windows keeps for itself, such as "con", "nul" or "com1".
        """;

    /// <summary>Null when there is nothing to start, after telling why.</summary>
    public static Arguments? Read(string[] typed)
    {
        var args = typed.Select(WithTwoDashes).ToArray();
        var read = new Arguments(UsualProfile, null, null, false);
        for (var i = 0; i < args.Length; i++)
        {
            if (args[i] == "--headless") read = read with { Headless = true };
            else if (args[i] == "--watched") read = read with { Watched = true };
            else if (args[i] == "--profile" && i + 1 < args.Length)
            {
                read = read with { Profile = args[++i] };
                if (IsName(read.Profile)) continue;
                Engine.Tell($"\"{read.Profile}\" {WrongName}");
                return null;
            }
            else if (args[i] == "--server" && AddressFrom(args[(i + 1)..]) is { Length: > 0 } address)
                (read, i) = (read with { Server = string.Concat(address) }, i + address.Length);
            else if (args[i] == "--port" && i + 1 < args.Length
                && ushort.TryParse(args[i + 1], out var port) && port > 0)
                (read, i) = (read with { Port = port }, i + 1);
            else
            {
                Engine.Tell(Usage);
                return null;
            }
        }
        return read;
    }

    /// <summary>Some chats make a long one of them.</summary>
    static string WithTwoDashes(string arg) => arg is ['—' or '–', ..] ? "--" + arg[1..] : arg;

    /// <summary>Whoever types it by hand may leave a space where the line breaks in the invitation.</summary>
    static string[] AddressFrom(string[] args) => [.. args.TakeWhile(arg => !arg.StartsWith("--"))];

    /// <summary>The name becomes that of a folder.</summary>
    static bool IsName(string name) =>
        name.Length is > 0 and <= 40 && name.All(c => char.IsLetterOrDigit(c) || c is '-' or '_')
            && !NameOfDevice().IsMatch(name);

    [GeneratedRegex("^(con|prn|aux|nul|(com|lpt)[0-9])$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex NameOfDevice();
}

namespace Pictaro.Desktop;

/// <summary>What the program was asked for on the command line.</summary>
sealed record Arguments(string Profile, bool Headless)
{
    const string Usage = """
        Pictaro

          --profile NAME   play as somebody else: every profile is a player of its own
          --headless       no window; takes commands on the standard input, see README.md
        """;

    /// <summary>Null when there is nothing to start, after telling why.</summary>
    public static Arguments? Read(string[] args)
    {
        var read = new Arguments("player", false);
        for (var i = 0; i < args.Length; i++)
        {
            if (args[i] == "--headless") read = read with { Headless = true };
            else if (args[i] == "--profile" && i + 1 < args.Length && IsName(args[i + 1])) read = read with { Profile = args[++i] };
            else
            {
                Console.Error.WriteLine(Usage);
                return null;
            }
        }
        return read;
    }

    /// <summary>The name becomes that of a folder.</summary>
    static bool IsName(string name) => name.Length is > 0 and <= 40 && name.All(c => char.IsLetterOrDigit(c) || c is '-' or '_');
}

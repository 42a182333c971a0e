namespace Pictaro.Desktop;

/// <summary>What whoever opens his server to others reads in the terminal.</summary>
static class Invitation
{
    public const string Nowhere = """

        This computer is in no network, so nobody else can play here yet. Connect it to one, and leave this running:
        then it prints the line for the others.

        """;

    /// <summary>Each line stands alone: a triple click copies all of it, and friends paste what they are sent.</summary>
    /// <param name="isNear">No proxy stands before the server, by which it is found from everywhere.</param>
    public static string To(string address, bool isNear) => $"""

        Others can play here for as long as this runs. Send them their line. Each time that they play here,
        they type it in a terminal, in the folder of the game:

        Windows:
        .\Pictaro.Desktop --server {address}

        macOS, Linux:
        ./Pictaro.Desktop --server {address}

        Source code:
        dotnet run --project desktop -- --server {address}
        {(isNear ? Nearby : "")}
        Ctrl+C closes the server. All games are kept on this computer.

        """;

    const string Nearby = """

        They have to be in the same network as you. A guest Wi-Fi is another one, and a VPN may keep you apart.
        The firewall of this computer has to let them in: allow it when it asks, or later in its settings.
        When this computer or the router has been restarted, the address may be another one: then send them the new line.
        """;

    public const string Moved = """

        This computer has another address now. Whoever can no longer get in needs the new line.
        """;

    public const string Uprooted = """

        The folder of this game is gone, and with it what the others need. Close the server with Ctrl+C, and open it
        again from the new folder.
        """;

    public const string Replaced = """

        The games of this server were deleted or replaced, so it has closed. Open it again: everybody goes on with what
        lies there now.
        """;

    public static string Farewell(int guests) => $"""

        Still playing at other computers: {guests}. They wait, and go on as soon as you open the server again.
        """;
}

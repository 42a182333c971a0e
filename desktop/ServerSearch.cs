using System.Text.RegularExpressions;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>
/// Finds the back end on another computer that the player was told of, as "192.168.1.20:8891/KEY".
/// </summary>
sealed partial class ServerSearch : IBackEndSearch
{
    readonly string name;
    readonly Uri? address;
    readonly ServerKey? key;
    readonly string place = "";
    readonly bool isOwn;

    /// <param name="isOwn">The game was handed out for this server: it is not a stranger who names it.</param>
    public ServerSearch(string pasted, bool isOwn)
    {
        this.isOwn = isOwn;
        var text = Clean(pasted);
        // Some mail programs put a link into one of their own.
        var invitation = Invited().Match(text) is { Success: true } plain
            ? plain : Invited().Match(Uri.UnescapeDataString(text));
        name = invitation.Success
            ? invitation.Groups["host"].Value
            : text.Split(["//", "#"], StringSplitOptions.None)[^1].Split('/')[0];
        if (!Uri.TryCreate($"https://{name}", UriKind.Absolute, out address)) return;
        key = ServerKey.TryRead(string.Concat(invitation.Groups["key"].Captures));
        place = address.IdnHost;
        if (key is { Certificate: { } certificate })
        {
            place = Convert.ToHexStringLower(certificate);
            KnownServer.Current = (address.DnsSafeHost, certificate);
        }
        // Only what has been understood is passed on to others, who type it into a terminal.
        if (key != null) AppSettings.Invitation = $"{address.Authority}/{key}";
    }

    public async Task<Greeting> Find()
    {
        if (address == null || key == null)
            throw new StartException(StartProblem.WrongAddress, name);
        // A busy computer may need all the time of its first question to compile what asks it.
        var greeting = await Greeting.From(address, key.Word) ?? await Greeting.From(address, key.Word)
            ?? throw new StartException(StartProblem.ServerSilent, name);
        if (!greeting.IsUnderstood) throw new StartException(StartProblem.OtherVersion, name);
        var found = greeting.Found with { Place = place };
        return greeting with { Found = found with { IsUsual = isOwn || await HasUsualData(found) } };
    }

    /// <summary>
    /// A host may come by the line that he gives to others. Whoever passes himself off as his server lacks the secret,
    /// unless the data were copied from there while it ran: then nobody has the copy open.
    /// </summary>
    static async Task<bool> HasUsualData(Found found) =>
        DataFolder.Announced(BackendProcess.UsualFolder) is { Secret: { } secret } own
        && own.Identity == found.Identity && DataFolder.IsInUse(BackendProcess.UsualFolder)
        && await Greeting.Proves(found, Proof.OfData, secret);

    /// <summary>Each connection shows by itself where it leads.</summary>
    public Task<bool> HasPort(Found backEnd, int port) => Task.FromResult(true);

    /// <summary>Its owner looks after it.</summary>
    public bool IsUprooted(Found backEnd) => false;

    /// <summary>
    /// Chats and mails add quotes, broken lines and spaces that nobody sees. Who types Chinese or Japanese has wide
    /// signs, and the number pads of many languages a comma for the point. On Windows a slash leans the other way.
    /// </summary>
    static string Clean(string pasted) => NoneOfAddress().Replace(string.Concat(pasted.Select(Narrow)), "");

    static char Narrow(char letter) => letter switch
    {
        '。' or ',' or '，' => '.',
        '\\' or '＼' => '/',
        >= '！' and <= '～' => (char)(letter - '！' + '!'),
        _ => letter,
    };

    [GeneratedRegex(@"[^\p{L}\p{M}\p{N}\-._~%:/?#\[\]]")]
    private static partial Regex NoneOfAddress();

    /// <summary>A letter of a clear key, behind which its line may have ended.</summary>
    const string Printed = "((?<key>[2-9A-HJ-NP-Za-km-z])-*)";

    /// <summary>
    /// Also in a link, at the end of the longer one that invitations had before, and between the words of a message.
    /// Whoever reads a friend's address must not be led elsewhere by what a browser or a chat has added.
    /// </summary>
    [GeneratedRegex($@"(?<host>(\[[\w:.%]+\]|[\w.-]+)(:\d+)?)/"
        + $@"({Printed}{{65}}|(?<key>[\w-]{{65}})|({Printed}{{22}}|(?<key>[\w-]{{22}}))(?![\w-]))")]
    private static partial Regex Invited();
}

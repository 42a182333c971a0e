namespace Pictaro.App;

/// <summary>
/// Addresses, ids and keys, which differ from one installation to the next: "settings.json" in the content, and where
/// the back end was found.
/// </summary>
public static class AppSettings
{
    static readonly Lazy<IDictionary<string, object?>?> file =
        new(() => Json.Deserialize(Assets.Text("settings.json")) as IDictionary<string, object?>);

    static Uri backEnd = new("http://127.0.0.1:8889/");

    /// <summary>
    /// Root of all services, with a slash at its end. Once it is set, the game is online while something answers there.
    /// </summary>
    public static Uri BackEnd
    {
        get => backEnd;
        set
        {
            backEnd = value;
            BackEndWatch.Start(value);
        }
    }

    /// <summary>It stands at another computer, whose owner may be a stranger. Only there is the line in TLS.</summary>
    public static bool IsElsewhere => BackEnd.Scheme == Uri.UriSchemeHttps;

    /// <summary>The player has named that server himself: it is not the one that the game was handed out for.</summary>
    public static bool IsVisit { get; set; }

    /// <summary>
    /// Where the back end tells players of each other at once: the port after its own, unless it has taken another.
    /// </summary>
    public static int RealtimePort
    {
        get => field > 0 ? field : BackEnd.Port + 1;
        set;
    }

    /// <summary>
    /// The server by which others can play here, as they name it to their game. Empty when only this computer can.
    /// </summary>
    public static string Invitation { get; set; } = "";

    /// <summary>What makes it so that others can, typed into a terminal.</summary>
    public static string OpeningLine { get; set; } = "";

    /// <summary>Empty when it is not set.</summary>
    public static string Get(string name) => Utils.GetStringOrDefault(file.Value, name);
}

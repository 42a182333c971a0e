namespace Vaelo;

public static partial class Engine
{
    /// <summary>No program here has taken the address, as on a Linux without a browser or a desktop's tools.</summary>
    public static event Action<string>? NothingOpened;

    /// <summary>What the player should know before he sees a page. It opens if he goes on.</summary>
    public static Func<Uri, Task<bool>>? PageAnnouncement { get; set; }

    public static string Clipboard
    {
        get => Platform.Clipboard;
        set => Platform.Clipboard = value;
    }

    internal static Platform Platform { get; set; } = new();

    /// <summary>The picture by which the window is found among others.</summary>
    public static void ShowIcon(Sprite? icon)
    {
        if (icon?.Image(256, 256) is { } image) Platform.ShowIcon(image);
    }

    /// <summary>Opens a web or mail address in the program that the player uses for it.</summary>
    public static void OpenAddress(string url)
    {
        // Addresses may come from a server, and other schemes could start programs.
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address)
            || address.Scheme is not ("http" or "https" or "mailto"))
        {
            Log(LogKind.Warning, $"Not an address to open: {url}");
            return;
        }
        _ = OpenPage(MovedPorts.Find(address));
    }

    /// <summary>Shows a folder of the player's files.</summary>
    public static void OpenFolder(string path)
    {
        if (Directory.Exists(path)) _ = Open(new(Path.GetFullPath(path)));
        else Log(LogKind.Warning, $"There is no folder {path}.");
    }

    static async Task OpenPage(Uri page)
    {
        if (PageAnnouncement is { } announce && !await announce(page)) return;
        await Open(page);
    }

    static async Task Open(Uri place)
    {
        if (await Platform.Open(place)) return;
        Log(LogKind.Warning, $"No program has opened {place}.");
        if (!place.IsFile) NothingOpened?.Invoke(place.AbsoluteUri);
    }
}

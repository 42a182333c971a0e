namespace Pictaro.App;

/// <summary>
/// No authority vouches for a friend's server, and browsers warn of its pages as if somebody wanted to steal there.
/// </summary>
public static class BrowserWarning
{
    static bool isKnown;

    /// <summary>
    /// Whether the player goes there, knowing what he will read. From then on the browser remembers his choice.
    /// </summary>
    public static async Task<bool> Announce(Uri page)
    {
        // Nothing covers the last word, and its link to the help has to open all the same.
        if (isKnown || !KnownServer.VouchesForItself(page) || PopupManager.Instance.Top is { IsLastWord: true })
            return true;
        return isKnown = await GenericInfoPopup.Ask(T("Browser_Warns"), T("Okay"));
    }
}

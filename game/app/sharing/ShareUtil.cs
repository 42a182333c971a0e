namespace Pictaro.App;

public static class ShareUtil
{
    const string SCREENSHOT_SAVE_FILENAME_SETTING = "ScreenshotSaveFileName";

    /// <summary>
    /// The folder may have opened behind the game, or not at all. And pictures are shown also to people whom nobody
    /// wants to let into his server.
    /// </summary>
    public static void TellPlace(bool isSaved)
    {
        if (!isSaved)
        {
            GenericInfoPopup.Open(T("Player_Action_Failed"));
            return;
        }
        var text = GameConstants.InviteFriendsUrl == "" ? T("Share_Place") : T("Share_Place") + " " + T("Share_Invites");
        GenericInfoPopup.Open(text + "\n\n" + TextGraphic.EscapePath(SharePanel.GetShareImagePath()));
    }

    /// <summary>Saves a drawing and shares it. False, and nothing is shared, when it cannot be saved.</summary>
    public static bool DoShare(RenderTarget screenshot, string text, string link)
    {
        var folder = SharePanel.GetShareImagePath();
        var picture = screenshot.ToPng();
        string path;
        try
        {
            Directory.CreateDirectory(folder);
            path = PathOf(picture, folder);
            Engine.Log(LogKind.Info, "Saving screenshot to " + path);
            // Whoever shows it may not let it be written.
            if (!File.Exists(path)) File.WriteAllBytes(path, picture);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Engine.LogException(e, "Encountered exception while saving screenshot to file");
            return false;
        }
        SharePanel.ShareImageAndTextAndLink(path, text, link);
        return true;
    }

    /// <summary>Each picture has its own file: only here players find their drawings again.</summary>
    static string PathOf(byte[] picture, string folder)
    {
        var path = Path.Combine(folder, SCREENSHOT_SAVE_FILENAME_SETTING + ".png");
        for (var number = 2; File.Exists(path) && !Holds(path, picture); number++)
            path = Path.Combine(folder, $"{SCREENSHOT_SAVE_FILENAME_SETTING}-{number}.png");
        return path;
    }

    /// <summary>Another program may keep an older one to itself.</summary>
    static bool Holds(string path, byte[] picture)
    {
        try
        {
            return File.ReadAllBytes(path).SequenceEqual(picture);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }
}

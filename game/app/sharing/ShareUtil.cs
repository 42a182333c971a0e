namespace Pictaro.App;

public static class ShareUtil
{
    const string SCREENSHOT_SAVE_FILENAME_SETTING = "ScreenshotSaveFileName";

    /// <summary>The folder may have opened behind the game, or not at all.</summary>
    public static void TellPlace() => GenericInfoPopup.Open(
        T("Share_Place") + "\n\n" + TextGraphic.EscapePath(SharePanel.GetShareImagePath()));

    /// <summary>Saves a drawing and shares it. False, and nothing is shared, when it cannot be saved.</summary>
    public static bool DoShare(RenderTarget screenshot, string text, string link)
    {
        var folder = SharePanel.GetShareImagePath();
        var path = Path.Combine(folder, SCREENSHOT_SAVE_FILENAME_SETTING + ".png");
        Engine.Log(LogKind.Info, "Saving screenshot to " + path);
        try
        {
            Directory.CreateDirectory(folder);
            File.WriteAllBytes(path, screenshot.ToPng());
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Engine.LogException(e, "Encountered exception while saving screenshot to file");
            return false;
        }
        SharePanel.ShareImageAndTextAndLink(path, text, link);
        return true;
    }
}

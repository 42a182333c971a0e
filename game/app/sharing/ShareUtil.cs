namespace Pictaro.App;

/// <summary>Hands a text or a drawing to the player, to be sent on with whatever program they like.</summary>
public static class ShareUtil
{
    const string SCREENSHOT_SAVE_FILENAME_SETTING = "ScreenshotSaveFileName";

    /// <summary>Only what is shared lies here, because the player gets to see it.</summary>
    public static string GetShareImagePath() => Path.Combine(Engine.DataFolder, "PictaroNewExternalStorage");

    /// <summary>Ready to be pasted, with the link on a line of its own.</summary>
    public static void ShareTextAndLink(string text, string link) => Engine.Clipboard = text + "\n" + link;

    /// <summary>Shows the picture in its folder and copies the text. False, and nothing is shared, when the picture cannot be saved.</summary>
    public static bool DoShare(RenderTarget screenshot, string text, string link)
    {
        var folder = GetShareImagePath();
        try
        {
            Directory.CreateDirectory(folder);
            File.WriteAllBytes(Path.Combine(folder, SCREENSHOT_SAVE_FILENAME_SETTING + ".png"), screenshot.ToPng());
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Engine.LogException(e, "Encountered exception while saving screenshot to file");
            return false;
        }
        ShareTextAndLink(text, link);
        Engine.OpenFolder(folder);
        return true;
    }
}

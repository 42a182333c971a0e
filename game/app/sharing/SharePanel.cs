namespace Pictaro.App;

/// <summary>Hands a text or a picture to the player, to be sent on with whatever program they like.</summary>
public static class SharePanel
{
    /// <summary>Only what is shared lies here, because the player gets to see it.</summary>
    public static string GetExternalStoragePath() => Path.Combine(Engine.DataFolder, "PictaroNewExternalStorage");

    public static string GetShareImagePath() => GetExternalStoragePath();

    /// <summary>Ready to be pasted, with the link on a line of its own. Without one nothing points to it.</summary>
    public static void ShareTextAndLink(string genericText, string link) =>
        Engine.Clipboard = link == "" ? genericText.TrimEnd(' ', ':', '：')
            : KnownServer.VouchesForItself(new(link)) ? $"{genericText}\n{link}\n{T("Share_Near")}"
            : $"{genericText}\n{link}";

    /// <summary>The same, and shows the picture in its folder.</summary>
    public static void ShareImageAndTextAndLink(string imagePath, string genericText, string link)
    {
        ShareTextAndLink(genericText, link);
        Engine.OpenFolder(Path.GetDirectoryName(imagePath)!);
    }
}

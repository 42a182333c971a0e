namespace Game.Tests.App;

public class SharingTests
{
    [Fact]
    public void A_drawing_is_shared_or_nothing_is()
    {
        using var host = new HeadlessHost();
        using var drawing = new RenderTarget(20, 10);
        Assert.True(ShareUtil.DoShare(drawing, "Guess!", "https://x.example/invite"));
        var file = Assert.Single(Directory.GetFiles(ShareUtil.GetShareImagePath()));
        Assert.Equal(20, Sprite.FromBytes(File.ReadAllBytes(file))!.Width);
        Assert.Equal("Guess!\nhttps://x.example/invite", Engine.Clipboard);
        Assert.Single(host.Opened);

        // A folder stands where the picture should be.
        File.Delete(file);
        Directory.CreateDirectory(file);
        Assert.False(ShareUtil.DoShare(drawing, "Another one", ""));
        Assert.Single(host.Opened);
        Assert.StartsWith("Guess!", Engine.Clipboard);
    }
}

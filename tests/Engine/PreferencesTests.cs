namespace Vaelo.Tests;

public sealed class PreferencesTests : IDisposable
{
    readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Values_come_back_with_their_type()
    {
        var path = Path.Combine(Engine.DataFolder, "p.json");
        var saved = new Preferences(path);
        saved.SetInt("n", int.MinValue);
        saved.SetFloat("volume", 0.1f);
        saved.SetString("name", "Zoë \"ж\"\n");
        saved.SetString("gone", "x");
        saved.Delete("gone");
        saved.Save();
        var read = new Preferences(path);
        Assert.Equal((int.MinValue, 0.1f, "Zoë \"ж\"\n"),
            (read.GetInt("n"), read.GetFloat("volume"), read.GetString("name")));
        Assert.Equal((7, "", false), (read.GetInt("name", 7), read.GetString("n"), read.Has("gone")));
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(path));
    }

    [Theory]
    [InlineData("")]
    [InlineData("{\"a\": {\"int\": \"1\"")]
    [InlineData("{\"a\": {\"int\": \"one\"}}")]
    [InlineData("{\"a\": {\"int\": \"99999999999\"}}")]
    [InlineData("{\"a\": {\"int\": null}}")]
    [InlineData("{\"a\": {\"text\": null}}")]
    [InlineData("[1]")]
    public void A_damaged_file_is_set_aside(string content)
    {
        var path = Path.Combine(Engine.DataFolder, "p.json");
        File.WriteAllText(path, content);
        var prefs = new Preferences(path);
        Assert.False(prefs.Has("a"));
        Assert.Equal(content, File.ReadAllText(path + ".damaged"));
        prefs.SetInt("a", 2);
        prefs.Save();
        Assert.Equal(2, new Preferences(path).GetInt("a"));
    }

    [Fact]
    public void A_file_that_cannot_be_read_is_not_overwritten()
    {
        var path = Path.Combine(Engine.DataFolder, "p.json");
        File.WriteAllText(path, "precious");
        Preferences prefs;
        using (File.Open(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None)) prefs = new(path);
        prefs.SetInt("a", 1);
        prefs.Save();
        Assert.Equal("precious", File.ReadAllText(path + ".damaged"));
        Assert.Equal(1, new Preferences(path).GetInt("a"));
    }

    [Fact]
    public void Saves_that_nobody_waits_for_neither_overtake_a_later_one_nor_get_lost()
    {
        var path = Path.Combine(Engine.DataFolder, "later", "p.json");
        var prefs = new Preferences(path);
        prefs.SetInt("refused", 1);
        prefs.SaveSoon();
        Assert.Throws<PreferencesException>(prefs.Save);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        prefs.Save();
        Assert.Equal(1, new Preferences(path).GetInt("refused"));

        for (var count = 1; count <= 50; count++)
        {
            prefs.SetInt("count", count);
            prefs.SaveSoon();
        }
        prefs.Save();
        Assert.Equal(50, new Preferences(path).GetInt("count"));
    }

    [Fact]
    public void A_save_that_fails_says_so()
    {
        var prefs = new Preferences(Path.Combine(Engine.DataFolder, "missing", "p.json"));
        prefs.SetInt("a", 1);
        Assert.Throws<PreferencesException>(prefs.Save);
    }
}

/*
 * Checks that preferences return what was put in, both for the store in memory and for the one
 * over the engine's preferences. The first test runs the same steps on either through
 * PreferencesBase, and the second looks at the raw stored forms. HeadlessHost has to be there
 * before the engine's store is used.
 */
using Corvane.Core;
using Vaelo;

namespace Kit.Tests.Core;

public class PreferencesTests
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Values_come_back_whole(bool stored)
    {
        using var host = new HeadlessHost();
        PreferencesBase prefs = stored ? new VaeloPreferences() : new InMemoryPreferences();
        prefs.SetInt("int", -5);
        // 2^53 + 1 is the first whole number a double cannot hold, so a detour through one would
        // show.
        prefs.SetLong("long", (1L << 53) + 1);
        prefs.SetFloat("float", 0.1f);
        prefs.SetDouble("double", 0.1);
        prefs.SetBool("bool", true);
        prefs.SetString("text", "first");
        // The key changes its type twice, and the last value set must win.
        prefs.SetInt("text", 1);
        prefs.SetString("text", "second");
        Assert.True(prefs.IsChanged);
        prefs.Save();
        Assert.False(prefs.IsChanged);

        Assert.Equal((-5, (1L << 53) + 1, 0.1f, 0.1, true, "second"),
            (prefs.GetInt("int"), prefs.GetLong("long"), prefs.GetFloat("float"), prefs.GetDouble("double"),
                prefs.GetBool("bool", false), prefs.GetString("text")));
        // A value of another type counts as missing, so the text "second" read as a number gives
        // the default.
        Assert.Equal((7, 8L, 9.0, "none"),
            (prefs.GetInt("text", 7), prefs.GetLong("missing", 8), prefs.GetDouble("text", 9),
                prefs.GetString("missing", "none")));
        prefs.DeleteKey("text");
        Assert.False(prefs.HasKey("text"));
    }

    [Fact]
    public void The_stored_forms_stay_readable_and_bad_ones_give_the_default()
    {
        using var host = new HeadlessHost();
        using var logged = new LogCapture();
        var prefs = new VaeloPreferences();
        prefs.SetLong("long", -42);
        prefs.SetBool("bool", true);
        Assert.Equal(("-42", 1), (Engine.Prefs.GetString("long"), Engine.Prefs.GetInt("bool")));

        // Twenty digits are more than a long can hold, so reading gives the default instead of
        // throwing.
        prefs.SetString("long", "99999999999999999999");
        Assert.Equal(7, prefs.GetLong("long", 7));
        prefs.Save();
        // An empty key is refused on writing and reading. As it comes after Save, IsChanged must
        // stay false.
        prefs.SetInt("", 1);
        Assert.Equal((3, false), (prefs.GetInt("", 3), prefs.IsChanged));
        Assert.Equal(3, logged.Take().Length);
    }
}

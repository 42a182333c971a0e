/*
 * Tests which language the game chooses at its start and how labels follow a later change. The
 * cultures must be set before RunningGame is created, since the choice is made from them. They
 * outlast a test, so the field keeps both and Dispose puts them back.
 */
using System.Globalization;

namespace Game.Tests.App;

public sealed class LanguageTests : IDisposable
{
    readonly (CultureInfo, CultureInfo) before = (CultureInfo.CurrentUICulture, CultureInfo.CurrentCulture);

    public void Dispose() => (CultureInfo.CurrentUICulture, CultureInfo.CurrentCulture) = before;

    [Theory]
    [InlineData("de-AT", "de-AT", "de_DE", "Zurück")]
    [InlineData("eo", "de-DE", "de_DE", "Zurück")]
    [InlineData("fr", "en-US", "fr_FR", "Retour")]
    [InlineData("pt-PT", "pt-PT", "pt_BR", "Voltar")]
    [InlineData("zh-Hant-TW", "en-US", "zh_CN", "返回")]
    [InlineData("eo", "eo", "en_US", "Back")]
    [InlineData("", "", "en_US", "Back")]
    public void The_game_speaks_the_first_language_that_it_knows(string talks, string writes,
        string expected, string back)
    {
        (CultureInfo.CurrentUICulture, CultureInfo.CurrentCulture) = (new(talks), new(writes));
        using var game = new RunningGame();
        // The display culture is asked first, then the other one, then English is taken: "eo" with
        // "de-DE" gives de_DE, and "eo" twice gives en_US. An unknown region falls back to the
        // known one of its language, as pt-PT does to pt_BR.
        Assert.Equal((expected, back), (Texts.LocaleCode, Texts.T("Back")));
        Assert.Equal(expected[..2], LocalizationManager.Instance.GetCurrentLocaleParent());
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public void Labels_follow_a_change()
    {
        using var game = new RunningGame();
        var (label, gone) = (Label(), Label());
        // A destroyed label must no longer follow, so it keeps "Back".
        gone.Object.DestroyNow();
        Texts.LocaleSelector.ChangeLocale("ja_JP");
        Assert.Equal(("もどる", "Back", "ja_JP"), (label.Text, gone.Text, Fonts.Language));
        // In which the back end words the notices of friends.
        Assert.Equal("ja_JP", Pictaro.App.Game.Cvk.Notifications.Settings!.Locale);
        Assert.True(LocalizationManager.Instance.IsLocaleSupported("fr_CA"));
        Assert.False(LocalizationManager.Instance.IsLocaleSupported("eo"));

        static TextGraphic Label()
        {
            var text = UICanvasRoot.Instance.uiRoot.Text("Label", "");
            text.Object.Add<LocText>().LocKey = "Back";
            return text;
        }
    }
}

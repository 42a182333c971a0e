namespace Pictaro.Account;

/// <summary>What the two e-mail screens share: the way back, and the mascot who says what is needed.</summary>
static class EmailPage
{
    public static (SceneObject Screen, (PushButton Back, Speech Speech) Parts) Build(SceneObject parent, string name,
        string title, string text)
    {
        var screen = parent.Group(name);
        screen.Panel("Ground", Theme.Ground, 0);
        var top = screen.PageTop("Top", title);
        screen.Add<BackKey>().Arrow = top.Back;
        screen.Mascot("Mascot", "point", 520, 250, 1010);
        var speech = screen.Speech("Speech", text).At(480, 530, 564);
        speech.PointLeft();
        return (screen, (top.Back, speech));
    }
}

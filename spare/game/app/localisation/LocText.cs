using static Pictaro.App.Texts;

namespace Pictaro.App;

/// <summary>Keeps the text of its object in the player's language, also when that changes.</summary>
public sealed class LocText : Component
{
    string key = "";
    LocaleSelectorBase? followed;

    /// <summary>The table of the text.</summary>
    public string LocPackage { get; set; } = Gamekeys;

    public string LocKey
    {
        get => key;
        set
        {
            key = value;
            Localize();
        }
    }

    public void Localize()
    {
        if (key != "" && Object.Get<TextGraphic>() is { } label) label.Text = Texts.Translator.T(LocPackage, key);
    }

    protected override void Created()
    {
        followed = Texts.LocaleSelector;
        followed.LocaleChanged += OnLocaleChanged;
        Localize();
    }

    protected override void Destroyed()
    {
        if (followed != null) followed.LocaleChanged -= OnLocaleChanged;
    }

    void OnLocaleChanged(object? sender, LocaleChangedEventArgs e) => Localize();
}

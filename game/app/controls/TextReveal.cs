namespace Pictaro.App;

/// <summary>Lets the text on the same object appear letter by letter.</summary>
public sealed class TextReveal : Component
{
    Tween? running;

    /// <summary>Letters a second.</summary>
    public float FadeSpeed { get; set; } = 20;

    /// <summary>So many letters are fading in at a time.</summary>
    public int RolloverCharacterSpread { get; set; } = 10;

    public void Reveal()
    {
        if (Object.Get<TextGraphic>() is not { } text) return;
        running?.Finish();
        text.FadingCharacters = RolloverCharacterSpread;
        var letters = text.PlainText.Length + RolloverCharacterSpread;
        running = Tween.Float(0, letters, letters / FadeSpeed, shown => text.VisibleCharacters = (int)shown, Object)
            .With(Ease.Linear).Then(() => text.VisibleCharacters = int.MaxValue);
    }

    public void Finish() => running?.Finish();
}

namespace Pictaro.Solo;

/// <summary>Texts in random order. None comes again before all have come.</summary>
sealed class ShuffledTexts(params string[] texts)
{
    readonly Stack<string> left = [];

    public string Next()
    {
        if (left.Count == 0)
            foreach (var text in texts.Shuffle())
                left.Push(text);
        return left.Pop();
    }
}

namespace Pictaro.Solo;

/// <summary>The robot's texts of one kind, in random order. None comes again before all have come.</summary>
sealed class ShuffledTexts(string kind, int count)
{
    readonly Stack<int> left = [];

    public string Next(params object?[] values)
    {
        if (left.Count == 0)
            foreach (var number in Enumerable.Range(1, count).ToArray().Shuffle())
                left.Push(number);
        return RoboTalk.Say($"{kind}_{left.Pop()}", values);
    }
}

namespace Vaelo;

/// <summary>
/// Which way the characters of a text are read. A line as a whole runs to the right, as in all languages of the game,
/// but the names in it may be Hebrew or Arabic.
/// </summary>
static class ReadingOrder
{
    public const byte ToTheRight = 0, ToTheLeft = 1, NumberToTheLeft = 2;

    /// <summary>One value for each character; none when all are read to the right.</summary>
    public static byte[]? Of(string text)
    {
        if (!text.Any(IsReadToTheLeft)) return null;
        var order = new byte[text.Length];
        byte letters = ToTheRight, before = ToTheRight;
        var gap = 0;
        for (var i = 0; i < text.Length; i++)
        {
            var c = text[i];
            if (c == '\n') letters = before = ToTheRight;
            else if (char.IsDigit(c)) order[i] = letters == ToTheLeft ? NumberToTheLeft : ToTheRight;
            else if (IsReadToTheLeft(c)) order[i] = letters = ToTheLeft;
            else if (char.IsLetter(c)) letters = ToTheRight;
            else continue;
            // Blanks and the like go along with what stands on both sides of them.
            if (before != ToTheRight && order[i] != ToTheRight)
                order.AsSpan(gap..i).Fill(IsWithinNumber(text, gap, i) ? NumberToTheLeft : ToTheLeft);
            before = order[i];
            gap = i + 1;
        }
        return order;
    }

    /// <summary>Whether a single sign stands between two digits, as in a time of day.</summary>
    static bool IsWithinNumber(string text, int gap, int next) =>
        next == gap + 1 && text[gap] is '.' or ',' or ':' or '/' && char.IsDigit(text[gap - 1])
            && char.IsDigit(text[next]);

    static bool IsReadToTheLeft(char c) =>
        c is >= '\u0590' and <= '\u08FF' or >= '\uFB1D' and <= '\uFDFF' or >= '\uFE70' and <= '\uFEFE';
}

namespace Vaelo;

/// <summary>The keys that mean something to a game or a text field; all others only type.</summary>
public enum Key
{
    None, Escape, Enter, KeypadEnter, Tab, Space, Backspace, Insert, Delete, Left, Right, Up, Down, Home, End,
    PageUp, PageDown,
    A, C, V, X, Y, Z,
}

/// <summary>
/// One thing done at the keyboard: a key pressed (or repeated while held), or text typed, then without a key.
/// </summary>
public readonly record struct Typing(Key Key, string Text = "", bool Shift = false, bool Control = false,
    bool IsRepeat = false);

public enum KeyboardType { Default, Name, EmailAddress, NumberPad, Password }

/// <summary>What an input method or a keyboard on the screen is told about the text that is wanted.</summary>
public sealed record KeyboardHints(KeyboardType Type = default, bool AutoCorrect = true, bool MultiLine = false);

/// <summary>What was done at the keyboard since the last frame.</summary>
public static class Keys
{
    const float LatestTyping = 0.5f;

    static readonly List<Typing> fed = [];
    static readonly List<Typing> typed = [];
    static bool backUsed;
    static (string Word, double Time) kept;

    /// <summary>Presses and texts of this frame, in their order.</summary>
    public static IReadOnlyList<Typing> Typed => typed;

    /// <summary>What an input method is composing and has not typed yet.</summary>
    public static string Composition { get; internal set; } = "";

    /// <summary>
    /// Escape stands for the phone's back key. One press has one taker: who acts on it calls <see cref="UseBack"/>.
    /// </summary>
    public static bool BackPressed => !backUsed && WentDown(Key.Escape);

    public static void UseBack() => backUsed = true;

    /// <summary>Whoever comes later in this frame sees no key at all.</summary>
    public static void UseAll() => typed.Clear();

    public static bool WentDown(Key key)
    {
        foreach (var one in typed)
            if (one.Key == key && !one.IsRepeat)
                return true;
        return false;
    }

    /// <summary>Called by a text field when it gains or loses the keyboard, with its place in screen pixels.</summary>
    public static void ExpectText(bool expected, Vector2 place = default, KeyboardHints? hints = null)
    {
        Composition = "";
        Engine.Platform.ExpectText(expected, place, hints ?? new());
    }

    /// <summary>
    /// A field has kept an unfinished word that its player has left. Some input methods type it all the same, a moment
    /// later, and the next field would get it.
    /// </summary>
    internal static void Keep(string word) => kept = (word, Engine.RealTime);

    internal static void Feed(Typing one)
    {
        if (one.Text != "" && one.Text == kept.Word && Engine.RealTime - kept.Time < LatestTyping) kept = default;
        else fed.Add(one);
    }

    internal static void BeginFrame()
    {
        backUsed = false;
        typed.Clear();
        typed.AddRange(fed);
        fed.Clear();
    }
}

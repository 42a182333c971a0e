/*
 * Turns each line of text into calls on the headless host or a look at the scene, and the outcome
 * into an answer. Run reads and writes the lines; Answer splits off the first word and hands the
 * trimmed rest to the method for it. A refusal is a returned "failed" text, and three kinds of
 * exception become one in Answer. The class keeps nothing between lines, so commands affect each
 * other only through the game.
 */
using System.Globalization;
using System.Text.Json;

namespace Vaelo;

/// <summary>
/// Plays a game by lines of text: one command each, answered by one line that begins with "ok" or "failed". Places are
/// canvas units from the top left, objects are named by their path. Time only passes within a command. The program may
/// bring commands of its own, which take the rest of their line.
/// </summary>
public sealed class LineScript(HeadlessHost host, IReadOnlyDictionary<string, Action<string>>? ownCommands = null)
{
    /// <summary>
    /// Sent back for an unknown word, so a command added to the switch in Answer belongs here too.
    /// </summary>
    const string Usage =
        "click PATH | click X Y | drag SECONDS X Y X Y ... | key NAME | text WORDS | wait SECONDS"
        + " | wait PATH [SECONDS] | gone PATH [SECONDS] | state PATH | picture FILE | quit";

    public void Run(TextReader commands, TextWriter answers)
    {
        // Quitting is checked before reading: the answer to "quit" still goes out, but no further
        // line is waited for.
        while (!Engine.IsQuitting && commands.ReadLine() is { } line)
        {
            if (line.Trim() is not { Length: > 0 } command) continue;
            answers.WriteLine(Answer(command));
            // A sender that waits for this answer before its next command would hang if it stayed
            // in a buffer.
            answers.Flush();
        }
    }

    public string Answer(string line)
    {
        var (command, rest) = Split(line);
        try
        {
            // The built-in words match first, so an own command with the same name is not reached.
            // Case matters.
            return command switch
            {
                "click" => Click(rest),
                "drag" => Drag(rest),
                "key" => PressKey(rest),
                "text" => Done(() => host.Type(rest)),
                "wait" => Wait(rest, true),
                "gone" => Wait(rest, false),
                "state" => State(rest),
                "picture" => Done(() => File.WriteAllBytes(Path.Combine(Engine.StartFolder, rest), host.Picture())),
                "quit" => Done(Engine.Quit),
                _ when ownCommands?.GetValueOrDefault(command) is { } own => Done(() => own(rest)),
                _ => $"failed: the commands are {string.Join(" | ", [Usage, .. ownCommands?.Keys ?? []])}",
            };
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            return $"failed: {e.Message}";
        }
    }

    /// <summary>The one command that a window answers too: it only looks.</summary>
    public static string State(string path) => Find(path) is { } found ? $"ok {Describe(found)}" : Missing(path);

    static string Done(Action action)
    {
        action();
        return "ok";
    }

    static string Missing(string path) => $"failed: there is no object {path}";

    static SceneObject? Find(string path) => Scene.Current.Find(path);

    /// <summary>
    /// "wait Menu/Play 5" gives "wait" and "Menu/Play 5"; a lone word gives empty others.
    /// </summary>
    static (string First, string Others) Split(string text) =>
        text.IndexOf(' ') is > 0 and var end ? (text[..end], text[(end + 1)..].Trim()) : (text, "");

    static bool IsNumber(string text, out float number) =>
        float.TryParse(text, CultureInfo.InvariantCulture, out number);

    /// <summary>
    /// Null as soon as one part is no number, which lets Click tell a place from a path.
    /// </summary>
    static float[]? Numbers(string text)
    {
        var numbers = new List<float>();
        foreach (var part in text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (!IsNumber(part, out var number)) return null;
            numbers.Add(number);
        }
        return [.. numbers];
    }

    string Click(string target)
    {
        if (Numbers(target) is [var x, var y])
            return PointerInput.TakerOfPress(host.Under(x, y)) != null
                ? Done(() => host.Click(x, y))
                : "failed: nothing there can be clicked";
        if (Find(target) is not { } found) return Missing(target);
        if (!found.ActiveInTree) return $"failed: {found} is hidden";
        var (left, top) = HeadlessHost.Centre(found);
        var hit = host.Under(left, top);
        if (PointerInput.TakerOfPress(hit) is not { } taker) return $"failed: {found} cannot be clicked now";
        // The press must land in the object, or the object must be part of what takes it, as a
        // label in a button is.
        return PointerInput.IsWithin(hit, found) || PointerInput.IsWithin(found, taker)
            ? Done(() => host.Click(found))
            : $"failed: {hit} lies above {found}";
    }

    string Drag(string way)
    {
        // An odd count of at least five is the time and two or more places: "0.5 10 20 30 40" goes
        // from (10, 20) to (30, 40) in half a second.
        if (Numbers(way) is not { Length: >= 5 } numbers || numbers.Length % 2 == 0)
            return "failed: drag SECONDS X Y X Y ...";
        var places = new Vector2[numbers.Length / 2];
        for (var i = 0; i < places.Length; i++) places[i] = new(numbers[2 * i + 1], numbers[2 * i + 2]);
        return Done(() => host.Drag(numbers[0], places));
    }

    string PressKey(string name)
    {
        // TryParse also accepts the number behind a key's name, so numbers are refused separately.
        if (!Enum.TryParse<Key>(name, ignoreCase: true, out var key) || key == Key.None || IsNumber(name, out _))
            return $"failed: the keys are {string.Join(", ", Enum.GetNames<Key>().Skip(1))}";
        return Done(() => host.Press(key));
    }

    /// <summary>For a time, or until an object is shown or no longer shown.</summary>
    string Wait(string what, bool shown)
    {
        // Only "wait" takes a bare time; "gone 5" looks for an object called 5.
        if (shown && IsNumber(what, out var time)) return Done(() => host.Advance(time));
        var end = what.LastIndexOf(' ');
        var seconds = 10f;
        var path = end > 0 && IsNumber(what[(end + 1)..], out seconds) ? what[..end] : what;
        // A last word that is no number has left 0 in seconds, so the default is set again.
        if (path == what) seconds = 10;
        // The path is looked up anew each time, and a missing object counts as not shown, so
        // "gone" succeeds for it.
        return host.WaitUntil(() => Find(path) is { ActiveInTree: true } == shown, seconds)
            ? "ok"
            : $"failed: {path} was {(shown ? "not" : "still")} shown within {seconds} s";
    }

    static string Describe(SceneObject o)
    {
        var (x, y) = HeadlessHost.Centre(o);
        // The serializer escapes line breaks in texts, which keeps the answer on one line.
        return JsonSerializer.Serialize(new
        {
            path = o.ToString(),
            shown = o.ActiveInTree,
            x = MathF.Round(x, 1),
            y = MathF.Round(y, 1),
            width = MathF.Round(o.Box.Width, 1),
            height = MathF.Round(o.Box.Height, 1),
            children = o.Children.Select(c => c.Name),
            texts = o.GetAllBelow<TextGraphic>(includeHidden: false).Select(text => text.PlainText),
        });
    }
}

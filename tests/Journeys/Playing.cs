using System.Globalization;
using System.Text.Json.Nodes;

namespace Journeys.Tests;

/// <summary>
/// Plays the game as a player does, by looking, clicking and dragging. Works on any copy that takes lines of script.
/// </summary>
public abstract class Playing
{
    /// <summary>Popups that tell of what a new level has opened. The back key closes them.</summary>
    public static readonly string[] Introductions = ["QuestEventMotdPopup", "SoloEventMotdPopup"];

    public const string Password = "secret word";

    /// <summary>How often the reward of a new level was taken.</summary>
    public int LevelsCollected { get; private set; }

    /// <summary>Gives a command and waits until it is done.</summary>
    public string Do(string command)
    {
        var answer = Answer(command);
        return answer.StartsWith("ok")
            ? answer[2..] : throw new InvalidOperationException($"{command}: {answer}\n{Trouble()}");
    }

    public bool Shows(string path) => State(path)?["shown"]!.GetValue<bool>() == true;

    /// <summary>What can be read on a thing. It has to be there, or a mistyped name would show nothing and pass.</summary>
    public string[] Texts(string path) =>
        Texts(State(path) ?? throw new InvalidOperationException($"There is no {path}.\n{Trouble()}"));

    /// <summary>For a thing that may still have to come.</summary>
    public bool Says(string path, string text) => State(path) is { } thing && Texts(thing).Contains(text);

    /// <summary>How far right its middle is.</summary>
    public float Place(string path) => State(path)!["x"]!.GetValue<float>();

    /// <summary>What is seen in its middle.</summary>
    public SkiaSharp.SKColor ColorOf(string path)
    {
        var file = Path.GetTempFileName();
        Do("picture " + file);
        using var screen = SkiaSharp.SKBitmap.Decode(file);
        File.Delete(file);
        var scale = screen.Width / (float)CanvasRoot.Width;
        return screen.GetPixel((int)(Place(path) * scale), (int)(State(path)!["y"]!.GetValue<float>() * scale));
    }

    /// <summary>With the shipped experiments a new player is asked this first.</summary>
    public void AcceptTerms()
    {
        Click("GDPRWelcome/Window/Box/Buttons/Accept");
        Do("wait HomeScreen 60");
    }

    /// <summary>To the social network, as somebody "New" or "Existing" there.</summary>
    public void SignIn(string way, string name, string password = Password)
    {
        // Whoever turns out to be new can type over the name that is there.
        Click("Ways/Existing");
        Click("Ways/New");
        Do("text " + name);
        Click("Ways/" + way);
        Click("SocialLoginPopup/Window/Box/Password");
        TypePassword(password);
        Click("SocialLoginPopup/Window/Box/Buttons/Connect");
    }

    /// <summary>Twice when it is new.</summary>
    public void TypePassword(string password)
    {
        Do("text " + password);
        if (!Shows("SocialLoginPopup/Window/Box/Again")) return;
        Do("key Tab");
        Do("text " + password);
    }

    /// <summary>Waits until it is there and has come to rest.</summary>
    public void Click(string path)
    {
        Do($"wait {path} 60");
        Do("wait 0.5");
        Do($"click {path}");
    }

    /// <summary>Lets the game run until one of these things is shown, and tells which.</summary>
    public string WaitForAny(params string[] paths)
    {
        WaitUntil(() => paths.Any(Shows), string.Join(" or ", paths));
        return paths.First(Shows);
    }

    public void WaitUntil(Func<bool> condition, string what)
    {
        for (var tries = 0; !condition(); tries++)
        {
            if (tries == 1200) throw new TimeoutException($"Waited in vain for {what}.\n{Trouble()}");
            Do("wait 0.1");
            // What another copy has sent travels on the real clock.
            if (tries > 200) Thread.Sleep(10);
        }
    }

    /// <summary>From home to the choice of the first word.</summary>
    public void StartGameWith(string name)
    {
        Click("StartGameButton");
        Click("SearchButton");
        Do("wait StartGameSearchPopup");
        Do("text " + name);
        Click("Buttons/Start");
    }

    /// <summary>Takes one of the words on offer, the easiest at 0, and gives it in capitals.</summary>
    public string ChooseWord(int place = 0)
    {
        Do("wait WordSelectPopup 60");
        Do("gone GameStartingPopup");
        // "Yo-yo" lies on tiles without its hyphen.
        var word = string.Concat(Texts($"Word{place}")[0].ToUpperInvariant().Where(char.IsAsciiLetterUpper));
        Click($"Word{place}");
        WaitForCover();
        return word;
    }

    public void WaitForCover()
    {
        Do("wait DandGCoverPopup");
        Do("gone DandGCoverPopup");
    }

    /// <summary>A house.</summary>
    public void Draw() => Do("drag 1 300 1000 300 650 540 420 780 650 780 1000 300 1000");

    /// <summary>Up to the choice of who is next.</summary>
    public void Send()
    {
        Click("SendButton/SendButton");
        Do("wait DrawingSentPopup 60");
        Click("Buttons/Okay");
        CollectUntil("NextPlayersPopup");
    }

    /// <summary>Chooses, draws, sends and goes home. Gives the word.</summary>
    public string DrawAndSend(int place = 0)
    {
        var word = ChooseWord(place);
        Draw();
        Send();
        GoHome();
        return word;
    }

    /// <summary>After a drawing was sent.</summary>
    public void GoHome()
    {
        Click("NextPlayersPopup/Back");
        Do("wait HomeScreen");
        Do("gone NextPlayersPopup");
    }

    /// <summary>Until the tiles can be used.</summary>
    public void WaitForGuess()
    {
        Do("wait BombButton 60");
        Do("gone Shield");
        Do("gone DandGCoverPopup");
    }

    /// <summary>Clicks the tiles of these letters.</summary>
    public void Spell(string letters)
    {
        foreach (var letter in letters)
        {
            var cell = Array.IndexOf(Pool(), letter.ToString());
            if (cell < 0)
                throw new InvalidOperationException($"No {letter} of {letters} among {string.Concat(Pool())}.");
            Do("click " + PoolCells[cell]);
            Do("wait 0.3");
        }
    }

    /// <summary>The letters that lie in the pool, by their places; empty where one was taken.</summary>
    public string[] Pool() => [.. PoolCells.Select(cell => string.Concat(Texts(cell)))];

    /// <summary>Takes the reward of a new level and passes over what it opens, until this is shown.</summary>
    public void CollectUntil(string path)
    {
        while (WaitForAny(["LevelUpRewardPopup", .. Introductions, path]) is var shown && shown != path)
        {
            if (shown == "LevelUpRewardPopup")
            {
                Click("Buttons/Collect");
                LevelsCollected++;
            }
            else
            {
                Do("wait 0.5");
                Do("key Escape");
            }
            Do("gone " + shown);
        }
    }

    /// <summary>As the top bar of the home screen has it: "Coins" or "Bombs".</summary>
    public long Owns(string what) =>
        long.Parse(Texts($"Home/TopBar/Chips/{what}")[0], NumberStyles.AllowThousands, CultureInfo.InvariantCulture);

    protected abstract string Answer(string command);

    /// <summary>What helps to understand a failure.</summary>
    protected virtual string Trouble() => "";

    string[] PoolCells => [.. State("LetterPool")!["children"]!.AsArray().Select(cell => $"LetterPool/{cell}")];

    static string[] Texts(JsonNode thing) => [.. thing["texts"]!.AsArray().Select(text => text!.GetValue<string>())];

    JsonNode? State(string path) => Answer("state " + path) is ['o', 'k', .. var state] ? JsonNode.Parse(state) : null;
}

/// <summary>The game of this process.</summary>
public sealed class PlayingHere(HeadlessHost host) : Playing
{
    readonly LineScript script = new(host);

    protected override string Answer(string command) => script.Answer(command);
}

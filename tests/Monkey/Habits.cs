using System.Numerics;
using Pictaro.App;
using Pictaro.Content.Recogniser;
using Pictaro.Events;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Solo;
using Pictaro.Turns;
using Vaelo;
using static Monkey.Hands;

namespace Monkey;

/// <summary>What a player does next: mostly what the screen asks for, and now and then anything at all.</summary>
sealed class Habits(Hands hands)
{
    /// <summary>Names of the buttons that lead on, the best first.</summary>
    static readonly string[] Onward =
        ["Guest", "Stay", "Collect", "Word0", "Word1", "Word2", "Okay", "Next", "QuickGameButton", "Confirm", "Start"];

    static readonly string[] Homeward = ["Guest", "Home", "Back", "BackButton", "Later", "Leave", "Close"];

    /// <summary>Whatever ends something, costs something or concerns another player.</summary>
    static readonly string[] Rash =
    [
        "BombButton", "GiveUp", "Confirm", "End", "Block", "StartGame", "Nudge", "NewWord", "NewWords",
        "SpecialCategory", "OpenAd", "Buy", "Back", "Leave",
    ];

    static readonly string[] Words = ["player_", "Mia", "a@example.org", "\"<b>%", "🎨"];

    /// <summary>Actions left of a spell of doing anything.</summary>
    int mischief;
    bool wasSent;

    readonly Family family = new(hands);

    /// <summary>Drawings that were sent.</summary>
    public int Turns { get; private set; }

    Random Random => hands.Random;

    public void Act()
    {
        if (mischief == 0 && Random.Next(GameStateManager.Instance.Current<GameStateHome>() ? 12 : 90) == 0)
            mischief = Random.Next(1, 12);
        // What is typed there at random would make a login whose password nobody knows again.
        if (mischief > 0 && TopPopup?.Name != "SocialLoginPopup") DoAnything();
        else PlayProperly();
        Wait();
    }

    /// <summary>Ends what he plays with the others. They will begin anew, and two of them perhaps at once.</summary>
    public static void Part(long[] players)
    {
        // Nobody has signed in yet, or he has logged out.
        if (LambdaService.PlayerId == 0) return;
        var others = players.Where(player => player != LambdaService.PlayerId);
        foreach (var gameId in GameListManager.Instance.GetGameIdsForPlayerIds(others))
            _ = GameListManager.Instance.DeleteGame(gameId, isGameAlreadyDeleted: false);
    }

    /// <summary>Does something to the others, or something hasty, while they do the same.</summary>
    public void Quarrel(long[] players)
    {
        var others = players.Where(player => player != LambdaService.PlayerId && player != 0).ToList();
        if (Random.Next(3) == 0 || others.Count == 0) PlayProperly();
        else if (IsHome) Approach(others);
        // Those who only block each other have nothing left to quarrel about.
        else if (Random.Next(3) == 0 || !hands.Click(Shown("ProfileScreen/StartGame")))
            hands.ClickOneOf(hands.Buttons().FindAll(button => Rash.Contains(button.Name)));
        Wait();
    }

    /// <summary>One step towards the home screen.</summary>
    public void GoHome()
    {
        mischief = 0;
        var buttons = hands.Buttons();
        var homeward = buttons.FindAll(button => Homeward.Contains(button.Name));
        if (Shown("FTUELayer") != null || Family.IsAway) PlayProperly();
        else if (Random.Next(6) == 0) hands.Back();
        else if (!hands.ClickOneOf(homeward) && TopPopup != null) hands.ClickOneOf(buttons);
        Wait();
        Wait();
    }

    /// <summary>By the card of a game with one of them, which can also be ended there, or by his profile.</summary>
    void Approach(List<long> others)
    {
        var onCards = hands.Buttons().FindAll(button =>
            button.GetAbove<ActivePlayersTurnsList>() is { } card && others.Contains(card.Item.PlayerId));
        if (Random.Next(2) == 0 || !hands.ClickOneOf(onCards)) hands.VisitProfile(others[Random.Next(others.Count)]);
    }

    void Wait()
    {
        hands.Wait();
        var isSent = Shown("DrawingSentPopup") != null;
        if (isSent && !wasSent) Turns++;
        wasSent = isSent;
    }

    void DoAnything()
    {
        mischief--;
        var mayQuit = TopPopup?.Name is "ExitGamePopup" or "LogoutPopUp";
        switch (Random.Next(mayQuit ? 8 : 12))
        {
            case 0:
                hands.Back();
                break;
            case 9:
                hands.ClickAnywhere();
                break;
            case 10:
                hands.DragAnywhere();
                break;
            case 11:
                hands.Type(Words[Random.Next(Words.Length)]);
                break;
            default:
                hands.ClickOneOf(hands.Buttons());
                break;
        }
        // Sometimes too quickly for what the click has begun.
        if (Random.Next(3) > 0) hands.Wait(0.4);
    }

    void PlayProperly()
    {
        var state = GameStateManager.Instance.CurrentState();
        if (Shown("FTUELayer") is { } tutorial && hands.Click(tutorial) && hands.ClickOneOf(hands.Buttons())) return;
        if (family.Act()) return;
        if (TopPopup != null) Answer(TopPopup);
        else if (state is GameStateGuessing) Guess();
        else if (state is GameStateDrawing) Draw();
        else if (state is GameStatePlayback) hands.Click(Shown("RackActions/WatchFast"));
        else if (state is SoloDrawingState && Random.Next(8) > 0) Trace();
        else if (state is GameStateHome) ChooseGame();
        else if (Random.Next(6) == 0 && !hands.Click(Shown("LoginScreen/Guest"))) Leave();
    }

    void Leave()
    {
        if (Random.Next(2) == 0 || !hands.Click(Shown("SoloModeFeatureUIScreen/Start"))) hands.Back();
    }

    void Answer(SceneObject popup)
    {
        var buttons = hands.Buttons();
        var onward = buttons.FindAll(button => Onward.Contains(button.Name) || IsTurnCard(button));
        if (popup.Name == "DeleteGamePopup") hands.Back();
        else if (Random.Next(2) == 0 && hands.Click(Shown("ContinueLaterPopup/Window/Box/Buttons/Leave"))) return;
        else if (!hands.ClickOneOf(onward) && Random.Next(4) == 0) hands.ClickOneOf(buttons);
    }

    static bool IsTurnCard(SceneObject button) => button.Name == "Button" && PathOf(button).Contains("/Card_");

    void ChooseGame()
    {
        var buttons = hands.Buttons();
        if (Shown("StartGameButton") is not { } start) LookAround(buttons);
        else if (Random.Next(25) == 0) hands.Click(Shown("Home/TopBar/Settings"));
        else if (QuestEventManager.Instance.IsRunning && Random.Next(20) == 0) hands.Click(Shown("TabBar/Events"));
        else if (!GameManager.Instance.GetYourTurnGames().Any() && hands.Click(start)) hands.Wait(0.4);
        else if (!hands.ClickOneOf([.. buttons.Where(IsTurnCard).Take(2)])) hands.Drag(new(540, 900), new(540, 1700));
    }

    /// <summary>In another tab, where the events come first.</summary>
    void LookAround(List<SceneObject> buttons)
    {
        var eventful = buttons.FindAll(button => button.Name is "Go" or "SkipCoins" or "SkipAd");
        if (Random.Next(4) == 0) hands.Click(Shown("TabBar/Home"));
        else if (Random.Next(2) == 0 || !hands.ClickOneOf(eventful)) hands.ClickOneOf(buttons);
    }

    void Guess()
    {
        if (Shown("TileRack")?.Get<TileRackHandler>() is not { } rack || Shown("GuessingScreen/Shield") != null) return;
        var word = rack.TileRackModel.Word;
        var cells = rack.WordCells.ToList();
        var wrong = cells.Where((cell, place) => cell.LetterTile is { } tile && tile.TileLetter != word[place])
            .FirstOrDefault();
        var free = cells.FindIndex(cell => cell.LetterTile == null);
        var next = wrong
            ?? rack.LetterCells.FirstOrDefault(cell => free >= 0 && cell.LetterTile?.TileLetter == word[free]);
        hands.Click(Random.Next(40) == 0 ? Shown("BombButton") : next?.Object);
    }

    void Draw()
    {
        hands.Drag(new(Random.Next(100, 980), 500), new(540, Random.Next(500, 1100)), new(Random.Next(100, 980), 1100));
        // Some drawings wait until he comes back.
        hands.Click(Shown(Random.Next(6) == 0 ? "DrawingScreen/Header/Back" : "SendButton/SendButton"));
    }

    void Trace()
    {
        if (Scene.Current.FindComponent<SoloDrawingScreen>() is not { IsRunning: true } screen) return;
        var (x, y) = HeadlessHost.Centre(screen.Paper.Object);
        var hint = Assets.Text("sprites/" + SoloGameManager.Instance.GetCurrentLevelData()!.HintImageFileName)!;
        foreach (var stroke in HintLines.Read(hint))
            hands.Drag(
                [.. stroke.Select(place => new Vector2(x, y) + (place - new Vector2(50)) * SoloPaper.HintSide / 100)]);
        hands.Wait(3);
    }
}

using Backend.Tests;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>What can happen to one request of a turn.</summary>
public enum Trouble
{
    /// <summary>The server fails until the player has been told so, and has gone home.</summary>
    Refused,

    /// <summary>The same, but the server does each time what it says has failed.</summary>
    Misreported,

    /// <summary>More often than a request repeats itself; so is the answer.</summary>
    Lost,
    AnswerLost,

    /// <summary>The answer takes seconds, in which the game loads all anew and the opponent nudges.</summary>
    Late,

    /// <summary>The request outlasts the game's patience, and arrives when the step is long over.</summary>
    Overdue,

    /// <summary>The session has had its time.</summary>
    Expired,

    /// <summary>The program ends before the request arrives, or before its answer does.</summary>
    KilledBefore,
    KilledAfter,

    /// <summary>From this request on nothing answers for a minute.</summary>
    Away,

    /// <summary>The opponent has ended the game a moment before.</summary>
    Deleted,

    /// <summary>Another copy of the game has stored a track a moment before. Only tracks meet it.</summary>
    Overtaken,

    /// <summary>
    /// Nothing of it is heard until the player has been told that it failed. Only a turn that passes meets it.
    /// </summary>
    Unheard,
}

/// <summary>
/// Plays one step of a turn as the second player of a game, with trouble for one of its requests. Whoever is sent home
/// or killed opens the game again, as a player would. The step must count once, and the wallet on the screen must be
/// the server's.
/// </summary>
public abstract class TurnFailures(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    const int Losses = 5;
    const double Minute = 60;

    /// <summary>Long frames: most of a turn is waiting.</summary>
    const double Frame = 0.2;

    volatile bool isStruck, isMended;

    protected GameWithoutWindow Game { get; } = new(server);
    protected Player Me { get; private set; } = null!;
    protected Player Opponent { get; private set; } = null!;
    protected RawGame Round { get; private set; } = null!;

    /// <summary>Brings the game to the step. It has begun, and the opponent is to draw.</summary>
    protected abstract Task Arrange();

    /// <summary>From the opening of the game to the last thing that the player has to do.</summary>
    protected abstract void Play();

    /// <summary>The same, when the game is opened again in the middle of the step.</summary>
    protected virtual void GoOn(bool wasKilled) => Play();

    /// <summary>After the program was killed, the next start takes the step up.</summary>
    protected virtual bool GoesOnByItself => false;

    /// <summary>The screen has reached what follows the step.</summary>
    protected abstract bool IsOver { get; }

    /// <summary>The stored game is past the step.</summary>
    protected abstract bool HasGoneOn(GameData stored);

    /// <summary>What the server has, and what the step has added there.</summary>
    protected abstract Task Check(GameData stored, Wallet won);

    protected readonly record struct Wallet(long Coins, long Bombs, long Experience);

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        Game.Dispose();
    }

    /// <summary>Every trouble for each of these requests, named by the end of their paths.</summary>
    protected static TheoryData<string, Trouble> Table(params string[] requests) =>
    [
        .. from request in requests
           from trouble in Enum.GetValues<Trouble>()
           where trouble != Trouble.Unheard
           where trouble != Trouble.Overtaken || request is "drawingBlob" or "guessingBlob"
           select (request, trouble),
    ];

    protected async Task Survive(string request, Trouble trouble)
    {
        (Me, Opponent) = (await server.SignUp(), await server.SignUp());
        Round = new(Opponent, Me);
        await Round.Begin();
        await Arrange();
        var before = await StoredWallet();
        Start();
        Open();
        Game.Line.Choose = Strike(request, trouble);
        Play();
        Until(() => isStruck);
        await Recover(request, trouble);
        // The signals and the search document follow the step.
        Wait(1);

        var (stored, after) = (await Round.Stored(), await StoredWallet());
        var player = PlayerManager.Instance;
        Assert.Equal(after, new(player.Coins, player.Bombs, player.PlayerXP));
        Assert.Equal(trouble == Trouble.Deleted, stored == null);
        if (stored == null) return;
        Assert.True(HasGoneOn(stored));
        Assert.True(HasGoneOn(GameManager.Instance.GetGameFromCache(Round.Id)!.Data));
        await Check(
            stored, new(after.Coins - before.Coins, after.Bombs - before.Bombs, after.Experience - before.Experience));
    }

    /// <summary>Goes on, and answers whatever only asks to be acknowledged.</summary>
    protected void Until(Func<bool> condition)
    {
        for (var left = 2 * Minute; !condition(); left -= Frame)
        {
            var popups = UICanvasRoot.Instance.PopupContainer.Children.Where(popup => popup.Active)
                .Select(popup => popup.Name);
            Assert.True(
                left > 0, $"Stuck on {GameStateManager.Instance.CurrentState()} under [{string.Join(", ", popups)}].");
            if (!IsTold && Acknowledged.FirstOrDefault(Shows) is { } button)
                Game.Host.Click(Scene.Current.Find(button)!);
            if (!IsTold && Playing.Introductions.Any(Shows)) Game.Host.Press(Key.Escape);
            Game.Host.Step(Frame);
        }
    }

    protected virtual string[] Acknowledged =>
        ["GuessResultPopup/Window/Box/LoseSection/Okay", "LevelUpRewardPopup/Window/Box/Buttons/Collect"];

    protected void Click(string path)
    {
        Until(() => Shows(path));
        Wait(0.8);
        Game.Host.Click(Scene.Current.Find(path)!);
    }

    protected void Wait(double seconds)
    {
        for (; seconds > 0; seconds -= Frame) Game.Host.Step(Frame);
    }

    static bool IsTold => Shows("InvalidTxBlobUpdatePopup") || Shows("GameAlreadyDeleted");

    Func<string, Fault?> Strike(string request, Trouble trouble)
    {
        var losses = Losses;
        return asked =>
        {
            if (isMended) return null;
            if (isStruck && trouble is Trouble.KilledBefore or Trouble.KilledAfter or Trouble.Away) return Fault.Cut;
            if (isStruck && trouble == Trouble.Unheard && asked.Contains(request)) return Fault.AnswerLost;
            if (isStruck && trouble == Trouble.Expired)
            {
                isMended = asked.EndsWith("token/refresh/v2");
                return isMended ? null : Fault.Expired;
            }
            if (!IsUnderWay || !asked.StartsWith("PUT") || !asked.EndsWith(request)) return null;
            if (trouble == Trouble.Deleted && !isStruck) Round.Delete(Opponent).Wait();
            if (trouble == Trouble.Overtaken && !isStruck) Round.Overtake(Me, request).Wait();
            if (isStruck && trouble is Trouble.Late or Trouble.Overdue) return null;
            if (trouble == Trouble.Late) Game.Host.IsCallHeld = true;
            isStruck = true;
            return trouble switch
            {
                Trouble.Refused => Fault.Error,
                Trouble.Misreported => Fault.AnswerWrong,
                Trouble.Lost when Interlocked.Decrement(ref losses) >= 0 => Fault.Cut,
                Trouble.AnswerLost when Interlocked.Decrement(ref losses) >= 0 => Fault.AnswerLost,
                Trouble.Late => Fault.AnswerHeld,
                Trouble.Expired => Fault.Expired,
                Trouble.Overdue => Fault.Held,
                Trouble.KilledBefore or Trouble.Away => Fault.Cut,
                Trouble.KilledAfter or Trouble.Unheard => Fault.AnswerLost,
                _ => null,
            };
        };
    }

    /// <summary>
    /// Set by the step when its transaction can begin: the same records are also saved on the way there.
    /// </summary>
    protected bool IsUnderWay { get; set; }

    async Task Recover(string request, Trouble trouble)
    {
        switch (trouble)
        {
            case Trouble.Misreported:
                // What an action or a turn has done can be read, whatever the answer says.
                Until(() => IsTold || IsOver);
                Assert.True(IsOver || request is "drawingBlob" or "guessingBlob");
                if (IsOver) break;
                goto case Trouble.Refused;
            case Trouble.Refused:
                Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Button");
                Until(() => Shows("HomeScreen"));
                isMended = true;
                await PlayAgain(wasKilled: false);
                break;
            case Trouble.KilledBefore or Trouble.KilledAfter:
                Scene.Load(Bootstrap.StageName);
                // What the kit still repeats for the dead program must not get through.
                Wait(20);
                isMended = true;
                Start();
                await PlayAgain(wasKilled: true);
                break;
            case Trouble.Late:
                await Game.Line.Delivered;
                Wait(2);
                Game.Do(() => GameManager.RefreshGames(true));
                Wait(5);
                Assert.False(IsOver);
                await Round.Nudge(Opponent);
                Game.Host.IsCallHeld = false;
                Game.Line.Release();
                Until(() => IsOver);
                break;
            case Trouble.Overdue:
                Until(() => IsOver);
                Game.Line.Release();
                await Game.Line.Delivered;
                break;
            case Trouble.Away:
                Wait(Minute);
                Assert.True(PopupManager.Instance.IsPopUpActive("network_interrupt"));
                isMended = true;
                Until(() => IsOver);
                break;
            case Trouble.Unheard:
                Until(() => IsTold);
                isMended = true;
                Game.Do(() => GameManager.RefreshGames(false));
                Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Stay");
                Wait(2);
                // The opponent guesses by now: another word would be one that he cannot find.
                Click("Header/NewWord");
                Until(() => IsOver);
                break;
            case Trouble.Deleted:
                Click("GameAlreadyDeleted/Window/Box/Buttons/Button");
                Until(() => Shows("HomeScreen"));
                Assert.False(GameListManager.Instance.IsGameExists(Round.Id));
                break;
            default:
                Until(() => IsOver);
                break;
        }
    }

    async Task PlayAgain(bool wasKilled)
    {
        Game.Do(() => GameManager.RefreshGames(false));
        // A step that only lacks its save is stored by itself, for the opponent waits for it.
        Wait(wasKilled ? 1 : 5);
        if (HasGoneOn((await Round.Stored())!)) return;
        if (!wasKilled || !GoesOnByItself) Open();
        GoOn(wasKilled);
        Until(() => IsOver);
    }

    protected void Start()
    {
        Assert.True(Game.Start(Me));
        BackEndWatch.Start(Game.Line.Address);
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        Engine.Post(() => GameStateManager.Home());
        Until(() => Shows("HomeScreen"));
    }

    void Open() => Engine.Post(() => GameManager.Instance.StartYourTurnGame(Round.Id, Opponent.Id, "Mia", ""));

    async Task<Wallet> StoredWallet()
    {
        var wallet = await Me.Wallet();
        return new(
            wallet["Coins"]!.GetValue<long>(), wallet["Bombs"]!.GetValue<long>(), wallet["XP"]!.GetValue<long>());
    }
}

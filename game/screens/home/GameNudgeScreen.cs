/*
 * Shows a game in which the opponent is to move, and lets the player send a nudge. The state
 * passes its context and the view to the controller, whose constructor fills the view, hooks up
 * the buttons and starts a repeated check of the cached game. That check leaves the screen once it
 * is the player's turn, and otherwise sets the nudge button again. Every way out goes through
 * Leave, back to the screen type that the context names.
 */
namespace Pictaro.Screens;

public sealed class NudgeContext : GameStateContextBase, IGameContext
{
    public string GameId { get; init; } = "";
    public long OpponentPlayerId { get; init; }
    public string OpponentPlayerName { get; init; } = "";

    /// <summary>The page of the home screen to go back to.</summary>
    public SCREEN_TYPE ScreenType { get; init; }
}

public sealed class GameStateNudge : GameState<NudgeContext, GameNudgeScreen, GameNudgeController>
{
    protected override GameNudgeController Control(GameNudgeScreen view) => new(Context, view);
}

/// <summary>Both ways lead home: the screens below belong to a turn that is over.</summary>
public sealed class GameNudgeController : BaseController<NudgeContext, GameNudgeScreen>
{
    public GameNudgeController(NudgeContext model, GameNudgeScreen view) : base(model, view)
    {
        var friends = FriendManager.Instance;
        var games = GameManager.Instance;
        view.Me.ShowPlayer(LambdaService.PlayerId);
        view.Opponent.ShowPlayer(model.OpponentPlayerId);
        view.Init(
            friends.GetFacebookFriendCachedName(LambdaService.PlayerId),
            friends.NameOf(model.OpponentPlayerId, model.OpponentPlayerName),
            games.GetGameFromCache(model.GameId)?.KnownStreak ?? 1);
        // Only after Init: the text of the button takes the opponent's name from the label that
        // Init fills.
        RefreshNudgeButton();
        view.Nudge.OnPointerUpEvent.AddListener(OnNudge);
        view.OnBack = Leave;
        view.Object.EverySecondAtRest(Follow);
    }

    /// <summary>What the player has waited for is here.</summary>
    bool HasMoved => GameManager.Instance.GetGameFromCache(model.GameId) is { IsPlayerTurn: true };

    /// <summary>
    /// The button asks the game manager anew each time, so it changes its look without being told
    /// that a nudge has gone out or has become possible again.
    /// </summary>
    void Follow()
    {
        if (HasMoved) Leave();
        else RefreshNudgeButton();
    }

    void RefreshNudgeButton() => view.RefreshNudgeButton(GameManager.Instance.CanOpponentBeNudged(model.GameId));

    /// <summary>
    /// Goes back first, so a press closes the screen even when no nudge follows. None is sent when
    /// the turn has come to the player since the last check, when the opponent's id is zero or
    /// negative, or when the cached game is one against a bot. A game missing from the cache passes
    /// these tests and is still nudged.
    /// </summary>
    void OnNudge()
    {
        Leave();
        if (HasMoved) return;
        var games = GameManager.Instance;
        if (model.OpponentPlayerId > 0 && games.GetGameFromCache(model.GameId) is not { Data.GameType: GameType.BOT })
            games.NudgeOpponent(model.GameId, model.OpponentPlayerId, model.OpponentPlayerName, "");
    }

    void Leave() => GameStateManager.GoBackTo(model.ScreenType);
}

/// <summary>A game in which the opponent is to go on.</summary>
public sealed class GameNudgeScreen : Screen
{
    TextGraphic ownName = null!, opponentName = null!, title = null!;
    Amount streak = null!;

    public Portrait Me { get; private set; } = null!;
    public Portrait Opponent { get; private set; } = null!;
    public PushButton Nudge { get; private set; } = null!;
    public Action? OnBack { get; set; }

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("GameNudgeScreen");
        var view = screen.Add<GameNudgeScreen>();
        view.id = "nudge_screen";
        screen.Panel("Ground", Theme.Ground, 0);
        // Looks up OnBack at the press, for the controller sets it only after the screen is built.
        screen.BackTitleBar("", () => view.OnBack?.Invoke());
        view.streak = screen.Panel("Between", Theme.White, 0).At(430, 740, 220, 140)
            .Amount("Streak", "flame", "", TextSize.Title, room: 182).Pin(Alignment.MiddleCenter, -6);
        view.Me = screen.Portrait("Me", 380).At(66, 620);
        view.Opponent = screen.Portrait("Opponent", 380).At(634, 620);
        view.ownName = screen.Text("OwnName", "", TextSize.Title).At(36, 1028, 440, 70);
        view.opponentName = screen.Text("OpponentName", "", TextSize.Title).At(604, 1028, 440, 70);
        BuildThought(screen);
        view.title = screen.Text("Title", "", TextSize.Display).At(36, 1262, 1008, 90);
        screen.Label("Text", T("nudge_text"), TextSize.Text).At(36, 1364, 1008, 50);
        view.Nudge = screen.Button("Nudge", "", Tone.Cobalt, icon: "icon-nudge").At(36, 1752, 1008);
        return screen;
    }

    public void Init(string? own, string opponent, int streakLength)
    {
        ownName.Text = Short(own);
        opponentName.Text = Short(opponent);
        // Reads the name back from the label, and so gets it shortened and escaped; the label must
        // be filled first.
        title.Text = T("nudge_title", opponentName.Text);
        streak.Text = ConvertInvariant.ToString(streakLength);

        // Shortens before it escapes: the other way round, the cut could fall inside an escaped
        // character.
        static string Short(string? name) => TextGraphic.Escape(Utils.formatPlayerName(name, TurnsMenuItem.NameLength));
    }

    public void RefreshNudgeButton(bool canBeNudged)
    {
        Nudge.Interactable = canBeNudged;
        Nudge.Text = canBeNudged ? T("nudge_button", opponentName.Text) : T("Nudged");
        Nudge.Icon = canBeNudged ? "icon-nudge" : "icon-check";
    }

    static void BuildThought(SceneObject screen)
    {
        screen.Tail("Tail", Tone.White.Edge, 64, 52).At(792, 554);
        var bubble = screen.Block("Thought", Tone.White, radius: Theme.CardRadius).At(698, 420, 252, 148);
        // The dots start at 58, 110 and 162 and are 32 wide, so the last ends at 194 and leaves 58
        // of the bubble's 252 free, as much as on the left.
        for (var i = 0; i < 3; i++) bubble.Panel("Dot", Tone.Cobalt.Face, 16).At(58 + 52 * i, 52, 32, 32);
    }
}

/*
 * Checks that a drawing reaches the opponent and is paid for exactly once, whatever goes wrong
 * with one of the requests that send it. Cases pairs each request with a kind of trouble and hands
 * the pair to the inherited Survive, which works with the overrides here. Arrange brings the game
 * to the player's turn to draw, Play draws one line and sends it, and GoOn sends it again where
 * that is needed. Check compares the server's records with the word and the height of the line
 * remembered by Play.
 */
using Backend.Tests;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

public sealed class SendFailures(RunningServer server) : TurnFailures(server)
{
    string word = "";

    /// <summary>
    /// Distance of the line below the header. The stored drawing holds four times this, so 400 is
    /// looked for as 1600.
    /// </summary>
    const int Height = 400;
    /// <summary>
    /// Written in the hook on the line and read in Check; volatile keeps the write visible should
    /// the hook run on another thread.
    /// </summary>
    volatile bool isOpponentTold;

    public static TheoryData<string, Trouble> Cases =>
        [.. Table("on_draw", "drawingBlob", "gameBlob"), ("gameBlob", Trouble.Unheard)];

    protected override bool IsOver => Shows("NextPlayersPopup");

    protected override string[] Acknowledged => ["DrawingSentPopup/Window/Box/Buttons/Okay", .. base.Acknowledged];

    [Theory, MemberData(nameof(Cases))]
    public Task A_drawing_is_sent_and_paid_once(string request, Trouble trouble) => Survive(request, trouble);

    /// <summary>
    /// The player here draws for PlayerOne, so the turn has passed on once PlayerOne is the current
    /// player.
    /// </summary>
    protected override bool HasGoneOn(GameData stored) => stored.CurrentPlayer == TurnPlayer.PlayerOne;

    /// <summary>So far into the game that there is an older drawing, and the new one brings a level.</summary>
    protected override async Task Arrange()
    {
        await Round.Draw(Opponent);
        await Round.Guess(Me);
        await Round.Draw(Me);
        await Round.GiveUp(Opponent);
        await Round.Draw(Opponent);
        await Round.Guess(Me);
        // Leaves a nudge time in the game, so the zero expected in Check shows that sending
        // cleared it.
        await Round.Nudge(Opponent);
    }

    protected override void Play()
    {
        Click("WordMenu/Words/Word0");
        // The word is read from the cache only after the choice has closed.
        Until(() => !Shows("WordSelectPopup") && !Shows("DandGCoverPopup"));
        word = GameManager.Instance.GameCache[Round.Id].Data.CurrentWord!;
        Game.Host.Drag(0.1, new(200, PhaseHeader.Height + Height), new(800, PhaseHeader.Height + Height));
        // Has to come before the click, or the message to the opponent could go out unheard.
        ListenForSignal();
        IsUnderWay = true;
        Click("SendButton/SendButton");
    }

    protected override bool GoesOnByItself => true;

    /// <summary>The drawing is there again.</summary>
    protected override void GoOn(bool wasKilled)
    {
        // Only a program that went on running shows the drawing for a second try; after a kill
        // nothing is pressed here.
        if (wasKilled) return;
        Until(() => Shows("DrawingScreen") && !Shows("GameStartingPopup") && !Shows("DandGCoverPopup"));
        Click("SendButton/SendButton");
    }

    protected override async Task Check(GameData stored, Wallet won)
    {
        // A drawing paid for twice would leave more than this in the wallet.
        Assert.Equal(new(10, 1, 4), won);
        Assert.Equal((GameMode.MODE_PLAYBACK, word), (stored.GameMode, stored.CurrentWord));
        Assert.Equal(0, stored.LastNudgeTime);
        var drawing = new DrawingParser();
        drawing.SetData(await Round.StoredDrawing(Me));
        drawing.ReadCommands();
        Assert.Equal(word, drawing.DrawingWord);
        // Single fails on a second stroke as well as on a missing one, so a drawing stored twice
        // over would be noticed.
        Assert.Equal(4 * Height,
            drawing.DrawingCommands.Single(command => command.Type == DrawingCommandType.PenDown).PenPosition.Y);
        Assert.True(isOpponentTold);
        // What counts is what the next start finds.
        Start();
        // The drawing made in Arrange went through Round and is not counted, so one is the drawing
        // sent by Play, counted once.
        Assert.Equal(1, PlayerManager.Instance.NumDrawings);
        Assert.Contains(word, PlayerManager.Instance.LastDrawnWords);
    }

    void ListenForSignal()
    {
        // The earlier choice is kept and asked first, so the trouble under test still strikes. A
        // message counts only if no fault was chosen for it.
        var strike = Game.Line.Choose;
        Game.Line.Choose = request =>
        {
            var fault = strike(request);
            if (fault == null && request.EndsWith("conversation/message")) isOpponentTold = true;
            return fault;
        };
    }
}

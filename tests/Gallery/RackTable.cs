/*
 * Lets someone play guessing rounds without a server, in an endless loop. Build lays out canvas,
 * rack and header and wires the buttons; Started then deals the first round. Deal plays a stored
 * drawing while the recorder notes the moves on the rack. A solved round leads to Watch, which
 * replays those moves and then returns to Deal. The parser and recorder are reused from round to
 * round.
 */
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Turns;
using Vaelo;

namespace Gallery;

/// <summary>
/// Guessing to try out: a computer player's drawing appears, and its letters are dealt. A solved guess is watched in
/// its turn.
/// </summary>
sealed class RackTable : Component
{
    const string Drawings = "files/Bots/BotDrawPlaybacks/Easy/";

    readonly GuessRecorder recorder = new();
    readonly DrawingParser drawing = new();
    DrawingHandler canvas = null!;
    TileRackHandler rack = null!;
    RackActions actions = null!;
    ProgressBar progress = null!;
    string word = "";
    int bombs = 8;

    public static void Build(SceneObject page, string word)
    {
        // Build fills the fields after adding the component, so Started and Update rely on running
        // later than this method.
        var table = page.Add<RackTable>();
        table.word = word;
        table.canvas = DrawingHandler.Build(page.Group("Canvas").At(0, 252, 1080, 960));
        var footer = page.Group("Footer").At(0, 1212, 1080, 708);
        table.rack = TileRackHandler.Build(footer);
        table.actions = table.rack.Actions;
        // The rack's own listeners are dropped for the bomb alone, so that a press goes through
        // this table's count. The other buttons keep theirs and get one more.
        table.actions.Bomb.OnPointerUpEvent.RemoveAllListeners();
        table.actions.Bomb.OnPointerUpEvent.AddListener(table.Bomb);
        table.actions.Shuffle.OnPointerUpEvent.AddListener(() => table.rack.OnShuffle(0));
        table.actions.Recall.OnPointerUpEvent.AddListener(() => table.rack.OnRecall(false));
        table.actions.Fast.OnPointerUpEvent.AddListener(() => table.canvas.Playback.EnableFastPlay = true);
        table.actions.WatchFast.OnPointerUpEvent.AddListener(() => table.rack.Playback.EnableFastPlay = true);
        table.actions.GiveUp.OnPointerUpEvent.AddListener(table.Deal);
        var header = page.PhaseHeader("Header", Tone.Cobalt, "What is Mia drawing?");
        Pages.Introduce(header.Players);
        header.Players.OpponentPen.Active = true;
        // The bar fills the strip from 238 to 252, right above the canvas.
        table.progress = page.ProgressBar("Progress", 0, Tone.Sun).At(0, 238, 1080, 14);
        (table.progress.Well, table.progress.WellEdge) = (Tone.Cobalt.Edge, Tone.Cobalt.Edge);
    }

    protected override void Started() => Deal();

    protected override void Update()
    {
        recorder.UpdateTime(Engine.DeltaTime);
        progress.Value = canvas.Playback.Progress;
    }

    /// <summary>
    /// Deals the current word and picks the next one at the end, so the first round uses the word
    /// given to Build. From then on the field is already one round ahead.
    /// </summary>
    void Deal()
    {
        drawing.SetData(Assets.Bytes($"{Drawings}{word}/1.bytes"));
        drawing.ReadCommands();
        canvas.Init(DrawingMode.Remote);
        canvas.Playback.StartPlayback(drawing);
        actions.ShowBombs(bombs, 10);
        recorder.Init();
        rack.Setup(new(word), TileRackMode.Guessing, recorder.RecordCommand, solved =>
        {
            // The tween sets nothing and serves as a delay before the replay.
            if (solved) Tween.Float(0, 1, 2, _ => { }, Object).Then(Watch);
        });
        var words = Assets.Text(Drawings + "bot_easy.txt")!.Split('\n');
        word = words[Random.Shared.Next(words.Length)].Split(':')[0];
    }

    void Watch()
    {
        var guess = new GuessParser();
        guess.SetBuffer(recorder.GuessingBuffer);
        guess.ReadCommands();
        // The solution comes from the drawing, because the word field already holds the next
        // round's. The tiles can be read only after ReadCommands.
        rack.Setup(new(drawing.DrawingWord, guess.StringTiles), TileRackMode.Playback);
        rack.Playback.StartPlayback(guess, _ => Tween.Float(0, 1, 2, _ => { }, Object).Then(Deal));
    }

    void Bomb()
    {
        // The count goes from 8 down to 0 and is not refilled by a new deal.
        if (bombs == 0) return;
        rack.UseBomb();
        actions.ShowBombs(--bombs, 10);
    }
}

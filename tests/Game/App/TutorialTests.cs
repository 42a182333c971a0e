/*
 * Drives the tutorial manager through a running game with simulated clicks and simulated time. The
 * constructor builds a small scene with a button and a list, sets a player and loads four flows
 * whose steps point at these objects by path. Tests then begin a flow by reporting a loaded view
 * or by naming it, move the clock, and look at the active step, the layer in the popup container
 * and the player's completed list. The manager is a shared instance, while game, player and scene
 * objects are made anew for each test.
 */
using Pictaro.Records;

namespace Game.Tests.App;

public sealed class TutorialTests : IDisposable
{
    /// <summary>
    /// The second flow names the first in completedFTUEs, so one view can start them in turn. In
    /// the last flow the null delay and the unknown colour are faults, and Nowhere is no object of
    /// this scene.
    /// </summary>
    const string Flows = """
        {"ftue": [
          {"id": "first", "startingView": "home_loaded", "steps": [
            {"actionButton": "Tutorial/Start", "showMascot": true},
            {"areaToHighlight": "Tutorial/List", "delay": 1, "canvasToFreeze": "Tutorial/List"}]},
          {"id": "second", "startingView": "home_loaded", "completedFTUEs": ["first"], "steps": [{"popupToShow": "badges_and_frames"}, {"custom": true, "actionButton": "Paper"}]},
          {"id": "hidden", "base": true, "startingView": "home_loaded", "steps": [{"areaToHighlight": "Tutorial/List"}]},
          {"id": "broken", "startingView": "broken", "steps": [{"delay": null}, {"colour": "red"}, {"actionButton": "Nowhere", "showMascot": true}]}
        ]}
        """;

    readonly RunningGame game = new();
    readonly FTUEManager tutorials = FTUEManager.Instance;
    /// <summary>
    /// Cas is set because tutorials do begin for this player; a later test takes it away.
    /// </summary>
    readonly PlayerBlob player = new(new(7), create: false) { Cas = new("1") };
    readonly PushButton start;
    readonly SceneObject list;
    int starts;

    public TutorialTests()
    {
        var screen = UICanvasRoot.Instance.uiRoot.Group("Tutorial");
        start = screen.Button("Start", "Start", Tone.Ink, clicked: () => starts++).At(300, 400, 400);
        list = screen.Panel("List", Theme.White).At(100, 900, 800, 300).Object;
        list.Add<CanvasGroup>();
        PlayerManager.Instance.PlayerBlob = player;
        tutorials.AddFtueFromFile(Flows);
        // Two errors for the two faulty steps. Taking them here also empties the log, so that a
        // test which expects no errors sees just its own.
        Assert.Equal(2, game.TakeErrors().Count(error => error.Contains("Error parsing FTUEFlowStep: ")));
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_tutorial_leads_from_step_to_step_and_is_shown_once()
    {
        var completed = 0;
        tutorials.SetFTUECallback(() => completed++);
        tutorials.OnViewDoneLoading("home_loaded");
        Assert.Equal(("first", "Tutorial/Start"), (tutorials.activeFTUEid, tutorials.activeFTUEStep));
        // Neither this early click nor the later one on the list, which is not the target, gets
        // through: starts stays 0 and the step stays the same.
        game.Host.Advance(0.2);
        game.Host.Click(start.Object);
        game.Host.Advance(0.5);
        game.Host.Click(list);
        Assert.Equal((0, "Tutorial/Start"), (starts, tutorials.activeFTUEStep));

        // Once the step is ready, one click does two things: it presses the real button and moves
        // the tutorial on.
        game.Host.Click(start.Object);
        Assert.Equal((1, "Tutorial/List"), (starts, tutorials.activeFTUEStep));
        Assert.False(list.Get<CanvasGroup>()!.Interactable);
        // The step has a delay of 1 second. After 1.7 seconds the frozen list can be used again,
        // though the step itself is still waiting for a click.
        game.Host.Advance(1.7);
        Assert.True(list.Get<CanvasGroup>()!.Interactable);
        Assert.True(tutorials.IsFTUEActive());
        // This point lies below the list, so a highlighted area, unlike a button, is left by a
        // click elsewhere.
        game.Host.Click(500, 1800);
        Assert.Equal((false, 1, true), (tutorials.IsFTUEActive(), completed, player.IsDirty));
        Assert.Equal(["first"], player.Data.PlayerData.CompletedFTUES);

        game.Host.Advance(0.5);
        game.Host.Click(start.Object);
        Assert.Equal(2, starts);
        // The same view now brings the second flow, because the first has entered the completed
        // list that the second asks for.
        tutorials.OnViewDoneLoading("home_loaded");
        Assert.Equal("second", tutorials.activeFTUEid);
    }

    [Fact]
    public void Popups_and_the_game_itself_can_be_steps()
    {
        player.Data.PlayerData.CompletedFTUES.Add("first");
        var shown = new List<int>();
        // The handler is found by flow and by the step's actionButton, and receives the zero-based
        // index, here 1.
        tutorials.SetOnShowCustomFTUEStep("second", "Paper", (index, _) => shown.Add(index));
        tutorials.ShowFTUE("second");
        game.Host.Advance(0.5);
        // Closing the popup is what ends step 0; no click on a layer is needed.
        game.Popups.CloseActivePopup("badges_and_frames");
        Assert.Equal([1], shown);
        // A custom step waits until the game reports back. This one is the last, so reporting back
        // completes the flow.
        tutorials.ResumeGenericFTUEFlow();
        Assert.True(tutorials.CheckFTUECompleted("second"));
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public void What_lies_over_the_screen_is_answered_before_a_tutorial_begins()
    {
        tutorials.AddFtueFromFile("""
            {"ftue": [{"id": "late", "steps": [{"areaToHighlight": "Tutorial/List", "delay": 0.5}]}]}
            """);
        game.Popups.Show("badges_and_frames", ["first"]);
        tutorials.ShowFTUE("late");
        // Two seconds are well past the delay of 0.5, so it is the open popup that holds the layer
        // back.
        game.Host.Advance(2);
        Assert.Null(Scene.Current.Find("FTUELayer"));
        game.Popups.CloseActivePopup("badges_and_frames");
        game.Host.Advance(2);
        Assert.NotNull(Scene.Current.Find("FTUELayer"));
    }

    [Fact]
    public void Whoever_presses_the_mascot_does_not_mean_the_button_behind_it()
    {
        var send = UICanvasRoot.Instance.uiRoot.Panel("Send", Theme.White).At(870, 1600, 180, 250).Object;
        // The button spans 300 to 840 across, so both clicks below fall within it, and only the
        // one at 555 meets the mascot in front.
        start.At(300, 1500, 540);
        var layer = FTUELayerScreen.Build(UICanvasRoot.Instance.PopupContainer);
        var step = FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile).Single(flow => flow.ID == "drawing_ftue")
            .Steps[4];
        // The layer is shown directly, without the manager, so starts tells whether a click passed
        // through it.
        layer.ShowOver(send, step, "drawing_ftue_step4");
        game.Host.Advance(1);
        game.Host.Click(555, 1550);
        Assert.Equal(0, starts);
        game.Host.Click(380, 1550);
        Assert.Equal(1, starts);
    }

    [Fact]
    public void An_aborted_tutorial_leaves_nothing_behind()
    {
        tutorials.ShowFTUE("first");
        tutorials.MoveToNextStep();
        game.Host.Advance(0.5);
        // Loading this view aborts the flow. The 2 seconds that follow outlast the step's delay,
        // so a layer still scheduled would have appeared by then, and the frozen list must be
        // released too.
        tutorials.OnViewDoneLoading("gameAlreadyDeleted");
        game.Host.Advance(2);
        Assert.Empty(UICanvasRoot.Instance.PopupContainer.Children);
        Assert.True(list.Get<CanvasGroup>()!.Interactable);

        // The button goes away while the step points at it.
        tutorials.ShowFTUE("first");
        game.Host.Advance(1);
        // A target that vanishes ends the tutorial without marking it completed, so the player can
        // meet it again.
        start.Object.Active = false;
        game.Host.Advance(0.5);
        Assert.False(tutorials.IsFTUEActive());
        Assert.Empty(player.Data.PlayerData.CompletedFTUES);

        tutorials.ShowFTUE("broken");
        Assert.False(tutorials.IsFTUEActive());
    }

    [Fact]
    public void A_step_that_is_over_at_once_leaves_the_next_one_to_be_stopped()
    {
        tutorials.AddFtueFromFile("""
            {"ftue": [{"id": "quick", "steps": [{"custom": true, "actionButton": "Paper"}, {"areaToHighlight": "Tutorial/List", "delay": 1}]},
                      {"id": "torn", "steps": [{"cus
            """);
        // The text breaks off inside the second flow. That logs one error, and the flow read
        // before it remains usable.
        Assert.Contains("Parsing error : ", Assert.Single(game.TakeErrors()));
        // The handler resumes from within its own call, so step 0 is over before the call that
        // showed it has returned. The abort must then stop the delayed step 1 and not the finished
        // one.
        tutorials.SetOnShowCustomFTUEStep("quick", "Paper", (_, _) => tutorials.ResumeGenericFTUEFlow());
        tutorials.ShowFTUE("quick");
        Assert.Equal("Tutorial/List", tutorials.activeFTUEStep);
        tutorials.AbortFTUE();
        game.Host.Advance(2);
        Assert.Empty(UICanvasRoot.Instance.PopupContainer.Children);
    }

    [Fact]
    public void Nobody_is_taught_who_was_not_chosen()
    {
        player.Data.PlayerData.CompletedFTUES.AddRange(["first", "second"]);
        tutorials.OnViewDoneLoading("home_loaded");
        Assert.False(tutorials.IsFTUEActive());
        // The flow marked as base is not started by its view and counts as completed without being
        // in the player's list.
        Assert.True(tutorials.CheckFTUECompleted("hidden"));
        player.Cas = null;
        // With Cas null and the flow already completed, asking for it by name starts nothing
        // either.
        tutorials.ShowFTUE("first");
        Assert.False(tutorials.IsFTUEActive());
    }

    [Fact]
    public void Every_step_of_the_shipped_tutorials_has_its_target_and_its_text()
    {
        var flows = FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile).ToArray();
        Assert.Empty(game.TakeErrors());
        Assert.Equal(13, flows.Length);
        // Building the templates under one root lets the targets be looked up by path without
        // opening the screens one by one.
        var everything = new SceneObject("Everything");
        foreach (var path in Templates.Paths) Templates.Create(path, everything);
        var missing = flows.SelectMany(flow => flow.Steps).Select(step => step.Target)
            .Where(target => target != null && everything.Find(target) == null);
        Assert.Empty(missing);

        foreach (var flow in flows)
            for (var i = 0; i < flow.Steps.Count; i++)
            {
                // Text keys use the zero-based index, so Steps[4] of drawing_ftue needs
                // drawing_ftue_step4.
                if (flow.Steps[i].showMascot)
                    Assert.True(Texts.Translator.Exists(Texts.Gamekeys, $"{flow.ID}_step{i}"), $"{flow.ID} {i}");
                if (flow.Steps[i].popupToShow is { } popup) Assert.NotNull(AssetManifest.GetPopupById(popup));
            }
    }
}

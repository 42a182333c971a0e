/*
 * Asks the player before somebody is reported or blocked. Each popup's Open hands the player's id
 * to PopupManager, OnShowing stores it, and the action button runs Confirm. Reports and blocks go
 * through Try, which keeps the popup open after a failure. A successful report leads to a second
 * popup that offers a block, which in turn opens the block question; a successful block leads
 * home.
 */
using System.Globalization;

namespace Pictaro.Screens;

/// <summary>A question about a player. Its texts begin with the name of its class.</summary>
public abstract class PlayerPopup : Popup
{
    TextGraphic failure = null!;

    protected long playerId { get; private set; }

    public override bool Takes(object?[] values) => values is [long];

    public static void Count(long playerId, string what, string step, string outcome = "") =>
        CvTrackManager.Instance.LogCounter(
            Stats.SocialActions, 1, what, step, BotManager.Instance.CheckIfBot(playerId) ? "bot" : "regular",
            ConvertInvariant.ToString(playerId), outcome);

    /// <summary>
    /// The class name is part of the text keys, as in BlockPlayerPopup_title, so renaming a class
    /// means renaming its texts. The action is at once the button's name, its text key and the
    /// label for logged errors.
    /// </summary>
    protected static SceneObject Build<TPopup>(SceneObject parent, string action, string mascot)
        where TPopup : PlayerPopup, new()
    {
        var name = typeof(TPopup).Name;
        var popup = parent.Popup(name, Tone.Ink, T(name + "_title"), mascot);
        var view = popup.Object.Add<TPopup>();
        popup.Paragraph("Text", T(name + "_text"));
        view.failure = popup.Paragraph("Failure", T("Player_Action_Failed"), color: Tone.Tomato.Edge);
        view.failure.Object.Active = false;
        popup.Button(action, T(action), Tone.Pale,
            clicked: () => view.Confirm().LogIfAnyErrors(Log<TPopup>.Instance, action));
        popup.Button("NotNow", T("Not_Now"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    protected abstract Task Confirm();

    protected override void OnShowing(object?[]? inData)
    {
        // A missing, null or non-numeric first value gives 0.
        playerId = long.TryParse($"{inData?.FirstOrDefault()}", CultureInfo.InvariantCulture, out var id) ? id : 0;
        // Clears the message that a failed try may have left from an earlier showing.
        failure.Object.Active = false;
    }

    /// <summary>Closes when the work has succeeded. Otherwise it says so, and stays for another try.</summary>
    protected async Task<bool> Try(string waiting, Task<bool> work)
    {
        // The work is already running when it is passed in, so another try needs a new task from
        // Confirm.
        var isDone = await PopupManager.Instance.BehindSpinner(work, waiting);
        failure.Object.Active = !isDone;
        if (isDone) Hide(false);
        return isDone;
    }
}

public sealed class ReportPlayerPopup : PlayerPopup
{
    public const string Id = "ReportPlayerPopup";

    BlobId? currentDrawing;

    public static SceneObject Build(SceneObject parent) => Build<ReportPlayerPopup>(parent, "Report", "think");

    /// <param name="currentDrawing">The one that is being guessed.</param>
    public static void Open(long playerId, BlobId? currentDrawing) =>
        PopupManager.Instance.Show(Id, [playerId, currentDrawing]);

    /// <summary>
    /// The second value may be null but must be present: an id alone does not match.
    /// </summary>
    public override bool Takes(object?[] values) => values is [long, BlobId or null];

    protected override void OnShowing(object?[]? inData)
    {
        base.OnShowing(inData);
        currentDrawing = inData?.ElementAtOrDefault(1) as BlobId;
    }

    protected override async Task Confirm()
    {
        // Try has closed this popup by the time it returns true, so the next one opens after it. A
        // failed report is not counted as confirmed.
        if (!await Try("Report_Player_loading", Report())) return;
        ReportPlayerConfirmationPopup.Open(playerId);
        Count(playerId, "report", "confirm");
    }

    async Task<bool> Report()
    {
        // Nothing is sent for a bot, yet it passes as a success, so the player gets the same
        // confirmation as for a person.
        if (BotManager.Instance.CheckIfBot(playerId)) return true;
        var info = new JsonObject { ["offender"] = playerId, ["reporter"] = LambdaService.PlayerId };
        // The link is added only when a drawing came along; otherwise the report goes without one.
        if (currentDrawing is { } drawing)
            info["imageUrl"] = ComplianceManager.GetDrawingLink(drawing.UserId.Value, drawing.BlobName);
        var report = new CreateParameters(
            new(playerId), [CategoryCode.Other], new ReportService("profile")) { OtherInfo = info };
        return (await Game.Cvk.CsReport.Create(report)).IsSuccessful;
    }
}

public sealed class ReportPlayerConfirmationPopup : PlayerPopup
{
    public const string Id = "ReportPlayerConfirmationPopup";

    public static SceneObject Build(SceneObject parent) =>
        Build<ReportPlayerConfirmationPopup>(parent, "Block", "wave");

    public static void Open(long playerId) => PopupManager.Instance.Show(Id, [playerId]);

    /// <summary>
    /// Agreeing here blocks nobody yet: it closes this popup and puts the question of
    /// BlockPlayerPopup.
    /// </summary>
    protected override Task Confirm()
    {
        Hide(false);
        BlockPlayerPopup.Open(playerId);
        return Task.CompletedTask;
    }
}

public sealed class BlockPlayerPopup : PlayerPopup
{
    public const string Id = "BlockPlayerPopup";

    public static SceneObject Build(SceneObject parent) => Build<BlockPlayerPopup>(parent, "Block", "think");

    public static void Open(long playerId) => PopupManager.Instance.Show(Id, [playerId]);

    protected override async Task Confirm()
    {
        // After a failure the popup stays open, and neither the way home nor the count of a
        // success is reached.
        if (!await Try("LoadingIndicatorPopup_BlockingPlayer", FriendManager.Instance.Block(playerId))) return;
        GameStateManager.Home();
        Count(playerId, "block", "confirm", "success");
    }
}

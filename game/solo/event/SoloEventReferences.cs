/*
 * Ties the ids and types of the solo mode's parts to the code that builds them. Shipped holds the
 * data files, the event card and the popups by id; Register lets the base do its part first, then
 * adds the two screens by type and the reminder toast by its template path. The Build methods are
 * handed over here, not called.
 */
namespace Pictaro.Solo;

/// <summary>The files, screens and popups of the solo mode.</summary>
public sealed class SoloEventReferences() : EventReferences(EventType.SOLO_MODE)
{
    /// <summary>
    /// Popups are opened by these ids, as SoloModeFeatureUIScreen does with "SoloRoundIntroPopup",
    /// so an id changed here must change at its callers too.
    /// </summary>
    public static readonly SoloEventReferences Shipped = new()
    {
        eventMetaFiles = [new("event_data", "data/solo.json"), new("levels", "data/solo-levels.json")],
        Card = SoloModeMetaItem.Build,
        popupInfos =
        [
            new("solo_mode_motd", SoloEventMotdPopup.Build),
            new("SoloRoundIntroPopup", SoloRoundIntroPopup.Build),
            new(SoloHintPopup.Id, SoloHintPopup.Build),
            new(SoloWordRevealPopup.Id, SoloWordRevealPopup.Build),
            new(SoloDrawingGoBackPopup.Id, SoloDrawingGoBackPopup.Build),
            new(SoloStarRewardPopup.Id, SoloStarRewardPopup.Build),
            new(SoloMilestoneRewardPopup.Id, SoloMilestoneRewardPopup.Build),
            new("SoloRoundEndedPopup", SoloRoundEndedPopup.Build),
            new("SoloWordLimitReachedPopup", SoloWordLimitReachedPopup.Build),
            new("SoloEventEndedPopup", SoloEventEndedPopup.Build),
        ],
    };

    public override void Register()
    {
        base.Register();
        AssetManifest.AddScreen<SoloModeFeatureUIScreen>(SoloModeFeatureUIScreen.Build);
        AssetManifest.AddScreen<SoloDrawingScreen>(SoloDrawingScreen.Build);
        Templates.Register(SoloEventReminderToaster.Template, SoloEventReminderToaster.Build);
    }
}

/*
 * Builds the quest's card for the home carousel and keeps its count, bar and remaining time up to
 * date. Build lays out the offer and a white pad, then Refresh reads the values from
 * QuestEventManager, at once and again every second.
 */
namespace Pictaro.Events;

/// <summary>The quest's card on the home page.</summary>
public sealed class QuestEventCarousel : HoppingCard
{
    TextGraphic progressCount = null!, eventTimer = null!;
    ProgressBar progressSlider = null!;

    public static void Build(CarouselItem item)
    {
        var card = Card(item, Tone.Tomato);
        var view = card.Object.Add<QuestEventCarousel>();
        Offer(card, T("QuestEventCarousel_Title"), T("QuestEventCarousel_CTA"), Tone.White, item.onClick);
        var pad = card.Panel("Pad", Theme.White, Theme.CardRadius).At(372, 28, 290, 358);
        // Lets a press on the pad through to the card beneath, which would otherwise be dead in
        // this area.
        pad.BlocksPointer = false;
        view.Hopper = pad.Image("Flag", "token-quest", 104, 104).At(24, 26).Box;
        view.progressCount = pad.Text("Count", "", TextSize.Title, Theme.Ink).At(132, 46, 140, 64);
        pad.Label("Won", T("QuestEventCarousel_TasksCompleted"), color: Theme.Soft).At(16, 136, 258, 40);
        view.progressSlider = pad.ProgressBar("Bar", 0, Tone.Tomato).At(24, 184, 242);
        pad.Label("EndsIn", T("Event_Ends_In"), color: Theme.Soft).At(16, 244, 258, 40);
        view.eventTimer = pad.Text("Time", "", color: Theme.Ink, bold: true).At(16, 286, 258, 48);
        card.Object.EverySecond(view.Refresh);
        // Fills the texts, which were built empty, without waiting for the timer.
        view.Refresh();
    }

    void Refresh()
    {
        var quest = QuestEventManager.Instance;
        progressCount.Text = quest.GetEventProgress;
        progressSlider.Value = quest.CompletedShare;
        eventTimer.Text = quest.GetTimeLeftForEventAsFormattedString;
    }
}

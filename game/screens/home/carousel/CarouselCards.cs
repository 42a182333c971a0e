/*
 * Puts the contents on the carousel cards for a quick match, an invitation and a recommended
 * player, and animates them when they come to the front. A static Build draws onto the item
 * through Card, adds its own class as a component and hands it the Hopper, the part that will
 * jump. PlayFocusAnimation later starts the hop and the text reveal, and StopFocusAnimation ends
 * both. Hopper starts as null, so Build has to set it before a focus animates.
 */
namespace Pictaro.Screens;

/// <summary>When the player brings their card to the front, one part hops and the offer is spelt out.</summary>
public abstract class HoppingCard : CarouselItemUtility
{
    const float Seconds = 0.42f, Height = 22, LettersPerSecond = 50;

    Tween? hop;
    bool isSeen;

    protected Box Hopper { get; set; } = null!;

    public override void PlayFocusAnimation(bool isFocused)
    {
        // An unfinished hop has to end before Hopper.Position is read below. Lift adds nothing at
        // part 1, so the end of a hop is the resting place; a position read in mid-hop would
        // become the new rest, and the part would creep away with each focus.
        StopFocusAnimation();
        if (!isFocused || !isSeen) return;
        // Offer adds the TextReveal. The card of a recommended player is built without it and only
        // hops.
        Object.GetBelow<TextReveal>()?.Reveal();
        var rest = Hopper.Position;
        hop = Tween.Float(0, 1, Seconds, Lift, Object).With(Ease.Linear);

        // A parabola over the resting place: 0 at part 0, 4 * 22 * 0.25 * 0.75 = 16.5 at a
        // quarter, the full 22 at half, and 0 again at part 1.
        void Lift(float part) => Hopper.Position = rest + new Vector2(0, 4 * Height * part * (1 - part));
    }

    public override void StopFocusAnimation()
    {
        hop?.Finish();
        Object.GetBelow<TextReveal>()?.Finish();
    }

    /// <summary>A card that is in front from the start has been brought there by nobody.</summary>
    protected override void Started() => isSeen = true;

    protected static CardButton Card(CarouselItem item, Tone tone) => item.CardButton(
        "Block", tone, item.Box.Width, CarouselSnapMenu.CardHeight, Theme.LargeEdge, Theme.CardRadius, item.onClick);

    /// <summary>The left half of a wide card.</summary>
    protected static void Offer(CardButton card, string text, string action, Tone tone, QuickAction clicked)
    {
        var offer = card.Paragraph("Line", text, TextSize.Title, align: Alignment.MiddleLeft).At(38, 26, 316, 220);
        offer.Weight = FontWeight.Bold;
        offer.LineHeight = 1.2f;
        offer.ShrinkTo = TextSize.Steps;
        offer.Object.Add<TextReveal>().FadeSpeed = LettersPerSecond;
        card.Button("Button", action, tone, clicked: clicked).At(40, 262, 284, 124);
    }
}

/// <summary>Leads to a quick match.</summary>
public sealed class RandomMatchCarousel : HoppingCard
{
    public static void Build(CarouselItem item)
    {
        var card = Card(item, Tone.Sun);
        Offer(card, T("Play_Someone_New"), T("StartGameButton_Start"), Tone.Ink, item.onClick);
        card.Object.Add<RandomMatchCarousel>().Hopper = card.Image("Mascot", "mascot-wave", 340, 340).At(336, 14).Box;
        var box = card.Block("ToyBox", Tone.Tomato).At(356, 238, 304, 146);
        box.BlocksPointer = false;
        box.Panel("Circle", Theme.White, 27).At(42, 40, 54, 54);
        box.Panel("Square", Tone.Sun.Face, 12).At(126, 41, 52, 52);
        box.Icon("Triangle", "confetti-triangle", 64).At(202, 34).Recolour = true;
        PinnedBadge.Show(card.Group("Worn").At(452, 40, 192, 192), LambdaService.PlayerId);
    }
}

public sealed class InviteFriendsCarousel : HoppingCard
{
    public static void Build(CarouselItem item)
    {
        var card = Card(item, Tone.Jade);
        Offer(card, T("Referral_Title"), T("Invite"), Tone.White, item.onClick);
        var pad = card.Panel("Pad", Theme.White, Theme.CardRadius).At(392, 74, 260, 260);
        pad.Image("Friends", "tab-friends", 200, 200);
        // The picture lies inside the pad, so moving the pad's box takes it along.
        card.Object.Add<InviteFriendsCarousel>().Hopper = pad.Box;
    }
}

/// <summary>A player, and why he is recommended.</summary>
public sealed class RecommendedPlayersCarouselItem : HoppingCard
{
    public static void Build(CarouselItem item, CardProperties? cardProperties)
    {
        var card = Card(item, Tone.Cobalt);
        var portrait = card.Portrait("Picture", 200, rim: true).At(72, 44);
        portrait.ShowPlayer(item.playerID);
        card.Text("Name", TextGraphic.Escape(item.playerName), TextSize.Title).At(16, 266, 312, 60);
        card.Label("Line", CardStyle.Label(cardProperties)).At(16, 328, 312, 40);
        card.Object.Add<RecommendedPlayersCarouselItem>().Hopper = portrait.Box;
    }
}

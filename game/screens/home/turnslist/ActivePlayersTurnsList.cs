/*
 * Draws a game or a recommended player as a card, either a row from BuildRow or a narrow upright
 * card from BuildUpright. Both hand their portrait and button to Init, which stores the item and
 * settles what the button says. While the opponent is to move, it is a nudge button kept current
 * by RefreshNudgeText; otherwise it names the next step, and the card itself can be pressed too.
 * Those presses end in OnClick, which passes them to the item's OnSelect.
 */
namespace Pictaro.Screens;

/// <summary>The card of a game or of a recommended player. Its colour tells what comes next.</summary>
public sealed class ActivePlayersTurnsList : TurnsMenuUtility
{
    const string Source = "active_turns";

    PushButton button = null!;

    public TurnsMenuItem Item { get; private set; } = null!;

    /// <summary>A row over the width of the screen.</summary>
    public static ActivePlayersTurnsList BuildRow(INode parent, TurnsMenuItem item)
    {
        var isWaiting = item.MenuType == TurnMenuType.THEIR_TURN;
        // Without a handler the card gets null, not a function that would fail when pressed.
        QuickAction? delete = item.OnDeleteGameClick == null
            ? null
            : () => item.OnDeleteGameClick(item.GameId, item.PlayerId);
        var card = parent.PlayerCard("Card_" + item.PlayerName, "", LineOf(item), isWaiting, delete);
        card.Name.Text = TextGraphic.Escape(item.PlayerName);
        if (item.MenuType != TurnMenuType.RECOMMENDED) Streak(card.Heading, item);
        card.Portrait.Object.Add<HitArea>();
        card.Portrait.Object.Add<CvButton>()
            .OnPointerUpEvent.AddListener(() => GameStateManager.GoToProfileOf(item.PlayerId));
        return card.Object.Add<ActivePlayersTurnsList>().Init(item, card.Portrait, card.Button);
    }

    /// <summary>A narrow card for lists that scroll sideways.</summary>
    public static ActivePlayersTurnsList BuildUpright(INode parent, TurnsMenuItem item)
    {
        var card = parent.Block("Card_" + item.PlayerName, Tone.White, radius: Theme.CardRadius).Sized(296, 468);
        var portrait = card.Portrait("Picture", 156).At(70, 30);
        card.Text("Name", TextGraphic.Escape(item.PlayerName), TextSize.Head).At(16, 202, 264, 56).Ellipsis = true;
        if (item.MenuType == TurnMenuType.RECOMMENDED) card.Label("Line", LineOf(item)).At(16, 262, 264, 44);
        else Streak(card.Row("Line").At(16, 262, 264, 44), item);
        var button = card.Button("Button", "", Tone.Cobalt, ButtonSize.Medium).At(20, 322, 256, 112);
        return card.Object.Add<ActivePlayersTurnsList>().Init(item, portrait, button);
    }

    /// <summary>Shows whether the opponent can be nudged now.</summary>
    public void RefreshNudgeText()
    {
        if (Item.MenuType != TurnMenuType.THEIR_TURN) return;
        // Without a word the button still shows the nudge, but disabled. With one it is enabled
        // while CanBeNudged says so, and otherwise disabled with a check mark. CanBeNudged is
        // asked afresh on each call, whereas HasWord is fixed in the item.
        var isNudged = Item.HasWord && !Item.CanBeNudged();
        button.Text = T(isNudged ? "THEIR_TURN_NUDGED_TEXT" : "THEIR_TURN_TEXT");
        button.Icon = isNudged ? "icon-check" : "icon-nudge";
        button.Interactable = Item.HasWord && !isNudged;
    }

    /// <summary>
    /// Meant to run once per card: scales multiply, so a second call would bring the button to 0.8
    /// * 0.8 = 0.64 and shrink the card's box again.
    /// </summary>
    public override void AdjustTabletUI()
    {
        Shrink("Streak", 0.7f, new(-0.2f, 0));
        Shrink("Picture", 0.9f, new(0, 0.12f));
        Shrink("Button", 0.8f, new(0, 0.3f));
        Shrink("Name", 0.8f, new(0, 0.1f));
        base.AdjustTabletUI();

        void Shrink(string name, float scale, Vector2 shareOfSize)
        {
            // Parts may be missing: a recommended player, for one, is given no streak.
            if (Object.Find(name)?.Box is not { } part) return;
            part.Scale *= scale;
            part.Position += shareOfSize * part.Size;
        }
    }

    ActivePlayersTurnsList Init(TurnsMenuItem item, Portrait portrait, PushButton action)
    {
        // Item and button are set first because RefreshNudgeText reads both.
        Item = item;
        button = action;
        portrait.ShowPlayer(item.PlayerId);
        if (item.PlayerPicSprite is { } picture) portrait.Show(picture);
        button.OnPointerUpEvent.AddListener(OnClick);
        if (item.MenuType == TurnMenuType.THEIR_TURN)
        {
            RefreshNudgeText();
            return this;
        }
        (button.Text, button.Icon, button.Tone) = item.Step switch
        {
            GameMode.MODE_WORD_SELECTION => (T("Game_Draw"), "icon-draw", Tone.Tomato),
            GameMode.MODE_GUESSING => (T("Game_Guess"), "icon-guess", Tone.Cobalt),
            GameMode.MODE_PLAYBACK => (T("Game_Watch"), "icon-watch", Tone.Jade),
            _ => (T("PlayButton_Play"), "icon-play", Tone.Cobalt),
        };
        // Not reached while the opponent is to move, so a press beside the nudge button does not
        // count as one.
        Object.Get<Block>()!.Pressed(OnClick);
        return this;
    }

    void OnClick() => Item.OnSelect?.Invoke(Item.GameId, Item.PlayerId, Item.PlayerName, Source);

    static void Streak(INode line, TurnsMenuItem item) =>
        line.Amount("Streak", "flame", ConvertInvariant.ToString(item.StreakLength));

    /// <summary>
    /// The first match wins. Recommended players come first, so their Step does not matter, and the
    /// THEIR_TURN lines stand before those for whatever type is left, which would tell the player
    /// to draw when the opponent has to.
    /// </summary>
    static string LineOf(TurnsMenuItem item) => (item.MenuType, item.Step) switch
    {
        (TurnMenuType.RECOMMENDED, _) => CardStyle.Label(item.CardProperties),
        (TurnMenuType.THEIR_TURN, GameMode.MODE_WORD_SELECTION) => T("Game_They_Draw_Text"),
        (TurnMenuType.THEIR_TURN, _) => T("Game_They_Guess_Text"),
        (_, GameMode.MODE_WORD_SELECTION) => T(item.HasBegunDrawing ? "Game_Draw_Begun_Text" : "Game_Draw_Text"),
        (_, GameMode.MODE_GUESSING) => T("Game_Guess_Text"),
        (_, GameMode.MODE_PLAYBACK) => T("Game_Watch_Text"),
        _ => T("YOUR_TURN_TEXT"),
    };
}

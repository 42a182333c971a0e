namespace Pictaro.Screens;

/// <summary>What every card of a turns list is.</summary>
public class TurnsMenuUtility : Component
{
    public virtual void AdjustTabletUI() => this.Sized(0.8f * Box.Width, 0.95f * Box.Height);
}

/// <summary>A list of games, recommended players and other ways to a game.</summary>
public sealed class TurnsMenu : Component
{
    readonly List<ActivePlayersTurnsList> cards = [];
    SceneObject container = null!;
    bool isSideways;

    public IEnumerable<TurnsMenuItem> Items => cards.Select(card => card.Item);

    public override SceneObject Inside => container;

    /// <summary>Makes a row or column into such a list. Cards that stand side by side are narrow.</summary>
    public static TurnsMenu In(INode container, bool sideways = false)
    {
        var menu = container.Object.Add<TurnsMenu>();
        menu.container = container.Inside;
        menu.isSideways = sideways;
        return menu;
    }

    public void ClearMenu()
    {
        cards.Clear();
        foreach (var child in container.Children.ToArray()) child.DestroyNow();
    }

    /// <summary>Takes the cards of these off. False when there are none.</summary>
    public bool Drop(Predicate<TurnsMenuItem> isOver)
    {
        var dropped = cards.FindAll(card => isOver(card.Item));
        foreach (var card in dropped) card.Object.Destroy();
        return cards.RemoveAll(dropped.Contains) > 0;
    }

    /// <summary>Lays the list out at once, for whoever wants to scroll in it.</summary>
    public void RebuildMenu() => Layout.RebuildNow(container.Box);

    /// <summary>After all others, unless it has a place among them.</summary>
    public void AddMenuItem(TurnsMenuItem item, int place = int.MaxValue)
    {
        using (Scene.Build())
        {
            var card = isSideways
                ? ActivePlayersTurnsList.BuildUpright(this, item)
                : ActivePlayersTurnsList.BuildRow(this, item);
            card.Object.SiblingIndex = place;
            cards.Add(card);
        }
        // An open window draws its games anew all night, and nobody sees them.
        if (item.GameId != "" && !Renewal.IsPlayerGone)
            LogSelection(item, "active_game").LogIfAnyErrors(Log<TurnsMenu>.Instance, "game_selection");
    }

    /// <summary>The card for a quick match, or the one for inviting friends.</summary>
    public void AddMenuItem(TurnMenuType type, Action<SurfacingPoints> onSelectCard)
    {
        QuickAction clicked = () => onSelectCard(SurfacingPoints.TURNSLIST);
        var isMatch = type == TurnMenuType.MATCHME;
        var card = isMatch
            ? this.Option("RandomMatch", Tone.White, "icon-dice",
                T("start_game_random"), T("start_game_random_text"), clicked)
            : this.Option("InviteFriends", Tone.White, "icon-invite",
                T("Referral_Title"), T("Referral_Card_Text"), clicked);
        card.Object.Add<TurnsMenuUtility>();
        if (isMatch) PinnedBadge.Show(card.Object.Find("Pad")!, LambdaService.PlayerId);
    }

    /// <summary>A title over the cards that follow, with their number if that is worth telling.</summary>
    public void AddHeading(string name, string text, int count = 0)
    {
        var row = this.Group(name).Sized(PlayerCard.Width, 68).Row("Line", 16, Alignment.MiddleLeft).At(0, 12, 640, 56);
        row.Text("Title", text, TextSize.Head);
        if (count > 0) row.Tag("Count", ConvertInvariant.ToString(count), Tone.Ink);
    }

    public void RefreshNudgeTexts()
    {
        foreach (var card in cards) card.RefreshNudgeText();
    }

    /// <summary>Reports a game with what the player has to do in it.</summary>
    public static async Task LogSelection(TurnsMenuItem item, string realm)
    {
        var isBot = GameManager.Instance.GetGameFromCache(item.GameId) is { Data.GameType: GameType.BOT };
        var step = await GameManager.Instance.DrawOrGuessForStats(item.PlayerId);
        CvTrackManager.Instance.LogCounter("game_selection", item.PlayerId, realm, "click",
            isBot ? "bot" : "regular", step,
            ConvertInvariant.ToString(item.StreakLength));
    }

    /// <summary>A day may have passed behind another page.</summary>
    protected override void OnEnabled() => RefreshNudgeTexts();
}

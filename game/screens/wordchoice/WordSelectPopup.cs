namespace Pictaro.Screens;

public enum WordSelectAction { NONE, WORD_SELECT, OPEN_SPECIAL_CATEGORY }

/// <summary>What the popup with the words is opened with.</summary>
/// <param name="OnRefreshClick">Buys new words, which come by <see cref="WordSelectPopup.ReInitWordMenu"/>.</param>
public sealed record WordOffer(IReadOnlyList<WordModel> Words, int RefreshFee, Action OnRefreshClick)
{
    /// <summary>Whoever has none yet cannot close the popup.</summary>
    public bool HasSelectedWord { get; init; }
    public AdOffer? RefreshAd { get; init; }

    /// <summary>Empty on a day without special words.</summary>
    public string SpecialCategory { get; init; } = "";

    /// <summary>None where the list is open to all, and each of its words is paid.</summary>
    public int? SpecialCategoryFee { get; init; }
    public Action? SpecialCategoryAccess { get; init; }
    public AdOffer? SpecialCategoryAd { get; init; }

    /// <summary>None until the art book is open.</summary>
    public ArtBookOffer? ArtBook { get; init; }
}

/// <summary>
/// Where the player picks what to draw. Answers with a <see cref="WordSelectAction"/> and the word.
/// </summary>
public sealed class WordSelectPopup : Popup, IOffer
{
    public const string Id = "word_select";

    /// <summary>Until new words have been read. A hand that goes on pressing would pay for others.</summary>
    const float ReadingSeconds = 1.5f;

    WordOffer offer = new([], 0, () => { });
    WordMenu wordMenu = null!;
    ArtBookCategoryWordSelectMenu artBookSection = null!;
    PushButton closeButton = null!, refreshButton = null!, specialCategoryButton = null!;
    CvButton specialCategoryRow = null!;
    Amount refreshPrice = null!;
    AdCooldownButton refreshAd = null!, specialCategoryAd = null!;
    SceneObject specialWordSelectMenuContainer = null!;
    TextGraphic categoryName = null!;
    bool showedSelectionFTUE;

    static CvTrackManager Track => CvTrackManager.Instance;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("WordSelectPopup", Tone.Tomato, T("Word_Select_Title"), "think", closable: true);
        var view = popup.Object.Add<WordSelectPopup>();
        view.closeButton = popup.Close!;
        view.closeButton.OnPointerUpEvent.AddListener(() => view.Hide(true));
        DrawingScreen.AddBackButton(popup.Object);
        popup.Object.Chip("Coins", "coin", "").ShowsCoins().Hug(width: true)
            .Pin(Alignment.UpperRight, -Theme.Margin, 144);
        var toast = popup.Object.Toast("Toast");
        view.artBookSection = ArtBookCategoryWordSelectMenu.Build(popup);
        view.wordMenu = WordMenu.Build(popup);
        view.BuildRefresh(popup, toast);
        view.BuildSpecialCategory(popup, toast);
        return popup.Object;
    }

    public static void Open(WordOffer offer, PopupClosed closed) => PopupManager.Instance.Show(Id, [offer], closed);

    public override bool Takes(object?[] values) => values is [WordOffer];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [WordOffer given, ..]) Fill(given);
        showedSelectionFTUE = !FTUEManager.Instance.CheckFTUECompleted("word_select_ftue");
        return base.Show(inData, callback);
    }

    /// <summary>Without a word there is only the way that the arrow leads.</summary>
    public override void GoBack()
    {
        if (offer.HasSelectedWord) Hide(true);
        else GameStateDrawing.OnTop?.DrawingScreenView.onBackButtonClicked();
    }

    public override void Hide(bool cancelled, object?[]? outData)
    {
        if (PopupManager.Instance.IsPopUpActive("starting_game")) return;
        if (!cancelled || offer.HasSelectedWord) base.Hide(cancelled, outData);
    }

    /// <summary>They have been paid for.</summary>
    public void ReInitWordMenu(IReadOnlyList<WordModel> words)
    {
        offer = offer with { Words = words };
        wordMenu.ReplaceWords(words);
        ShownAt = Engine.RealTime;
        refreshButton.Interactable = false;
        Run(DelayRoutineManager.StartAfterDelay(ReadingSeconds, () => refreshButton.Interactable = true));
    }

    /// <summary>The words of another category of the art book.</summary>
    public void UpdateUI(IReadOnlyList<WordModel> words)
    {
        Fill(offer with { Words = words });
        ShownAt = Engine.RealTime;
    }

    /// <summary>The words stay as they are under the player's hand.</summary>
    public void ShowPrices(WordOffer given)
    {
        offer = given;
        refreshPrice.Text = ConvertInvariant.ToString(offer.RefreshFee);
        refreshButton.At(0, 0, offer.RefreshAd == null ? WordItem.Width : 552);
        refreshAd.Show(offer.RefreshAd is { } ad ? ad with { Watch = ad.Watch + CountRefresh } : null);

        specialWordSelectMenuContainer.Active = offer.SpecialCategory != "";
        categoryName.Text = offer.SpecialCategory;
        specialCategoryButton.Icon = offer.SpecialCategoryFee == null ? "icon-next" : "coin";
        specialCategoryButton.Text = offer.SpecialCategoryFee is { } fee ? ConvertInvariant.ToString(fee) : "";
        var film = offer.SpecialCategoryFee == null ? null : offer.SpecialCategoryAd;
        specialCategoryAd.Show(film);
        // The whole row can be pressed, as those above. Beside a film it would take coins from whoever just misses that.
        specialCategoryRow.Enabled = film == null;
    }

    protected override void OnShowing(object?[]? inData) => artBookSection.AskForRepurchaseIfExpired();

    void BuildRefresh(PopupBox popup, Toast toast)
    {
        var row = popup.Group("Refresh").Sized(WordItem.Width, 112);
        refreshButton = row.Button("NewWords", T("New_Words"), Tone.White, ButtonSize.Medium,
            "icon-new-word", onRefreshClicked);
        refreshButton.Object.Add<PaidAtOnce>();
        refreshPrice = refreshButton.Amount("Price", "coin", "", TextSize.Head);
        var ad = row.Button("NewWordsAd", "", Tone.Jade, ButtonSize.Medium).At(576, 0, 264);
        refreshAd = AdCooldownButton.On(ad, toast);
    }

    void BuildSpecialCategory(PopupBox popup, Toast toast)
    {
        var field = popup.Panel("SpecialCategory", Theme.SunField).Sized(WordItem.Width, 128);
        specialWordSelectMenuContainer = field.Object;
        categoryName = field.Text("Name", "", TextSize.Head, align: Alignment.MiddleLeft).At(32, 18, 330, 54);
        field.Label("Line", T("Special_Words"), align: Alignment.MiddleLeft).At(32, 70, 330, 38);
        var buttons = field.Row("Buttons", 14, Alignment.MiddleRight).Fill(366, 0, 20, 0);
        specialCategoryAd = AdCooldownButton.On(buttons.Button("OpenAd", "", Tone.White, ButtonSize.Small), toast);
        specialCategoryButton = buttons.Button("Open", "", Tone.White, ButtonSize.Small,
            clicked: OnSpecialCategoryOpenClicked);
        specialCategoryButton.Object.Add<PaidAtOnce>();
        specialCategoryRow = field.Object.Add<CvButton>();
        field.Object.Add<PaidAtOnce>();
        specialCategoryRow.OnPointerUpEvent.AddListener(OnSpecialCategoryOpenClicked);
        field.Object.Add<SinkTransition>().Block = specialCategoryButton.Block;
    }

    void Fill(WordOffer given)
    {
        closeButton.Object.Active = given.HasSelectedWord;
        artBookSection.Init(given.ArtBook);
        refreshButton.Interactable = true;
        wordMenu.Init(given.Words,
            new(OnWordClicked) { ShowsArtBookCategory = ArtBookManager.Instance.CategoryInUse == null });
        ShowPrices(given);
    }

    void OnWordClicked(WordModel word)
    {
        Hide(false, [WordSelectAction.WORD_SELECT, word]);
        var player = PlayerManager.Instance;
        Track.LogCounter("word_select", player.PlayerXP, word.WordText, word.Difficulty.ToString(),
            ConvertInvariant.ToString(player.Level), offer.SpecialCategory, WordMenu.Joined(offer.Words));
        if (showedSelectionFTUE) Track.LogCounter("tutorial", 1, "step_9", "word_selected", "line", "easy");
    }

    void onRefreshClicked()
    {
        // With a quick server it would pay for other words again.
        if (PointerInput.Primary.IsRepeated) return;
        CountRefresh();
        offer.OnRefreshClick();
    }

    void CountRefresh() => Track.LogCounter("word_select", 1, "refresh_word", "click",
        ConvertInvariant.ToString(offer.RefreshFee), variety: WordMenu.Joined(offer.Words));

    void OnSpecialCategoryOpenClicked()
    {
        if (offer.SpecialCategoryFee == null) Hide(false, [WordSelectAction.OPEN_SPECIAL_CATEGORY]);
        // Whoever clicks on and on has not seen what he would pay for.
        else if (!PointerInput.Primary.IsRepeated) offer.SpecialCategoryAccess?.Invoke();
    }
}

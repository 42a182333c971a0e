/*
 * Shows the special words in pages over one fixed set of rows, and reports the picked word through
 * the offer's callback. Show builds the rows from the first page; Turn then only swaps words in
 * them and hides those left over. The offer and pageIndex are the shared state: prices, paging and
 * reports read them when needed. A cancel goes through a short delay before the base is told, any
 * other close goes at once.
 */
namespace Pictaro.Screens;

/// <summary>What the popup with the special words is opened with.</summary>
public sealed record SpecialWordOffer(
    string Category, IReadOnlyList<WordModel> Words, int Fee, Action<WordModel> SpecialWordClick)
{
    /// <summary>These are taken at once.</summary>
    public IReadOnlyCollection<WordModel> PaidWords { get; init; } = [];
    public bool EnableAds { get; init; }
}

/// <summary>The special words of the day, five on a page. Stays open when one is picked.</summary>
public sealed class SpecialWordSelectPopup : Popup, IPage
{
    public const string Id = "special_word_select";

    const int PageSize = 5;
    const float CancelDelay = 0.5f;

    SpecialWordOffer offer = null!;
    PopupBox box = null!;
    WordMenu wordMenu = null!;
    PushButton previous = null!, next = null!;
    PageDots dots = null!;
    Routine? cancelling;
    int pageIndex;

    static CvTrackManager Track => CvTrackManager.Instance;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SpecialWordSelectPopup", Tone.Tomato, T("Special_Words"), closable: true);
        var view = popup.Object.Add<SpecialWordSelectPopup>();
        view.box = popup;
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        DrawingScreen.AddBackButton(popup.Object);
        popup.Object.Chip("Coins", "coin", "").ShowsCoins().Hug(width: true)
            .Pin(Alignment.UpperRight, -Theme.Margin, 144);
        view.wordMenu = WordMenu.Build(popup);

        var pages = popup.Group("Pages").Sized(WordItem.Width, Theme.Touch);
        view.previous = pages.IconButton("Previous", "icon-back", Tone.Pale, true, () => view.Turn(-1))
            .Pin(Alignment.MiddleLeft);
        view.dots = pages.PageDots("Dots", 1).Pin(Alignment.MiddleCenter);
        view.next = pages.IconButton("Next", "icon-next", Tone.Pale, true, () => view.Turn(1))
            .Pin(Alignment.MiddleRight);
        view.previous.TakesQuickClicks = view.next.TakesQuickClicks = true;
        return popup.Object;
    }

    public static void Open(SpecialWordOffer offer, PopupClosed closed) =>
        PopupManager.Instance.Show(Id, [offer], closed);

    public override bool Takes(object?[] values) => values is [SpecialWordOffer];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is not [SpecialWordOffer given, ..]) return base.Show(inData, callback);
        offer = given;
        box.Title!.Text = offer.Category;
        // Rows are made for the first page only and used again for later ones, which is enough
        // since no page is longer than the first. PriceOf looks up the offer at each call, so a
        // fee changed later reaches the rows without building them anew.
        wordMenu.Init(offer.Words.Take(PageSize), new(OnWordClicked)
        {
            IsSpecialWord = true,
            PriceOf = word => offer.PaidWords.Contains(word) ? 0 : offer.Fee,
            ShowsAdIcon = offer.EnableAds,
            ClearCanvasOnSelect = false,
        });
        ShowPage(0);
        Track.LogCounter("word_select", 1, "special_category", "view", WordMenu.Joined(offer.Words));
        return base.Show(inData, callback);
    }

    /// <summary>Of the words that are not paid yet. The page stays as it is.</summary>
    public void ShowPrice(int fee)
    {
        offer = offer with { Fee = fee };
        // Giving a row its own word again makes it ask PriceOf once more; paid words still come
        // out at 0.
        foreach (var item in wordMenu.WordItems) item.ReplaceWord(item.Word);
    }

    /// <summary>
    /// Whoever cancels is answered a moment later; the box goes at once, and the dark ground stays until then.
    /// </summary>
    public override void Hide(bool cancelled, object?[]? outData)
    {
        if (!cancelled)
        {
            Close(false, outData);
            return;
        }
        // A second cancel during the delay would otherwise start another one and answer twice.
        if (cancelling != null) return;
        var window = box.Window.Get<CanvasGroup>()!;
        window.BlocksPointer = false;
        Tween.Fade(window, 0, Motion.PopupOut.Seconds);
        // The answer to a cancel is a single false; the outData given to Hide is dropped.
        cancelling = Run(DelayRoutineManager.StartAfterDelay(CancelDelay, () => Close(true, [false])));
    }

    void Close(bool cancelled, object?[]? outData)
    {
        // A close that comes during the delay must end it, or the cancelled answer would follow.
        // Clearing the field lets the next cancel start.
        Stop(cancelling);
        cancelling = null;
        base.Hide(cancelled, outData);
    }

    void Turn(int pages)
    {
        // This must come first, as the line below skips by the new pageIndex. On a short last page
        // the words run out early, and the rows without one keep their old word, already hidden.
        ShowPage(pageIndex + pages);
        wordMenu.ReplaceWords(offer.Words.Skip(pageIndex * PageSize));
    }

    void ShowPage(int page)
    {
        pageIndex = page;
        // Counts the words from this page on. With 12 words, page 2 has 12 - 10 = 2 left: two rows
        // show, Next is off, and there are (12 + 4) / 5 = 3 dots. The page is not clamped;
        // switching off the buttons at both ends keeps it in range.
        var left = offer.Words.Count - page * PageSize;
        for (var i = 0; i < wordMenu.WordItems.Count; i++) wordMenu.WordItems[i].Enable(i < left);
        previous.Interactable = page > 0;
        next.Interactable = left > PageSize;
        dots.Count = (offer.Words.Count + PageSize - 1) / PageSize;
        dots.Page = page;
    }

    void OnWordClicked(WordModel word)
    {
        // The callback runs before the report, so level, XP and fee are logged as it leaves them.
        offer.SpecialWordClick(word);
        var player = PlayerManager.Instance;
        Track.LogCounter("word_select", player.PlayerXP, "special_category", word.Difficulty.ToString(),
            ConvertInvariant.ToString(player.Level), ConvertInvariant.ToString(offer.Fee),
            WordMenu.Joined(offer.Words));
    }
}

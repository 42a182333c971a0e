/*
 * Walks the player through pages that are all built at once, of which one is active at a time.
 * Build wires the controls and shows page 0. Both buttons end in Turn, which moves currentPage,
 * and ShowPage then derives the dots, the text and the buttons from that one number.
 */
namespace Pictaro.App;

/// <summary>
/// Explains the game on three pages, for the tutorial whose id it is given, and stays on the page where it was left.
/// </summary>
public sealed class IntroFTUEPopup : Popup
{
    /// <summary>
    /// The zero-based index is appended, so the first page reads "intro_ftue_page0".
    /// </summary>
    const string thoughtBubbleTextKey = "intro_ftue_page";
    const float Width = 840, PageHeight = 560;

    readonly List<SceneObject> pages = [];
    int currentPage;
    string _ftueName = "";
    SceneObject content = null!;
    TextGraphic text = null!;
    PageDots pageIndicator = null!;
    PushButton prevButton = null!, nextButton = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("IntroFTUEPopup", Tone.Cobalt, T("intro_ftue_title"), "wave");
        var view = popup.Object.Add<IntroFTUEPopup>();
        view.content = popup.Group("Pages").Sized(Width, PageHeight);
        // The order here is the page order, and it must match the numbers of the text keys.
        view.pages.AddRange(
            [IntroPages.Draw(view.content), IntroPages.Guess(view.content), IntroPages.Swap(view.content)]);
        // Room for two lines on every page, so that the buttons keep their place.
        view.text = popup.Group("Speech").Sized(Width, 116).Paragraph("Text", "", TextSize.Head);
        view.pageIndicator = popup.PageDots("Dots", view.pages.Count);
        view.prevButton = popup.Button("Back", T("Back"), Tone.Pale, clicked: view.PrevButtonClicked);
        view.nextButton = popup.Button("Next", "", clicked: view.NextButtonClicked);
        // Comes last because it uses the pages, the text, the dots and both buttons.
        view.ShowPage();
        return popup.Object;
    }

    public override bool Takes(object?[] values) => values is [string];

    /// <summary>
    /// Shown without values, it keeps the id it had.
    /// </summary>
    protected override void OnShowing(object?[]? inData) =>
        _ftueName = inData is [var name, ..] ? ConvertInvariant.ToString(name) : _ftueName;

    public void ClosePopup() => Hide(false);

    public void NextButtonClicked()
    {
        if (currentPage == pages.Count - 1) ClosePopup();
        else Turn(1);
    }

    public void PrevButtonClicked()
    {
        if (currentPage > 0) Turn(-1);
    }

    void Turn(int by)
    {
        currentPage += by;
        ShowPage();
        var group = content.Get<CanvasGroup>() ?? content.Add<CanvasGroup>();
        Motion.NewWords.Play(content, alpha => group.Alpha = alpha);
        // currentPage has already moved, so this names the page arrived at: Next from page 0 logs
        // 1, "step_4" and "page_2"; Back from there logs 0, "step_3" and "page_1".
        CvTrackManager.Instance.LogCounter("tutorial", by > 0 ? 1 : 0, $"step_{currentPage + 3}",
            $"page_{currentPage + 1}", "view", _ftueName);
    }

    void ShowPage()
    {
        for (var i = 0; i < pages.Count; i++) pages[i].Active = i == currentPage;
        pageIndicator.Page = currentPage;
        text.Text = T(thoughtBubbleTextKey + currentPage);
        prevButton.Interactable = currentPage > 0;
        nextButton.Text = currentPage == pages.Count - 1 ? T("art_book_lets_go") : T("Next");
    }
}

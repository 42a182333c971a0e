namespace Pictaro.App;

public static class BackTitleBars
{
    /// <summary>The top of a page that lies over another one. Its arrow is also pressed by the back key.</summary>
    public static PushButton BackTitleBar(this INode page, string title, QuickAction? back = null)
    {
        var top = page.PageTop("Top", title);
        top.Object.Add<BackKey>().Arrow = top.Back;
        top.Back.OnPointerUpEvent.AddListener(back ?? (() => GameStateManager.Instance.Pop()));
        return top.Back;
    }
}

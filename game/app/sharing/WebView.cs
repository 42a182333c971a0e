namespace Pictaro.App;

/// <summary>Whatever shows a page of the web.</summary>
public interface IWebPage
{
    /// <summary>The function gets the messages that pages send to the game.</summary>
    void Init(Action<string> onMessage);

    void LoadUrl(string url);
}

/// <summary>The system's browser, from whose pages nothing comes back.</summary>
public sealed class BrowserPage : IWebPage
{
    public void Init(Action<string> onMessage) { }

    public void LoadUrl(string url) => Engine.OpenAddress(url);
}

/// <summary>Stands over the game while the player reads a page, until he or the page closes it.</summary>
public sealed class WebView : UIComponentBase
{
    public IWebPage? webViewObject { get; set; } = new BrowserPage();

    public static SceneObject Build(SceneObject parent)
    {
        var box = parent.Message("WebView", T("WebView_Open"), "point");
        box.Button("Close", T("Back"), clicked: box.Object.Add<WebView>().CloseWebView);
        return box.Object;
    }

    public void Initialize() => webViewObject?.Init(message =>
    {
        if (message == "close" && IsAlive) CloseWebView();
    });

    public void OpenUrl(string url) => webViewObject?.LoadUrl(url);

    public void CloseWebView()
    {
        WebViewManager.HandleWebViewClose();
        Object.Destroy();
    }
}

/// <summary>One page at a time. What it was opened from cannot be used meanwhile.</summary>
public static class WebViewManager
{
    public const string WEB_VIEW_TEMPLATE = "Prefabs/WebView";

    static WebView? open;
    static CanvasGroup? _canvasGroup;

    public static void OpenUrl(string url, CanvasGroup? canvasGroup, IWebPage? page = null)
    {
        HandleWebViewClose();
        _canvasGroup = canvasGroup;
        canvasGroup?.Interactable = false;
        open = ViewManager.CreateView<WebView>(WEB_VIEW_TEMPLATE, UICanvasRoot.Instance.PopupContainer);
        open.webViewObject = page ?? open.webViewObject;
        open.Object.Active = true;
        open.Initialize();
        open.OpenUrl(url);
    }

    public static void HandleWebViewClose()
    {
        _canvasGroup.Alive()?.Interactable = true;
        _canvasGroup = null;
        open.Alive()?.Object.Destroy();
        open = null;
    }
}

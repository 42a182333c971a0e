namespace Pictaro.App;

/// <summary>Does something with a link of a text.</summary>
public interface IRichTextLinkHandler
{
    void HandleLink(string link);
}

/// <summary>Makes the links of the text on the same object work.</summary>
public sealed class RichTextLinkHandler : Component, IPointerClick
{
    public IReadOnlyList<IRichTextLinkHandler> LinkHandlers { get; set; } = [];

    public void OnPointerClick(PointerEvent e)
    {
        if (e.IsSecondHalf || Object.Get<TextGraphic>()?.LinkAt(e.Position) is not { } link) return;
        foreach (var handler in LinkHandlers) handler.HandleLink(link);
    }

    /// <summary>Texts let the pointer through, unless somebody reads their links.</summary>
    protected override void Created()
    {
        if (Object.Get<TextGraphic>() is { } text) text.BlocksPointer = true;
    }
}

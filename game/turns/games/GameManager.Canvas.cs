namespace Pictaro.Turns;

// What others may do to the drawing that is on the screen.
public sealed partial class GameManager
{
    /// <summary>
    /// The record of a drawing has been loaded anew, under this key. Whoever draws on it goes on with this one.
    /// </summary>
    public event Action<string?, DrawingBlob?>? OnDrawingBlobSaveDrawingScreenConflict;

    public void RaiseDrawingBlobSaveDrawingScreenConflict(string drawingKey, DrawingBlob drawingBlob) =>
        OnDrawingBlobSaveDrawingScreenConflict?.Invoke(drawingKey, drawingBlob);

    /// <summary>What was drawn belongs to another word.</summary>
    public static void ClearAnyDrawingOnWordSelect(string word, int categoryId, bool isSpecialWord)
    {
        if (GameStateDrawing.OnTop is not { } turn || turn.IsDrawing(word, categoryId, isSpecialWord)) return;
        turn.ReInitDrawingCanvas(word, categoryId, isSpecialWord,
            bypassSetDrawingWordInGameBlob: true, fireDeleteStats: true);
        turn.ForceClearDrawing();
    }

    /// <summary>The drawing has been sent, and the player goes on.</summary>
    public static void ClearAnyDrawingOnScreen() =>
        GameStateDrawing.OnTop?.DrawingScreenView.drawingHandler.drawingSurface.Setup();
}

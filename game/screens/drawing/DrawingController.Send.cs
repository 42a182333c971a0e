namespace Pictaro.Screens;

public sealed partial class DrawingController
{
    // Joins later (drawing): the word choice and the sending
    void OnChangeDrawingWordClicked() => ReInitDrawingCanvas(game.Data.CurrentWord ?? "", 0, false, false, false);
    void OnSpecialCategoryClicked() => _ = (categoryModel, SpecialWordSelected, selectedWordCategoryId, IsOnTop);
    void OnReturned() { }
    void SendDrawing() => view.ReEnableDrawingControls();
}

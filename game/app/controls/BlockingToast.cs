namespace Pictaro.App;

public static class BlockingToast
{
    /// <summary>Nothing can be pressed while it is there. One that is there already stays as it is.</summary>
    public static void ShowBlocking(this Toast toast, string text, bool hasTick = true)
    {
        if (toast.IsShowing) return;
        var popups = PopupManager.Instance;
        toast.EnableTick(hasTick);
        toast.Show(text, () => popups.Show("dummy_pop_up"), () => popups.Alive()?.CloseActivePopup("dummy_pop_up"));
    }
}

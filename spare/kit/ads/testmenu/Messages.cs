/*
 * Shows the test menu's messages, either as toasts that pass by themselves or as dialogs that wait
 * for OK. Commons picks the kind and hands the text to the matching manager in the scene. Both
 * managers put messages in a queue, show one at a time, and start showing only while their object
 * is active in the tree. Being disabled hides the panel but leaves the queue as it is.
 */
namespace Corvane.Ads;

/// <summary>What all pages of the test menu share.</summary>
public static class Commons
{
    public enum DebugUIType { Toast, Dialog }

    /// <summary>Messages that a script waits for come as dialogs, which stay.</summary>
    public static bool ShowAutomationDialog { get; set; } = true;

    public static DebugUIType GetAutomationUIType()
    {
        Logger.Info("In ShowAutomationDialog Value: " + (ShowAutomationDialog ? " true " : " false "));
        return ShowAutomationDialog ? DebugUIType.Dialog : DebugUIType.Toast;
    }

    public static void ShowDebugUI(DebugUIType type, string message)
    {
        // A toast stays for 3 seconds. When the scene has no matching manager, the message is
        // dropped without an error.
        if (type == DebugUIType.Toast) UIToastManager.Instance?.Toast(message, 3);
        else UIDialogManager.Instance?.ShowDialog(message);
    }

    internal static void Toast(string message) => ShowDebugUI(DebugUIType.Toast, message);
}

/// <summary>Short messages, one after the other.</summary>
public sealed class UIToastManager : Component
{
    static UIToastManager? instance;

    readonly Queue<(string Message, float Duration)> messages = [];
    SceneObject panel = null!;
    TextGraphic messageLabel = null!;
    bool isToasting;

    /// <summary>
    /// The stored manager is used as long as Alive gives it back; otherwise the scene is searched
    /// again, so a newly built menu is found.
    /// </summary>
    public static UIToastManager? Instance =>
        instance = instance.Alive() ?? Scene.Current.FindComponent<UIToastManager>();

    /// <summary>Whether a page is to stop at this message: only in an editor, and this engine has none.</summary>
    public static bool ShowToastIfEditor(string message, float seconds) => false;

    /// <summary>True when this one is shown at once.</summary>
    public bool Toast(string message, float seconds)
    {
        messages.Enqueue((message, seconds));
        // The message stays in the queue either way. A running ShowAll will come to it; on an
        // inactive object it waits until a later Toast starts the routine.
        if (isToasting || !Object.ActiveInTree) return false;
        Run(ShowAll());
        return true;
    }

    internal static void Build(SceneObject parent)
    {
        var toasts = parent.Group("Toasts").Add<UIToastManager>();
        var panel = toasts.Panel("Toast", Theme.Ink).At(Theme.Margin, 1660, 1008, 150);
        // Lets taps reach what lies under the toast.
        panel.BlocksPointer = false;
        toasts.messageLabel = panel.Paragraph("Text", "", color: Theme.White).Fill(24, 0, 24, 0);
        toasts.panel = panel.Object;
        toasts.panel.Active = false;
    }

    protected override void OnDisabled()
    {
        // Stopping cuts ShowAll off before its last line, so the flag is reset here. Left at true,
        // it would keep Toast from ever starting the routine again.
        StopAll();
        panel.Active = isToasting = false;
    }

    IEnumerator<object?> ShowAll()
    {
        panel.Active = isToasting = true;
        // The queue is looked at again after each wait, so messages that come in meanwhile are
        // shown in the same run. Three toasts of 3 seconds take about 9.
        while (messages.TryDequeue(out var next))
        {
            messageLabel.Text = next.Message;
            yield return new WaitSeconds(next.Duration);
        }
        panel.Active = isToasting = false;
    }
}

/// <summary>Messages that each wait for a button.</summary>
public sealed class UIDialogManager : Component
{
    static UIDialogManager? instance;

    readonly Queue<string> messages = [];
    SceneObject panel = null!;
    TextGraphic messageLabel = null!;

    public static UIDialogManager? Instance =>
        instance = instance.Alive() ?? Scene.Current.FindComponent<UIDialogManager>();

    /// <inheritdoc cref="UIToastManager.ShowToastIfEditor"/>
    public static bool ShowDialogIfEditor(string message, float seconds) => false;

    /// <summary>Always false: the message is only put in line.</summary>
    public bool ShowDialog(string message)
    {
        Logger.Info("Adding message");
        messages.Enqueue(message);
        // An open dialog is not overwritten; the new message waits until OK has been pressed for
        // those before it.
        if (!panel.Active && Object.ActiveInTree) ShowNextMessage();
        return false;
    }

    internal static void Build(SceneObject parent)
    {
        var dialogs = parent.Group("Dialogs").Add<UIDialogManager>();
        var box = dialogs.Message("Dialog", "");
        dialogs.messageLabel = box.Paragraph("Text", "");
        // OK runs the same method that opens the dialog, so one press either brings the next
        // message or closes the panel.
        box.Button("OK", "OK", clicked: dialogs.ShowNextMessage);
        dialogs.panel = box.Object;
        dialogs.panel.Active = false;
    }

    protected override void OnDisabled() => panel.Active = false;

    void ShowNextMessage()
    {
        Logger.Info("ShowNextMessage");
        // An empty queue gives false, which hides the panel, and message is then null, so the
        // label is left alone.
        panel.Active = messages.TryDequeue(out var message);
        if (message == null) return;
        messageLabel.Text = message;
        Logger.Info("ShowNextMessage setting message.");
    }
}

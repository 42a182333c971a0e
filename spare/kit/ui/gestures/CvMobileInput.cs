namespace Corvane.Ui;

/// <summary>
/// Takes text from the keyboard without a field on the screen, until Return is pressed or something else is chosen.
/// </summary>
public sealed class CvMobileInput : Component
{
    int reportedLength;

    public KeyboardType KeyboardType { get; set; }
    public bool AutoCorrect { get; set; } = true;

    /// <summary>Return begins a line, and ends the input only together with Control.</summary>
    public bool MultiLine { get; set; }
    public bool PasswordInput { get; set; }

    /// <summary>Less than 0 for any number.</summary>
    public int CharacterLimit { get; set; } = -1;

    /// <summary>The text has another length than before.</summary>
    public QuickEvent<string> OnValueChanged { get; } = new();

    /// <summary>Return was pressed.</summary>
    public QuickEvent<string> OnEndEdit { get; } = new();

    /// <summary>What takes the typing now.</summary>
    public TextField? ActiveKeyboard { get; private set; }

    public bool IsKeyboardActive() => ActiveKeyboard.Alive() is { Focused: true };

    /// <summary>False while one is open.</summary>
    public bool OpenKeyboard(string text = "")
    {
        if (IsKeyboardActive()) return false;
        ActiveKeyboard.Alive()?.Object.Destroy();
        var keyboard = ActiveKeyboard = new SceneObject("Keyboard", Object).Sized(0, 0).Add<TextField>();
        keyboard.Keyboard = new(KeyboardType, AutoCorrect, MultiLine);
        keyboard.Secret = PasswordInput;
        keyboard.Text = text;
        keyboard.Submitted += _ => Finish(keyboard);
        keyboard.Focused = true;
        reportedLength = 0;
        return true;
    }

    protected override void LateUpdate()
    {
        if (ActiveKeyboard.Alive() is { } keyboard) Report(keyboard);
    }

    void Report(TextField keyboard)
    {
        if (CharacterLimit >= 0 && keyboard.Text.Length > CharacterLimit)
            keyboard.Text = keyboard.Text[..CharacterLimit];
        if (keyboard.Text.Length == reportedLength) return;
        reportedLength = keyboard.Text.Length;
        OnValueChanged.Invoke(keyboard.Text);
    }

    void Finish(TextField keyboard)
    {
        Report(keyboard);
        keyboard.Focused = false;
        keyboard.Object.Destroy();
        ActiveKeyboard = null;
        OnEndEdit.Invoke(keyboard.Text);
    }
}

namespace Corvane.Ui;

/// <summary>Takes text from the keyboard without a field on the screen, until Return is pressed or something else is chosen.</summary>
public sealed class CvMobileInput : Component
{
    public bool PasswordInput { get; set; }

    /// <summary>Less than 0 for any number.</summary>
    public int CharacterLimit { get; set; } = -1;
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
        var field = ActiveKeyboard = new SceneObject("Keyboard", Object).Sized(0, 0).Add<TextField>();
        (field.Text, field.Limit, field.Secret) = (text, Math.Max(0, CharacterLimit), PasswordInput);
        field.Changed += OnValueChanged.Invoke;
        field.Submitted += typed =>
        {
            field.Focused = false;
            OnEndEdit.Invoke(typed);
        };
        field.Focused = true;
        return true;
    }
}

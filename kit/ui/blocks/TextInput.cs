namespace Corvane.Ui;

/// <summary>
/// A field to type into. Its line is cobalt while typing and tomato when what stands there will not do.
/// </summary>
public sealed class TextInput : Component
{
    bool isWrong;

    public TextField Field { get; internal set; } = null!;
    public Panel Line { get; internal set; } = null!;

    public string Text { get => Field.Text; set => Field.Text = value; }

    public bool IsWrong
    {
        get => isWrong;
        set
        {
            isWrong = value;
            Refresh(Field.Focused);
        }
    }

    internal void Refresh(bool typing) =>
        Line.LineColor = isWrong ? Tone.Tomato.Face : typing ? Tone.Cobalt.Face : Theme.FieldLine;
}

public static partial class Blocks
{
    public static TextInput TextInput(this INode parent, string name, string hint, int limit = 0, bool secret = false)
    {
        var ground = new SceneObject(name, parent.Inside).Add<Well>().Sized(492, 112);
        (ground.Color, ground.EdgeColor, ground.Depth) = (Theme.White, Theme.Ground, 14);
        var input = ground.Object.Add<TextInput>();
        input.Line = ground.Panel("Line", Color.Clear);
        input.Line.BlocksPointer = false;
        input.Line.Line = Theme.Line;
        var field = input.Field = new SceneObject("Field", ground.Object).Fill(36, 8, 36, 0).Add<TextField>();
        (field.Hint, field.Limit, field.Secret) = (hint, limit, secret);
        (field.Size, field.Color, field.HintColor, field.CaretColor) =
            (TextSize.Text, Theme.Ink, Theme.Soft, Tone.Cobalt.Face);
        field.Alignment = Alignment.MiddleLeft;
        // A click on the rim or a little beside it is meant for the field, too, or the keys would go on to another one:
        // a password would stand behind the name.
        field.Object.Group("Touch").Fill(-36, -22, -36, -14).Add<HitArea>();
        field.FocusChanged += input.Refresh;
        // Typing again is an attempt to mend it.
        field.Changed += _ => input.IsWrong = false;
        input.Refresh(false);
        return input;
    }
}

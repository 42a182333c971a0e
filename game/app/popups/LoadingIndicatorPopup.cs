namespace Pictaro.App;

/// <summary>Covers the game while something is under way. Whoever opened it closes it.</summary>
public sealed class LoadingIndicatorPopup : Popup
{
    public const string Id = "loading_spinner";

    PopupBox card = null!;
    Routine? appearing;
    float patience;
    SceneObject spinner = null!, drawingSpinner = null!;
    TextGraphic indicatorText = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var cover = parent.Group("LoadingIndicatorPopup");
        cover.Add<HitArea>();
        var view = cover.Add<LoadingIndicatorPopup>();
        var popup = view.card = cover.Message("Card", "", width: 620);
        view.spinner = popup.Spinner().Object;
        view.drawingSpinner = new SceneObject("DrawingSpinner", popup.Inside).Add<PencilLoop>()
            .Sized(PencilLoop.Width, PencilLoop.Height).Object;
        view.drawingSpinner.Active = false;
        view.indicatorText = popup.Text("Text", T("LoadingIndicatorPopup_Processing"), 40);
        view.canAndroidBackClose = false;
        return cover;
    }

    /// <summary>What lies under it would light up for a moment before the next screen comes.</summary>
    protected override bool StaysInSight => card.Object.Active;

    /// <param name="patience">The seconds before it is seen. Nothing can be pressed in them either.</param>
    public static void Open(string text, float patience = 0) => PopupManager.Instance.Show(Id, [text, patience]);

    public override bool Takes(object?[] values) => values is [string] or [string, float];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [var message, ..])
        {
            var text = message?.ToString() ?? "";
            drawingSpinner.Active = text == T("LoadingIndicatorPopup_SendingDrawing");
            spinner.Active = !drawingSpinner.Active;
            indicatorText.Text = text;
        }
        var isStillSeen = IsRunning && !IsOpen && StaysInSight;
        if (!base.Show(inData, callback)) return false;
        if (isStillSeen) return true;
        card.Object.Active = false;
        patience = inData?.ElementAtOrDefault(1) as float? ?? 0;
        BePatient();
        return true;
    }

    protected override Tween PlayIn()
    {
        CG.BlocksPointer = true;
        return AtOnce();
    }

    protected override Tween PlayOut()
    {
        appearing?.Stop();
        CG.BlocksPointer = card.Object.Active;
        return card.Object.Active ? card.PlayOut() : AtOnce();
    }

    static Tween AtOnce() => Tween.Float(0, 1, 0, _ => { });

    void BePatient()
    {
        // One that was closed and opened in the same frame may still be about to come up.
        appearing?.Stop();
        appearing = DelayRoutineManager.Instance.DoAfterDelay(patience, Appear);
    }

    /// <summary>Not below a question: there it is the player who takes his time.</summary>
    void Appear()
    {
        if (PopupManager.Instance.Top != this)
        {
            BePatient();
            return;
        }
        card.Object.Active = true;
        card.PlayIn();
    }
}

/// <summary>The red pencil draws a loop, again and again: a drawing is on its way.</summary>
public sealed class PencilLoop : Graphic
{
    public const float Width = 320, Height = 210;

    const float Seconds = 1.8f, Thickness = 24, PencilSize = 130;

    static readonly SKPath loop = SKPath.ParseSvgPathData(
        "M16 180 C16 60 130 60 130 140 C130 230 40 230 50 150 C60 40 290 20 296 140");

    float time;

    protected override void Update()
    {
        time = (time + Engine.DeltaTime) % Seconds;
        Changed();
    }

    protected override void Paint(Painter p)
    {
        p.Canvas.Translate((p.Rect.Width - Width) / 2, 0);
        var part = time / Seconds;
        using var brush = new SKPaint
        {
            IsStroke = true,
            StrokeWidth = Thickness,
            StrokeCap = SKStrokeCap.Round,
            IsAntialias = true,
        };
        brush.Color = (SKColor)Theme.Empty;
        p.Canvas.DrawPath(loop, brush);
        using var drawn = SKPathEffect.CreateTrim(0, part);
        (brush.Color, brush.PathEffect) = ((SKColor)Tone.Cobalt.Face, drawn);
        p.Canvas.DrawPath(loop, brush);
        using var measure = new SKPathMeasure(loop);
        if (measure.GetPosition(measure.Length * part, out var tip))
            Assets.Sprite("tool-pencil")?.Draw(p, new(tip.X, tip.Y - PencilSize, PencilSize, PencilSize), Color.White);
    }
}

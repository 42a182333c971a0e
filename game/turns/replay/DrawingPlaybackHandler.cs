namespace Pictaro.Turns;

/// <summary>
/// Lets a recorded drawing appear on the canvas as it was made, only faster, with a pencil that moves along.
/// </summary>
public sealed class DrawingPlaybackHandler : ReplayClock
{
    const float PLAYBACK_SPEED = 6, ListPause = 0.01f;

    IReadOnlyList<DrawingCommand> commands = [];
    DrawingHandler canvas = null!;
    ReplayPencil pencil = null!;
    Action? completed, halfCompleted;
    Vector2 remoteDrawingSize;

    /// <summary>From 0 to 1.</summary>
    public float Progress => commands.Count == 0 ? 1 : (float)currentCommandIndex / commands.Count;

    protected override int CommandCount => commands.Count;

    internal static DrawingPlaybackHandler Build(DrawingHandler canvas)
    {
        var playback = canvas.Object.Add<DrawingPlaybackHandler>();
        playback.canvas = canvas;
        playback.pencil = ReplayPencil.Build(canvas);
        return playback;
    }

    /// <summary>Some eight seconds, unless that would be too slow or too fast to watch.</summary>
    public static float GetPlaybackSpeed(double milliseconds) => SpeedFor(milliseconds, PLAYBACK_SPEED);

    /// <summary>Begins with the first command, on whatever the paper shows.</summary>
    public void StartPlayback(DrawingParser drawing, Action? completed = null, Action? halfCompleted = null)
    {
        (commands, this.completed, this.halfCompleted) = (drawing.DrawingCommands, completed, halfCompleted);
        remoteDrawingSize = drawing.RemoteDrawingSize;
        canvas.LiftPen();
        Restart(GetPlaybackSpeed(drawing.DrawingTimeInMs));
        if (commands.Count == 0) Progressed();
    }

    /// <summary>One command after the other at an even pace, whatever their times.</summary>
    public void StartPlayback(IReadOnlyList<DrawingCommand> list)
    {
        commands = list;
        completed = halfCompleted = null;
        canvas.LiftPen();
        RestartEvenly(ListPause);
    }

    protected override void Play(int index)
    {
        currentCommandsETA += commands[index].DTime;
        ProcessCommand(commands[index]);
    }

    /// <summary>Shows one command at once.</summary>
    public void ProcessCommand(DrawingCommand command)
    {
        switch (command.Type)
        {
            case DrawingCommandType.SetDrawingSize:
                remoteDrawingSize = command.DrawingSize;
                break;
            case DrawingCommandType.SetPenSize:
                canvas.UpdateToolSize(canvas.pencilTool, command.PenSize);
                break;
            case DrawingCommandType.SetPenColor:
                canvas.UpdateToolColor(canvas.pencilTool, Utils.GetColorFromValue(command.ColorValue));
                break;
            case DrawingCommandType.PenDown:
                canvas.PendDown(ScalePointToActualSize(command.PenPosition));
                break;
            case DrawingCommandType.MovePen:
                canvas.PenMove(ScalePointToActualSize(command.PenPosition));
                break;
            case DrawingCommandType.PenUp:
                canvas.PenUp();
                break;
            case DrawingCommandType.Trash:
                canvas.TrashDrawing();
                break;
        }
    }

    protected override void Progressed()
    {
        if (currentCommandIndex >= commands.Count / 2) Call(ref halfCompleted);
        if (currentCommandIndex < commands.Count) return;
        StopPlayback();
        Call(ref completed);
    }

    protected override void OnEnabled() => pencil.Object.Active = true;

    protected override void OnDisabled() => pencil.Object.Active = false;

    /// <summary>From the canvas on which it was drawn to this one.</summary>
    Vector2 ScalePointToActualSize(Vector2 position) =>
        remoteDrawingSize is { X: > 0, Y: > 0 }
            ? position * canvas.drawingSurface.Box.Size / remoteDrawingSize
            : position;

    static void Call(ref Action? callback)
    {
        var call = callback;
        callback = null;
        call?.Invoke();
    }
}

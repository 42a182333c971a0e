namespace Pictaro.Turns;

/// <summary>What a pencil sounds like: it scratches as long as the hand moves, and louder the faster it goes.</summary>
sealed class PencilSounds
{
    const float LeastTime = 0.1f;

    Vector2 startPos;
    float startTime, currentTopSpeed;
    bool canPlayDragSound = true;

    public void PenDown(Vector2 position)
    {
        Sounds?.PlaySound("pencil_tap");
        (startPos, startTime, currentTopSpeed) = (position, Engine.Time, 0);
    }

    public void PenMove(DrawingToolID tool)
    {
        if (!canPlayDragSound || Sounds is not { IsStingerSoundPlaying: false } sounds) return;
        canPlayDragSound = false;
        sounds.PlaySound(tool == DrawingToolID.Eraser ? "pencil_erase" : "pencil_drag",
            onAudioPlayFinished: () => canPlayDragSound = true);
    }

    /// <summary>In every frame in which the pen is down: how loud it scratches.</summary>
    public void Update(Vector2 position)
    {
        var time = Engine.Time - startTime;
        if (canPlayDragSound || time <= LeastTime) return;
        var speed = Vector2.Distance(position, startPos) / time;
        currentTopSpeed = MathF.Max(currentTopSpeed, speed);
        Sounds?.SetSoundVolume(currentTopSpeed > 0 ? Math.Clamp(speed / (0.5f * currentTopSpeed), 0, 1) : 0,
            AudioSourceType.Stingers);
        (startPos, startTime) = (position, Engine.Time);
    }

    public void PenUp()
    {
        Sounds?.StopSound(AudioSourceType.Stingers);
        Sounds?.SetSoundVolume(1, AudioSourceType.Stingers);
        Sounds?.PlaySound("pencil_liftup");
        canPlayDragSound = true;
    }

    public void Send() => Sounds?.PlaySound("drawing_send");

    /// <summary>Asked many times a second, also where there is no game around the canvas.</summary>
    static VFXManager? Sounds => VFXManager.Exists ? VFXManager.Instance : null;
}

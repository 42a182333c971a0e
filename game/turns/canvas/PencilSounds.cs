/*
 * Pen events start and stop the sounds and note where the hand is, while Update turns the distance
 * between two samples into the volume of the scratch.
 */
namespace Pictaro.Turns;

/// <summary>What a pencil sounds like: it scratches as long as the hand moves, and louder the faster it goes.</summary>
sealed class PencilSounds : Component
{
    /// <summary>
    /// A sample must span more than this, which also keeps the division by time away from zero.
    /// </summary>
    const float LeastTime = 0.1f;

    Vector2 hand, startPos;
    float startTime, currentTopSpeed;
    bool isDown;
    Voice? scratch;

    public void PenDown(Vector2 position)
    {
        isDown = true;
        hand = startPos = position;
        startTime = Engine.Time;
        currentTopSpeed = 0;
        Sounds?.PlaySound("pencil_tap");
    }

    public void PenMove(Vector2 position, DrawingToolID tool)
    {
        hand = position;
        // The tool counts only until a voice has started; later moves keep that one.
        scratch ??= Sounds?.StartSound(tool == DrawingToolID.Eraser ? "pencil_erase" : "pencil_drag");
    }

    public void PenUp()
    {
        // OnDisabled comes here too, and without a pen down nothing should sound.
        if (!isDown) return;
        isDown = false;
        scratch?.Stop();
        scratch = null;
        Sounds?.PlaySound("pencil_liftup");
    }

    protected override void Update()
    {
        var time = Engine.Time - startTime;
        if (scratch == null || time <= LeastTime) return;
        var speed = Vector2.Distance(hand, startPos) / time;
        currentTopSpeed = MathF.Max(currentTopSpeed, speed);
        // Measured against the stroke's fastest sample so far: with a top of 400, a speed of 100
        // gives 0.5, and 400 gives 2.
        scratch.Volume = currentTopSpeed > 0 ? speed / (0.5f * currentTopSpeed) : 0;
        startPos = hand;
        startTime = Engine.Time;
    }

    protected override void OnDisabled() => PenUp();

    /// <summary>None where there is no game around the canvas.</summary>
    static VFXManager? Sounds => VFXManager.Exists ? VFXManager.Instance : null;
}

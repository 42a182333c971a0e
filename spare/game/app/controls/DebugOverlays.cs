namespace Pictaro.App;

/// <summary>Keeps a place for a developer's figure, in pixels from the top left. Nothing is drawn there.</summary>
public abstract class DebugLabel : Component
{
    public const float ScreenLeft = 0, ScreenTop = 0;

    public static readonly Vector2 UNINITIALIZED_POSITION = new(-1, -1);

    public static float ScreenRight => Machine.ScreenSize.X - 100;

    public Vector2 Position { get; set; } = UNINITIALIZED_POSITION;
    public bool enableCorner { get; set; } = true;
}

public sealed class FrameRateLabel : DebugLabel
{
    public static FrameRateLabel? Instance { get; private set; }

    public static float ScreenBottom => Machine.ScreenSize.Y - 50;

    public bool DrawFrameRate
    {
        get;
        set
        {
            field = value;
            if (value && Position == UNINITIALIZED_POSITION) Position = GetDefaultPosition();
        }
    } = true;

    public static Vector2 GetDefaultPosition() => new(ScreenRight, ScreenTop);

    protected override void Created() => Instance = this;

    protected override void Destroyed() => Instance = null;
}

public sealed class MemoryUsageLabel : DebugLabel
{
    public enum DisplayOptions { Always, WhenOverThreshold, Never }

    /// <summary>In megabytes, like the two below.</summary>
    public const float kMemoryThreshold = 230;

    public static MemoryUsageLabel? Instance { get => field.Alive(); private set; }

    public static float ScreenBottom => Machine.ScreenSize.Y - 80;
    public static float ScreenCenter => ScreenRight / 2;
    public static float ScreenMiddle => ScreenBottom / 2;

    public float GreenMem { get; set; } = 175;
    public float RedMem { get; set; } = 225;
    public DisplayOptions CurrentDisplayOption { get; set; }

    public static Vector2 GetDefaultPosition() => new(Machine.ScreenSize.X - 200, ScreenTop);

    protected override void Created()
    {
        Enabled = false;
        Instance = this;
    }
}

/// <summary>Keeps a developer's button out of the players' reach, whoever switches it on.</summary>
public sealed class DebugMenu : Component
{
    public CvButton? debugButton { get; set; }

    public void OnDebugButtonClick() { }

    protected override void Started() => Update();

    protected override void Update() => debugButton.Alive()?.Interactable = false;
}

/// <summary>A place in the scene for a developer's tools. It does nothing.</summary>
public sealed class DebugPlugin : Component;

/// <summary>A place in the scene for trying out compression. It does nothing.</summary>
public sealed class TestCompression : Component;

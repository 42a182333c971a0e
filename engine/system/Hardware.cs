namespace Vaelo;

public enum BatteryStatus { Unknown, Charging, Discharging, NotCharging, Full }

public enum GraphicsApi
{
    None, OpenGLCore, OpenGLES2, OpenGLES3, Vulkan, Metal, Direct3D11, Direct3D12,
    XboxOne, XboxOneDirect3D12, GameCoreXboxOne, GameCoreXboxSeries, PlayStation4, PlayStation5, Switch,
}

/// <param name="Version">Such as "OpenGL 4.6", and whatever the driver adds.</param>
/// <param name="MemoryMegabytes">0 when the driver does not tell.</param>
public sealed record GraphicsCard(GraphicsApi Api, string Vendor, string Name, string Version, int MemoryMegabytes)
{
    public static readonly GraphicsCard None = new(GraphicsApi.None, "Unknown", "Unknown", "", 0);
}

/// <summary>A display in its own pixels.</summary>
public readonly record struct DisplayFacts(int Width, int Height, float Dpi, int RefreshRate);

/// <summary>
/// What is plugged into the machine. This one stands in where there is no window: a pointer, no more.
/// </summary>
public class Hardware
{
    /// <summary>The level goes from 0 to 1, and is -1 without a battery.</summary>
    public virtual (float Level, BatteryStatus Status) Battery => (-1, BatteryStatus.Unknown);

    public virtual GraphicsCard Graphics => GraphicsCard.None;

    /// <summary>Bytes that the game's pictures take on the card, and may take.</summary>
    public virtual (long Used, long Reserved) VideoMemory => default;

    public virtual int DisplayCount => 0;
    public virtual DisplayFacts MainDisplay => default;

    public virtual bool HasMouse => true;
    public virtual bool HasTouch => false;
    public virtual IReadOnlyList<string> JoystickNames => [];
}

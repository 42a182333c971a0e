namespace Vaelo;

/// <summary>The one pointer: the mouse stands for the first touch.</summary>
public static class Pointer
{
    /// <summary>In pixels of the drawn canvas, origin at its bottom left.</summary>
    public static Vector2 Position { get; internal set; }
}

namespace Pictaro.Solo;

/// <summary>The measures of what the player draws on, in canvas units. The recogniser is trained for them.</summary>
public static class SoloPaper
{
    public const float PencilWidth = 20;

    /// <summary>The hint lies in a square in the middle.</summary>
    public const float HintSide = 800;

    public static readonly Vector2 Size = new(1080, 960);
}

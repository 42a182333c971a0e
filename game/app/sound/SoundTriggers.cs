namespace Pictaro.App;

/// <summary>The sound of a control that should not sound like all others. Nothing for silence.</summary>
public sealed class AudioButtonOverride : Component
{
    public string audioId { get; set; } = "";
}

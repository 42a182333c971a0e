namespace Pictaro.App;

/// <summary>The ways of signing in that a scene allows.</summary>
public sealed record AuthConfig(
    bool FbEnabled, bool GoogleGamesEnabled, bool GameCenterEnabled, bool AppleSignInEnabled);

public sealed class GameConfig : Component
{
    public AuthConfig AuthConfig { get; set; } = new(true, false, false, true);
}

namespace Pictaro.Account;

/// <summary>Whether a new player is shown the login screen, and which of its pictures.</summary>
public sealed record NewPxLoginMasterData(bool loginScreenEnabled, string? screenVariant)
{
    public static NewPxLoginMasterData ParseFromOVRA(IReadOnlyDictionary<string, string> variables) => new(
        bool.TryParse(variables.GetValueOrDefault("loginScreenEnabled"), out var isEnabled) && isEnabled,
        variables.GetValueOrDefault("screenVariant")?.Trim());
}

public sealed class LoginStateContext : GameStateContextBase
{
    /// <summary>Which picture greets the player; an experiment chooses.</summary>
    public string screenVariant { get; init; } = "";
}

/// <summary>The choice between playing as a guest and connecting.</summary>
public sealed class LoginState : GameState<LoginStateContext, LoginScreen, LoginController>
{
    public static void Show(string screenVariant) =>
        GameStateManager.Instance.Add<LoginState, LoginStateContext>(new() { screenVariant = screenVariant });

    protected override LoginController Control(LoginScreen view) => new(new LoginModel(Context.screenVariant), view);
}

public sealed class LoginModel(string screenVariant) : ModelBase
{
    public string screenVariant { get; } = screenVariant;
}

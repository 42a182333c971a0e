namespace Pictaro.Social;

/// <summary>Whoever meets others is asked for the name by which they are to know him.</summary>
public static class NameQuestion
{
    /// <summary>Counts as seen once the player was asked, like a tutorial.</summary>
    public const string Asked = "player_name";

    static bool IsNameless => PlayerManager.Instance.ChosenName == "" && !AuthenticationUtil.IsFacebookLoggedIn;

    /// <summary>Before the first game with a person, and only once. Whoever gets no tutorials is not asked.</summary>
    public static async Task AskBeforeGameWith(long opponentId)
    {
        var tutorials = FTUEManager.Instance;
        if (!tutorials.IsFTUEOVRAActive || tutorials.CheckFTUECompleted(Asked)
            || BotManager.Instance.CheckIfBot(opponentId)) return;
        await Ask();
        PlayerManager.Instance.SetFTUECompleted(Asked);
    }

    /// <summary>Ends when he has answered, or does not want to.</summary>
    public static Task Ask() => IsNameless ? EditUsernamePopup.Ask() : Task.CompletedTask;
}

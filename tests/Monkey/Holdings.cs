using System.Text.Json;
using Pictaro.Account;
using Pictaro.Events;
using Pictaro.Opponents;
using Pictaro.Player;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;
using static Monkey.Hands;

namespace Monkey;

/// <summary>
/// Remembers what the players of this computer had when they left. Whoever comes back has it still, whatever has ended
/// his game in between: a log-out, somebody else, a kill.
/// </summary>
sealed class Holdings
{
    /// <summary>Beside the game's own data, where the next copy finds it.</summary>
    readonly string file = Engine.DataFolder + ".json";

    readonly Memory memory;

    /// <summary>The one that is known to have brought everything back. A restart makes another.</summary>
    GameClasses? checkedGame;

    /// <summary>The one that has slept while he was at another computer. It may not know yet what he did there.</summary>
    GameClasses? staleGame;

    /// <summary>Under way when he has come back by another name. It gives what is to be told of that.</summary>
    Task<string?>? search;

    public Holdings() =>
        memory = File.Exists(file) ? JsonSerializer.Deserialize<Memory>(File.ReadAllText(file))! : new([], []);

    static readonly string[] Sales =
        [PlayerManager.BombConsumed, PlayerManager.WordsRefreshed, PlayerManager.SpecialCategorySelected];

    /// <summary>Its price may have been taken, and nobody here knows yet.</summary>
    static bool IsBuying => Sales.Any(sale => OpenAction.Find(sale) is { IsPaid: false });

    static long Me => LambdaService.PlayerId;

    /// <summary>From where one leaves.</summary>
    static bool IsLeaving => TopPopup?.Name is "LogoutPopUp" or "SocialLoginPopup";

    /// <summary>In each frame, or he has ended a game before it is looked for. None while nothing is lost.</summary>
    public string? Look()
    {
        if (search is { IsCompleted: true } ended)
        {
            search = null;
            return ended.Result;
        }
        if (checkedGame == Game.Instance)
        {
            if (IsLeaving) Remember();
            return null;
        }
        var isPlaying = GameStateManager.Instance.IsInTurn;
        if (!IsHome && !isPlaying) return null;
        checkedGame = Game.Instance;
        return isPlaying ? null : FindStranger() ?? FindLoss();
    }

    /// <summary>
    /// The copy may be killed now. In the middle of something one cannot say what is to be there afterwards.
    /// </summary>
    public void Keep()
    {
        if (checkedGame == Game.Instance && !IsLeaving)
        {
            if (IsHome) Remember();
            else memory.Left.Remove(Me);
        }
        File.WriteAllText(file, JsonSerializer.Serialize(memory));
    }

    /// <summary>He has been at another computer since, and may have spent what he had.</summary>
    public void Forget()
    {
        memory.Left.Clear();
        staleGame = Game.Instance;
    }

    /// <summary>
    /// A guest who logs out reads that his games go with him. He may come back all the same: a login whose answer was
    /// lost has made him somebody without his knowing.
    /// </summary>
    void Remember()
    {
        var isGivenUp = TopPopup?.Name == "LogoutPopUp" && !AuthenticationUtil.HasIdentity;
        if (isGivenUp || IsBuying || staleGame == Game.Instance) memory.Left.Remove(Me);
        else memory.Left[Me] = Count();
        RememberLogin();
    }

    /// <summary>He may have let go of the one before.</summary>
    void RememberLogin()
    {
        var own = AuthenticationUtil.SocialUserId;
        if (own != null && memory.Players.GetValueOrDefault(own) == Me) return;
        foreach (var (login, player) in memory.Players)
            if (player == Me) memory.Players.Remove(login);
        if (own == null) return;
        memory.Players[own] = Me;
        File.Delete(Farewell(Me, own));
    }

    /// <summary>After "Disconnect" somebody else may take up his login.</summary>
    public static void OnClick(SceneObject button)
    {
        if (PathOf(button).EndsWith("FacebookDisconnectPopUp/Window/Box/Buttons/Disconnect")
            && AuthenticationUtil.SocialUserId is { } own) File.Create(Farewell(Me, own)).Dispose();
    }

    /// <summary>A file that all his computers see.</summary>
    static string Farewell(long player, string login) =>
        Path.Combine(Path.GetDirectoryName(Engine.DataFolder)!, $"{player} without {login}");

    /// <summary>A login leads to the same player each time, until he lets go of it.</summary>
    string? FindStranger()
    {
        var login = AuthenticationUtil.SocialUserId ?? "";
        var before = memory.Players.GetValueOrDefault(login, Me);
        RememberLogin();
        return before == Me || File.Exists(Farewell(before, login))
            ? null : $"The login of {before} has led to {Me}.";
    }

    string? FindLoss()
    {
        if (!memory.Left.Remove(Me, out var before)) return null;
        var now = Count();
        var drawings = before.Drawings.Except(now.Drawings).Where(GameListManager.Instance.IsGameExists);
        // Whoever is killed right after he has begun a game gets it a moment after he is back.
        var errands = Engine.Prefs.GetString(Preferences.KeyOf(Me, "errands"));
        var games = before.BotGames.Except(now.BotGames).Where(game => !errands.Contains(game));
        // Words go from a game that has ended to whoever has paid for them. A kill right then can leave them where they
        // were, and the game ends once more.
        var words = now.Words.Except(before.Words).Select(bought => bought.Split(' ')[1]);
        string[] lost = [.. games, .. drawings, .. before.Paid.Except(now.Paid).Except(words)];
        var isSame = before.Name == "" || before.Name == now.Name;
        // Whoever leaves while he is buying bombs finds them in place of his coins.
        var isRich = now.Bombs > before.Bombs || now.Bombs == before.Bombs && now.Coins >= before.Coins;
        if (isSame && isRich && lost.Length == 0) return null;
        var loss = $"He was \"{before.Name}\" with {before.Coins} coins and {before.Bombs} bombs, and came back as "
            + $"\"{now.Name}\" with {now.Coins} and {now.Bombs}. Lost: [{string.Join(' ', lost)}]";
        if (isSame || !isRich || lost.Length > 0) return loss;
        search = FindThief(before.Name, loss);
        return null;
    }

    /// <summary>Whoever is connected by another name may lose the one from before to whoever takes it.</summary>
    static async Task<string?> FindThief(string name, string loss)
    {
        while (true)
        {
            if (await FinderManager.Instance.IsNameTaken(name) is { } isTaken) return isTaken ? null : loss;
            await DelayRoutineManager.Instance.Delay(1);
        }
    }

    static Holding Count()
    {
        var (player, quest) = (PlayerManager.Instance, QuestEventManager.Instance);
        // Whoever leaves while a skip is on its way to the server finds it paid.
        var due = quest.Skipping is { } task ? quest.SkipPriceOf(task) : 0;
        var (yours, theirs) = GameManager.Instance.GetYoursAndTheirTurn();
        var withBots = yours.Concat(theirs).Where(game => BotManager.Instance.CheckIfBot(game.OpponentId));
        // A kill can leave his record without it, and he takes that of his identity again when he is home.
        var name = !AuthenticationUtil.HasIdentity ? ""
            : player.ChosenName is { Length: > 0 } chosen ? chosen : FriendManager.OwnName;
        return new(name, player.Coins - due, player.Bombs, [.. withBots.Select(game => game.GameId)],
            [.. GameManager.Instance.GameCache.Values.Where(GameManager.HasBegunDrawing).Select(game => game.GameId)],
            [.. Sales.Where(sale => OpenAction.Find(sale) is { IsPaid: true })], [.. FindWords()]);
    }

    static IEnumerable<string> FindWords()
    {
        foreach (var entry in GameListManager.Instance.GameList)
        {
            if (entry.HasRefreshedWords) yield return $"{entry.UniqueID} {PlayerManager.WordsRefreshed}";
            if (entry.HasSpecialWords) yield return $"{entry.UniqueID} {PlayerManager.SpecialCategorySelected}";
        }
    }

    /// <param name="Name">Whoever connects may get another one by that.</param>
    /// <param name="BotGames">Only he can end them. A game with a person is known to both, or it is missed.</param>
    /// <param name="Drawings">
    /// The games in which he has begun one, also those that home does not show because they give way to another.
    /// </param>
    /// <param name="Paid">What he has paid for and is still to get.</param>
    /// <param name="Words">What he has paid for and got, each with its game.</param>
    sealed record Holding(
        string Name, long Coins, long Bombs, string[] BotGames, string[] Drawings, string[] Paid, string[] Words);

    /// <param name="Left">By the players' ids.</param>
    /// <param name="Players">By their logins.</param>
    sealed record Memory(Dictionary<long, Holding> Left, Dictionary<string, long> Players);
}

using Pictaro.Player;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Social;
using Pictaro.Turns;
using static Monkey.Hands;

namespace Monkey;

/// <summary>What must hold whatever has happened: there is a way home, and home shows what the server has.</summary>
sealed class Checks(Hands hands, Habits habits)
{
    const double Minute = 60;

    /// <summary>The others are on their way home too, and may still end a turn.</summary>
    const int Looks = 8;

    static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    readonly Growth growth = new();
    bool wasHome;

    static string WhereHeIs => $"{GameStateManager.Instance.CurrentState()} under {TopPopup?.Name ?? "no popup"}"
        + (FTUEManager.Instance.IsFTUEActive() ? ", in a tutorial" : "");

    /// <summary>Things are counted on coming home, because the same is to be found there each time.</summary>
    public string? FindLeak()
    {
        var hasCome = IsHome && !wasHome;
        wasHome = IsHome;
        return hasCome ? growth.FindLeak() : null;
    }

    /// <summary>What is wrong; none when all is well.</summary>
    public string? Settle()
    {
        var difference = "He gets home, but is not left in peace there.";
        for (var look = 0; look < Looks; look++)
        {
            for (hands.Allow(Minute); !IsHome; habits.GoHome())
                if (!hands.HasTime) return $"No way home from {WhereHeIs}.";
            hands.Wait(2);
            if (!IsHome) continue;
            if ((difference = InFrame(Compare)) == null) return growth.FindLeak();
            Thread.Sleep(250);
        }
        return difference;
    }

    static async Task<string?> Compare()
    {
        // He stands still afterwards, while the others look for it.
        if (!await ErrandManager.Instance.Finish(Patience)) return "Others are still to hear of something.";
        var player = PlayerManager.Instance;
        var secure = await BlobManager.LoadSecurePlayerBlob(player.Pid);
        var bar = Shown("Home/TopBar")?.Get<TopBar>();
        if (secure.HasError || bar == null) return "The wallet cannot be compared.";
        // One that he has lit, and that has not exploded, is still his.
        var litBombs = player.BombsAtHand - player.Bombs;
        var (shown, stored) = (
            (Digits(bar.Coins.Text), Digits(bar.Bombs.Text), Digits(bar.Level.Text), (long)player.PlayerXP),
            (secure.Data.Coins.Count, secure.Data.Bombs.Count + litBombs, secure.Data.Level, secure.Data.PlayerXP));
        if (shown != stored)
            return $"Coins, bombs, level and experience are {shown} on the screen and {stored} on the server.";
        return await CompareGames();
    }

    /// <summary>Both players of a game are held to the server's record, and so to each other.</summary>
    static async Task<string?> CompareGames(bool hasLooked = false)
    {
        var (yours, theirs) = GameManager.Instance.GetYoursAndTheirTurn();
        var games = yours.Concat(theirs).ToList();
        var cards = Turns(Shown("Home/Scroll")!.GetAllBelow<TurnsMenu>().SelectMany(menu => menu.Items));
        var due = Turns(games.Select(game => TurnsMenuItem.Of(game, delegate { })).OfType<TurnsMenuItem>());
        if (cards != due) return $"Home shows [{cards}] in place of [{due}].";

        var inbox = await BlobManager.LoadInboxBlob(new(PlayerManager.Instance.Pid, create: true));
        if (inbox.Data.InboxCommands.Find(IsUnheard) is { } unheard)
        {
            if (hasLooked) return $"He has not heard of his opponent's {unheard.CommandType} {unheard.UniqueID}.";
            // Whoever was gone before he could call him has left it there, for his next look.
            await GameManager.Instance.BringUpToDate(withOwnRecords: false);
            await DelayRoutineManager.Instance.Delay(1);
            return await CompareGames(hasLooked: true);
        }

        foreach (var game in games)
        {
            var record = await BlobManager.LoadGameBlob(game.Owner, game.GameId, create: false);
            if (record.HasError || record.IsPlayerTurn != game.IsPlayerTurn)
                return $"{game.GameId} is {game.GetTurnType()} here, and "
                    + $"{record.StorageError?.ToString() ?? record.GetTurnType().ToString()} on the server.";
        }
        return null;
    }

    /// <summary>What the player's game takes for true of himself and the others.</summary>
    public static IEnumerable<string> Shared(long[] players)
    {
        var (me, friends) = (LambdaService.PlayerId, FriendManager.Instance);
        foreach (var game in GameManager.Instance.GameCache.Values)
        {
            if (!players.Contains(game.OpponentId) || !GameListManager.Instance.IsGameExists(game.GameId)) continue;
            // How far the other is with watching and guessing he keeps to himself.
            var step = game.GameMode == GameMode.MODE_WORD_SELECTION ? "draws" : "guesses";
            yield return $"{game.Data.PlayerToMove?.PlayerId} {step} in {game.GameId}, streak "
                + game.Data.CurrentStreak;
        }
        foreach (var other in players.Where(player => player != me))
        {
            if (friends.BlockListBlob.Data.ContainsPlayerId(other)) yield return $"{me} blocks {other}";
            if (friends.OpponentBlockListBlob.Data.ContainsPlayerId(other)) yield return $"{other} blocks {me}";
        }
    }

    /// <summary>A command may stay in the inbox for a while after it has been carried out.</summary>
    static bool IsUnheard(InboxCommand command)
    {
        var entry = GameListManager.Instance.GetGameListEntry(GameListEntry.GamePrefix + command.UniqueID);
        return command.CommandType switch
        {
            InboxCommandType.AddGame => entry == null,
            InboxCommandType.UpdateAndReassignGame => entry is { OpponentID: 0 },
            InboxCommandType.DeleteGame => entry != null,
            _ => false,
        };
    }

    static string Turns(IEnumerable<TurnsMenuItem> cards) => string.Join(", ",
        cards.Where(card => card.GameId != "").Select(card => $"{card.GameId} {card.MenuType}").Order());

    static long Digits(string text) => long.Parse(string.Concat(text.Where(char.IsAsciiDigit)));

    string? InFrame(Func<Task<string?>> work)
    {
        Task<string?>? task = null;
        Engine.Post(() => task = work());
        for (hands.Allow(Minute); hands.HasTime && task is not { IsCompleted: true };) hands.Wait();
        return task is { IsCompleted: true } ? task.Result : "The server does not answer.";
    }
}

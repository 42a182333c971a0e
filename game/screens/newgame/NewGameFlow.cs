using static Pictaro.Screens.StartGamePopup;
using static Pictaro.Screens.StartGameSearchPopup;

namespace Pictaro.Screens;

/// <summary>From the wish for a new game to its opponent.</summary>
public static class NewGameFlow
{
    /// <summary>Names from a social network are known as lists show them.</summary>
    const int ShownNameLength = 18;

    public static void BeginStartGameFlow()
    {
        if (OutOfTurnsPopup.ShowIfFull()) return;
        Count("click");
        StartGamePopup.Open(QuickMatchManager.Instance.Enabled, OnOptionClicked);
    }

    /// <summary>Who is meant by a name or an address, and whether the player can have a game with him.</summary>
    public static async Task<(OpponentValidation, long)> ValidateOpponent(string typed)
    {
        if (Is(AuthenticationUtil.GetSignedUpEmailId())) return (OpponentValidation.SELF_GAME_EMAIL, 0);
        if (Is(PlayerManager.Instance.PlayerName)) return (OpponentValidation.SELF_GAME_USERNAME, 0);
        // Whoever is known by the name may have left it to somebody else.
        var found = await AskServer(typed) ?? FindKnown(typed);
        var id = found?.PlayerID ?? FindKnownBot(typed);
        Count("view", id == 0 ? "player_unavailable" : "player_found");
        if (id == 0) return (OpponentValidation.NOT_EXISTS, 0);
        if (id == LambdaService.PlayerId) return (OpponentValidation.SELF_GAME_USERNAME, 0);
        if (FriendManager.Instance.IsFriendBlocked(id)) return (OpponentValidation.BLOCKED, id);
        return (IsBusy(found) ? OpponentValidation.OPPONENT_TOO_MANY_GAMES : OpponentValidation.VALID, id);

        bool Is(string own) => typed.Equals(own, StringComparison.OrdinalIgnoreCase);
    }

    static void OnOptionClicked(bool cancelled, object?[]? outData)
    {
        if (outData is not [GameOption option, ..]) return;
        switch (option)
        {
            case GameOption.USERNAME:
                StartGameWithUsernameOrEmailID();
                break;
            case GameOption.FRIENDS:
                GameStateManager.TransitionBasedOnScreenType(SCREEN_TYPE.FRIENDS_TAB);
                break;
            case GameOption.QUICK_GAME:
                QuickMatchManager.Instance.SearchForQuickMatch();
                break;
        }
        Count("click", option.ToString());
    }

    static void StartGameWithUsernameOrEmailID()
    {
        StartGameSearchPopup.Open(ValidateOpponent, StartGame);
        GameManager.UpdateSelfPlayerDocumentIfApplicable();
    }

    /// <summary>
    /// The server names nobody when several are shortened to the same. Then the one is meant with whom there is a game,
    /// and of those the one who was there last.
    /// </summary>
    static PlayerProfileDocument? FindKnown(string typed)
    {
        var finder = FinderManager.Instance;
        return finder.GetOpponentPlayerIDs().Where(GameListManager.Instance.IsGameExists)
            .Select(finder.GetPlayerDetails)
            .OfType<PlayerProfileDocument>()
            .Where(player => Is(player.PlayerName) || Is(Utils.formatPlayerName(player.ShownName, ShownNameLength)))
            .MaxBy(player => player.LastUpdatedTimeStamp);

        // Few type the dot.
        bool Is(string? name) =>
            typed.TrimEnd('.').Equals(name?.TrimEnd('.'), StringComparison.OrdinalIgnoreCase);
    }

    /// <summary>
    /// A bot has no document. Whoever has no game with one of that name means somebody else, whom he knows elsewhere.
    /// </summary>
    static long FindKnownBot(string typed) => GameManager.Instance.GetBotGames()
        .Where(game => !game.Data.IsDxAutoStartReserved).Select(game => game.OpponentId)
        .FirstOrDefault(id => typed.Equals(
            BotManager.Instance.GetBotData(id)?.BotMetaData.Name, StringComparison.OrdinalIgnoreCase));

    static async Task<PlayerProfileDocument?> AskServer(string typed)
    {
        var finder = FinderManager.Instance;
        var search = await Ask(() => Utils.IsValidEmailID(typed)
            ? finder.LoadPlayerDocument("emailID", typed, FinderManager.FindPlayerByEmailQueryID)
            : finder.LoadPlayerDocumentByPlayerName(typed, getUpdatedDoc: true));
        if (search.SuccessOrDefault() is not { } named) return null;
        // Whoever is suspended keeps his name, and nobody can play with him.
        return (await Ask(() => finder.LoadPlayerDocuments([named.PlayerID]))).SuccessOrDefault()?.FirstOrDefault();

        // A lost answer is no word about the name.
        static Task<T> Ask<T>(Func<Task<T>> search) where T : Result =>
            NetworkManager.Instance.AskUntilAnswered(search, found => found.IsSuccessful);
    }

    /// <summary>A game that the two have already takes no new place.</summary>
    static bool IsBusy(PlayerProfileDocument? opponent) =>
        opponent?.NumOfActiveTurns >= HomeScreenManager.Instance.MaxActiveGamesCap
        && !GameListManager.Instance.IsGameExists(opponent.PlayerID);

    static void StartGame(bool cancelled, object?[]? outData)
    {
        if (cancelled || outData is not [long opponentId, string typed, ..]) return;
        if (IsShortForFriend(typed, opponentId)) GameStateManager.GetToHomeScreen()?.SearchFriend(typed);
        else if (IsBusy(FinderManager.Instance.GetPlayerDetails(opponentId))) OutOfTurnsPopup.ShowForOpponent();
        else GameManager.Instance.CreateNewGame(
            opponentId, FriendManager.Instance.NameOf(opponentId, typed), nameof(GameSource.SEARCH));
    }

    /// <summary>
    /// "Paul" is a stranger, and also what a friend called "Paul Kern" has been found by so far. The player has to see
    /// both to tell whom he means.
    /// </summary>
    static bool IsShortForFriend(string typed, long found)
    {
        var friends = FriendManager.Instance.GetFriends(typed);
        return !GameListManager.Instance.IsGameExists(found) && !friends.Exists(friend => friend.PlayerID == found)
            && friends.Exists(friend =>
                friend.ShownName.StartsWith(typed + " ", StringComparison.InvariantCultureIgnoreCase));
    }

    static void Count(string what, string detail = "") =>
        CvTrackManager.Instance.LogCounter("game_selection", 1, "new_game_button", what, detail);
}

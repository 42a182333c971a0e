using System.Globalization;
using static Pictaro.Screens.StartGamePopup;
using static Pictaro.Screens.StartGameSearchPopup;

namespace Pictaro.Screens;

/// <summary>From the wish for a new game to its opponent.</summary>
public static class NewGameFlow
{
    /// <summary>Names from a social network are known as lists show them.</summary>
    const int ShownNameLength = 18;

    /// <summary>Many leave the accents out, or write a Japanese name by its sound.</summary>
    const CompareOptions AsTyped = CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace
        | CompareOptions.IgnoreKanaType | CompareOptions.IgnoreWidth;

    public static void BeginStartGameFlow()
    {
        if (OutOfTurnsPopup.ShowIfFull()) return;
        Count("click");
        StartGamePopup.Open(QuickMatchManager.Instance.Enabled, OnOptionClicked);
    }

    /// <summary>
    /// Who is meant by a name or an address, and whether the player can have a game with him. Nobody yet, and still
    /// valid, when he has to choose.
    /// </summary>
    public static async Task<(OpponentValidation, long)> ValidateOpponent(string typed)
    {
        if (Is(AuthenticationUtil.GetSignedUpEmailId())) return (OpponentValidation.SELF_GAME_EMAIL, 0);
        // Somebody may have connected since the friends were asked for.
        if (AuthenticationUtil.IsFacebookLoggedIn)
            await FriendManager.Instance.GetMyFacebookFriendsInfos(isFacebookAttachFlow: false, hasPnToSend: false);
        if (Is(PlayerManager.Instance.PlayerName))
            return (HasToChoose(typed, LambdaService.PlayerId)
                ? OpponentValidation.VALID : OpponentValidation.SELF_GAME_USERNAME, 0);
        // Whoever is known by the name may have left it to somebody else.
        var found = await AskServer(typed) ?? FindKnown(typed);
        var id = found?.PlayerID ?? FindKnownBot(typed);
        Count("view", id == 0 ? "player_unavailable" : "player_found");
        if (HasToChoose(typed, id)) return (OpponentValidation.VALID, 0);
        if (id == LambdaService.PlayerId) return (OpponentValidation.SELF_GAME_USERNAME, 0);
        if (id == 0) return (OpponentValidation.NOT_EXISTS, 0);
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
        return Partners
            .Where(player => Is(player.PlayerName) || Is(Utils.formatPlayerName(player.ShownName, ShownNameLength)))
            .MaxBy(player => player.LastUpdatedTimeStamp);

        bool Is(string? name) =>
            name != null && WithoutDot(typed).Equals(WithoutDot(name), StringComparison.OrdinalIgnoreCase);
    }

    /// <summary>
    /// "Paul" is a stranger or the player himself, and also what he has found "Paul Kern" by so far. Or two friends are
    /// called so, and the server names nobody.
    /// </summary>
    static bool HasToChoose(string typed, long found)
    {
        var name = WithoutDot(typed);
        var isPartner = found != 0 && found != LambdaService.PlayerId && GameListManager.Instance.IsGameExists(found);
        if (name == "" || isPartner) return false;
        return FriendManager.Instance.GetFriends().Concat(Partners)
            .Any(player => player.PlayerID != found && IsCalled(player.ShownName));

        // "Anna" isn't in "Johanna".
        bool IsCalled(string shown) => found == 0
            ? Enumerable.Range(0, shown.Length).Any(at => !HasLetter(shown, at - 1) && Begins(shown[at..], out _))
            : Begins(shown, out var length) && !HasLetter(shown, length);

        bool Begins(string shown, out int length) =>
            CultureInfo.InvariantCulture.CompareInfo.IsPrefix(shown, name, AsTyped, out length);

        // Chinese names have no blanks, and their letters no capitals.
        static bool HasLetter(string shown, int at) =>
            at >= 0 && at < shown.Length && (char.IsUpper(shown[at]) || char.IsLower(shown[at]));
    }

    /// <summary>With whom there is a game.</summary>
    static IEnumerable<PlayerProfileDocument> Partners =>
        FinderManager.Instance.GetOpponentPlayerIDs().Where(GameListManager.Instance.IsGameExists)
            .Select(FinderManager.Instance.GetPlayerDetails).OfType<PlayerProfileDocument>();

    /// <summary>Of a shortened name. Few type it.</summary>
    static string WithoutDot(string name) => name.TrimEnd('.');

    /// <summary>
    /// A bot has no document. Whoever has not just played with one of that name means somebody else, whom he knows
    /// elsewhere.
    /// </summary>
    static long FindKnownBot(string typed) => GameManager.Instance.GetBotGames()
        .Where(game => !game.Data.IsDxAutoStartReserved).Select(game => game.OpponentId).Concat(FormerOpponents.All)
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
        if (opponentId == 0) GameStateManager.GetToHomeScreen()?.SearchFriend(WithoutDot(typed));
        else if (IsBusy(FinderManager.Instance.GetPlayerDetails(opponentId))) OutOfTurnsPopup.ShowForOpponent();
        else GameManager.Instance.CreateNewGame(
            opponentId, FriendManager.Instance.NameOf(opponentId, typed), nameof(GameSource.SEARCH));
    }

    static void Count(string what, string detail = "") =>
        CvTrackManager.Instance.LogCounter("game_selection", 1, "new_game_button", what, detail);
}

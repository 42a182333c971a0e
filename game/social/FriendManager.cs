namespace Pictaro.Social;

/// <summary>
/// Who has blocked whom. A block hides two players from each other and ends their games. Both keep it in a record
/// of their own, and the other one hears of it twice: at once, if he is there, and in his inbox.
/// </summary>
public sealed partial class FriendManager
{
    const int MostRepetitions = 3;

    /// <summary>Changes of the lists go one at a time, so that one that fails takes nothing else along.</summary>
    readonly TaskLock changes = new();

    /// <summary>Whether both lists have come.</summary>
    Task<bool>? lists;

    public FriendManager() => ErrandManager.Instance.Handle(ErrandKind.TellOfBlock, TellOfBlock);

    public static FriendManager Instance => Game.Get<FriendManager>();

    /// <summary>Somebody is to be hidden, or shown again.</summary>
    public event Action? OnPlayerBlockedOrUnBlocked;

    /// <summary>Those whom the player has blocked, and those who have blocked the player.</summary>
    public BlockListBlob BlockListBlob => field ??= new(Me, create: true);
    public OpponentBlockListBlob OpponentBlockListBlob => field ??= new(Me, create: true);

    static Pid Me => new(LambdaService.PlayerId);

    public Task<BlockListBlob> LoadBlockListBlob() =>
        changes.Lock(() => BlobManager.Instance.LoadBlob(BlockListBlob));
    public Task<OpponentBlockListBlob> LoadOpponentBlockListBlob() =>
        changes.Lock(() => BlobManager.Instance.LoadBlob(OpponentBlockListBlob));

    /// <summary>These three are true once the change is stored.</summary>
    public Task<bool> SaveBlockListBlob(Action<BlockListData> change) =>
        changes.Lock(async () => !(await Store(BlockListBlob, change)).HasError);
    public Task<bool> SaveOpponentBlockListBlob(Action<OpponentBlockListData> change) =>
        changes.Lock(() => Note(change));
    public Task<bool> AddPlayerIdToOpponentBlockListBlob(long playerId) =>
        SaveOpponentBlockListBlob(data => data.AddPlayerId(playerId));

    /// <summary>Ids of no player count as blocked.</summary>
    public bool IsFriendBlocked(long playerId) =>
        BlockListBlob.Data.IsBlocked(playerId) || OpponentBlockListBlob.Data.IsBlocked(playerId);

    public IEnumerable<long> GetAllBlockedPlayerIds() =>
        BlockListBlob.Data.GetAllPlayerIds().Concat(OpponentBlockListBlob.Data.GetAllPlayerIds());

    /// <summary>The same lists of players without those whom a block hides.</summary>
    public Dictionary<string, List<PlayerProfileDocument>> FilterBlockedPlayerIdsDocumentCache(
        IReadOnlyDictionary<string, List<PlayerProfileDocument>> lists) =>
        lists.ToDictionary(list => list.Key, list => list.Value.FindAll(player => !IsFriendBlocked(player.PlayerID)));

    /// <summary>True once the block is stored; before that it has no consequences.</summary>
    public async Task<bool> Block(long playerId)
    {
        if (playerId < 1 || playerId == LambdaService.PlayerId) return false;
        if (BlockListBlob.Data.ContainsPlayerId(playerId)) return true;
        if (!await Change(playerId, true, data => data.AddPlayerId(playerId, isGameDataDeleted: true))) return false;
        await FindGameForOpponentAndDelete([playerId]);
        OnPlayerBlockedOrUnBlocked?.Invoke();
        return true;
    }

    /// <summary>True once the player is off the stored list.</summary>
    public async Task<bool> UnBlock(long playerId)
    {
        if (!BlockListBlob.Data.ContainsPlayerId(playerId)) return true;
        if (!await Change(playerId, false, data => data.BlockList.RemoveAll(entry => entry.playerId == playerId)))
            return false;
        OnPlayerBlockedOrUnBlocked?.Invoke();
        return true;
    }

    /// <summary>
    /// The errand is on the disk before the change goes out, whose answer may find no program any more. When all answers
    /// are lost, the stored list tells what has become of it.
    /// </summary>
    Task<bool> Change(long playerId, bool isBlocked, Action<BlockListData> change) => changes.Lock(async () =>
    {
        _ = ErrandManager.Instance.Add(new(ErrandKind.TellOfBlock, playerId, "block"));
        await Engine.Prefs.SaveAndWait();
        var stored = await NetworkManager.Instance.AskUntilAnswered(
            () => Store(BlockListBlob, change), outcome => !outcome.MayYetLand);
        if (!stored.MayYetLand) return !stored.HasError;
        return !(await BlobManager.Instance.LoadBlob(BlockListBlob)).HasError
            && BlockListBlob.Data.ContainsPlayerId(playerId) == isBlocked;
    });

    /// <summary>Tells the other player what the stored list says by now, whatever has become of the change.</summary>
    async Task<ErrandResult> TellOfBlock(Errand errand)
    {
        if ((await LoadBlockListBlob()).HasError) return ErrandResult.MayYetLand;
        var playerId = errand.OpponentId;
        var isBlocked = BlockListBlob.Data.ContainsPlayerId(playerId);
        var sent = await SendInboxCommandToOpponent(
            playerId, isBlocked ? InboxCommandType.BlockedBy : InboxCommandType.UnBlockedBy);
        if (sent.MayYetLand) return ErrandResult.MayYetLand;
        return BotManager.Instance.CheckIfBot(playerId) || sent.DoesNotExist
            ? ErrandResult.Done
            : await SendConversationToOpponent(playerId, isBlocked ? MessageType.BlockedMe : MessageType.UnBlockedMe);
    }

    /// <summary>
    /// Another player has blocked this one. False when it is not stored. That is also tried when the list here says so
    /// already: another copy may have heard meanwhile that he took it back.
    /// </summary>
    public async Task<bool> BlockedBy(long playerId)
    {
        if (playerId < 1) return true;
        GameListManager.Instance.GetGameIdsWithPlayer(playerId).ForEach(GameManager.TellIfPlayed);
        var stored = AddPlayerIdToOpponentBlockListBlob(playerId);
        await FindGameForOpponentAndDelete([playerId]);
        OnPlayerBlockedOrUnBlocked?.Invoke();
        return await stored;
    }

    /// <summary>Another player has taken his block back. In its turn, for the list may still be on its way.</summary>
    public Task<bool> UnBlockedBy(long playerId) => changes.Lock(async () =>
    {
        // He may be on the stored list alone.
        var stored = Note(data => data.RemovePlayerId(playerId));
        OnPlayerBlockedOrUnBlocked?.Invoke();
        return await stored;
    });

    /// <summary>
    /// What another player has said. Where another copy of the game was faster, that has read the same inbox, and may
    /// have heard that he took it back: what still holds is in there.
    /// </summary>
    async Task<bool> Note(Action<OpponentBlockListData> change)
    {
        var outcome = await Store(OpponentBlockListBlob, change, repetitions: 1);
        if (outcome.IsConflict) GameManager.RefreshGames(false);
        return !outcome.HasError;
    }

    /// <summary>
    /// The signals only say that there is something in the inbox. That keeps the order in which a player has blocked
    /// this one and taken it back, which the signals do not.
    /// </summary>
    public Task BlockConversationReceived(string? conversationId, Pid sender) =>
        LookIntoInbox(conversationId, sender, MessageType.BlockedMe);
    public Task UnBlockConversationReceived(string? conversationId, Pid sender) =>
        LookIntoInbox(conversationId, sender, MessageType.UnBlockedMe);

    /// <summary>Anybody can name a conversation: only the one named after the sender and this player counts.</summary>
    static Task LookIntoInbox(string? conversationId, Pid sender, MessageType type) =>
        GetPlayerIdFromConversationId(conversationId) == sender.Value
        && conversationId == ConversationId(sender.Value, type, LambdaService.PlayerId)
            ? GameManager.Instance.BringUpToDate(withOwnRecords: false)
            : Task.CompletedTask;

    /// <summary>Whom the conversation of a block names first; 0 for any other.</summary>
    public static long GetPlayerIdFromConversationId(string? conversationId)
    {
        if (conversationId?.Split('_') is not [{ Length: > 0 } first, _, _]) return 0;
        if (StringUtil.TryParseInvariant(first, out long playerId)) return playerId;
        Log<FriendManager>.Error("Wrong conversationId Regex: {0}", conversationId);
        return 0;
    }

    /// <summary>
    /// Nobody is kept from his games for them. Whoever looks for somebody new waits for them, and has them asked for
    /// again when they have not come: he must not meet whom he has blocked.
    /// </summary>
    public Task LoadBlockLists()
    {
        if (lists is null or { IsCompletedSuccessfully: true, Result: false })
            lists = NetworkManager.Instance.AskUntilAnswered(Load, haveCome => haveCome);
        return lists;

        async Task<bool> Load()
        {
            var (own, others) = (LoadBlockListBlob(), LoadOpponentBlockListBlob());
            return !(await own).HasError & !(await others).HasError;
        }
    }

    /// <summary>The player may have blocked somebody, or taken that back, at another computer.</summary>
    public async Task FollowBlockList()
    {
        var version = BlockListBlob.Cas;
        await NetworkManager.Instance.AskUntilAnswered(LoadBlockListBlob, stored => !stored.HasError);
        if (BlockListBlob.Cas != version) OnPlayerBlockedOrUnBlocked?.Invoke();
    }

    /// <summary>
    /// Once the lists have come: the answer to a block may have been lost, or another copy has noted it. Home may have
    /// been there without them, and the player in the middle of such a game.
    /// </summary>
    public async Task DeleteGamesWithBlockedPlayers()
    {
        var loading = LoadBlockLists();
        var areLate = !loading.IsCompleted;
        await loading;
        long[] blocked = [.. GetAllBlockedPlayerIds()];
        GameListManager.Instance.GetGameIdsForPlayerIds(blocked).ForEach(GameManager.TellIfPlayed);
        await FindGameForOpponentAndDelete(blocked);
        if (areLate && blocked.Length > 0) OnPlayerBlockedOrUnBlocked?.Invoke();
    }

    public static async Task FindGameForOpponentAndDelete(IEnumerable<long> playerIds)
    {
        var games = GameListManager.Instance;
        foreach (var gameId in games.GetGameIdsForPlayerIds(playerIds))
            await games.DeleteGame(gameId, isGameAlreadyDeleted: false);
    }

    /// <summary>
    /// Another copy of the game, or a start that could not load the list, must not cost entries: the change is made to
    /// what is stored. One that is not stored is taken back.
    /// </summary>
    static async Task<Outcome> Store<T>(BaseBlob<T> blob, Action<T> change, int repetitions = MostRepetitions)
        where T : BaseBlobData
    {
        var outcome = new Outcome();
        for (var repetition = 0; repetition < repetitions; repetition++)
        {
            var before = blob.ToStringData();
            change(blob.Data);
            outcome = await BlobManager.Instance.SaveBlob(blob);
            if (!outcome.HasError) break;
            blob.MergeFrom(before);
            if (!outcome.IsConflict || (await BlobManager.Instance.LoadBlob(blob)).HasError) break;
        }
        return outcome;
    }

    public static Task<Outcome> SendInboxCommandToOpponent(long playerId, InboxCommandType type) =>
        InboxManager.Send(playerId, type, $"{playerId}_{GetSuffixForInboxCommand(type)}");

    public static Task<ErrandResult> SendConversationToOpponent(long playerId, MessageType type) =>
        ConversationManager.Instance.Tell(
            ConversationId(LambdaService.PlayerId, type, playerId), [new(playerId)], type);

    static string ConversationId(long sender, MessageType type, long receiver) =>
        $"{sender}_{GetSuffixFromMessageType(type)}_{receiver}";

    public static string GetSuffixForInboxCommand(InboxCommandType type) =>
        type switch { InboxCommandType.BlockedBy => "block", InboxCommandType.UnBlockedBy => "unBlock", _ => "" };

    public static string GetSuffixFromMessageType(MessageType type) =>
        type switch { MessageType.BlockedMe => "block", MessageType.UnBlockedMe => "unBlock", _ => "" };
}

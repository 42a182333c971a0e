/*
 * Checks how the game stores its records on a running server: reading, appending, deleting,
 * versions, and actions that change the player's wallet. Each test signs up its own account and
 * starts the game with it, so fixed record names do not meet those of another test. Calls run
 * through game.Play, which hands back their result, and faults are put in through game.Line. Much
 * rests on Cas, the version of a record: a save built on an old one is refused.
 */
using Backend.Tests;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;

namespace Journeys.Tests;

/// <summary>The records of the game on the real back end.</summary>
public sealed class RecordsJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    static BlobManager Records => BlobManager.Instance;

    /// <summary>
    /// A record made for the test. It borrows the data of a block list and differs in its type,
    /// Append, by which the server adds to what is stored instead of replacing it.
    /// </summary>
    sealed class Visitors(Pid owner) : BaseBlob<OpponentBlockListData>(owner, "visitors", create: false, new())
    {
        public override BlobType BlobType => BlobType.Append;
    }

    [Fact]
    public async Task Records_are_also_read_in_part_appended_and_deleted()
    {
        var account = await server.SignUp();
        Assert.True(game.Start(account));
        var me = new Pid(account.Id);
        var (lambda, secure) = (LambdaService.Instance, PlayerManager.Instance.SecurePlayerBlob);
        Assert.Equal(secure.Cas, game.Play(() => lambda.GetBlobCas(secure)).Cas);
        // Asked with the version it already has, the server answers that nothing has changed.
        Assert.False(game.Play(() => lambda.GetBlob(secure, secure.Cas)).Blob.IsBlobChanged);
        Assert.NotEmpty(
            game.Play(() => lambda.GetBlobs([secure.BlobId], deleteOnGet: true)).Blobs[secure.BlobId].Blob.Blob);

        var visitors = new Visitors(me) { Data = { OpponentBlockList = { 7 } } };
        game.Play(() => Records.SaveBlob(visitors));
        // The same single entry is sent twice, and both are found afterwards: 7 and 7. A record
        // that is replaced would hold one.
        game.Play(() => Records.SaveBlob(visitors));
        Assert.Equal([7, 7], game.Play(() => Records.LoadBlob(new Visitors(me))).Data.OpponentBlockList);

        Assert.False(game.Play(() => Records.DeleteBlob(FriendManager.Instance.BlockListBlob)).HasError);
        // With create set to false a missing record is reported as missing. The list deleted above
        // must not keep the other one from being loaded in the same call.
        BaseBlob[] lists = [new BlockListBlob(me, create: false), new OpponentBlockListBlob(me, create: false)];
        game.Play(async () =>
        {
            // LoadBlobs fills the given objects in place. The true below is there only to give
            // Play a result.
            await Records.LoadBlobs(lists);
            return true;
        });
        Assert.Equal((true, true), (lists[0].DoesNotExist, lists[1].Cas != null));
        // Player 0 and an empty key name no record, so both calls have to be complete on return,
        // without waiting for the server.
        Assert.True(BlobManager.DeleteGameBlob(0, "game_a").IsCompletedSuccessfully
            && BlobManager.DeleteGuessBlob(7, "").IsCompletedSuccessfully);
    }

    [Fact]
    public async Task Calls_about_one_record_or_document_name_the_player_and_searches_do_not()
    {
        var account = await server.SignUp();
        Assert.True(game.Start(account));
        // Lets the requests of the start run out, since PlayerIdOf below accepts exactly one.
        game.Host.Advance(10);
        var (lambda, secure) = (LambdaService.Instance, PlayerManager.Instance.SecurePlayerBlob);
        var me = $"{account.Id}";
        Assert.Equal(me, PlayerIdOf(() => lambda.GetFinderDocument(account.Id)));
        Assert.Equal(me, PlayerIdOf(() => lambda.UpdateFinderDocument(null, new() { ["playerID"] = account.Id })));
        Assert.Equal(me, PlayerIdOf(() => lambda.GetBlobCas(secure)));
        Assert.Equal("", PlayerIdOf(() => lambda.FindDocuments(FinderManager.FindPlayerByNameQueryID, [])));
        Assert.Equal("", PlayerIdOf(() => lambda.GetBlobs([secure.BlobId])));

        // Runs one call and returns the player named in its header, or an empty text where none
        // is. The queue can take requests from several threads, and Single fails if the call sends
        // more than one request or none.
        string PlayerIdOf<T>(Func<Task<T>> call)
        {
            var seen = new System.Collections.Concurrent.ConcurrentQueue<string>();
            game.Line.Watch = (request, headers) =>
            {
                if (request.Contains("/blob")) seen.Enqueue(headers["Player-Id"].ToString());
            };
            game.Play(call);
            return Assert.Single(seen);
        }
    }

    [Fact]
    public async Task Every_record_comes_back_and_builds_on_its_last_version()
    {
        var account = await server.SignUp();
        Assert.True(game.Start(account));
        var me = new Pid(account.Id);
        var player = PlayerManager.Instance.PlayerBlob;
        // An accent, a quotation mark, a backslash and a Chinese character each break a text that
        // is escaped or encoded wrongly on the way.
        player.Data.PlayerData.PlayerName = "Zoë \"\\ 王";
        var list = GameListManager.Instance;
        // 2^53 - 1, or 9007199254740991, is the end of the range in which a double holds every
        // whole number, so an id of this size shows rounding early.
        list.AddGame(me.Value, (1L << 53) - 1, "Ab3", updateIfExists: false);
        var round = new GameBlob(me, "game_Ab3", create: true);
        (round.Data.Creator, round.Data.CurrentWord) = (me.Value, "CAT");
        round.Data.Players = [Seat(me.Value), Seat((1L << 53) - 1)];
        var drawing = new DrawingBlob(me, "drawing_Ab3", create: true)
        {
            Data = { DrawingData = [.. Enumerable.Range(0, 100_000).Select(i => (byte)i)] },
        };
        var guess = new GuessBlob(me, "guessing_Ab3", create: true) { Data = { GuessingData = [1, 2, 3] } };
        var events = PlayerManager.Instance.EventsBlob;
        events.Data.eventsStats["a"] = 5L;
        var blocked = FriendManager.Instance.BlockListBlob;
        blocked.Data.AddPlayerId(7, isGameDataDeleted: true);
        var blockedBy = FriendManager.Instance.OpponentBlockListBlob;
        blockedBy.Data.AddPlayerId(8);
        (BaseBlob Saved, BaseBlob Loaded)[] pairs =
        [
            (player, new PlayerBlob(me, false)), (list.GameListBlob, new GameListBlob(me, false)),
            (round, new GameBlob(me, "game_Ab3", false)),
            (drawing, new DrawingBlob(me, "drawing_Ab3", false)), (guess, new GuessBlob(me, "guessing_Ab3", false)),
            (events, new EventsBlob(me, false)),
            (blocked, new BlockListBlob(me, false)), (blockedBy, new OpponentBlockListBlob(me, false)),
        ];
        foreach (var (saved, loaded) in pairs)
        {
            Assert.False(game.Play(() => Records.SaveBlob(saved)).HasError);
            game.Play(() => Records.LoadBlob(loaded));
            // The loaded copy started out empty, so equal text and equal version can only have
            // come from the server.
            Assert.Equal((saved.ToStringData(), saved.Cas, false),
                (loaded.ToStringData(), loaded.Cas, loaded.HasError));
            // Two saves of one record at the same time: the second has to build on the version the
            // first one makes, or it would be refused.
            Assert.All(game.Play(() => TaskUtil.WhenAll(Records.SaveBlob(loaded), Records.SaveBlob(loaded))),
                both => Assert.False(both.HasError));
        }

        // Two copies of the game: whoever saves on an old version is told, each in turn.
        var other = new PlayerBlob(me, create: false);
        foreach (var (late, quick) in new[] { (player, other), (other, player) })
        {
            // The one that was late in the round before holds an old version, so it loads the
            // newest before it saves. That in turn makes the other one late.
            game.Play(() => Records.LoadBlob(quick));
            quick.Data.PlayerData.SessionCount++;
            Assert.False(game.Play(() => Records.SaveBlob(quick)).HasError);
            Assert.Equal(StorageError.CasMismatch, game.Play(() => Records.SaveBlob(late)).StorageError);
        }
    }

    [Fact]
    public async Task An_action_counts_once_and_its_answer_is_not_lost()
    {
        var account = await server.SignUp();
        Assert.True(game.Start(account));
        var (me, lambda) = (new Pid(account.Id), LambdaService.Instance);
        var round = new GameBlob(me, "game_Xy", create: true)
        {
            CurrentPlayer = TurnPlayer.PlayerOne,
            Data = { Creator = me.Value, GameType = GameType.BOT, Players = [Seat(me.Value), Seat(7)] },
        };
        game.Play(() => Records.SaveBlob(round));
        var secure = game.Play(() => BlobManager.LoadSecurePlayerBlob(me));
        // Each call makes a new id, so two calls are two actions to the server. A request that
        // repeats itself within one call keeps its id.
        Task<ActionResult> Draw() =>
            lambda.SaveActionParams(secure, NewId(), "on_draw", "game_Xy", $"{me}", "7", "50", "0", "3");

        // The next drawing reaches the second level.
        Assert.True(game.Play(Draw).IsAccepted
            && game.Play(() => lambda.SaveActionParams(secure, NewId(), "on_give_up", "game_Xy")).IsAccepted);

        // The server has carried it out, and the request repeats itself.
        var lost = 1;
        // Only the first drawing loses its answer: the counter goes from 1 to 0 there and is below
        // zero for the repetition. It is not touched by other requests.
        game.Line.Choose = request => request.EndsWith("on_draw") && Interlocked.Decrement(ref lost) >= 0
            ? Fault.AnswerLost
            : null;
        var drawn = game.Play(Draw);
        Assert.True(drawn.IsAccepted);
        var stored = game.Play(() => BlobManager.LoadSecurePlayerBlob(me));
        // The version in secure has moved on with the answer, but its coins do not hold the reward
        // yet, so the reward is added before comparing. A drawing counted twice would show here.
        Assert.Equal((stored.Cas, secure.Data.Coins.Count + drawn.Rewards!["Coins"]),
            (secure.Cas, stored.Data.Coins.Count));

        var again = game.Play(Draw);
        // The id is new, yet the game has not moved on since the last drawing, so the server still
        // takes it for the same turn.
        Assert.Equal((SecureBlobUpdateType.DUPLICATE, false), (again.Type, again.IsAccepted));
        var refused = game.Play(() => lambda.SaveActionParams(secure, NewId(), "on_purchase/coins", "nothing", "0"));
        Assert.Equal((SecureBlobUpdateType.INVALID, false, 422),
            (refused.Type, refused.IsAccepted, refused.Outcome.StorageResponseErrorCode));
        game.Line.Choose = request => request.Contains("on_bomb_consumed") ? Fault.Cut : null;
        // With the line cut nobody can tell whether the action was carried out. It is reported as
        // unsettled, which is neither accepted nor refused.
        Assert.True(game.Play(() => lambda.SaveActionParams(secure, NewId(), "on_bomb_consumed")) is { IsUnsettled: true, IsAccepted: false });
    }

    static string NewId() => Guid.NewGuid().ToString();

    static PlayerGameData Seat(long player) =>
        new() { PlayerId = player, DrawingKey = "drawing_Ab3", GuessTrackKey = "guessing_Ab3" };
}

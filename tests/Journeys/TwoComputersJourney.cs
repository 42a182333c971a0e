/*
 * Plays one windowless game against a running server and lets the same account be active on a
 * second connection, to check who may play and whose data survives. Each test signs up through
 * ReachHome, so the shared server fixture holds no account in common between them. Play elsewhere
 * is acted out by raw turns, by requests on the account, or by blobs saved behind the running
 * game's back. Often LoseLine then breaks the realtime line, and the test watches what the game
 * takes over once it is back. While a connection from SocialJourney.Open lives, the game shows the
 * Overtaken popup; disposing of it lets the game go on.
 */
using System.Text.Json.Nodes;
using Backend.Tests;
using Bench;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>One player who has the game open here, and on another computer.</summary>
public sealed class TwoComputersJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    /// <summary>
    /// A tenth of a second more than the save interval, so that advancing by one Beat passes a
    /// whole cycle. Tests advance by several of them before they look at stored versions, to give
    /// pending saves time to go out.
    /// </summary>
    const double Beat = GameConstants.PlayerBlobSaveCycleInterval + 0.1;
    const string Overtaken = "MultiDevicePlayPopup";

    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Looked up at each use and not kept in a field, because several tests start the game again
    /// halfway.
    /// </summary>
    static PlayerManager Me => PlayerManager.Instance;

    static Corvane.Social.PalvinClient Line => Pictaro.App.Game.Cvk.Palvin;

    /// <summary>
    /// Waits for the signed-in line as well as the home screen, since the tests go on to break that
    /// line or to have it taken over. The account is returned so that a test can act as the same
    /// player elsewhere.
    /// </summary>
    async Task<Backend.Tests.Player> ReachHome()
    {
        var account = await server.SignUp();
        Assert.True(game.Start(account));
        game.ReachHome();
        Assert.True(game.Host.WaitUntil(() => Line.IsAuthenticated));
        return account;
    }

    /// <summary>As it does when the computer sleeps, or its network is gone.</summary>
    void LoseLine()
    {
        game.Do(Line.ForceReconnect);
        // Without this wait, a following wait for IsAuthenticated could be met at once by the old
        // line.
        Assert.True(game.Host.WaitUntil(() => !Line.IsConnected));
    }

    /// <summary>
    /// With hasPlayed the other computer stores 7 drawings and spends nothing, so 100 coins are
    /// expected here. Without it, the other computer buys a words refresh for 5, which leaves 95,
    /// and blocks a player.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_line_that_comes_back_takes_the_player_from_nobody(bool hasPlayed)
    {
        var me = await ReachHome();
        game.Host.Advance(3 * Beat);
        LoseLine();
        Cas? left = null;
        using (var elsewhere = await SocialJourney.Open(me, server))
        {
            Assert.True(game.Host.WaitUntil(() => Shows(Overtaken)));
            // The read is begun before the time passes, so anything sent to the other connection
            // in those 130 seconds would complete it. That it is still pending shows that this
            // game did not push the other one out.
            var next = elsewhere.ReadLineAsync();
            game.Host.Advance(130);
            Assert.False(next.IsCompleted);
            Assert.True(Shows(Overtaken));
            // Keeps the version written elsewhere. If the stored version still equals it later,
            // this game has not saved over the player's record.
            if (hasPlayed) left = DrawElsewhere(me);
            else
            {
                await me.Act("on_words_refresh");
                BlockElsewhere(me, 20000000999);
            }
        }
        // The game is closed there, and this one goes on by itself with what he has done.
        Assert.True(game.Host.WaitUntil(() => !Shows(Overtaken), 130));
        game.ReachHome();
        Assert.Equal(hasPlayed ? 7 : 0, Me.PlayerBlob.Data.GameProgressData.NumDrawings);
        Assert.True(game.Host.WaitUntil(() => Me.Coins == (hasPlayed ? 100 : 95)), "He has bought something there.");
        // The comparison turns the condition round: with hasPlayed false it waits for the block to
        // arrive here, with true it demands that there is none.
        Assert.True(game.Host.WaitUntil(() => FriendManager.Instance.IsFriendBlocked(20000000999) != hasPlayed));
        // He may only have lost his line there, in the middle of a turn. Until he is here nothing of his changes.
        game.Host.Advance(3 * Beat);
        // The rest compares with the version in left, which is set in the other case alone.
        if (!hasPlayed) return;
        Assert.Equal(left, Stored(me).Cas);
        // Jumps 172,800 seconds, two days, so a midnight is passed whatever the hour at which the
        // test begins.
        game.Host.Step(48 * 3600);
        // Just after midnight it waits for its turn.
        Assert.True(game.Host.WaitUntil(() => Shows("LoadingScreen"), 600));
        game.ReachHome();
        game.Host.Advance(3 * Beat);
        Assert.Equal(left, Stored(me).Cas);
    }

    /// <param name="isStarting">The game has just begun to start again by itself, as it does on a new day.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Whoever_wants_to_play_here_leaves_the_other_computer(bool isStarting)
    {
        var me = await ReachHome();
        if (isStarting)
        {
            // Holding the answers about the game list stops the new start halfway, at the loading
            // screen, while the line is already signed in. The other computer then comes in at
            // just that moment.
            game.Line.Choose = request => request.Contains("gameListBlob") ? Fault.AnswerHeld : null;
            game.Host.Step(48 * 3600);
            Assert.True(game.Host.WaitUntil(() => Shows("LoadingScreen") && Line.IsAuthenticated, 600));
        }
        using var elsewhere = await SocialJourney.Open(me, server);
        Assert.True(game.Host.WaitUntil(() => Shows(Overtaken)));
        // The rule is lifted before the held answers are released, or the next request for the
        // list would be held again.
        game.Line.Choose = _ => null;
        game.Line.Release();
        game.Click(Overtaken + "/Window/Box/Buttons/Button");
        game.ReachHome();
        Assert.Contains("1203", await elsewhere.ReadLineAsync());
        Assert.False(Shows(Overtaken));
    }

    /// <summary>Or the other one, which was opened later, would take the player away when it wakes up.</summary>
    [Fact]
    public async Task Whoever_plays_where_the_game_has_come_back_by_itself_is_there()
    {
        await ReachHome();
        game.Host.Advance(3 * Beat);
        // Since tells the two kinds of return apart: it stays the same when the line comes back by
        // itself, and changes once the player clicks something.
        var since = Line.Since;
        LoseLine();
        Assert.True(game.Host.WaitUntil(() => Line.IsAuthenticated));
        game.Host.Advance(3);
        Assert.Equal(since, Line.Since);
        game.Click("TabBar/Shop");
        Assert.True(game.Host.WaitUntil(() => Line.Since != since));
        Assert.True(Line.IsAuthenticated);
    }

    /// <summary>
    /// No second connection is open here; just the stored record has changed. The game must
    /// therefore read it again after the break, going from 0 to 7 drawings, without showing the
    /// popup.
    /// </summary>
    [Fact]
    public async Task Who_has_played_elsewhere_meanwhile_finds_it_here()
    {
        var me = await ReachHome();
        game.Host.Advance(3 * Beat);
        DrawElsewhere(me);
        LoseLine();
        Assert.True(game.Host.WaitUntil(() => Me.PlayerBlob.Data.GameProgressData.NumDrawings == 7));
        game.ReachHome();
        Assert.False(Shows(Overtaken));
    }

    [Fact]
    public async Task Who_has_drawn_for_the_robot_elsewhere_goes_on_from_there()
    {
        var me = await ReachHome();
        game.Host.Advance(3 * Beat);
        var there = game.Play(() => BlobManager.LoadEventListBlob(new(me.Id), create: false));
        // An empty object is enough, because the test looks for the key alone.
        there.Data.eventsStats["riddle"] = new JsonObject();
        game.Play(() => BlobManager.SaveEventsBlob(there));
        LoseLine();
        Assert.True(game.Host.WaitUntil(() => Me.EventsBlob.Data.eventsStats.ContainsKey("riddle")));
        game.ReachHome();
        Assert.False(Shows(Overtaken));
    }

    /// <summary>Gives the version of what is stored then.</summary>
    Cas? DrawElsewhere(Backend.Tests.Player me)
    {
        // Loads the stored record and saves it back without touching Me, so the running game has
        // to read it again to learn of the change.
        var there = Stored(me);
        there.Data.GameProgressData.NumDrawings = 7;
        game.Play(() => BlobManager.SavePlayerBlob(there));
        // Read after the save, because callers compare it with the version of the record as it is
        // then stored.
        return there.Cas;
    }

    /// <summary>
    /// Uses create: true, unlike Stored, since a newly signed-up account may have no block list
    /// yet.
    /// </summary>
    void BlockElsewhere(Backend.Tests.Player me, long player)
    {
        var there = game.Play(() => BlobManager.Instance.LoadBlob(new BlockListBlob(new(me.Id), create: true)));
        there.Data.AddPlayerId(player, isGameDataDeleted: true);
        game.Play(() => BlobManager.Instance.SaveBlob(there));
    }

    /// <summary>
    /// Loads anew at each call, so two calls show whether anything was written in between. What the
    /// game holds in memory can differ, as it does while a save is pending.
    /// </summary>
    PlayerBlob Stored(Backend.Tests.Player me) =>
        game.Play(() => BlobManager.LoadPlayerBlob(new(me.Id), create: false));

    /// <summary>
    /// The new name makes the record dirty while the other computer is playing. The stored version
    /// must not move during three save cycles, and the name must arrive once the other connection
    /// is closed: the save is put off, not dropped.
    /// </summary>
    [Fact]
    public async Task What_is_still_to_be_saved_here_throws_him_out_nowhere()
    {
        var me = await ReachHome();
        game.Host.Advance(3 * Beat);
        var version = Stored(me).Cas;
        using (await SocialJourney.Open(me, server))
        {
            Assert.True(game.Host.WaitUntil(() => Shows(Overtaken)));
            Me.PlayerName = "Late";
            game.Host.Advance(3 * Beat);
            Assert.Equal(version, Stored(me).Cas);
        }
        Assert.True(game.Host.WaitUntil(() => !Me.PlayerBlob.IsDirty, 130));
        Assert.Equal("Late", Stored(me).Data.PlayerData.PlayerName);
    }

    /// <summary>
    /// There it moves to the game of an opponent who was quicker, and would be lost if his own had ended here.
    /// </summary>
    [Fact]
    public async Task Whoever_draws_at_another_computer_keeps_his_game_until_he_is_done()
    {
        var me = await ReachHome();
        var friend = await server.SignUp();
        var own = game.Play(() => GameManager.Instance.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        game.FinishErrands();
        using (await SocialJourney.Open(me, server))
        {
            Assert.True(game.Host.WaitUntil(() => Shows(Overtaken)));
            var quicker = new RawGame(friend, me);
            await quicker.Begin();
            await quicker.Draw(friend);
            // More than twenty minutes pass with both games in the list, his own and the one his
            // friend began. His own may go only after the other connection has closed, which the
            // last line waits for.
            game.Host.Advance(1300);
            Assert.True(GameListManager.Instance.IsGameExists(quicker.Id));
            Assert.True(GameListManager.Instance.IsGameExists(own.GameBlob!.GameId));
        }
        Assert.True(game.Host.WaitUntil(() => !GameListManager.Instance.IsGameExists(own.GameBlob!.GameId), 130));
    }

    /// <summary>The line by which he hears of others comes later.</summary>
    [Fact]
    public async Task Whoever_has_the_server_back_sees_at_once_what_his_friends_have_done()
    {
        var me = await ReachHome();
        var friend = await server.SignUp();
        // Sends the realtime port to a free one, so the line cannot come back even when ordinary
        // requests get through again. What is seen afterwards must then have come by those
        // requests.
        MovedPorts.Set(AppSettings.BackEnd.Host, (AppSettings.RealtimePort, ServerProcess.FreePort()));
        LoseLine();
        // Cuts every request, so that the game itself finds it has no connection. The friend's
        // turn is played during that time.
        game.Line.Choose = _ => Fault.Cut;
        Assert.True(game.Host.WaitUntil(() => Engine.Internet == Reachability.None, 60));
        var turns = new RawGame(friend, me);
        await turns.Begin();
        await turns.Draw(friend);
        game.Line.Choose = _ => null;
        WaitForTurnWith(friend);
        Assert.False(Line.IsConnected);
        // Called without pairs it takes the redirection away. The setting is static and would
        // otherwise outlast this test.
        MovedPorts.Set(AppSettings.BackEnd.Host);
    }

    [Fact]
    public async Task A_game_that_only_the_other_computer_has_heard_of_is_here_too()
    {
        var me = await ReachHome();
        var friend = await server.SignUp();
        var turns = new RawGame(friend, me);
        await turns.Begin();
        await turns.Draw(friend);
        // The inbox is loaded first because deleting it needs the blob. Then the game is entered
        // in the stored list, as the other computer would do, and the inbox goes, so that the
        // stored list is what can tell this game of it.
        var inbox = game.Play(() => BlobManager.LoadInboxBlob(new(new(me.Id), create: false)));
        var list = game.Play(() => BlobManager.LoadGameListBlob(new(new(me.Id), create: false)));
        // The list takes the id without its prefix, which the range cuts off.
        list.AddGame(friend.Id, me.Id, turns.Id[GameListEntry.GamePrefix.Length..], updateIfExists: false);
        game.Play(() => BlobManager.SaveGameListBlob(list));
        Assert.False(game.Play(() => BlobManager.DeleteInboxBlob(inbox)).HasError);
        LoseLine();
        WaitForTurnWith(friend);
        Assert.False(Shows(Overtaken));
    }

    /// <param name="isAnswered">His friend has guessed it by then, and drawn.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_drawing_that_was_sent_elsewhere_while_this_computer_slept_is_not_replaced(bool isAnswered)
    {
        var me = await ReachHome();
        var friend = await server.SignUp();
        var turns = new RawGame(friend, me);
        await turns.Begin();
        await turns.Draw(friend);
        await turns.Guess(me);
        LoseLine();
        WaitForTurnWith(friend);
        game.Do(() => GameManager.Instance.StartYourTurnGame(turns.Id, friend.Id, "Mia", ""));
        var player = new PlayingHere(game.Host);
        player.ChooseWord();
        player.Draw();
        byte[]? sent = null;
        GameData? answer = null;
        // The callback decides about a request before it goes on, and it blocks on the turns
        // played inside it. So what the other computer does here reaches the server ahead of the
        // game's own request. The variables sent and answer are also flags: once set, their step
        // is not repeated.
        game.Line.Choose = request =>
        {
            // Relies on on_draw having come before the drawing itself, because the friend can
            // guess only what has been sent.
            if (isAnswered && answer == null && request.StartsWith("PUT") && request.EndsWith("drawingBlob"))
            {
                turns.Guess(friend).Wait();
                turns.Draw(friend).Wait();
                answer = turns.Stored().Result;
                // Queued on the engine, so that the callback does not wait for the refresh.
                Engine.Post(() => GameManager.RefreshGames(false));
            }
            if (sent != null || !request.StartsWith("PUT") || !request.EndsWith("on_draw")) return null;
            turns.Draw(me).Wait();
            sent = turns.StoredDrawing(me).Result;
            return null;
        };
        player.Click("SendButton/SendButton");
        player.Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Button");
        player.Do("wait HomeScreen");
        Assert.Equal(sent, await turns.StoredDrawing(me));
        if (isAnswered) Assert.Equal(answer!.ToStringData(), (await turns.Stored())!.ToStringData());

        // It has been counted there, and does not count here again.
        var record = game.Play(() => BlobManager.LoadPlayerBlob(new(me.Id), create: false));
        // Adds by hand what the other computer would have counted. Had this game counted its
        // refused drawing too, the record would stand at 2 after the new start and not at 1.
        record.Data.GameProgressData.NumDrawings++;
        game.Play(() => BlobManager.SavePlayerBlob(record));
        Assert.True(game.Start(me));
        game.ReachHome();
        Assert.Equal(1, PlayerManager.Instance.NumDrawings);
    }

    /// <summary>There his friend has answered, and the same step is to be taken again, in the next turn.</summary>
    [Theory]
    [InlineData(GameMode.MODE_PLAYBACK)]
    [InlineData(GameMode.MODE_GUESSING)]
    public async Task What_was_begun_before_he_played_on_elsewhere_does_not_count_for_the_next_turn(GameMode step)
    {
        var me = await ReachHome();
        var friend = await server.SignUp();
        var turns = new RawGame(friend, me);
        await turns.Begin();
        await turns.Draw(friend);
        // A first round, so that there is something to play back when the game is opened here.
        await PlayOn();
        LoseLine();
        WaitForTurnWith(friend);
        game.Do(() => GameManager.Instance.StartYourTurnGame(turns.Id, friend.Id, "Mia", ""));
        var player = new PlayingHere(game.Host);
        if (step == GameMode.MODE_PLAYBACK) player.Do("wait WatchFast 60");
        else player.WaitForGuess();

        // The other computer must first get past the step at which this game has stopped, before
        // it can play the next round.
        if (step == GameMode.MODE_PLAYBACK) await turns.Watch(me);
        await PlayOn();
        // Taken after everything done elsewhere and before this game goes on, so any later
        // difference would come from the old step being counted.
        var (stored, wallet) = ((await turns.Stored())!.ToStringData(), (await me.Wallet()).ToJsonString());
        // The game now knows the new turn, while its screen still shows the step begun in the old
        // one.
        Assert.True(game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false)));
        if (step == GameMode.MODE_PLAYBACK)
        {
            player.Click("WatchFast");
            player.Do("wait GuessResultPopup 60");
            // The playback button coming up a second time shows that the next turn is played back
            // in its own right after the old one has ended.
            player.Do("wait WatchFast 60");
        }
        else
        {
            game.Solve();
            player.Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Button");
            player.Do("wait HomeScreen");
        }
        Assert.Equal(stored, (await turns.Stored())!.ToStringData());
        Assert.Equal(wallet, (await me.Wallet()).ToJsonString());

        // One round, from his guess to his friend's next drawing, after which the playback is due
        // again. For MODE_GUESSING he also watches it, so that the guess is the next step.
        async Task PlayOn()
        {
            await turns.Guess(me);
            await turns.Draw(me);
            await turns.Guess(friend);
            await turns.Draw(friend);
            if (step == GameMode.MODE_GUESSING) await turns.Watch(me);
        }
    }

    /// <summary>Whoever closes the window at the result sees it all again the next time.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Coins_are_told_of_once(bool isAnswerLost)
    {
        var me = await ReachHome();
        var friend = await server.SignUp();
        var turns = new RawGame(friend, me);
        await turns.Begin();
        await turns.Draw(friend);
        await turns.Guess(me);
        await turns.Draw(me);
        await turns.Guess(friend);
        await turns.Draw(friend);
        LoseLine();
        var player = new PlayingHere(game.Host);
        if (isAnswerLost)
        {
            // The game is killed after its on_playback request was cut off. The coins must still
            // be told of after the restart, since he has not seen them.
            game.CutOffAt("on_playback");
            Watch();
            game.Kill();
            game.Restart();
            game.ReachHome();
        }
        Assert.True(AreCoinsTold());
        var coins = Me.Coins;
        game.Restart();
        game.ReachHome();
        Assert.False(AreCoinsTold());
        Assert.Equal(coins, Me.Coins);

        void Watch()
        {
            WaitForTurnWith(friend);
            game.Do(() => GameManager.Instance.StartYourTurnGame(turns.Id, friend.Id, "Mia", ""));
            player.Do("wait WatchFast 60");
            player.Click("WatchFast");
        }

        // Plays the whole result again each time. CoinProgress appears in both cases, so the
        // answer depends on its text and not on whether it is shown.
        bool AreCoinsTold()
        {
            Watch();
            player.Do("wait CoinProgress 60");
            return player.Says("CoinProgress", Texts.T("Streak_Completed_Text_Prompt", 5));
        }
    }

    /// <param name="seconds">
    /// From the click until the server hears of it. In a moment nobody buys the same elsewhere: he did so before, and
    /// wants it here too.
    /// </param>
    [Theory]
    [InlineData(1, true)]
    [InlineData(600, false)]
    public async Task What_was_bought_elsewhere_while_the_line_was_gone_is_not_bought_again(int seconds, bool isBought)
    {
        var me = await ReachHome();
        var isCut = false;
        game.Line.Choose = request =>
        {
            if (isCut || !request.EndsWith("on_words_refresh")) return null;
            // The purchase elsewhere is finished before isCut is set, so the wait below ends only
            // when the server has it. The game's own first request is then cut, and later ones
            // pass.
            me.Act("on_words_refresh").Wait();
            isCut = true;
            return Fault.Cut;
        };
        Task<ActionResult> purchase = null!;
        game.Do(() => purchase = Me.SaveOnWordsRefreshParams(5));
        Assert.True(game.Host.WaitUntil(() => isCut));
        game.Host.Step(seconds);
        Assert.Equal(isBought, game.Play(() => purchase).IsAccepted);
        // After 1 second both purchases count: 100 - 5 - 5 = 90. After 600 the one from here is
        // refused, and 95 is left. A fresh purchase is accepted either way.
        Assert.Equal(isBought ? 90 : 95, Me.Coins);
        Assert.True(game.Play(() => Me.SaveOnWordsRefreshParams(5)).IsAccepted);
    }

    /// <summary>
    /// Asks the running game's own list and not the server, and matches by opponent, so any open
    /// turn with that friend will do.
    /// </summary>
    void WaitForTurnWith(Player friend) => Assert.True(game.Host.WaitUntil(() =>
        GameManager.Instance.GetYourTurnGames().Any(turn => turn.OpponentId == friend.Id)));

    [Fact]
    public async Task A_game_that_is_begun_just_as_the_line_comes_back_stays()
    {
        await ReachHome();
        game.Host.Advance(3 * Beat);
        // The list is being read again when a game is added and saved. Once the held call goes on,
        // its result must not drop the new entry.
        game.HoldNext(request => request.StartsWith("GET") && request.Contains("gameListBlob"));
        LoseLine();
        Assert.True(game.Host.WaitUntil(() => game.Host.IsCallHeld));
        var list = GameListManager.Instance;
        var begun = list.AddGame(Me.PlayerId, 9001, "begun", updateIfExists: false);
        Assert.False(game.Play(list.SaveBlob).HasError);
        game.LetGo();
        game.Host.Advance(1);
        Assert.Contains(begun, list.GameList);
    }

    /// <summary>
    /// As when a server comes back that two computers wait for. Without the question there would be no way back to a line.
    /// </summary>
    [Fact]
    public async Task Whoever_is_elsewhere_again_just_as_the_line_comes_back_is_still_asked()
    {
        var me = await ReachHome();
        game.Host.Advance(3 * Beat);
        // The player's record is still being read when the other computer comes in. Finishing that
        // read must leave the popup in place, and closing the other connection must still bring
        // back a signed-in line.
        game.HoldNext(request => request.StartsWith("GET") && request.Contains("playerBlob"));
        LoseLine();
        Assert.True(game.Host.WaitUntil(() => game.Host.IsCallHeld));
        using (await SocialJourney.Open(me, server))
        {
            Assert.True(game.Host.WaitUntil(() => Shows(Overtaken)));
            game.LetGo();
            game.Host.Advance(1);
            Assert.True(Shows(Overtaken));
        }
        Assert.True(game.Host.WaitUntil(() => !Shows(Overtaken), 130));
        Assert.True(Line.IsAuthenticated);
    }

    [Fact]
    public async Task A_late_save_of_the_game_itself_is_nobody_elses()
    {
        await ReachHome();
        game.Host.Advance(3 * Beat);
        var saves = 0;
        // The first save is held and later ones time out, so the save of "First" can arrive after
        // the game has moved on to "Second". The count is raised with Interlocked because requests
        // may come from other threads.
        game.Line.Choose = request =>
            !request.StartsWith("PUT") || !request.Contains("playerBlob") ? null
            : Interlocked.Increment(ref saves) == 1 ? Fault.Held
            : Fault.TimedOut;
        Me.PlayerName = "First";
        game.Host.Advance(2 * Beat);
        Me.PlayerName = "Second";
        game.Host.Advance(2 * Beat);
        // At least one save must have been tried after the held one, or nothing would be
        // overtaken; the upper bound keeps the game from retrying without pause.
        Assert.InRange(saves, 2, 9);
        game.Line.Release();
        // The late save has to be delivered before the rule is lifted. The game then meets a
        // version it did not expect, and must know it as its own: no popup, nothing left dirty,
        // and "Second" kept.
        await game.Line.Delivered;
        game.Line.Choose = _ => null;
        game.Host.Advance(3 * Beat);
        Assert.False(Shows(Overtaken));
        Assert.False(Me.PlayerBlob.IsDirty);
        Assert.Equal("Second", Me.PlayerName);
    }
}

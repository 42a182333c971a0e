/*
 * Tests how drawings on offer in the pools are claimed, with the real client run in this process
 * against a server of its own. Offer starts the game as a new drawer and puts a drawing on offer;
 * StartSearcher or game.Start then starts it again as another player, so the managers' singletons
 * speak for whoever was started last. Tests disturb the traffic through game.Line.Choose, which is
 * given a request and returns the fault it shall meet, or null to let it pass. SecondSeat then
 * tells from the game's record who has claimed it.
 */
using Backend.Tests;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>
/// Drawings that wait for anybody, when somebody else is faster or the program ends in the middle of a claim.
/// </summary>
public sealed class PoolJourney : IAsyncLifetime
{
    /// <summary>One for each test, or each would find what the others have left in the pools.</summary>
    readonly RunningServer server = new();
    /// <summary>
    /// Set in InitializeAsync, which xUnit awaits before the test's body.
    /// </summary>
    GameWithoutWindow game = null!;

    /// <summary>
    /// xUnit makes a new instance for each test and for each row of a theory, so this runs once per
    /// case. The server has to be up first, because the game is built upon it.
    /// </summary>
    public async ValueTask InitializeAsync()
    {
        await server.InitializeAsync();
        game = new(server);
    }

    public ValueTask DisposeAsync()
    {
        // The game goes first, as it is the one that talks to the server.
        game.Dispose();
        return server.DisposeAsync();
    }

    [Fact]
    public async Task Of_two_who_claim_at_once_the_slower_gets_another_game()
    {
        // The parts of a tuple are evaluated from left to right, so the first offer really is the
        // older one.
        var (older, newer, rival) = (await Offer(), await Offer(), await server.SignUp());
        var me = await StartSearcher();
        // The rival's claim is prepared from the record as it lies on offer. Its Cas belongs to
        // that state, so the rival can save as long as nobody has written in between.
        var taken = game.Play(() => BlobManager.LoadGameBlob(new(newer.Drawer.Id), newer.GameId, create: false));
        taken.Data.GameType = GameType.REGULAR;
        taken.Data.Players[1].PlayerId = rival.Id;
        game.Line.Choose = request =>
        {
            if (!request.EndsWith("blob/gameBlob")) return null;
            // Takes itself out before the rival saves, so that this happens just once and later
            // requests for a game pass untouched.
            game.Line.Choose = _ => null;
            // Wait holds the searcher's request back until the rival's claim is stored, which
            // makes the rival the faster one every time. Save is given plain JSON, hence the
            // decoding of the Base64 text.
            rival.Save("gameBlob", System.Text.Encoding.UTF8.GetString(
                Convert.FromBase64String(taken.ToStringData())), taken.Cas).Wait();
            return null;
        };
        Engine.Post(QuickMatchManager.Instance.SearchForQuickMatch);
        Assert.True(game.Host.WaitUntil(() => Shows("GuessingScreen")));
        // The lost game must leave no trace in the list or the cache, and each record must name
        // its own winner: the searcher in the older game, the rival in the newer.
        Assert.Equal([older.GameId], GameListManager.Instance.GameList.Select(entry => entry.GameID));
        Assert.Equal([older.GameId], GameManager.Instance.GameCache.Keys);
        Assert.Equal((me.Id, rival.Id), (SecondSeat(older), SecondSeat(newer)));
    }

    [Fact]
    public async Task The_drawer_hears_of_a_claim_though_the_first_signals_fail()
    {
        await Offer();
        await StartSearcher();
        var signals = 0;
        // The && counts just the requests that end with this path. Signals 1 and 2 fail, and the
        // third passes and ends the wait below.
        game.Line.Choose = request => request.EndsWith("conversation/message") && ++signals <= 2 ? Fault.Error : null;
        Engine.Post(QuickMatchManager.Instance.SearchForQuickMatch);
        Assert.True(game.Host.WaitUntil(() => signals == 3, 30));
    }

    /// <summary>From this request on nothing reaches the server any more, and then the program ends.</summary>
    [Theory]
    [InlineData("gameBlob", Fault.Cut, false)]
    [InlineData("gameBlob", Fault.AnswerLost, true)]
    [InlineData("inboxBlob", Fault.Cut, true)]
    [InlineData("gameListBlob", Fault.AnswerLost, true)]
    [InlineData("drawingBlob", Fault.Cut, true)]
    public async Task A_claim_that_is_cut_short_loses_the_game_for_nobody(string record, Fault fault, bool isClaimed)
    {
        var offer = await Offer();
        var me = await StartSearcher();
        var isDead = false;
        // The first PUT of the given record meets the fault of the row, and whatever follows is
        // cut. With "gameBlob" and Cut the claim is never stored, so the seat stays 0; with
        // AnswerLost it is stored though the game does not hear of it. The other records are
        // written when the claim already stands.
        game.Line.Choose = request =>
        {
            if (isDead) return Fault.Cut;
            isDead = request.StartsWith("PUT") && request.EndsWith(record);
            return isDead ? fault : null;
        };
        Engine.Post(QuickMatchManager.Instance.SearchForQuickMatch);
        Assert.True(game.Host.WaitUntil(() => isDead));
        // Loads the first stage anew, which stands for the end of the program, while the line is
        // still dead. Were the line restored earlier, the old run could finish the claim by
        // itself.
        Scene.Load(Bootstrap.StageName);
        game.Host.Advance(1);
        game.Line.Choose = _ => null;

        Assert.True(game.Start(me));
        // The errand noted before the claim outlives the restart. Once it is no longer open, the
        // game has settled whether the claim counts, and the results can be checked.
        Assert.True(game.Host.WaitUntil(
            () => !ErrandManager.Instance.IsOpen(new(ErrandKind.TakeGame, offer.Drawer.Id, offer.GameId))));
        Assert.Equal(isClaimed, GameManager.Instance.GetYourTurnGames().Any(round => round.GameId == offer.GameId));
        Assert.Equal(isClaimed ? me.Id : 0, SecondSeat(offer));
        if (!isClaimed) return;

        // When the offer would have run out, the drawing is still there, and its drawer knows who has it.
        Assert.True(game.Host.WaitUntil(
            () => FinderManager.Instance.GetPlayerDetails(offer.Drawer.Id)?.QuickMatchGameID == ""));
        // The pattern leaves out the first five characters of the id, so records match whatever
        // stands before the rest. The sum over no rows is NULL, so 0 also proves that something
        // was found.
        Assert.Equal(0L, RunningServer.Sql(
            server.DataFile, $"SELECT sum(expires) FROM records WHERE name LIKE '%{offer.GameId[5..]}'"));
        Assert.True(game.Start(offer.Drawer));
        Assert.Equal(offer.GameId, GameListManager.Instance.GetGameIdWithPlayer(me.Id));
    }

    [Fact]
    public async Task A_claim_that_an_earlier_version_has_noted_in_the_record_is_finished()
    {
        var offer = await Offer();
        var me = await StartSearcher();
        var player = PlayerManager.Instance;
        // Builds by hand the state of a claim that was broken off: the note is saved and awaited
        // before the game's record is, and nothing else of the claim is done. The next start has
        // only this note to go by.
        Assert.True(game.Play(async () =>
        {
            var taken = await BlobManager.LoadGameBlob(new(offer.Drawer.Id), offer.GameId, create: false);
            taken.Data.GameType = GameType.REGULAR;
            taken.Data.Players[1].PlayerId = me.Id;
            player.PlayerBlob.Data.PlayerData.FollowUpGameParamsList.Add($"{offer.GameId}:{offer.Drawer.Id}:2");
            player.SavePlayerBlob(force: false);
            await player.SaveChanges();
            return !(await BlobManager.SaveGameBlob(taken)).HasError;
        }));
        Assert.True(game.Start(me));
        Assert.True(game.Host.WaitUntil(
            () => GameManager.Instance.GetYourTurnGames().Any(round => round.GameId == offer.GameId)));
    }

    [Fact]
    public async Task A_drawing_that_comes_by_itself_has_its_card_at_once()
    {
        await Offer(name: "Ann");
        // Switched on before the new player starts, so that the drawing is given to him without a
        // search.
        server.Edit(("turns_autostart_onoff", true));
        Assert.True(game.Start(await server.SignUp()));
        game.ReachHome();
        Assert.True(game.Host.WaitUntil(() => Shows("TurnsList/Card_Ann")));
    }

    [Fact]
    public async Task Whoever_plays_on_as_a_guest_does_not_get_his_own_drawing()
    {
        var own = await Offer(name: "Ben");
        Assert.True(game.Start(own.Drawer));
        game.ReachHome();
        var player = new PlayingHere(game.Host);
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.SignIn("New", "Ben");
        player.Do("gone SocialLoginPopup");
        // He logs out and comes back as a guest twice, first with the automatic start off and then
        // with it on, so both ways to a first drawing are tried.
        for (var times = 0; times < 2; times++)
        {
            server.Edit(("turns_autostart_onoff", times == 1));
            // The task is not awaited; the wait for the login screen tells when the logout is
            // through.
            Engine.Post(() => _ = Pictaro.Account.AuthenticationUtil.Instance.LogOut());
            player.Do("wait LoginScreen 60");
            player.Click("LoginScreen/Guest");
            game.ReachHome();
        }
        Assert.True(game.Host.WaitUntil(() => GameListManager.Instance.GameList.Count == 1), "A bot's has to do.");
        // A seat of 0 means that nobody has claimed the drawing, the guest included.
        Assert.Equal(0, SecondSeat(own));
    }

    [Fact]
    public async Task A_drawing_that_is_held_back_stays_its_drawers_too_and_he_hears_of_its_end()
    {
        // The colon in the name is also what separates the parts of a stored entry, so the check
        // of the first entry shows that such a name comes through whole.
        var offer = await Offer(name: "Ann: the best");
        server.Edit(("dx_autostart_onoff", true), ("source", "pool"), ("dx_autostart_pool_sort", "LIFO"));
        var me = await server.SignUp();
        Session(me, () => PlayerManager.Instance.PersistentAutoStartDataList.Count == 3);
        Assert.StartsWith($"{offer.GameId}:pool:Ann: the best:", PlayerManager.Instance.PersistentAutoStartDataList[0]);
        Assert.Empty(GameManager.Instance.GetYourTurnGames());
        // Held back means that the game is the searcher's already but does not yet count as his
        // turn.
        Assert.True(GameManager.Instance.IsUntouched(offer.GameId));

        Session(offer.Drawer, () => PlayerManager.Instance.PersistentAutoStartDataList.Count == 3);
        Assert.Contains(offer.GameId, GameManager.Instance.GetTheirTurnGames().Select(round => round.GameId));

        Session(me, () => PlayerManager.Instance.PersistentAutoStartDataList.Count == 3);
        Assert.True(GameListManager.Instance.IsGameExists(offer.GameId));
        // Switching the automatic start off gives up what was held back. The errands must be
        // finished before the drawer starts, or he might not have heard of it yet.
        Engine.Post(() => AutoStartManager.Instance.OnAutoStartUXToggleClicked(false));
        Assert.True(game.Host.WaitUntil(() => GameListManager.Instance.GameList.Count == 0));
        game.FinishErrands();
        Assert.True(game.Start(offer.Drawer));
        Assert.False(GameListManager.Instance.IsGameExists(offer.GameId));

        // Plays as one player until his held drawings are ready, and saves before the next session
        // puts another player into the same process.
        void Session(Player player, Func<bool> isSetUp)
        {
            Assert.True(game.Start(player));
            game.ReachHome();
            Assert.True(game.Host.WaitUntil(isSetUp));
            game.Play(async () =>
            {
                await PlayerManager.Instance.SaveChanges();
                return true;
            });
        }
    }

    /// <summary>
    /// GameId is that of the copy on offer, not "game_drawn". The record lies under the drawer's
    /// id, so both are needed to load it.
    /// </summary>
    sealed record Offered(Player Drawer, string GameId);

    /// <summary>
    /// Somebody has drawn for a bot, and the drawing lies in a pool; with a name, in that of the automatic start.
    /// </summary>
    async Task<Offered> Offer(string? name = null)
    {
        // Turns off the copies for the other pool, so that the drawing lands in just one. Without
        // a name that leaves the quick match, with a name the automatic start.
        server.Edit((name == null ? "num_game_clone_as" : "num_game_clone_qm", 0));
        var drawer = await server.SignUp();
        Assert.True(game.Start(drawer));
        // The bot's track serves as the drawing below, so it must have come first.
        Assert.True(game.Host.WaitUntil(() => BotManager.Instance.NextDrawTrack != null));
        game.Host.Step(2);
        var round = new GameBlob(new(drawer.Id), "game_drawn", create: false) { GameMode =
            GameMode.MODE_PLAYBACK, Data = { CurrentWord = "CAT" } };
        var drawing = new DrawingBlob(new(drawer.Id), "drawing_drawn", create: false);
        drawing.Data.MergeFrom(BotManager.Instance.NextDrawTrack!);
        Engine.Post(() => QuickMatchManager.Instance.CreateGameClones(round, drawing));
        Assert.True(game.Host.WaitUntil(() => OnOffer() != ""));
        Assert.True(game.Play(() =>
            FinderManager.Instance.UpdateSelfPlayerDocument(name == null ? [] : new() { ["playerName"] = name })));
        return new(drawer, OnOffer());

        // One of the two ids is empty because its pool gets no copies, so joining them gives the
        // one that is set. The result is "" until the offer is entered in the drawer's document.
        string OnOffer() => FinderManager.Instance.GetPlayerDetails(
            drawer.Id) is { } own ? own.QuickMatchGameID + own.AutoStartGameID : "";
    }

    /// <summary>He looks for drawings first.</summary>
    async Task<Player> StartSearcher()
    {
        // Edited before the start, so that the player begins with this ratio.
        server.Edit(("draw_guess_ratio", 0));
        var me = await server.SignUp();
        Assert.True(game.Start(me));
        game.ReachHome();
        return me;
    }

    /// <summary>
    /// Works whoever is being played, since it loads the record by the drawer's id. The result is 0
    /// while the game is unclaimed.
    /// </summary>
    long SecondSeat(Offered offer) =>
        game.Play(() => BlobManager.LoadGameBlob(new(offer.Drawer.Id), offer.GameId, create: false))
            .Data.Players[1].PlayerId;
}

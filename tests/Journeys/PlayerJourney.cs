/*
 * Runs the game without a window against a real back end and checks that the two agree, often
 * while requests fail or are held back. Each test has a game of its own, but the server is shared,
 * so ReachHome signs up a new account every time. A test then makes a change, advances the host so
 * that the game can act on it, and looks at the game, the server or both. Faults are chosen for
 * each request through game.Line.Choose, where null lets the request pass, and they have to be
 * lifted before the game is used to read what the server holds.
 */
using Backend.Tests;
using Pictaro.Economy;
using Pictaro.Records;
using Pictaro.Turns;

namespace Journeys.Tests;

/// <summary>What belongs to the player alone, between the game and the real back end.</summary>
public sealed class PlayerJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    /// <summary>
    /// Slightly longer than one save cycle, so that advancing by one Beat is sure to pass a moment
    /// of saving.
    /// </summary>
    const double Beat = GameConstants.PlayerBlobSaveCycleInterval + 0.1;

    readonly GameWithoutWindow game = new(server);

    /// <summary>
    /// Runs after every test, also after the one that has disposed of the game itself, so a second
    /// call must do no harm.
    /// </summary>
    public void Dispose() => game.Dispose();

    static PlayerManager Me => PlayerManager.Instance;

    /// <summary>
    /// Starts the game as a new player and goes to the home screen. Home is posted to the engine
    /// and needs the second that follows to run. The account is returned so that tests can ask the
    /// server without the game.
    /// </summary>
    async Task<Backend.Tests.Player> ReachHome()
    {
        var account = await server.SignUp();
        Assert.True(game.Start(account));
        Engine.Post(() => GameStateManager.Home());
        game.Host.Advance(1);
        return account;
    }

    /// <summary>
    /// Loads a separate copy from the server instead of looking at the one that the game holds. It
    /// goes through the game's own line, so a fault that is still chosen would hit it too.
    /// </summary>
    PlayerData Stored(Backend.Tests.Player account) =>
        game.Play(() => BlobManager.Instance.LoadBlob(new PlayerBlob(new(account.Id), create: false))).Data.PlayerData;

    [Theory]
    [InlineData(null)]
    [InlineData(Fault.AnswerLost)]
    [InlineData(Fault.Cut)]
    [InlineData(Fault.Error)]
    [InlineData(Fault.TimedOut)]
    public async Task A_change_is_stored_within_seconds_whatever_the_line_loses(Fault? fault)
    {
        var account = await ReachHome();
        var left = 5;
        // The first five saves of a blob meet the fault and the sixth passes, as left falls from 5
        // to 0 and then below. Other requests do not use up the count, because it is lowered last.
        // Without a fault this is the plain case.
        game.Line.Choose = request =>
            request.StartsWith("PUT") && request.Contains("Blob") && Interlocked.Decrement(ref left) >= 0
                ? fault
                : null;
        Me.PlayerName = "Zoë";
        game.Do(EventManager.SaveEventBlob);
        game.Host.Advance(Beat);
        // A second change while the first may still be under way. It must neither get lost nor be
        // undone when the first save is settled.
        Me.PlayerEmailID = "while it is being saved";
        game.Host.Advance(6 * Beat);
        game.Line.Choose = _ => null;
        game.Host.Advance(3 * Beat);
        Assert.Equal(("Zoë", "while it is being saved"), (Stored(account).PlayerName, Stored(account).PlayerEmailID));
        // A save that arrived but whose answer was lost is sent again. The game must not take its
        // own earlier save for that of another device.
        Assert.False(GameWithoutWindow.Shows("MultiDevicePlayPopup"));
    }

    [Fact]
    public async Task A_new_level_counts_although_its_rules_cannot_be_loaded()
    {
        await ReachHome();
        game.Line.Choose = _ => Fault.Error;
        // The least experience that makes level 2, set in the game alone, so the level has to come
        // from what the game already knows.
        Me.SecurePlayerBlob.Data.PlayerXP = WordLevelManager.Instance.GetMinMaxXPForLevel(2).Min;
        game.Do(WordManager.Instance.OnLevelUp);
        game.Host.Advance(Beat);
        Assert.Equal(2, WordManager.Instance.CurrentLevel);
        game.Line.Choose = _ => null;
    }

    [Fact]
    public async Task A_new_level_counts_when_it_comes_with_the_wallet()
    {
        var account = await ReachHome();
        var other = await server.SignUp();
        var turns = new RawGame(account, other);
        await turns.Begin();
        // Each round has both players draw once and guess once. Two rounds bring enough experience
        // for level 2, which the game learns only by loading the wallet.
        for (var turn = 0; turn < 2; turn++)
        {
            await turns.Draw(account);
            await turns.Guess(other);
            await turns.Draw(other);
            await turns.Guess(account);
        }
        game.Play(Me.LoadSecurePlayerBlob);
        Assert.Equal((2, 2), (Me.Level, WordManager.Instance.CurrentLevel));
    }

    [Fact]
    public async Task What_another_copy_has_stored_is_not_overwritten_by_something_older()
    {
        var account = await ReachHome();
        // Stands for another device: a second copy of the same blob, changed and saved behind the
        // back of the one that the game holds.
        var other = game.Play(() => BlobManager.Instance.LoadBlob(new PlayerBlob(new(account.Id), create: false)));
        other.Data.PlayerData.PlayerName = "Newer";
        game.Play(() => BlobManager.SavePlayerBlob(other));
        Me.PlayerName = "Older";
        // The game now tries to save on top of a version that it has not seen. The newer name must
        // win on the server and also replace the older one in the game.
        game.Host.Advance(3 * Beat);
        Assert.Equal("Newer", Stored(account).PlayerName);
        Assert.Equal("Newer", Me.PlayerName);

        var events = game.Play(() => BlobManager.LoadEventListBlob(new(account.Id), create: false));
        events.Data.eventsStats["QUEST_EVENT"] = new Dictionary<string, object?> { ["newer"] = true };
        game.Play(() => BlobManager.SaveEventsBlob(events));
        // The warning about the other device has to reach the player even when another popup is
        // already open.
        PopupManager.Instance.Show("generic_info", ["He is in the middle of something", "Okay"]);
        game.Do(EventManager.SaveEventBlob);
        game.Click("MultiDevicePlayPopup/Window/Box/Buttons/Button");
        // This is the game's own way home with the same account. The method of this class would
        // sign up another player.
        game.ReachHome();
        Assert.True(Me.EventsBlob.Data.eventsStats.ContainsKey("QUEST_EVENT"));
    }

    [Fact]
    public async Task An_answer_from_before_a_save_does_not_take_it_back()
    {
        var account = await ReachHome();
        game.Host.Advance(Beat);
        game.HoldNext(request => request.StartsWith("GET") && request.Contains("playerBlob"));
        Task load = Task.CompletedTask;
        game.Do(() => load = Me.LoadPlayerBlob());
        // The answer must have left the server before the change below, or it would not be out of
        // date when it is let go.
        await game.Line.Delivered;
        Me.PlayerEmailID = "saved meanwhile";
        game.Host.Advance(2 * Beat);
        Assert.Equal("saved meanwhile", Stored(account).PlayerEmailID);
        game.LetGo();
        Assert.True(game.Host.WaitUntil(() => load.IsCompleted));
        Assert.Equal("saved meanwhile", Me.PlayerEmailID);
    }

    [Theory]
    [InlineData("put away")]
    [InlineData("logged out")]
    [InlineData("ended")]
    public async Task The_last_change_is_stored_when_the_game_is(string end)
    {
        var account = await ReachHome();
        // Another computer holds the account as well, or nobody could look after the log-out.
        RunningServer.Sql(server.DataFile, $"INSERT INTO installs (player, secret) VALUES ({account.Id}, '')");
        // A save is started first, so the last change comes after it and needs a save of its own.
        Me.SavePlayerBlob(force: true);
        Me.PlayerName = "Last";
        if (end == "put away") game.Host.SetMinimised(true);
        else if (end == "logged out") Engine.Post(() => _ = Pictaro.Account.AuthenticationUtil.Instance.LogOut());
        else game.Dispose();
        if (end != "ended") game.Host.Advance(0.5);
        // Asked of the server directly, since the game may be logged out or gone by now. The blob
        // is text in Base64.
        var stored = (await account.Call("GET", "blob/playerBlob")).Entry("user", account.Id)["data"]!["blob"]!.GetValue<string>();
        Assert.Contains("Last", System.Text.Encoding.UTF8.GetString(Convert.FromBase64String(stored)));
    }

    [Fact]
    public async Task Nobody_gets_a_name_that_another_player_has()
    {
        var zoe = await server.SignUp();
        await zoe.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{zoe.Id}},"playerName":"Zoe"}""");
        var account = await ReachHome();
        Assert.Equal("player_" + account.Id, Me.PlayerName);
        // Differs from the taken name only in case and must be refused, which puts the old name
        // back.
        Me.UpdatePlayerName("ZOE");
        Assert.True(game.Host.WaitUntil(() => Me.PlayerName == "player_" + account.Id));
        Me.UpdatePlayerName("Kim");
        Me.GiveUpName();
        game.Host.Advance(1);
        Assert.Equal("player_" + account.Id, Me.PlayerName);
        Find("Zoe");
        // With retries a taken name is not refused but gets digits at its end, such as Zoe7.
        var name = Me.PlayerName;
        Assert.Matches("^Zoe[0-9]+$", name);
        // Asking for the name that he has already must not count it as taken and add more digits.
        Find(name);
        Assert.Equal(name, Me.PlayerName);
        // When the search for the name gets no answer, nobody knows whether it is free, so the old
        // one stays.
        game.Line.Choose = request => request.StartsWith("POST") && request.EndsWith("finderDoc") ? Fault.Cut : null;
        Find("Unanswered");
        Assert.Equal(name, Me.PlayerName);

        void Find(string wanted)
        {
            // Posted to the engine and not awaited; the two seconds have to be enough for all its
            // tries.
            Engine.Post(() => _ = Me.UpdatePlayerNameWithRetries(wanted));
            game.Host.Advance(2);
        }
    }

    /// <summary>
    /// With AnswerLost the server has acted though the game hears nothing, so even endless loss
    /// must end as done. With Error it has not acted: two failures are overcome by a third try, and
    /// endless ones leave the action unsettled with nothing paid.
    /// </summary>
    [Theory]
    [InlineData(Fault.AnswerLost, 1, true)]
    [InlineData(Fault.AnswerLost, int.MaxValue, true)]
    [InlineData(Fault.Damaged, 2, true)]
    [InlineData(Fault.Error, 2, true)]
    [InlineData(Fault.Error, int.MaxValue, false)]
    public async Task An_action_counts_once_however_often_it_is_sent(Fault fault, int times, bool isDone)
    {
        var account = await ReachHome();
        (string Action, Func<Task<ActionResult>> Send, CurrencyType Currency, int Price)[] actions =
        [
            ("on_bomb_consumed", Me.SaveOnBombConsumedParams, CurrencyType.Bombs, 1),
            ("on_words_refresh", () => Me.SaveOnWordsRefreshParams(5), CurrencyType.Coins, 5),
            ("on_purchase/bombs", () => Me.CreditBombsPurchased("bombs_3", "0", 60), CurrencyType.Coins, 60),
        ];
        foreach (var (action, send, currency, price) in actions)
        {
            // The count starts anew for each action. Only requests that name the action are hit,
            // so the game can still load its wallet.
            var (before, left) = (Shown(), times);
            game.Line.Choose = request => request.Contains(action) && Interlocked.Decrement(ref left) >= 0
                ? fault
                : null;
            var result = game.Play(send);
            Assert.Equal((isDone, !isDone), (result.IsAccepted, result.IsUnsettled));
            Assert.Equal(before - (isDone ? price : 0), Shown());
            // The server must agree whether the action was done or not. A repeat that was charged
            // twice would show here.
            Assert.Equal(Shown(), (await account.Wallet())[currency.ToString()]!.GetValue<long>());

            long Shown() => currency == CurrencyType.Bombs ? Me.Bombs : Me.Coins;
        }
    }

    [Theory]
    [InlineData(Fault.AnswerLost, 0)]
    [InlineData(Fault.Error, 5)]
    public async Task Without_an_answer_only_coins_that_went_for_the_words_have_paid_them(Fault fault, int stillDue)
    {
        await ReachHome();
        // The action gets no usable answer and the wallet cannot be loaded either, so the game
        // cannot tell yet whether the five coins are gone.
        game.Line.Choose = request => request.Contains("on_words_refresh") ? fault
            : request.Contains("securePlayerBlob") ? Fault.Cut
            : null;
        game.Play(() => Me.SaveOnWordsRefreshParams(5));
        game.Line.Choose = _ => null;
        game.Host.Advance(30);
        // Once the line is back the game finds out: after a lost answer the coins were taken and
        // nothing is due, after an error all 5 still are.
        Assert.Equal(stillDue, Me.StillDue(5, PlayerManager.WordsRefreshed));
        // Another purchase lowers the balance by 60. That drop must not be mistaken for payment of
        // the words.
        game.Play(() => Me.CreditBombsPurchased("bombs_3", "0", 60));
        Assert.Equal(stillDue, Me.StillDue(5, PlayerManager.WordsRefreshed));
    }

    [Fact]
    public async Task Coins_that_went_while_the_player_agreed_to_a_price_are_not_asked_for_again()
    {
        await ReachHome();
        var asked = 0;
        // Used here only to count the purchases that are sent; every request passes.
        game.Line.Choose = request =>
        {
            if (request.Contains("on_purchase")) Interlocked.Increment(ref asked);
            return null;
        };
        // Both begin with 100 coins in sight. The first leaves 40, so the second must be turned
        // down by the game, without a request.
        var ends = game.Play(() => Task.WhenAll(BuyBombs(), BuyBombs()));
        Assert.Equal([StoreManager.PurchaseStatus.SUCCESS, StoreManager.PurchaseStatus.INSUFFICIENT_BALANCE], ends);
        Assert.Equal((1, 40), (asked, Me.Coins));

        static Task<StoreManager.PurchaseStatus> BuyBombs() => StoreManager.Instance.PurchaseAsync(60, "bombs_3");
    }

    [Theory]
    [InlineData("de", "de")]
    [InlineData("xx:ja_JP.UTF-8:de", "ja")]
    public async Task The_game_speaks_the_first_listed_language_that_it_knows(string listed, string spoken)
    {
        // Has to be in place before ReachHome starts the game.
        using var language = new InLanguage(listed);
        await ReachHome();
        Assert.StartsWith(spoken, Fonts.Language);
    }

    [Fact]
    public async Task A_player_without_bombs_buys_one_in_the_middle_of_a_guess()
    {
        var account = await ReachHome();
        while (Me.Bombs > 0)
        {
            Assert.True(game.Play(() => Me.SaveOnBombConsumedParams()).IsAccepted);
            PlayerManager.OnHandedOver(PlayerManager.BombConsumed);
        }
        TileRackHandler rack;
        using (Scene.Build()) rack = TileRackHandler.Build(CanvasRoot.Root);
        // Collects what the rack reports after each press: false for a refusal, true for a bomb
        // that can be used.
        var told = new List<bool>();
        rack.Setup(new("CAT"), TileRackMode.Guessing, bombConsumed: told.Add);
        var (coins, price) = (Me.Coins, 20);
        rack.Actions.ShowBombs(0, price);

        // Nothing is sold to somebody who cannot pay it.
        Me.SecurePlayerBlob.Data.Coins.Count = price - 1;
        rack.OnUseBombClicked();
        Me.SecurePlayerBlob.Data.Coins.Count = coins;
        Assert.Equal([false], told);

        // A purchase that fails costs nothing, and the button can be pressed again.
        game.Line.Choose = request => request.Contains("on_zero_bomb_purchase") ? Fault.Error : null;
        game.Do(rack.OnUseBombClicked);
        Assert.True(game.Host.WaitUntil(() => !rack.IsBombLoading, 60));
        game.Line.Choose = _ => null;
        Assert.Equal((1, coins, 0), (told.Count, Me.Coins, Me.Bombs));

        // Nor does one at another price than the button shows, which then shows the new one.
        rack.Actions.ShowBombs(0, price - 5);
        game.Do(rack.OnUseBombClicked);
        Assert.True(game.Host.WaitUntil(() => PopupManager.Instance.IsPopUpActive("price_changed")));
        game.Host.Press(Key.Escape);
        Assert.True(game.Host.WaitUntil(() => rack.Actions.BombPrice == price));
        Assert.Equal((1, coins, 0), (told.Count, Me.Coins, Me.Bombs));

        // Two presses in the same step must make one purchase, so one price is gone, one bomb is
        // there and true is told once.
        game.Do(() =>
        {
            rack.OnUseBombClicked();
            rack.OnUseBombClicked();
        });
        Assert.True(game.Host.WaitUntil(() => told.Count > 1));
        Assert.Equal([false, true], told);
        var wallet = await account.Wallet();
        Assert.Equal((coins - price, 1), (Me.Coins, Me.Bombs));
        Assert.Equal((Me.Coins, Me.Bombs), (wallet["Coins"]!.GetValue<long>(), wallet["Bombs"]!.GetValue<long>()));
        // The bomb that was bought must work in the same guess and lock exactly one tile of the
        // word.
        rack.UseBomb();
        Assert.Single(rack.WordCells, cell => cell.LetterTile is { BombLocked: true });
    }
}

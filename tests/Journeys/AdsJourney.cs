/*
 * Plays the game without a window against a running server and checks what films, banners and
 * interstitials do to the screen and to the player's wallet. Most tests go through Begin, which
 * edits the experiments, signs up a player and starts the game; then they ask for a film by
 * clicks, let it run with Watch and compare the server's wallet with the client's in
 * AssertSettled. The fields hold the one game, its player and what was on offer before the film,
 * so the helpers depend on being called in that order. The server and the game have separate
 * clocks, moved by server.Pass and by stepping the host, and a test that needs time to go by has
 * to move both.
 */
using System.Reflection;
using System.Text.Json.Nodes;
using Backend.Tests;
using Corvane.Ads;
using Pictaro.Economy;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>Films for rewards, banners and interstitials, with the real back end behind them.</summary>
public sealed class AdsJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    const string Film = "FullScreenAd", Close = "FullScreenAd/Close";

    /// <summary>
    /// A kind of reward by its place on the server: the way from home to its film, and what follows the film.
    /// </summary>
    static readonly Dictionary<string, Offer> Offers = new()
    {
        ["refresh_words"] = new(
            Ask: me => me.AskInWordChoice("Refresh/NewWordsAd"),
            IsGiven: me => Shows("WordSelectPopup") && !Words().SequenceEqual(me.firstWords)),
        ["special_categories"] = new(
            Ask: me => me.AskInWordChoice("SpecialCategory/Buttons/OpenAd"),
            IsGiven: _ => Shows("SpecialWordSelectPopup")),
        ["coin_pack"] = new(
            me => me.AskInShop("CoinsSection/Film"), _ => Shows("InventoryAddedPopup"), Coins: 20),
        ["bomb_pack"] = new(
            me => me.AskInShop("BombsSection/Film"), _ => Shows("InventoryAddedPopup"), Bombs: 2),
        ["color_pack_extension"] = new(
            me => me.AskForLongerColors(), _ => StoreManager.Instance.DaysLeft("meadow") == 16),
        ["quest_event_skip_task"] = new(me => me.AskForSkip(), me => !Tasks().SequenceEqual(me.firstTasks)),
    };

    readonly GameWithoutWindow game = new(server);
    /// <summary>
    /// Null until Begin, or a test itself, has signed somebody up; Start and the Ask functions need
    /// it set.
    /// </summary>
    Player me = null!;
    /// <summary>
    /// The words on offer before the film was clicked. OpenWordChoice takes them anew each time,
    /// since the popup alone does not prove that refresh_words gave anything: only a changed list
    /// does.
    /// </summary>
    string[] firstWords = [];
    /// <summary>
    /// The same for the quest: AskForSkip notes the tasks before its click, and a changed list
    /// shows that one was skipped.
    /// </summary>
    TaskType[] firstTasks = [];

    /// <summary>
    /// Each value is brought about in one of three ways in the test below: by an ad network with
    /// one dead operation, by faults on chosen requests, or by something done to the running game
    /// such as Escape, a restart or minimising.
    /// </summary>
    public enum Mishap
    {
        ClosedEarly,
        ClosedInTheLastMoment,
        BeginRefused,
        ClaimStumbles,
        ClaimNeverSigned,
        ServerAway,
        PaymentAnswerLost,
        PaymentRefused,
        WalletUnreadable,
        NoFill,
        NoAnswerAtAll,
        NeverValidated,
        Restarted,
        PutAway,
    }

    /// <summary>
    /// Taken from the keys of Offers, so a new entry there is tested without further work. The key
    /// must also be the server's name for the place, as it is looked up in AdShownTimestamps.
    /// </summary>
    public static TheoryData<string> Places => [.. Offers.Keys];

    static AdManager Ads => AdManager.Instance;

    public void Dispose()
    {
        game.Dispose();
        // The network is static and outlives this instance, so a DeafNetwork set by one test would
        // otherwise still be there for the next.
        NativeInterface.Network = new HouseNetwork();
    }

    [Theory, MemberData(nameof(Places))]
    public async Task A_film_earns_its_reward(string place)
    {
        var offer = Offers[place];
        await Begin(("ad_start_level", 1));
        await offer.Ask(this);
        // Read only after asking, because the way to a film can change the wallet itself:
        // color_pack_extension first gets its colours in the shop. What is won is then the film's
        // doing alone.
        var before = await me.Wallet();
        await Watch();
        Until(() => offer.IsGiven(this));

        var after = await me.Wallet();
        // Both amounts must match exactly. coin_pack expects (20, 0), while an offer that names no
        // amounts expects (0, 0), so a film for new words must not bring coins as well.
        Assert.Equal((offer.Coins, offer.Bombs), (Won("Coins"), Won("Bombs")));
        Assert.True((long)after["AdShownTimestamps"]![place]! > (long)before["AdShownTimestamps"]![place]!);
        AssertSettled(after);

        long Won(string what) => (long)after[what]! - (long)before[what]!;
    }

    [Fact]
    public async Task Films_begin_at_level_two_pause_after_each_and_pay_once()
    {
        await Begin();
        await OpenWordChoice();
        Assert.False(Shows("NewWordsAd") || Shows("BannerAd"));
        await ReachLevelTwo();
        // The turns were played by RawGame and not through the running game, so it is started
        // again at the new level.
        Start();

        Credit? earned = null;
        Credit.CreditAvailable += Keep;
        await AskInWordChoice("Refresh/NewWordsAd");
        await Watch();
        Credit.CreditAvailable -= Keep;
        // The callback would agree to pay, so the false has to come from Redeem turning down a
        // credit that was already used in Watch.
        Assert.False(game.Play(() => Ads.Redeem(AdSurfacingPoint.REFRESH_WORDS, earned!, () => Task.FromResult(true))));
        game.Click("GenericInfoPopup/Window/Box/Buttons/Okay");

        game.Click("Refresh/NewWordsAd");
        Assert.False(Shows(Film));
        Assert.InRange(Ads.GetTimeRemainingForAdSurfacing(AdSurfacingPoint.REFRESH_WORDS), 500, 660);
        // Both clocks have to leave the pause behind. The server moves 600 seconds, the game
        // eleven times 60, which is 660 and so the upper end of the range just checked.
        await server.Pass(600);
        for (var minute = 0; minute < 11; minute++)
        {
            game.Host.Step(60);
            game.Host.Advance(0.3);
        }
        game.Click("Refresh/NewWordsAd");
        Assert.True(Shows(Film));

        void Keep(Credit credit) => earned = credit;
    }

    /// <summary>
    /// The second value is the popup that must be open at the end, or null for none. Only
    /// inventory_added goes with the 20 coins; each other outcome must leave the coins as they
    /// were.
    /// </summary>
    [Theory]
    [InlineData(Mishap.ClosedEarly, null)]
    [InlineData(Mishap.ClosedInTheLastMoment, "inventory_added")]
    [InlineData(Mishap.BeginRefused, AdManager.NoAdPopup)]
    [InlineData(Mishap.ClaimStumbles, "inventory_added")]
    [InlineData(Mishap.ClaimNeverSigned, "generic_info")]
    [InlineData(Mishap.ServerAway, "inventory_added")]
    [InlineData(Mishap.PaymentAnswerLost, "inventory_added")]
    [InlineData(Mishap.PaymentRefused, "generic_info")]
    [InlineData(Mishap.WalletUnreadable, "inventory_added")]
    [InlineData(Mishap.NoFill, AdManager.NoAdPopup)]
    [InlineData(Mishap.NoAnswerAtAll, AdManager.NoAdPopup)]
    [InlineData(Mishap.NeverValidated, "generic_info")]
    [InlineData(Mishap.Restarted, null)]
    [InlineData(Mishap.PutAway, "inventory_added")]
    public async Task Whatever_goes_wrong_the_game_comes_back_and_pays_for_a_whole_film_once(
        Mishap mishap, string? told)
    {
        // Three mishaps lie in the ad network, which is replaced before Begin starts the game.
        NativeInterface.Network = DeafNetwork.To(mishap switch
        {
            Mishap.NoFill => nameof(IAdNetwork.PrecacheRewardedAd),
            Mishap.NoAnswerAtAll => nameof(IAdNetwork.ShowRewardedAd),
            Mishap.NeverValidated => nameof(IAdNetwork.ValidateCredit),
            _ => "",
        });
        await Begin(("ad_start_level", 1), ("bannerads", true));
        var before = (long)(await me.Wallet())["Coins"]!;
        var isPaid = false;
        // The request to disturb, how, and how many times. With 4, the first four claims fail and
        // the fifth gets through; int.MaxValue means that none does; the default of 0 disturbs
        // nothing.
        var (request, fault, times) = mishap switch
        {
            Mishap.BeginRefused => ("ads/begin", Fault.Error, int.MaxValue),
            Mishap.ClaimStumbles or Mishap.ClosedInTheLastMoment => ("ads/claim", Fault.Error, 4),
            Mishap.ClaimNeverSigned => ("ads/claim", Fault.Error, int.MaxValue),
            Mishap.PaymentAnswerLost => ("on_rewarded_ad_watched", Fault.AnswerLost, 2),
            Mishap.PaymentRefused => ("on_rewarded_ad_watched", Fault.Error, int.MaxValue),
            _ => ("", Fault.Error, 0),
        };
        var unreadable = mishap == Mishap.WalletUnreadable ? 2 : 0;
        // Set only after Begin, so that signing up and starting run undisturbed.
        game.Line.Choose = asked =>
        {
            // True as soon as the payment is asked for, answered or not. Only wallet reads from
            // then on count as unreadable, and the first two of them fail.
            if (asked.Contains("on_rewarded_ad_watched")) isPaid = true;
            if (isPaid && asked.Contains("GET") && asked.Contains("securePlayerBlob") && unreadable-- > 0)
                return Fault.Error;
            // The count goes down only for a matching request, because && does not reach it
            // otherwise.
            return asked.Contains(request) && times-- > 0 ? fault : null;
        };

        await AskInShop("CoinsSection/Film");
        await server.Pass(5);
        // Comes on top of the 0.4 seconds in AskInShop. Escape after 4 seconds more is too early
        // and pays nothing, after 5.2 the film counts as whole and must pay.
        Wait(mishap == Mishap.ClosedInTheLastMoment ? 5.2 : 4);
        if (mishap is Mishap.ClosedEarly or Mishap.ClosedInTheLastMoment)
        {
            Assert.False(Shows("BannerAd") || VFXManager.Instance.IsMenuMusicPlaying());
            game.Host.Press(Key.Escape);
        }
        if (mishap == Mishap.ServerAway)
        {
            // Takes the place of the chooser above: for 40 seconds of the game's time, while the
            // film ends, no request gets through. The reward has to arrive after the line is back.
            game.Line.Choose = _ => Fault.Cut;
            Wait(40);
            game.Line.Choose = _ => null;
        }
        if (mishap == Mishap.Restarted) Start();
        if (mishap == Mishap.PutAway)
        {
            // Fifteen minutes pass in a single step while the game is minimised, on both clocks.
            // The film that was running must still be paid.
            game.Host.SetMinimised(true);
            await server.Pass(900);
            game.Host.Step(900);
            game.Host.SetMinimised(false);
        }
        if (told != null) Until(() => PopupManager.Instance.IsPopUpActive(told));
        // Leaves time for something unwanted to show up, such as a popup where none is expected or
        // a second payment.
        Wait(2);

        var after = await me.Wallet();
        // The exact difference also catches a film paid twice, which would give 40.
        Assert.Equal(told == "inventory_added" ? 20 : 0, (long)after["Coins"]! - before);
        Assert.Equal(told != null, PopupManager.Instance.IsAnyPopUpActive());
        Assert.Equal(told == "inventory_added", PopupManager.Instance.IsPopUpActive("inventory_added"));
        Assert.True(Shows("BannerAd"), "The banner is not back.");
        Assert.True(VFXManager.Instance.IsMenuMusicPlaying(), "The music is not back.");
        // Without precaching no further film can be ready, so NoFill is the one exception.
        Assert.Equal(mishap != Mishap.NoFill, Ads.IsRewardedAdAvailable());
        // A film that brought nothing must not start the pause that follows a paid one.
        if (told != "inventory_added")
            Assert.True(Ads.IsAdSurfacingAllowed(AdSurfacingPoint.COIN_PACK), "It cannot be tried again.");
        AssertSettled(after);
    }

    /// <summary>
    /// Ends the game between the film and its payment, then asks for the same thing again. The
    /// reward must come without a second film, and the pause must run as after an ordinary one.
    /// </summary>
    [Theory]
    [InlineData("refresh_words", AdSurfacingPoint.REFRESH_WORDS, Fault.AnswerLost)]
    [InlineData("special_categories", AdSurfacingPoint.SPECIAL_CATEGORIES_OUTSIDE, Fault.Cut)]
    [InlineData("coin_pack", AdSurfacingPoint.COIN_PACK, Fault.Cut)]
    public async Task What_a_film_was_watched_for_comes_once_though_the_game_was_killed_after_it(
        string place, AdSurfacingPoint point, Fault fault)
    {
        var offer = Offers[place];
        await Begin(("ad_start_level", 1));
        await offer.Ask(this);
        await WatchAndEndBeforeThePayment(fault);

        // For refresh_words this opens a new word choice and notes its words, so IsGiven compares
        // with the list from after the restart.
        await offer.Ask(this);
        Assert.False(Shows(Film));
        Until(() => offer.IsGiven(this));
        AssertSettled(await me.Wallet());
        Assert.InRange(Ads.GetTimeRemainingForAdSurfacing(point), 500, 660);
    }

    /// <summary>
    /// After one day the unpaid film still counts and the click pays at once; after eight it has
    /// lapsed and another must be watched.
    /// </summary>
    [Theory]
    [InlineData(1, false)]
    [InlineData(8, true)]
    public async Task A_film_that_was_not_paid_stays_that_of_its_product_for_a_week(int days, bool isShownAgain)
    {
        const AdSurfacingPoint point = AdSurfacingPoint.COLOR_PACK_EXTENSION;
        await Begin(("ad_start_level", 1));
        await AskForLongerColors();
        await WatchAndEndBeforeThePayment(Fault.Cut);
        // The open film is kept by product as well as by place: it is found for meadow and not for
        // sunset.
        Assert.Equal((true, false), (
            PlayerManager.FindOpenFilm(point, "meadow") != null, PlayerManager.FindOpenFilm(point, "sunset") != null));

        await server.Pass(days * 86400);
        game.Click("TabBar/Shop");
        game.Click("ColorsSection/meadow");
        game.Host.Advance(1);
        Assert.Equal(isShownAgain, Shows(Film));
        if (isShownAgain) await Watch();
        // The colours last 14 days and the film adds 2, less the days gone by: 15 are left after
        // one day, 8 after eight.
        Until(() => StoreManager.Instance.DaysLeft("meadow") == 16 - days);
        AssertSettled(await (await me.SignedInAgain()).Wallet());
    }

    [Fact]
    public async Task Whoever_clicks_for_a_film_just_as_his_colours_run_out_does_not_buy_them_anew()
    {
        await Begin(("ad_start_level", 1));
        game.Click("TabBar/Shop");
        game.Click("ColorsSection/meadow");
        game.Click("InventoryAddedPopup/Window/Box/Buttons/Okay");
        Wait(1);
        var card = Scene.Current.Find("ColorsSection/meadow")!;
        // Exactly the 14 days for which the colours were obtained. The game's idea of the server's
        // time is set by hand, as it does not follow server.Pass.
        await server.Pass(14 * 86400);
        SessionManager.ServerTime = await server.Now();
        game.Host.Click(card);
        Wait(0.3);
        Assert.False(PopupManager.Instance.IsAnyPopUpActive());
        Wait(0.5);
        // His coins are not enough for them now.
        game.Host.Click(card);
        Until(PopupManager.Instance.IsAnyPopUpActive);
    }

    [Fact]
    public async Task A_credit_that_comes_too_late_is_not_taken_for_that_of_the_next_film()
    {
        await Begin(("ad_start_level", 1));
        // Holds back the answer to the first film's claim until LetGo, so that film ends without a
        // credit and the player is told so.
        game.HoldNext(asked => asked.Contains("ads/claim"));
        await AskInShop("CoinsSection/Film");
        await Watch();
        Until(() => PopupManager.Instance.IsPopUpActive("generic_info"));
        game.Click("GenericInfoPopup/Window/Box/Buttons/Okay");

        // The next one is closed as soon as it is earned, while its own credit is still being asked for.
        var stumbles = 3;
        // Three failed claims keep the bomb film's own credit away, so the only one that can
        // arrive early is the late one for the coins.
        game.Line.Choose = asked => asked.Contains("ads/claim") && stumbles-- > 0 ? Fault.Error : null;
        game.Host.Click(Scene.Current.Find("BombsSection/Film")!);
        Wait(1);
        game.LetGo();
        Wait(1);
        await server.Pass(FullScreenAdView.Seconds);
        // Escape must come after the film is earned but before it closes by itself, hence the wait
        // for IsWatched and not for the end.
        Until(() => Scene.Current.FindComponent<FullScreenAdView>()!.IsWatched);
        game.Host.Press(Key.Escape);
        Until(() => PopupManager.Instance.IsPopUpActive("inventory_added"));
        var wallet = await me.Wallet();
        Assert.Equal((100, 7), ((long)wallet["Coins"]!, (long)wallet["Bombs"]!));
        AssertSettled(wallet);
    }

    [Fact]
    public async Task The_banner_covers_nothing_and_an_interstitial_follows_every_second_turn()
    {
        await Begin(("ad_start_level", 1), ("bannerads", true), ("postdrawing", true), ("ad_freq", 2));
        // The banner's corner 0 and the screen's corner 1 lie at one height, within half a unit,
        // so the two meet without overlapping. The scale of 1 below shows that the canvas was not
        // shrunk to make room.
        Assert.Equal(Edge("BannerAd", 0), Edge("HomeScreen", 1), 0.5f);
        Assert.Equal(1, UICanvasRoot.Instance.uiRoot.Box.Scale.X);

        foreach (var isDue in new[] { false, true })
        {
            await OpenWordChoice();
            game.Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
            Until(() => !PopupManager.Instance.IsAnyPopUpActive());
            Assert.Equal(Edge("BannerAd", 0), Edge("DrawingScreen", 1), 0.5f);
            // The cover is still on its way out.
            game.Host.Advance(0.5);
            game.Host.Drag(0.2, new(200, 700), new(800, 700));
            game.Click("SendButton/SendButton");
            game.Click("DrawingSentPopup/Window/Box/Buttons/Okay");
            // With ad_freq at 2 the first turn brings no film and the second does. The banner must
            // be the exact opposite, gone while the interstitial is up.
            Assert.Equal((isDue, !isDue), (Shows(Film), Shows("BannerAd")));
            if (isDue) game.Click(Close);
            game.Click("NextPlayersPopup/Back");
        }
        Assert.True(Shows("HomeScreen") && Shows("BannerAd"));

        static float Edge(string path, int corner)
        {
            var corners = new System.Numerics.Vector2[4];
            Scene.Current.Find(path)!.Box.WorldCorners(corners);
            return corners[corner].Y;
        }
    }

    [Fact]
    public async Task An_interstitial_follows_a_guess_and_the_turn_goes_on_behind_it()
    {
        await Begin(("ad_start_level", 1), ("postguess", true), ("ad_freq", 1));
        var other = await server.SignUp();
        var round = new RawGame(other, me);
        await round.Begin();
        await round.Draw(other);
        Start();
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.Id, other.Id, "Mia", ""));
        Until(() => Shows("GuessingScreen") && !Shows("GuessingScreen/Shield"));
        game.Click("RackActions/GiveUp");
        game.Click("GiveUpPopup/Window/Box/Buttons/Confirm");
        Until(() => Shows("GuessResultPopup"));
        // The result is shown first; the film may come only after its Okay.
        Assert.False(Shows(Film));

        game.Click("GuessResultPopup/Window/Box/LoseSection/Okay");
        game.Click(Close);
        Until(() => Shows("WordSelectPopup"));
        Assert.False(Shows(Film) || Ads.IsFullScreenAdShowing);
    }

    [Fact]
    public async Task Where_each_special_word_is_charged_a_film_pays_for_one()
    {
        // Edited before signing up, the same order as in Begin. The start level for ads is not
        // lowered here, so the player has to reach level two.
        server.EditVariant("new_px_special_word_selection", "Variant2");
        me = await server.SignUp();
        await ReachLevelTwo();
        Start();
        game.Host.Press(Key.Escape); // the news of the events, which open at this level
        await AskInWordChoice("SpecialCategory/Buttons/Open");
        game.Click("SpecialWordSelectPopup/Window/Box/WordMenu/Words/Word0");
        var before = await me.Wallet();
        game.Click("Buttons/Watch");
        await Watch();
        Until(() => !PopupManager.Instance.IsAnyPopUpActive());

        var after = await me.Wallet();
        Assert.True(Shows("DrawingScreen"));
        // The word would have cost coins, so an unchanged amount shows that the film paid for it.
        // The server files it under special_categories, like the film for the category itself.
        Assert.Equal((long)before["Coins"]!, (long)after["Coins"]!);
        Assert.True((long)after["AdShownTimestamps"]!["special_categories"]! > 0);
        AssertSettled(after);
    }

    /// <summary>
    /// Needs the popup to be in the scene, which is why refresh_words asks Shows first.
    /// </summary>
    static string[] Words() =>
        [.. Scene.Current.Find("WordSelectPopup")!.GetAllBelow<WordItem>(false).Select(row => row.Word.WordText)];

    static TaskType[] Tasks() =>
        [.. QuestEventManager.Instance.milestone!.milestoneTasks.Select(entry => entry.Task.TaskType)];

    /// <summary>
    /// The wallet has to be read from the server after the reward arrived; an older one would
    /// differ from what the client holds.
    /// </summary>
    static void AssertSettled(JsonNode wallet)
    {
        Assert.False(Shows(Film) || PopupManager.Instance.IsPopUpActive("loading_spinner"));
        Assert.Equal((long)wallet["Coins"]!, PlayerManager.Instance.Coins);
        Assert.Equal((long)wallet["Bombs"]!, PlayerManager.Instance.Bombs);
    }

    /// <summary>
    /// The server is shared by the tests of this class, so each gets a player of its own. The
    /// experiments are edited before he signs up and the game starts.
    /// </summary>
    async Task Begin(params (string, object)[] experiments)
    {
        server.Edit(experiments);
        me = await server.SignUp();
        Start();
    }

    /// <summary>
    /// Also serves as a restart in the middle of a test, with the same player. The tutorials are
    /// marked as done before going home, so that none stands in the way of the clicks.
    /// </summary>
    void Start()
    {
        Assert.True(game.Start(me));
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        game.ReachHome();
    }

    async Task ReachLevelTwo()
    {
        var other = await server.SignUp();
        var round = new RawGame(other, me);
        await round.Begin();
        // One pass is a full round, in which both draw and both guess, so it ends with the other
        // player's turn to draw and can be repeated. The level is read from the server each time.
        while ((int)(await me.Wallet())["Level"]! < 2)
        {
            await round.Draw(other);
            await round.Guess(me);
            await round.Draw(me);
            await round.Guess(other);
        }
    }

    async Task OpenWordChoice()
    {
        // A new friend for every call, so that a test can open several word choices, each in a
        // game of its own.
        var friend = await server.SignUp();
        await friend.Call(
            "PUT", "blob/finderDoc", $$"""{"playerID":{{friend.Id}},"playerName":"Friend{{friend.Id}}"}""");
        Engine.Post(() => GameManager.Instance.CreateNewGame(friend.Id, "Friend", ""));
        Until(() => Shows("WordSelectPopup"));
        firstWords = Words();
    }

    async Task AskInWordChoice(string button)
    {
        await OpenWordChoice();
        game.Click(button);
    }

    Task AskInShop(string card)
    {
        game.Click("TabBar/Shop");
        // Clicks the card itself, then gives the game 0.4 seconds to open the film or a popup.
        game.Host.Click(Scene.Current.Find(card)!);
        Wait(0.4);
        return Task.CompletedTask;
    }

    Task AskForLongerColors()
    {
        game.Click("TabBar/Shop");
        // The first click obtains the colours and opens the popup closed next; only the second, on
        // colours already owned, asks for the film.
        game.Click("ColorsSection/meadow");
        game.Click("InventoryAddedPopup/Window/Box/Buttons/Okay");
        game.Click("ColorsSection/meadow");
        return Task.CompletedTask;
    }

    async Task AskForSkip()
    {
        server.Edit(RunningServer.Quest);
        await QuestJourney.ReachQuestLevel(server, me);
        // Begin has started the game already, but the quest and the level for it came afterwards,
        // so it is started once more.
        Start();
        QuestJourney.OpenNewQuest(game);
        firstTasks = Tasks();
        game.Click("Action/SkipAd");
    }

    /// <summary>The server's clock does not follow the game's by itself.</summary>
    async Task Watch()
    {
        Assert.True(Shows(Film));
        // The server's clock goes first, so that the film's length has passed there too when the
        // game claims its credit. The second at the end leaves time for claim and payment.
        await server.Pass(FullScreenAdView.Seconds);
        Until(() => !Shows(Film));
        Wait(1);
    }

    async Task WatchAndEndBeforeThePayment(Fault fault)
    {
        // Has to be set before the film runs, because the payment is asked for as soon as it ends.
        game.CutOffAt("on_rewarded_ad_watched", fault);
        await Watch();
        game.Kill();
        Start();
    }

    void Until(Func<bool> condition)
    {
        // Checks before each step, so a condition that already holds costs no time. 600 steps of
        // 0.1 seconds make the minute.
        for (var left = 600; !condition(); left--)
        {
            Assert.True(left > 0, "It did not happen within a minute.");
            game.Host.Step(0.1);
        }
    }

    void Wait(double seconds)
    {
        // The 0.01 swallows rounding: 0.4 less four times 0.1 leaves a tiny remainder above zero,
        // which would otherwise cost a fifth step.
        for (; seconds > 0.01; seconds -= 0.1) game.Host.Step(0.1);
    }

    /// <summary>
    /// Ask must leave the film open unless an unpaid one is waiting. Coins and Bombs are what the
    /// film adds to the wallet.
    /// </summary>
    sealed record Offer(Func<AdsJourney, Task> Ask, Func<AdsJourney, bool> IsGiven, long Coins = 0, long Bombs = 0);

    /// <summary>The house network, but one of its operations does nothing.</summary>
    public class DeafNetwork : DispatchProxy
    {
        readonly HouseNetwork network = new();
        string ignored = "";

        public static IAdNetwork To(string operation)
        {
            // Create takes no constructor arguments, so the name is set afterwards through a cast;
            // the proxy is both an IAdNetwork and a DeafNetwork.
            var deaf = Create<IAdNetwork, DeafNetwork>();
            ((DeafNetwork)deaf).ignored = operation;
            return deaf;
        }

        /// <summary>
        /// Compares by name alone, so overloads would all be ignored together. Other calls go to
        /// the house network by reflection, which wraps an exception thrown there in a
        /// TargetInvocationException.
        /// </summary>
        protected override object? Invoke(MethodInfo? method, object?[]? arguments) =>
            method!.Name == ignored ? null : method.Invoke(network, arguments);
    }
}

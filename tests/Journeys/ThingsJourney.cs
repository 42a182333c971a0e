/*
 * Clicks through the shop, the art book, the colors and the badges in a game without a window, and
 * compares the game with the server's records after the steps that matter. Most tests begin with
 * Begin or BeginWithShop, which edit the server's experiments, sign up a fresh player as me and
 * start the game; the others do these steps themselves. Calling Start again opens a new session
 * for the same player, mostly after server.Pass has moved the time on. AssertWallet is the common
 * check: it loads the stored record of me and sets it beside PlayerManager. The server is shared
 * by the tests of the class, so each of them sets the experiments it relies on.
 */
using Backend.Tests;
using Corvane.Ads;
using Pictaro.Economy;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Solo;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>
/// What a player buys, earns and wears, by clicks. After every step the game shows what the server has.
/// </summary>
public sealed class ThingsJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    const string Added = "InventoryAddedPopup/Window/Box/Buttons/Okay";
    /// <summary>
    /// In seconds, as server.Pass takes them: a purchase for one day has run out after Day + 60.
    /// </summary>
    const int Day = 86400;

    static readonly Color Lime = Color.Parse("#C6E86B");

    readonly GameWithoutWindow game = new(server);
    Player me = null!;

    /// <summary>
    /// Made at the first use and then kept, because an initialiser of a field could not refer to
    /// game.
    /// </summary>
    Playing Play => field ??= new PlayingHere(game.Host);

    public void Dispose() => game.Dispose();

    /// <summary>
    /// A new player has 100 coins and 5 bombs, and bombs_3 costs 60 for 3. A purchase therefore
    /// leaves 40 and 8, and a failed one 100 and 5. An answer that is lost twice or always damaged
    /// still has to end as one paid purchase.
    /// </summary>
    [Theory]
    [InlineData(null, 0, "InventoryAddedPopup", 40)]
    [InlineData(Fault.AnswerLost, 2, "InventoryAddedPopup", 40)]
    [InlineData(Fault.Damaged, int.MaxValue, "InventoryAddedPopup", 40)]
    [InlineData(Fault.Error, int.MaxValue, "PurchaseFailedPopup", 100)]
    public async Task Bombs_are_paid_once_or_not_at_all_and_the_player_is_told_which(
        Fault? fault, int times, string told, int coins)
    {
        await Begin();
        game.Click("Home/TopBar/Chips/Bombs");
        // The count goes down only for requests that buy, because the left side is checked first.
        // With times at 2, two purchase requests fail and the third gets through.
        game.Line.Choose = request => request.Contains("on_purchase") && times-- > 0 ? fault : null;
        var card = Scene.Current.Find("BombsSection/bombs_3")!;
        game.Host.Click(card);
        game.Host.Click(card);
        Play.WaitForAny(told);
        AssertWallet(coins, bombs: coins == 100 ? 5 : 8);
        // Under the spinner the second click has met nothing.
        game.Host.Advance(1);
        Assert.Equal(told, PopupManager.Instance.Top?.Object.Name);
    }

    [Theory]
    [InlineData(5, 0.15)]
    [InlineData(2, 0.9)]
    public async Task Whoever_goes_on_clicking_on_Okay_does_not_buy_what_lies_below(int clicks, double pause)
    {
        await Begin();
        game.Click("TabBar/Shop");
        game.Click("BombsSection/bombs_3");
        Play.WaitForAny("InventoryAddedPopup");
        game.Host.Advance(1);
        // The place is taken once, while the popup is open. When Okay has closed it, the remaining
        // clicks fall on whatever the shop shows there.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find(Added)!);
        for (var click = 0; click < clicks; click++)
        {
            game.Host.Click(x, y);
            game.Host.Advance(pause);
        }
        game.Host.Advance(1);
        Assert.Null(PopupManager.Instance.Top);
        AssertWallet(coins: 40, bombs: 8);
    }

    [Fact]
    public async Task What_the_server_refuses_costs_nothing_and_too_few_coins_lead_to_the_coins()
    {
        await Begin();
        game.Click("TabBar/Shop");
        // Another copy of the game has spent them.
        await me.Act("on_purchase/bombs", "bombs_3", "0");
        // The game still counts 100 coins while the server has 40, so the game lets the click
        // through and the server refuses it. Only the other copy's purchase may show in the
        // wallet.
        game.Click("BombsSection/bombs_3");
        game.Click("Buttons/GetMore");
        AssertWallet(coins: 40, bombs: 8);
        Assert.True(Scene.Current.Find("Shortcuts/Coins")!.Get<Choice>()!.IsSelected && Shows("CoinsHint"));
    }

    [Fact]
    public async Task Whoever_lacks_the_coins_for_a_risen_price_finds_them_in_the_same_shop()
    {
        await BeginWithShop(BombsFor(60));
        List(BombsFor(600));
        game.Click("BombsSection/bombs_3");
        // Agreeing to 600 with 100 coins must not leave for another screen: the shop stays below
        // ShopScreen's absence, selects the coins and shows the new price on the card.
        game.Click("PriceChangedPopup/Window/Box/Buttons/Buy");
        Assert.False(Shows("ShopScreen"));
        Assert.True(Scene.Current.Find("Shortcuts/Coins")!.Get<Choice>()!.IsSelected);
        Assert.Contains("600", Play.Texts("BombsSection/bombs_3"));

        static string BombsFor(int price) =>
            $"{{'products':{{'bomb':[{{'enabled':true,'ID':'bombs_3','quantity':3,'price':{price}}}]}}}}";
    }

    [Fact]
    public async Task A_product_that_is_listed_for_a_film_is_had_only_so_and_a_bundle_costs_nothing()
    {
        await BeginWithShop("""
            {'products':{'bomb':[{'enabled':true,'ID':'gift','quantity':7,'image_file':'pack-bombs-2'},
            {'enabled':true,'ID':'few','quantity':3,'price':9,'image_file':'pack-bombs-1'}],
            'combo':[{'enabled':true,'ID':'both','title':'Bombs','price':50,'image_file':'pack-bombs-4',
            'component_IDs':['gift','few']}]},
            'store_listings':[{'title':'Bombs','listings':[{'ID':'gift','w2e':true,'isRepurchaseable':false},
            {'ID':'few','w2e':true,'bonus':{'percentage':20},'tag':'Store_Tag_New'}]},
            {'title':'Coins','listings':[{'ID':'both','tag':'Store_Tag_Popular'}]}]}
            """);
        // The gift is listed with w2e and has no price, so asking for it as an ordinary purchase
        // has to be refused.
        Assert.Equal(422, (await me.Act("on_purchase/bombs", "gift", "0")).Status);
        // The bundle holds the gift, which is not to be had for coins. Its price of 50 must not be
        // taken, which the 100 coins further down confirm.
        game.Click("CoinsSection/both");
        game.Click("PurchaseFailedPopup/Window/Box/Buttons/Okay");
        game.Click("BombsSection/gift");
        await server.Pass(FullScreenAdView.Seconds);
        Play.WaitForAny("InventoryAddedPopup");
        game.Click(Added);
        // The 7 bombs of the gift come on top of the first 5, and no coins are spent. As the gift
        // is not repurchaseable, its card then says that it is owned.
        AssertWallet(coins: 100, bombs: 12);
        Assert.Contains(Texts.T("Store_Owned"), Play.Texts("BombsSection/gift"));

        // The next film has to wait, and so have the things that it brings.
        Play.WaitUntil(() => !Play.Says("BombsSection/few", Texts.T("Free")), "the pause");
        var card = Play.Texts("BombsSection/few");
        Assert.Contains(Texts.T("Store_discount_percent", "+20"), card);
        Assert.Contains(Texts.T("Store_Tag_New"), card);
        // During the pause a click on a thing listed for a film gives only a message.
        game.Click("BombsSection/few");
        Assert.True(Shows("Toast"));
    }

    [Fact]
    public async Task An_open_shop_and_the_art_book_follow_the_prices_of_the_server()
    {
        await BeginWithShop(Bombs(9));
        // The open shop still shows 9. The click has to reveal the 70 before anything is paid, and
        // leaving the question keeps the wallet but also the new price on the card.
        SellBombsFor(70);
        game.Click("BombsSection/few");
        game.Click("PriceChangedPopup/Window/Box/Buttons/Leave");
        Assert.Contains("70", Play.Texts("BombsSection/few"));
        AssertWallet(coins: 100, bombs: 5);
        SellBombsFor(200);
        game.Click("BombsSection/few");
        game.Click("PriceChangedPopup/Window/Box/Buttons/Leave");
        // What is lacking is asked for again.
        SellBombsFor(30, "[{'categoryID':2,'actual_price_1day':77}]");
        // The game still holds the price of 200, which is more than the 100 coins, so this click
        // ends at the popup about missing currency. That has to fetch the 30 and, with it, the art
        // book's price of 77.
        game.Click("BombsSection/few");
        Play.WaitForAny("NotEnoughCurrencyPopup");
        Play.WaitUntil(() => Play.Says("BombsSection/few", "30"), "the new price");
        Assert.Equal(77, ArtBookManager.Instance.GetCategoryPrice(2, 1));

        // Both settings are replaced together; without an argument the list of category prices is
        // empty.
        void SellBombsFor(int price, string categories = "[]") =>
            List(Bombs(price), ("categoryPricing", Escaped(categories)));

        static string Bombs(int price) => $$"""
            {'products':{'bomb':[{'enabled':true,'ID':'few','quantity':3,'price':{{price}},'image_file':'pack-bombs-1'}]},
            'store_listings':[{'title':'Bombs','listings':[{'ID':'few'}]}]}
            """;
    }

    [Fact]
    public async Task After_a_sale_everything_costs_what_it_did_before()
    {
        List("{'products':{'bomb':[{'enabled':true,'ID':'bombs_3','quantity':3,'price':30}]}}",
            ("wordlist_shuffle_fee", 1), ("drawing_guide_coin_ask", 1),
            ("categoryPricing", Escaped("[{'categoryID':2,'actual_price_1day':1}]")));
        // The sale has to be in force before the player signs up, so that his first session
        // already begins with the lowered prices.
        server.SwitchOn("new_px_vqm_help_options");
        me = await server.SignUp();
        Start();
        game.Click("TabBar/Shop");
        Assert.Equal((30, 20, 1, 1, 1), Prices());
        server.SwitchAllOff();
        // The game learns of the end of the sale by this click on one product, and all five prices
        // have to return with it, also those that have nothing to do with bombs_3.
        game.Click("BombsSection/bombs_3");
        game.Click("PriceChangedPopup/Window/Box/Buttons/Leave");
        Assert.Contains("60", Play.Texts("BombsSection/bombs_3"));
        Assert.Equal((60, 80, 5, 10, 30), Prices());

        static (int, int, int, int, int?) Prices() => (
            StoreManager.Instance.GetProduct("bombs_3")!.Price, StoreManager.Instance.GetBombPrice(0),
            WordManager.Instance.wordShuffleFee, SoloEventManager.SoloEventData.HintCoinAsk,
            ArtBookManager.Instance.GetCategoryPrice(2, 1));
    }

    [Fact]
    public async Task The_words_on_offer_follow_a_new_price_before_anybody_clicks()
    {
        await Begin();
        await OpenWordChoice();
        // The choice of words is already open, and no click follows: the new fee has to reach the
        // window by itself.
        server.Edit(("wordlist_shuffle_fee", 77));
        Play.WaitUntil(() => Play.Says("WordSelectPopup/Window", "77"), "the new price");
    }

    /// <summary>
    /// A new player stands below level 2, so the pack that unlocks there costs him the early price
    /// of 60. The one that unlocks at level 1 costs the ordinary 40.
    /// </summary>
    [Theory]
    [InlineData(1, 40)]
    [InlineData(2, 60)]
    public async Task Colors_cost_more_only_for_whoever_has_them_before_their_level(int level, int price)
    {
        await BeginWithShop($$"""
            {'products':{'colorpack':[{'enabled':true,'ID':'dew','title':'Color_Pack_Meadow','price':40,
            'UnlockLevel':{{level}},'earlyUnlockPrice':60,'expiryDuration':14,'colors':['#C6E86B']}]},
            'store_listings':[{'title':'Colors','listings':[{'ID':'dew'}]}]}
            """);
        Assert.Contains($"{price}", Play.Texts("ColorsSection/dew"));
        game.Click("ColorsSection/dew");
        game.Click(Added);
        AssertWallet(coins: 100 - price);
    }

    [Fact]
    public async Task Damaged_listings_leave_the_old_prices_on_both_sides()
    {
        // The price of 12.5 is no whole number, so neither the game nor the server may take over
        // this listing. The purchase then costs the usual 60 and leaves 40 coins.
        await BeginWithShop("{'products':{'bomb':[{'enabled':true,'ID':'bombs_3','quantity':3,'price':12.5}]}}");
        game.Click("BombsSection/bombs_3");
        game.Click(Added);
        AssertWallet(coins: 40, bombs: 8);
    }

    [Fact]
    public async Task A_category_is_not_sold_below_the_level_and_a_refusal_brings_the_wallet_in_step()
    {
        await Begin(RunningServer.ArtBook);
        Assert.Equal(422, (await me.Act("on_artbook_category_purchased", 1, 1)).Status);

        // This signs up another player, now with an art book that opens at level 1.
        await Begin(RunningServer.ArtBook, ("level", 1));
        await OpenWordChoice();
        game.Click("ArtBookCategoryButton");
        game.Click("animals/Buy/FiveDays");
        // The server's wallet falls to 40 behind the game's back, after the question about paying
        // has been opened. The purchase is refused, and the refusal has to bring the game the 40
        // coins and 8 bombs.
        await me.Act("on_purchase/bombs", "bombs_3", "0");
        game.Click("ArtBookCategoryPurchasePopup/Window/Box/Buttons/FiveDays");
        Play.WaitUntil(() => PlayerManager.Instance.Coins == 40, "the server's wallet");
        AssertWallet(coins: 40, bombs: 8);
    }

    [Fact]
    public async Task Whoever_clicks_once_more_after_a_category_chooses_none_of_its_words_unread()
    {
        await Begin(RunningServer.ArtBook, ("level", 1));
        await OpenWordChoice();
        game.Click("ArtBookCategoryButton");
        game.Click("animals/Buy/FiveDays");
        // The question ignores presses that come too soon, as tests further down check, so the
        // journey pauses before it pays.
        Play.Do("wait 1");
        // The point is kept because the button is gone after the first click. The second click
        // then falls on the list of words below, where it must not choose one.
        var (x, y) = HeadlessHost.Centre(
            Scene.Current.Find("ArtBookCategoryPurchasePopup/Window/Box/Buttons/FiveDays")!);
        game.Host.Click(x, y);
        game.Host.Advance(1);
        Assert.Equal("WordSelectPopup", PopupManager.Instance.Top?.Object.Name);
        game.Host.Click(x, y);
        game.Host.Advance(1);
        Assert.Equal("WordSelectPopup", PopupManager.Instance.Top?.Object.Name);
    }

    /// <summary>The question whether to pay lies there.</summary>
    [Fact]
    public async Task A_slow_second_press_on_the_price_of_a_category_buys_nothing()
    {
        await Begin(RunningServer.ArtBook, ("level", 1));
        await OpenWordChoice();
        game.Click("ArtBookCategoryButton");
        Play.Do("wait 1");
        // Moves the list up by 110, so that the price of space comes to lie where the question
        // will have its own button.
        game.Host.Drag(0.5, new(540, 1500), new(540, 1390));
        Play.Do("wait 1");
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("space/Buy/OneDay")!);
        // The first click opens the question, and the second falls on its button 0.7 later, too
        // slow for a double click but too soon to have been read.
        foreach (var pause in new[] { 0.7, 0.2 })
        {
            game.Host.Click(x, y);
            game.Host.Advance(pause);
        }
        game.Host.Advance(1);
        Assert.True(Shows("ArtBookCategoryPurchasePopup"));
        AssertWallet(coins: 100);
        // The same point now pays 30 of the 100 coins. This shows that the press before it did
        // meet the button and was held back, and did not merely miss.
        game.Host.Click(x, y);
        Play.WaitUntil(() => PlayerManager.Instance.Coins == 70, "the purchase");
    }

    [Theory]
    [InlineData("ArtBookCategoryButton", "ArtBookCategorySelectPopup")]
    [InlineData("SpecialCategory", "SpecialWordSelectPopup")]
    public async Task Words_take_another_price_below_what_the_player_has_opened(string button, string opened)
    {
        await Begin(RunningServer.ArtBook, ("level", 1));
        await OpenWordChoice();
        game.Click(button);
        Play.Do("wait " + opened);
        server.Edit(RunningServer.ArtBook, ("level", 1), ("wordlist_shuffle_fee", 7));
        Play.Do("wait 70");
        // The words below are renewed for the new price, but that must not close or cover what the
        // player has opened above them.
        Assert.Equal(opened, PopupManager.Instance.Top?.Object.Name);
        Play.Do("key Escape");
        Play.Do("wait 1");
        Assert.Contains("7", Play.Texts("Refresh/NewWords"));
    }

    [Fact]
    public async Task Home_tells_once_that_the_category_has_run_out()
    {
        await Begin(RunningServer.ArtBook, ("level", 1));
        await me.Act("on_artbook_category_purchased", 1, 1);
        // One minute more than the day that was paid for, so the category has run out when the
        // game starts again.
        await server.Pass(Day + 60);
        var text = Texts.T("art_book_category_expired_toast_message", Texts.T("art_book_animals"));
        Start();
        // Not under what greets the player.
        game.Do(() => PopupManager.Instance.Show("generic_info", ["?", "!"]));
        Play.Do("wait 7");
        // Nor over a reminder.
        var home = Scene.Current.FindComponent<HomeScreen>()!;
        // The reminder is shown while the popup still covers home, so that closing the popup does
        // not free the place for the message at once.
        game.Do(() => home.ShowReminder(new("", Pictaro.Solo.SoloEventReminderToaster.Template, "", "")));
        game.Do(() => PopupManager.Instance.CloseActivePopup("generic_info"));
        Play.Do("wait 4");
        Assert.DoesNotContain(text, Play.Texts("HomeScreen"));
        Play.WaitUntil(() => Play.Says("HomeScreen", text), "the end of the category");
        // A new session of the same player must stay silent, so that the message has been told
        // must outlast the first session.
        Start();
        Play.Do("wait 2");
        Assert.DoesNotContain(text, Play.Texts("HomeScreen"));
    }

    [Fact]
    public async Task Whoever_gives_up_a_category_goes_on_with_another_that_he_has_paid_for()
    {
        await Begin(RunningServer.ArtBook, ("level", 1));
        await me.Act("on_artbook_category_purchased", 1, 1);
        await server.Pass(Day / 2);
        await me.Act("on_artbook_category_purchased", 2, 1);
        await me.Act("on_artbook_category_selected", 1);
        // The first category is now 86460 seconds old and has run out. The second was bought half
        // a day later, is 43260 seconds old and still runs.
        await server.Pass(Day / 2 + 60);
        Start();
        await OpenWordChoice();
        Play.WaitForAny("ArtBookCategoryPurchasePopup");
        game.Click("ArtBookCategoryPurchasePopup/Window/Lid/Close");
        // Closing the question gives up the first category, and the list has to change to words of
        // the second instead of to none.
        Play.WaitUntil(() => Scene.Current.Find("WordSelectPopup")!.GetAllBelow<WordItem>(false)
            .Any(row => row.Word.CategoryId == 2), "words of the other category");
    }

    /// <summary>
    /// Each row gives the pauses before the presses. With 0.3 and 1.1 the second press comes 1.4
    /// after the question was seen and still must not pay.
    /// </summary>
    [Theory]
    [InlineData(0.3)]
    [InlineData(0.6)]
    [InlineData(0.6, 0.3)]
    [InlineData(0.3, 1.1)]
    public async Task Whoever_is_about_to_choose_a_word_does_not_pay_for_the_category_whose_sale_covers_it(
        params double[] pauses)
    {
        await Begin(RunningServer.ArtBook, ("level", 1));
        await me.Act("on_artbook_category_purchased", 1, 1);
        await server.Pass(Day + 60);
        Start();
        await OpenWordChoice();
        Play.WaitForAny("ArtBookCategoryPurchasePopup");
        var price = Scene.Current.Find("ArtBookCategoryPurchasePopup/Window/Box/Buttons/FiveDays")!;
        foreach (var pause in pauses)
        {
            game.Host.Advance(pause);
            game.Host.Click(price);
        }
        game.Host.Advance(1);
        Assert.True(Shows("ArtBookCategoryPurchasePopup"));
        AssertWallet(coins: 100);
        // After a quiet time the same button has to work, or the check above would also pass with
        // a button that never pays.
        game.Host.Advance(1);
        game.Host.Click(price);
        Play.WaitUntil(() => PlayerManager.Instance.Coins < 100, "the purchase");
    }

    [Fact]
    public async Task Colors_are_drawn_with_until_they_run_out()
    {
        await BeginWithShop("""
            {'products':{'colorpack':[{'enabled':true,'ID':'meadow','price':70,'expiryDuration':14,
            'UnlockLevel':9,'earlyUnlockPrice':100,'colors':['#C6E86B']}]}}
            """);
        // The pack opens at level 9, so the new player pays the early price of 100 and is left
        // with no coins.
        await OpenWordChoice();
        Play.ChooseWord();
        game.Click("ToolsHorizontalLayoutGroup/Color");
        game.Click("More");
        game.Click("ColorsSection/meadow");
        game.Click(Added);
        AssertWallet(coins: 0, bombs: 5);
        game.Click("ShopScreen/Top/Back");

        game.Click("ToolsHorizontalLayoutGroup/Color");
        var swatch = Scene.Current.Find("DrawingScreen")!.GetAllBelow<ColorSwatch>(false)
            .Single(swatch => swatch.SwatchColor == Lime);
        // The swatch may lie outside the visible part of a scrolled list, where a click would not
        // meet it.
        swatch.Object.GetAbove<ScrollView>()?.Show(swatch.Object);
        game.Host.Advance(0.5);
        game.Host.Click(swatch.Object);
        Play.Draw();
        Play.Send();
        var round = GameManager.Instance.GameCache.Values.Single();
        // The drawing is read back from storage and taken apart into its commands, which shows
        // that the bought color was sent and not only shown on the screen.
        var track = game.Play(() =>
            BlobManager.LoadDrawingBlob(new(me.Id), round.Data.Players[0].DrawingKey!, create: false));
        var sent = new DrawingParser();
        sent.SetBuffer(track.DrawingTrack);
        sent.ReadCommands();
        Assert.Contains(sent.DrawingCommands, command => command.ColorValue == Utils.ColorValue(Lime));

        // The pack lasts 14 days. Afterwards its color is gone from the list, and the shop offers
        // the pack again at 70.
        await server.Pass(14 * Day);
        Start();
        Assert.DoesNotContain(Lime, PlayerManager.Instance.ColorList);
        game.Click("TabBar/Shop");
        Assert.Contains("70", Play.Texts("ColorsSection/meadow"));
    }

    [Fact]
    public async Task The_colors_of_a_quest_are_sold_after_it_and_lie_in_front()
    {
        server.Edit(RunningServer.Quest);
        await server.PassToNextWeek();
        // The player signs up after the jump to a new week and is then brought to the level of the
        // quest.
        me = await server.SignUp();
        await QuestJourney.ReachQuestLevel(server, me);
        Start();
        QuestJourney.OpenNewQuest(game);
        var coins = PlayerManager.Instance.Coins;
        // While the quest runs, its colors can neither be bought by a direct request nor be seen
        // in the shop.
        Assert.Equal(422, (await me.Act("on_purchase/color_packs", "flags", "0")).Status);
        Assert.False(EventManager.IsProductAvailableToDisplay("flags"));

        await server.PassToNextWeek();
        // The signed-in player that comes back replaces me, and the start and AssertWallet after
        // it use that one.
        me = await me.SignedInAgain();
        Start();
        QuestJourney.OpenNewQuest(game);
        game.Click("TabBar/Shop");
        game.Click("Shortcuts/Colors");
        game.Click("ColorsSection/flags");
        game.Click(Added);
        AssertWallet(coins - 100);
        // In front means the second place: index 0 keeps its color, and the bought one follows
        // directly.
        Assert.Equal(Color.Parse("#0077FF"), PlayerManager.Instance.ColorList[1]);
    }

    [Fact]
    public async Task A_category_is_climbed_to_its_badge_and_frame_which_the_opponent_sees()
    {
        // Every drawing completes a tier.
        await Begin(RunningServer.ArtBook, ("level", 1), ("easy", 100), ("medium", 100), ("hard", 100),
            ("unlockLevel", 99));
        // This friend is kept because his own game is started later, to see the badge and the
        // frame from the other side.
        var friend = await OpenWordChoice();
        game.Click("ArtBookCategoryButton");
        Assert.Contains(Texts.T("Free"), Play.Texts("animals/Buy/OneDay"));
        game.Click("animals/Buy/OneDay");
        game.Click("ArtBookCategoryPurchasePopup/Window/Box/Buttons/OneDay");
        Play.Do("gone ArtBookCategorySelectPopup");
        AssertWallet(coins: 100, bombs: 5);

        for (var tier = 1; tier <= 6; tier++)
        {
            // The choice of words for the first tier is still open from above; the later tiers
            // each need a new game with a new friend.
            if (tier > 1) await OpenWordChoice();
            Assert.All(Scene.Current.Find("WordSelectPopup")!.GetAllBelow<WordItem>(false), row =>
                Assert.Equal(1, row.Word.CategoryId));
            Play.ChooseWord();
            Play.Draw();
            game.Click("SendButton/SendButton");
            game.Click("DrawingSentPopup/Window/Box/Buttons/Okay");
            Play.CollectUntil("ArtBookTierRewardPopup");
            game.Click("ArtBookTierRewardPopup/Window/Box/Buttons/Collect");
            // The sixth tier brings the frame popup, which is handled after the loop, so the
            // journey must not go home before it.
            if (tier < 6) Play.GoHome();
            AssertWallet();
        }
        game.Click("FrameRewardPopup/Window/Box/Buttons/Accept");
        game.Click("Items/frame-leaves");
        game.Click("Sections/Badges");
        // Going from the third badge to the second and back shows that the last choice counts and
        // that a change does not take everything off.
        game.Click("Items/badge-animals-3");
        game.Click("Items/badge-animals-2");
        game.Click("Items/badge-animals-3");
        Play.Do("wait badge-animals-3/Worn");
        // The picture gets it when it has flown there.
        var pinned = Scene.Current.Find("BasicStats/Picture")!;
        // The badge is worn already but still on its way, so the picture may have no badge at all
        // or another one.
        Assert.NotSame(Assets.Sprite("badge-animals-3"), pinned.Find("Badge")?.Get<CvImage>()!.Sprite);
        game.Host.Advance(2);
        Assert.Same(Assets.Sprite("badge-animals-3"), pinned.Find("Badge")!.Get<CvImage>()!.Sprite);
        Assert.Equal("frame-leaves", pinned.Get<Portrait>()!.FrameName);

        // From here the game runs as the friend. AssertWallet would set his wallet beside the
        // record of me, so it has to wait until me is started again.
        Start(friend);
        game.Play(() => FinderManager.Instance.LoadPlayerDocument(me.Id, getUpdatedDoc: true));
        var seen = Scene.Current.Find("TurnsList")!.GetAllBelow<Portrait>(false)
            .First(picture => picture.FrameName == "frame-leaves");
        Assert.Same(Assets.Sprite("badge-animals-3"), seen.Object.Find("Badge")!.Get<CvImage>()!.Sprite);

        // A day later the category has run out, and is cheaper for whoever has completed it.
        await server.Pass(Day + 1);
        Start();
        Play.Do("wait Worn/Badge");
        var coins = PlayerManager.Instance.Coins;
        await OpenWordChoice();
        Play.Do("wait ArtBookCategoryPurchasePopup");
        Play.Do("wait 1");
        game.Click("ArtBookCategoryPurchasePopup/Window/Box/Buttons/FiveDays");
        Play.Do("gone ArtBookCategoryPurchasePopup");
        // Whoever has completed the category pays 40 for the five days, and the badge stays on
        // although the category had run out.
        AssertWallet(coins - 40);
        Assert.Equal("badge-animals-3", BadgeManager.Instance.GetSelectedBadgeIcon(me.Id));
    }

    [Fact]
    public async Task A_tier_completed_by_a_turn_that_was_cut_off_is_announced_with_the_turn()
    {
        await Begin(RunningServer.ArtBook, ("level", 1), ("easy", 100), ("unlockLevel", 99));
        await OpenWordChoice();
        game.Click("ArtBookCategoryButton");
        game.Click("animals/Buy/OneDay");
        game.Click("ArtBookCategoryPurchasePopup/Window/Box/Buttons/OneDay");
        Play.Do("gone ArtBookCategorySelectPopup");

        // The drawing is paid, but the game is closed before it hears of that.
        game.CutOffAt("on_draw");
        Play.ChooseWord();
        Play.Draw();
        game.Click("SendButton/SendButton");
        // The game ends without having heard the answer to its turn. The next start has to bring
        // up the sent drawing again, and its tier with it.
        game.Kill();
        Start();
        game.Click("DrawingSentPopup/Window/Box/Buttons/Okay");
        Play.CollectUntil("ArtBookTierRewardPopup");
        AssertWallet();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    [InlineData(false, true)]
    [InlineData(false, false, true)]
    public async Task The_art_book_opens_with_its_level_and_leads_to_the_first_category(
        bool isWaitedFor, bool isClosed = false, bool isFoundFirst = false)
    {
        server.Edit(RunningServer.ArtBook, ("level", 2), ("guess_success_reward_xp", 12), ("unlockLevel", 99));
        me = await server.SignUp();
        // Start would mark the tutorials as completed and close the popup about the art book,
        // which are just what is tested here, so the game is started by hand.
        await Guess(() =>
        {
            Assert.True(game.Start(me));
            game.ReachHome();
        });
        // The friend waits for a drawing: news come after it.
        Play.CollectUntil("WordSelectPopup");
        // The player comes upon the category button before the art book has been announced. The
        // explanation is given there, and the announcement still has to follow after his turn.
        if (isFoundFirst)
        {
            Play.Do("wait 1");
            game.Click("ArtBookCategoryButton");
            ClickThrough("art_book_start_category");
            game.Host.Press(Key.Escape);
            Play.Do("wait 1");
        }
        Play.ChooseWord();
        Play.Draw();
        game.Click("SendButton/SendButton");
        game.Click("DrawingSentPopup/Window/Box/Buttons/Okay");
        Play.CollectUntil("ArtBookFeatureInfoPopup");
        if (isClosed)
        {
            game.Click("ArtBookFeatureInfoPopup/Window/Lid/Close");
            Play.Do("gone ArtBookFeatureInfoPopup");
            await OpenWordChoice();
            game.Click("ArtBookCategoryButton");
            // He would pay for another one, and only then for this.
            ClickThrough("art_book_start_category");
            return;
        }
        game.Click("ArtBookFeatureInfoPopup/Window/Box/Buttons/Okay");
        Play.WaitUntil(() => FTUEManager.Instance.IsFTUEActive("art_book_unlock"), "the tutorial");
        Assert.True(Shows("ArtBookCategories"));
        // A game that starts in the background while the tutorial is shown must not disturb it.
        if (isWaitedFor)
            game.Play(() => BotManager.Instance.StartGameInBackground(GameSource.TURNS_AUTOSTART, refreshUI: false));
        ClickThrough("art_book_unlock");
        if (isWaitedFor)
        {
            Play.Do("wait 1");
            game.Click("ArtBookCategories/Content/Row/animals");
            // A look at the profile leaves the open category as it was.
            game.Click("ArtBook/TopBar/Picture");
            game.Host.Press(Key.Escape);
            Play.Do("wait Ladder/Content/Tier1");
            return;
        }
        Follow("StartGameButton");
        game.Host.Press(Key.Escape);
        await OpenWordChoice();
        // The tutorial is led to the category button but not clicked through. Leaving early must
        // not lock the player in, and the explanation is due again when he comes back.
        Follow("ArtBookCategoryButton");
        // Whoever closes the list before it is explained can go on in every direction.
        game.Host.Press(Key.Escape);
        Play.Do("wait 2");
        game.Click("WordSelectPopup/Back");
        game.Click("ContinueLaterPopup/Window/Box/Buttons/Stay");
        game.Click("ArtBookCategoryButton");
        ClickThrough("art_book_start_category");
        Assert.True(Shows("animals/Buy/OneDay"));
        Assert.False(ArtBookManager.Instance.IsIntroductionDue);

        // The tutorial has to be active still when its button is clicked; a click after its end
        // would prove nothing about the guidance.
        void Follow(string button)
        {
            Assert.True(FTUEManager.Instance.IsFTUEActive());
            Play.Do("wait 1");
            game.Click(button);
        }

        // The condition itself clicks, so every time it is asked the tutorial moves on a step,
        // until it counts as completed.
        void ClickThrough(string tutorial) => Play.WaitUntil(() =>
        {
            game.Host.Click(540, 60);
            return FTUEManager.Instance.CheckFTUECompleted(tutorial);
        }, tutorial);
    }

    /// <summary>Also one that brings nothing, when the step has been made lower than what the player has.</summary>
    [Theory]
    [InlineData(100, 30)]
    [InlineData(0, 0)]
    public async Task A_guess_earns_a_badge_and_the_turn_goes_on_after_a_look_at_it(int multiplier, int step)
    {
        // Both categories get the same single tier. With a multiplier of 0 the guess earns
        // nothing, yet a step of 0 is reached all the same and has to give the badge.
        var badges = string.Join(',', new[] { 1, 2 }.Select(category =>
            $"{{'categoryID':{category},'ID':1,'badge':'badge-quest','credits':{step}}}"));
        server.Edit(
            RunningServer.ArtBook, ("level", 1), ("easy", multiplier), ("tierInfo", Escaped($"[{badges}]")));
        me = await server.SignUp();
        await Guess(() => Start());
        game.Click("AcceptBadgeButton");
        Play.WaitForAny("badge-quest/Wear");
        // A double click puts it on, and not off again.
        Play.Click("badge-quest");
        Play.Do("wait badge-quest/Worn");
        Play.Do("click badge-quest");
        Play.Do("wait 0.5");
        Assert.True(Play.Shows("badge-quest/Worn"));
        AssertWallet(coins: 100 + 5 + 25, bombs: 6);
        // Closing the look at the badges must lead on to the choice of a word, as if the player
        // had never left his turn.
        game.Host.Press(Key.Escape);
        Play.WaitForAny("WordSelectPopup");
    }

    /// <summary>What somebody has drawn before the game was started.</summary>
    async Task Guess(Action start)
    {
        var other = await server.SignUp();
        var round = new RawGame(other, me);
        await round.Begin();
        await round.Draw(other);
        // The game starts only after the drawing is stored, so that it finds the round when it
        // loads.
        start();
        Engine.Post(() => GameStateManager.ShowGameLoadingScreen(round.Id, "Friend"));
        Play.WaitForGuess();
        Play.Spell(RawGame.Word);
    }

    /// <summary>
    /// The experiments are set before the player signs up and starts, so that his first session has
    /// them. Each call makes a new player; to go on with the same one, call Start.
    /// </summary>
    async Task Begin(params (string, object)[] experiments)
    {
        server.Edit(experiments);
        me = await server.SignUp();
        Start();
    }

    /// <param name="listings">With single quotes.</param>
    void List(string listings, params (string, object)[] changes)
    {
        // The listings and the other changes go to the server in one edit, and new_px_store is
        // switched on after they are in place.
        server.Edit([("ad_start_level", 1), ("storeListings", Escaped(listings)), .. changes]);
        server.SwitchOn("new_px_store");
    }

    /// <summary>
    /// Makes JSON that can stand inside a JSON string: {'price':9} becomes {\"price\":9}, and line
    /// breaks go because such a string cannot hold them. An apostrophe in a title would be turned
    /// into a quote as well.
    /// </summary>
    static string Escaped(string json) => json.ReplaceLineEndings("").Replace("'", "\\\"");

    async Task BeginWithShop(string listings)
    {
        List(listings);
        me = await server.SignUp();
        Start();
        game.Click("TabBar/Shop");
    }

    /// <summary>
    /// Without an argument it starts me, also for a later session of the same player.
    /// </summary>
    void Start(Player? player = null)
    {
        Assert.True(game.Start(player ?? me));
        // The tutorials are marked after loading but before home is reached, so that none of them
        // catches the clicks of a test. The popup about the art book is closed for the same
        // reason.
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        game.ReachHome();
        PopupManager.Instance.CloseActivePopup("artbook_feature_info", isCancelled: true);
    }

    /// <summary>In a game with somebody new.</summary>
    async Task<Player> OpenWordChoice()
    {
        // The friend gets a stored name before the game is created. He is new on each call, so no
        // earlier game with him stands in the way.
        var friend = await server.SignUp();
        await friend.Call(
            "PUT", "blob/finderDoc", $$"""{"playerID":{{friend.Id}},"playerName":"Friend{{friend.Id}}"}""");
        Engine.Post(() => GameManager.Instance.CreateNewGame(friend.Id, "Friend", ""));
        Play.WaitForAny("WordSelectPopup");
        return friend;
    }

    /// <summary>
    /// A value that is left out is compared only between the server and the game.
    /// AssertWallet(coins: 40) demands 40 coins on both sides, but of the bombs only that both have
    /// the same number.
    /// </summary>
    void AssertWallet(long? coins = null, long? bombs = null)
    {
        var record = game.Play(() => BlobManager.LoadSecurePlayerBlob(new(me.Id)));
        var player = PlayerManager.Instance;
        Assert.Equal((record.Data.Coins.Count, record.Data.Bombs.Count), (player.Coins, player.Bombs));
        Assert.Equal((coins ?? player.Coins, bombs ?? player.Bombs), (player.Coins, player.Bombs));
        Assert.Equal(record.Data.ArtBookProgressDict, player.ArtBookProgressDict);
        Assert.False(PopupManager.Instance.IsPopUpActive("loading_spinner"));
    }
}

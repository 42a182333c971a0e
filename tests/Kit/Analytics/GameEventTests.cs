/*
 * Compares what AnalyticsService reports with the exact text of its records. The constructor signs
 * in, starts the service and empties the recording, so a test sees only what its own calls have
 * sent. Take empties it again at each look and writes the session as S1. The last test also
 * follows the two kinds of listeners: the sampler can hold back a report, and the hooks hear of it
 * all the same.
 */
using Corvane.Analytics;
using Corvane.Core;

namespace Kit.Tests.Analytics;

/// <summary>What the game tells analytics, and what is sent of it.</summary>
public sealed class GameEventTests : AnalyticsTest
{
    public GameEventTests()
    {
        Client.SetSession(MakeSession());
        Start();
        Take();
    }

    [Fact]
    public void Each_operation_sends_its_records()
    {
        // Blank and null parts are left out without moving the others up: "b" stays the family,
        // trimmed, and does not become the sector.
        Sends(() =>
            Service.Count("c", "a", "  ", null, " b "), "count counter:c,value:1,attribute:S1,realm:a,family:b");
        Sends(() => Service.OnGameAction("draw", 3, "a"),
            "count counter:game_actions,value:3,attribute:S1,realm:draw,sector:a");
        Sends(() => Service.OnLevelUp("12"), "level level:12");
        // A level that is no number is still reported, as -1, whereas an empty one is refused in
        // the next step.
        Sends(() => Service.OnLevelUp("top"), "level level:-1");
        Sends(() => Service.OnLevelUp(""));
        Sends(Service.OnFtueCompleted, "count counter:game_actions,value:1,attribute:FTUEComplete");
        Sends(() =>
            Service.OnTutorialCompleted("t"), "count counter:game_actions,value:1,attribute:TutorialComplete,realm:t");
        Sends(() => Service.OnUserRegistered(Snid.Email),
            "count counter:game_actions,value:1,attribute:Registration,realm:Email");
        Sends(() => Service.OnCrash(null), "count counter:crash,value:0,attribute:None,realm:error,variety:1.2");
        Sends(() => Service.OnPushNotificationClicked("k"), "messageClickSendKey sendKey:k,clickType1:click");
        Sends(() => Service.OnSetGameLanguage("de"),
            "language language:de,isChanged:true,realm:game_locale",
            "count counter:locale,value:1,realm:de,sector:game_ui_lang",
            "count.game_locale counter:locale,realm:de,sector:game_ui_lang");
        // A notification due right now is refused; one that is an hour ahead gives two records.
        Sends(() => Service.OnLocalNotificationScheduled("t", "7", Now));
        Sends(() => Service.OnLocalNotificationScheduled("t", "7", Now.AddHours(1)),
            "message channel:local_notif,status:c:scheduled,fromPlayerId:42,toCvidList:[42],overrideRealm:game_client,overrideFamily:t|7",
            "message.messaging_notification_scheduled channel:CvisGameAccount,fromPlayerId:42,overrideClass::,overrideFamily:7:t,"
            + "overrideRealm:scheduled,status:scheduled");

        // Without expected records the operation has to return false, otherwise true. Take also
        // clears the records for the next step.
        void Sends(Func<bool> operation, params string[] records)
        {
            Assert.Equal(records.Length > 0, operation());
            Assert.Equal(records, Take());
        }
    }

    /// <summary>
    /// In the last row 100 leave a balance of 200, so there were 300 before. The paid part of 30
    /// brings the paid balance from 30 to 0, and the other 70 bring the free one from 270 to 200.
    /// In the first row 50.9 is cut to 50, which gives 100 before and 150 after; amount3 of the
    /// first record keeps the fraction.
    /// </summary>
    [Theory]
    [InlineData(GameEconomy.Free, 50.9, 150, null, "free_credit,amount2:0,amount3:50.9",
        "amount1:50,amount2:0,amount3:0,amount4:0,currency1:coin,currency2:Free,currency3:100,currency4:150,currencyFlow:free,family:100", 150)]
    [InlineData(GameEconomy.Paid, -30, 70, null, "paid_spend,amount2:-30,amount3:0",
        "amount1:-30,amount2:0,amount3:100,amount4:70,currency1:coin,currency2:Paid,currency3:100,currency4:70,currencyFlow:paid,family:0", 0)]
    [InlineData(GameEconomy.MixedSpend, -100, 200, -30.0, "mixed_spend,amount2:-30,amount3:-70",
        "amount1:-100,amount2:-30,amount3:30,amount4:0,currency1:coin,currency2:MixedSpend,currency3:300,currency4:200,currencyFlow:mixed,family:270", 200)]
    public void Currency_is_told_in_its_paid_and_free_parts(
        GameEconomy kind, double amount, double balance, double? paid, string call, string typed, int freeAfter)
    {
        // The path is trimmed and split at the slash and before the @, which stays with its part.
        Assert.True(Service.OnGameEconomyAction("coin", " rewards/daily@calendar ", kind, amount, balance, paid));
        Assert.Equal(
        [
            $"economy amount1:{(int)amount},currency1:coin,totalAmount:{balance},currencyFlow:{call},realm:rewards,sector:daily,variety:@calendar",
            $"economy.game_economy {typed},realm:rewards,sector:daily,variety:{freeAfter}",
        ], Take());
    }

    /// <summary>
    /// The path may have one @ at most, needs a category before it and uses forward slashes. A
    /// mixed spend has to name its paid part, and the balance must not be negative.
    /// </summary>
    [Theory]
    [InlineData(" /x", GameEconomy.Free, 0, "Non empty top category")]
    [InlineData("@x", GameEconomy.Free, 0, "Category should be set")]
    [InlineData("a@b@c", GameEconomy.Free, 0, "at most one")]
    [InlineData(@"a\b", GameEconomy.Free, 0, "should be using '/'")]
    [InlineData("a", GameEconomy.MixedSpend, 0, "should be set for")]
    [InlineData("a", GameEconomy.Paid, -1, "balanceAfter >= 0")]
    public void A_bad_movement_of_currency_is_refused(string path, GameEconomy kind, double balance, string why)
    {
        Assert.False(Service.OnGameEconomyAction("coin", path, kind, 1, balance));
        Assert.Contains(why, Assert.Single(Errors.Take()));
        Assert.Empty(Take());
    }

    [Fact]
    public void The_sampler_keeps_back_the_report_but_not_the_hook_and_no_listener_reaches_the_game()
    {
        var heard = new List<string>();
        Sampler.Count += (_, question) => question.Tracked = question.Counter != "minor";
        Hooks.Count += (_, e) => heard.Add(e.Counter);
        // Stands between two listeners on purpose. The one behind it is not reached, but Count
        // still returns true and the error is logged, once for each of the two calls.
        Hooks.Count += (_, _) => throw new InvalidOperationException("deaf");
        Hooks.Count += (_, _) => heard.Add("behind the broken one");
        Assert.True(Service.Count("minor") && Service.Count("major"));
        Assert.Contains("major", Assert.Single(Take()));
        Assert.Equal(["minor", "major"], heard);
        Assert.Equal(["deaf: Count() failed", "deaf: Count() failed"], Errors.Take());

        // A sampler that throws weighs more than a hook that does: here the call itself fails and
        // returns false.
        Sampler.LevelUp += (_, _) => throw new InvalidOperationException("blind");
        Assert.False(Service.OnLevelUp("2"));
        Service.Dispose();
        // After disposal a call returns false and leaves a line in the log instead of throwing.
        Assert.False(Service.OnFtueCompleted());
        Assert.Collection(Errors.Take(),
            line => Assert.Equal("blind: OnLevelUp() failed", line),
            line => Assert.EndsWith("AnalyticsService was already disposed when calling OnFtueCompleted()", line));
    }
}

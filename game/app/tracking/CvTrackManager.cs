using Corvane.Analytics;

namespace Pictaro.App;

/// <summary>A notification that the player has followed.</summary>
public sealed record CvTrackNotifMessage(string type, string id, string extraData);

/// <summary>The game's one way of reporting what happens. Nobody waits for it, and nobody hears how it went.</summary>
public sealed partial class CvTrackManager
{
    public static CvTrackManager Instance => Game.Get<CvTrackManager>();

    /// <summary>Whether reports can be taken yet.</summary>
    public static bool IsInitialized => Game.IsRunning;

    public void LogCounter(string counter, long value, string realm = "", string sector = "", string clazz = "",
        string family = "", string variety = "", string milestone = "")
    {
        var taxonomy = Classify(realm, sector, clazz, family, variety);
        Send("Counter-Stats", track => track.LogCount(counter, value, taxonomy, milestone));
    }

    /// <summary>Counts for another application of the same maker.</summary>
    public void LogUAAdsCounter(string counter, long value, string realm, string sector, string clazz,
        string family, string variety, string milestone, string overrideAppId)
    {
        var taxonomy = Classify(realm, sector, clazz, family, variety);
        Send(null, track => track.LogCount(counter, value, taxonomy, milestone, overrideAppId: overrideAppId));
    }

    public void LogMilestone(string milestone, string value) =>
        Send("Milestone-Stats", track => track.LogMilestone(milestone, value));

    /// <summary>A message to other players. Without a player it counts as one to the own player.</summary>
    public void LogMessage(Cvid[] toCvidList, string channel, string? sendKey = null, Taxonomy? taxonomy = null,
        string? status = null, Pid? fromPlayerId = null, Pid[]? targetPlayerIds = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null,
        DateTime? overrideFromTime = null, int? overrideExternalSendId = null,
        ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null) =>
        Send("Message-Stats", track => track.LogMessage(toCvidList, channel, sendKey,
            overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5,
            overrideFromTime, overrideExternalSendId, taxonomy, overrideToClientId, overrideToGameId, overrideToSnid,
            status, fromPlayerId, targetPlayerIds ?? [new Pid(LambdaService.PlayerId)]));

    /// <summary>Something was won or spent. The level of the player goes with it.</summary>
    public void LogEconomyTracker(double amount1, string currency, int? totalAmount,
        string realm = "", string sector = "", string clazz = "", string family = "",
        string currencyFlow = "", int? amount2 = null, int? amount3 = null, int? amount4 = null,
        string currency2 = "", string currency3 = "", string currency4 = "", DateTime? clientDeviceTs = null) =>
        Send("EconomyStats-Stats", track =>
        {
            var level = ConvertInvariant.ToString(WordManager.Instance.CurrentLevel);
            return track.LogEconomy(amount1, currency, new(realm, sector, clazz, family, level),
                currency2, currency3, currency4, currencyFlow, amount2, amount3, amount4, totalAmount, clientDeviceTs);
        });

    public void LogIosAppTrackingTransparencyConsent() =>
        Send(null, track => track.LogIosAppTrackingTransparencyConsent("in_app"));

    /// <summary>For those who want to know where players come from.</summary>
    public void LogAdjustCustomTracker(string adjustEvent) =>
        Game.Cvk.UserAcquisition.Tracker.TrackCustomEvent(adjustEvent);

    /// <summary>Some counters quote the player, who may have typed an address where a name was asked for.</summary>
    static Taxonomy Classify(string realm, string sector, string clazz, string family, string variety)
    {
        return new(Safe(realm), Safe(sector), Safe(clazz), Safe(family), Safe(variety));

        static string? Safe(string? text) => text is not null && text.Contains('@') ? Secrets.Mask(text) : text;
    }

    /// <summary>A fault is logged under the label, if there is one.</summary>
    static void Send(string? label, Func<TrackServiceBase, Task<Result>> report)
    {
        if (!IsInitialized) return;
        var sending = report(Game.Cvk.Track.Service);
        if (label is not null) sending.LogIfAnyErrors(Log<CvTrackManager>.Instance, label);
    }
}

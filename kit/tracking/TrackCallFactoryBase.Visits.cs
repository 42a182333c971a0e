/*
 * Builds the calls for visits, sessions, installs and uninstalls. Most bodies are written in place
 * and passed to Make without a check; the two install calls that depend on a send key share
 * MakeSendKey, which returns null when the key is missing. Absent optional arguments are left to
 * PutIfSet.
 */
namespace Corvane.Tracking;

// How players come and go.
public abstract partial class TrackCallFactoryBase
{
    public virtual TrackCallBase CreateVisitTrack(bool? isActive, Taxonomy? taxonomy, string? channel, Cvid? fromCvid,
        Snid? fromSnid, DateTime? fromTs, int? externalSendId, DateTime? clientDeviceTs, Pid? fromPlayerId = null) =>
        Make("visit", new CallBody().PutDeviceTime(clientDeviceTs).PutIfSet("channel", channel)
            .PutIfSet("isActive", isActive).PutIfSet("fromCvid", fromCvid?.ToString())
            .PutIfSet("fromSnid", (int?)fromSnid).PutIfSet("fromTs", fromTs).PutIfSet("externalSendId", externalSendId)
            .PutIfSet("fromPlayerId", fromPlayerId).Put(taxonomy));

    /// <summary>
    /// The send key is optional here, so the result is not nullable; the install variants below
    /// refuse a missing one.
    /// </summary>
    public virtual TrackCallBase CreateVisitSendKeyTrack(string? sendKey, bool? isActive = null,
        string? overrideAppId = null, DateTime? clientDeviceTs = null) =>
        Make("visitSendKey", new CallBody().PutDeviceTime(clientDeviceTs).PutIfSet("sendKey", sendKey)
            .PutIfSet("isActive", isActive).PutIfSet("overrideAppId", overrideAppId));

    /// <summary>
    /// Start and end are required and go through PutTime, apart from the device time of the call
    /// itself. The active time is passed as a DateTime, not as a duration.
    /// </summary>
    public virtual TrackCallBase CreateSessionTrack(DateTime startTs, DateTime endTs, DateTime? activeTime = null,
        Taxonomy? taxonomy = null, string? attribute1 = null, DateTime? clientDeviceTs = null) =>
        Make("session", new CallBody().PutTime("startTs", startTs).PutTime("endTs", endTs).PutDeviceTime(clientDeviceTs)
            .PutIfSet("attribute1", attribute1).PutIfSet("activeTime", activeTime).Put(taxonomy));

    /// <summary>
    /// overrideFromTime takes the place that clientDeviceTs has in the neighbouring calls. The
    /// channel is written with Put, so a null channel is not filtered out here.
    /// </summary>
    public virtual TrackCallBase CreateInstallTrack(string? channel, string? sendKey, Taxonomy? taxonomy,
        int? externalSendId, DateTime? overrideFromTime = null, Pid? fromPlayerId = null) =>
        Make("install", new CallBody().Put("channel", channel).PutDeviceTime(overrideFromTime).Put(taxonomy)
            .PutIfSet("externalSendId", externalSendId).PutIfSet("sendKey", sendKey)
            .PutIfSet("fromPlayerId", fromPlayerId));

    public virtual TrackCallBase? CreateInstallSendKeyTrack(string? sendKey, int? externalSendId = null,
        DateTime? clientDeviceTs = null) =>
        MakeSendKey("installSendKey", sendKey, externalSendId, clientDeviceTs);

    public virtual TrackCallBase CreatePreInstallTrack(Taxonomy? taxonomy, DateTime? clientDeviceTs = null,
        Pid? fromPlayerId = null) =>
        Make("preInstall", new CallBody().PutDeviceTime(clientDeviceTs).PutIfSet("fromPlayerId", fromPlayerId)
            .Put(taxonomy));

    /// <summary>
    /// The type is spelled preinstallSendkey, with a small k, unlike installSendKey above. It is
    /// the name the call is sent under, so keep the two spellings apart.
    /// </summary>
    public virtual TrackCallBase? CreatePreinstallSendkeyTrack(string? sendKey, int? externalSendId = null,
        DateTime? clientDeviceTs = null) =>
        MakeSendKey("preinstallSendkey", sendKey, externalSendId, clientDeviceTs);

    public virtual TrackCallBase CreateUninstallTrack(DateTime? clientDeviceTs = null) =>
        Make("uninstall", new CallBody().PutDeviceTime(clientDeviceTs));

    /// <summary>
    /// The type is the sole difference between its two callers. An empty send key gives null before
    /// a body is made.
    /// </summary>
    TrackCallBase? MakeSendKey(string type, string? sendKey, int? externalSendId, DateTime? clientDeviceTs) =>
        !Preconditions.NotNullOrEmpty(sendKey, "!string.IsNullOrEmpty(sendKey)") ? null
        : Make(type, new CallBody().Put("sendKey", sendKey).PutDeviceTime(clientDeviceTs)
            .PutIfSet("externalSendId", externalSendId));
}

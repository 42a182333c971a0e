namespace Corvane.Tracking;

// What players do, who they are, and how they come and go.
public abstract partial class TrackServiceBase
{
    public Task<Result> LogCount(string? counter, long? value = null, Taxonomy? taxonomy = null,
        string? attribute = null,
        bool? sampleByUser = null, double? sampleRate = null, DateTime? overrideFromTime = null,
        string? overrideAppId = null) =>
        Log(calls => calls.CreateCountTrack(counter, value, taxonomy, attribute, sampleByUser, sampleRate,
            overrideFromTime, overrideAppId));

    public Task<Result> LogCountDetail(string?[]? stringValues, int[]? numberValues, bool? sampleByUser = null,
        double? sampleRate = null, DateTime? clientDeviceTs = null) =>
        Log(calls =>
            calls.CreateCountDetailTrack(stringValues, numberValues, sampleByUser, sampleRate, clientDeviceTs));

    public Task<Result> LogPerf(PerfMetric metric, int? value = null, Taxonomy? taxonomy = null,
        bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreatePerfTrack(metric, value, taxonomy, sampleByUser, sampleRate, clientDeviceTs));

    public Task<Result> LogLanguage(string? language, int? value1 = null, int? value2 = null, Taxonomy? taxonomy = null,
        bool? isChanged = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateLanguageTrack(language, value1, value2, taxonomy, isChanged, clientDeviceTs));

    public Task<Result> LogMilestone(string? milestone, string? value = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateMilestoneTrack(milestone, value, clientDeviceTs));

    public Task<Result> LogLevel(int level, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateLevelTrack(level, clientDeviceTs));

    public Task<Result> LogUserAgent(string? userAgent, string? browser = null, string? version = null,
        string? os = null, string? locale = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateUserAgentTrack(userAgent, browser, version, os, locale, clientDeviceTs));

    public Task<Result> LogNumFriends(NumFriendsMetric metric, int numFriends, string? experimentName = null,
        DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateNumFriendsTrack(metric, numFriends, experimentName, clientDeviceTs));

    public Task<Result> LogAppFriend(AppFriendAction action, Taxonomy? taxonomy, Cvid[]? friendCvidList,
        int? friendGameId = null, DateTime? clientDeviceTs = null, Pid[]? friendPlayerIds = null) =>
        Log(calls => calls.CreateAppFriendTrack(action, taxonomy, friendCvidList, friendGameId, clientDeviceTs,
            friendPlayerIds));

    public Task<Result> LogDemographic(int age, string? firstName, string? lastName, string? userName, Gender gender,
        string? email, string? locale, string? timezone,
        int? ageMax = null, int? ageMin = null, DateTime? birthdate = null, string? city = null,
        string? state = null, string? country = null, string? zip = null,
        string? ip = null, string? ipCountry = null, string? phone = null,
        string? pictureUrl = null, bool? emailStatus = null, string? education = null,
        DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateDemographicTrack(age, firstName, lastName, userName, gender, email, locale, timezone,
            ageMax, ageMin, birthdate, city, state, country, zip,
            ip, ipCountry, phone, pictureUrl, emailStatus, education, clientDeviceTs));

    public virtual Task<Result> LogAuth(string? authFlow, DateTime? authTime = null, string? ip = null,
        bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Cvid? connectedCvid = null, string? sessionId = null,
        DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateAuthTrack(authFlow, authTime, ip, ssoStatus, connectedSnUid, connectedSnid,
            connectedCvid, sessionId, clientDeviceTs));

    public Task<Result> LogAssociate(string? attribute, string? value1, Taxonomy? taxonomy = null, long? value2 = null,
        long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Cvid? cvid = null) =>
        Log(calls => calls.CreateAssociateTrack(attribute, value1, taxonomy, value2, value3, value4, clientDeviceTs,
            overrideSnid, cvid));

    public Task<Result> LogEncryptAssociate(string[]? encryptFields, string? key, string? value,
        Taxonomy? taxonomy = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Cvid? cvid = null) =>
        Log(calls => calls.CreateEncryptAssociateTrack(encryptFields, key, value, taxonomy, value3, value4,
            clientDeviceTs, overrideSnid, cvid));

    public Task<Result> LogSocialNetworkTransition(Snid priorSnid, Cvid priorCvid, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateSocialNetworkTransitionTrack(priorSnid, priorCvid, clientDeviceTs));

    public Task<Result> LogVisit(bool? isActive, Taxonomy? taxonomy = null, string? channel = null,
        Cvid? fromCvid = null, Snid? fromSnid = null, DateTime? fromTs = null,
        int? externalSendId = null, DateTime? clientDeviceTs = null, Pid? fromPlayerId = null) =>
        Log(calls => calls.CreateVisitTrack(isActive, taxonomy, channel, fromCvid, fromSnid, fromTs, externalSendId,
            clientDeviceTs, fromPlayerId));

    public Task<Result> LogVisitSendKey(string? sendKey, bool? isActive = null, string? overrideAppId = null,
        DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateVisitSendKeyTrack(sendKey, isActive, overrideAppId, clientDeviceTs));

    public Task<Result> LogSession(DateTime startTs, DateTime endTs, DateTime? activeTime = null,
        Taxonomy? taxonomy = null, string? attribute1 = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateSessionTrack(startTs, endTs, activeTime, taxonomy, attribute1, clientDeviceTs));

    public Task<Result> LogInstall(string? channel, string? sendKey = null, Taxonomy? taxonomy = null,
        int? externalSendId = null, DateTime? overrideFromTime = null, Pid? fromPlayerId = null) =>
        Log(calls =>
            calls.CreateInstallTrack(channel, sendKey, taxonomy, externalSendId, overrideFromTime, fromPlayerId));

    public Task<Result> LogInstallSendKey(string? sendKey, int? externalSendId = null,
        DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateInstallSendKeyTrack(sendKey, externalSendId, clientDeviceTs));

    public Task<Result> LogPreInstall(Taxonomy? taxonomy = null, DateTime? clientDeviceTs = null,
        Pid? fromPlayerId = null) =>
        Log(calls => calls.CreatePreInstallTrack(taxonomy, clientDeviceTs, fromPlayerId));

    public Task<Result> LogPreinstallSendkey(string? sendKey, int? externalSendId = null,
        DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreatePreinstallSendkeyTrack(sendKey, externalSendId, clientDeviceTs));

    public Task<Result> LogUninstall(DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateUninstallTrack(clientDeviceTs));
}

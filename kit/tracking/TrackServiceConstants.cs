namespace Corvane.Tracking;

/// <summary>The keys that the event service knows, for whoever puts them into events of their own.</summary>
public static class TrackServiceConstants
{
    public const int TrackHeartbeatDefaultIntervalSecs = 60;

    public const string
        Key = "key", Cvid = "cvid", ClientDeviceTs = "clientDeviceTs", SampleRate = "sampleRate",
        SampleByUser = "sampleByUser", ExternalSendId = "externalSendId", Channel = "channel", SendKey = "sendKey",
        TargetGameId = "targetGameId", TargetClientId = "targetClientId", TargetSnid = "targetSnid",
        TargetPlayerId = "targetPlayerId", TargetPlayerIds = "targetPlayerIds", Action = "action", Metric = "metric",
        Amount = "amount", Amount1 = "amount1", Amount2 = "amount2", Amount3 = "amount3", Amount4 = "amount4",
        TotalAmount = "totalAmount", Status = "status", Locale = "locale", Logs = "logs",
        OverrideSnid = "overrideSnid", PrimarySn = "primarySn", PrimaryCvid = "primaryCvid", AppId = "appId",
        PlayerId = "playerId", AppLoadId = "appLoadId", Data = "data", CvtrackEvent = "cvtrackEvent", Index = "index",
        Counter = "counter", Realm = "realm", Sector = "sector", Class = "class", Family = "family",
        Variety = "variety", OverrideRealm = "overrideRealm", OverrideSector = "overrideSector",
        OverrideClass = "overrideClass", OverrideFamily = "overrideFamily", OverrideVariety = "overrideVariety",
        Language = "language", IsChanged = "isChanged", NumFriends = "numFriends", FriendCvidList = "friendCvidList",
        ExperimentName = "experimentName", FriendGameId = "friendGameId", FriendPlayerIds = "friendPlayerIds",
        Age = "age", UserName = "userName", FirstName = "firstName", LastName = "lastName", Gender = "gender",
        Email = "email", EmailStatus = "emailStatus", Phone = "phone", City = "city", State = "state",
        Country = "country", Zip = "zip", Timezone = "timezone", PictureUrl = "pictureUrl", AgeMax = "ageMax",
        AgeMin = "ageMin", Education = "education", SessionId = "sessionId", AuthFlow = "authFlow",
        AuthTime = "authTime", SsoStatus = "ssoStatus", ConnectedSnUid = "connectedSnUid",
        ConnectedSnid = "connectedSnid", ConnectedCvid = "connectedCvid", IsActive = "isActive",
        FromCvid = "fromCvid", FromSnid = "fromSnid", FromTs = "fromTs", FromPlayerId = "fromPlayerId",
        StartTs = "startTs", EndTs = "endTs", ActiveTime = "activeTime", Attribute1 = "attribute1",
        Milestone = "milestone", ToClientId = "toClientId", ToGameId = "toGameId", ToSnid = "toSnid",
        ToCvid = "toCvid", ToPlayerId = "toPlayerId", SendPrimarySn = "sendPrimarySn",
        SendPrimaryCvid = "sendPrimaryCvid", TargetPrimarySn = "targetPrimarySn",
        TargetPrimaryCvid = "targetPrimaryCvid", OverrideFromSnid = "overrideFromSnid",
        OverrideFromCvid = "overrideFromCvid", OverrideAppId = "overrideAppId", OverrideChannel = "overrideChannel",
        SetNewSendTime = "setNewSendTime", OverrideFromClientId = "overrideFromClientId",
        OverrideToGameId = "overrideToGameId", OverrideToClientId = "overrideToClientId",
        OverrideToSnid = "overrideToSnid", OverrideToCvid = "overrideToCvid",
        OverrideExternalSendId = "overrideExternalSendId", OverrideKey1 = "overrideKey1",
        OverrideKey2 = "overrideKey2", OverrideKey3 = "overrideKey3", OverrideKey4 = "overrideKey4",
        OverrideKey5 = "overrideKey5", OverrideFromPlayerId = "overrideFromPlayerId",
        OverrideTargetPlayerId = "overrideTargetPlayerId", OverrideSendPlayerId = "overrideSendPlayerId",
        OverrideFromTime = "overrideFromTime", FromPrimarySn = "fromPrimarySn", FromPrimaryCvid = "fromPrimaryCvid",
        SendPlayerId = "sendPlayerId", ClickType1 = "clickType1", ClickType2 = "clickType2",
        ClickType3 = "clickType3", ActionObject = "actionObject", TargetCvidList = "targetCvidList",
        PaidAmount = "paidAmount", PaidBalance = "paidBalance", FreeAmount = "freeAmount",
        FreeBalance = "freeBalance", ItemCode = "itemCode", CurrencyFlow = "currencyFlow", UseType = "useType",
        GoodsName = "goodsName", GoodsType = "goodsType", Currency1 = "currency1", Currency2 = "currency2",
        Currency3 = "currency3", Currency4 = "currency4", Provider = "provider", TransId = "transId",
        UserAgent = "userAgent", Browser = "browser", Version = "version", Os = "os", ClientId = "clientId",
        Level = "level", SendKeyOld = "sendKeyOld", Attribute = "attribute", Value = "value", Value1 = "value1",
        Value2 = "value2", Value3 = "value3", Value4 = "value4", AnalyticsFlow = "analyticsFlow",
        IsSandbox = "isSandbox", EncryptFields = "encryptFields";

    // These are not spelt as their names.
    public const string
        SourceUID = "fromUid", FriendUIDs = "friendUids", BirthDate = "birthdate", IP = "ip", IPCountry = "ipCountry",
        FromClientID = "fromClientId", TargetUID = "targetUid", OverrideSendKey = "sendKeyOld",
        ToCVIDList = "toCvidList", ImageUrl = "image_url", GoodsSubtype = "goodsSubType", EconomyAmount3 = "amount3",
        EconomyAmount4 = "amount4", FriendActionAdd = "add", FriendActionRemove = "remove",
        PermissionActionGrant = "grant", PermissionActionDeny = "deny", UID = "uid",
        CallLogSocialNetworkTransition = "track.logSocialNetworkTransition",
        CVTRACK_SAVE_CATEGORY = "cvtrackCallsToBeSavedOffline",
        CVTRACK_TEMP_SAVE_CATEGORY = "cvtrackCallsToBeTempSavedOffline";

    /// <summary>The members of a detailed count, which has no more values than these.</summary>
    public static readonly IReadOnlyList<string> StringNames = [.. Enumerable.Range(1, 8).Select(i => "string" + i)];
    public static readonly IReadOnlyList<string> NumberNames = [.. Enumerable.Range(1, 8).Select(i => "number" + i)];

    public static readonly IReadOnlyList<string> EncryptAssociateAllowedEncryptFields =
        [Value, Realm, Class, Family, Variety, Value4];
}

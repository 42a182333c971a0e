/*
 * Builds the calls about the player's friends, personal details, sign-in and attributes. The
 * methods write their arguments into a CallBody and hand it to Make; those that can refuse their
 * input return a nullable call and give null when a check fails. How a value is written depends on
 * the member: some numbers and flags go as text, through ToText or a switch, and others as they
 * are, so the form can't be inferred from the argument type.
 */
namespace Corvane.Tracking;

// Who the player is, and whom the player knows.
public abstract partial class TrackCallFactoryBase
{
    /// <summary>
    /// The text of the failed check in CreateDemographicTrack repeats this number by hand, so
    /// change both together.
    /// </summary>
    const int maxEducationLength = 45;

    public virtual TrackCallBase CreateNumFriendsTrack(NumFriendsMetric metric, int numFriends,
        string? experimentName = null, DateTime? clientDeviceTs = null) =>
        Make("numFriends", new CallBody().Put("metric", TrackEnums.StringValue(metric)).Put("numFriends", numFriends)
            .PutDeviceTime(clientDeviceTs).PutIfSet("experimentName", experimentName));

    /// <summary>
    /// At least one list must have entries, and two given lists must be equally long, with an empty
    /// one counting as length 0. Three Cvids and null player ids pass; three Cvids and an empty
    /// array are refused.
    /// </summary>
    public virtual TrackCallBase? CreateAppFriendTrack(AppFriendAction action, Taxonomy? taxonomy,
        Cvid[]? friendCvidList, int? friendGameId = null, DateTime? clientDeviceTs = null,
        Pid[]? friendPlayerIds = null)
    {
        var checks = new MultiPreconditions();
        checks.True(IsAnySet(friendCvidList, friendPlayerIds),
            "friendCvidList and friendPlayerIds cannot both be null");
        checks.True(SameLength(friendCvidList, friendPlayerIds),
            "Length of friendCvidList and friendPlayerIds arrays should be the same");
        return !checks.IsSuccessful ? null
            : Make("appFriend", new CallBody().Put("action", TrackEnums.StringValue(action))
                .PutDeviceTime(clientDeviceTs).PutIfSet("friendGameId", friendGameId)
                .PutIfSet("friendPlayerIds", friendPlayerIds).PutIfSet("friendCvidList", friendCvidList).Put(taxonomy));
    }

    /// <summary>
    /// Education may be null or up to 45 characters long; with 46 the whole call is refused, not
    /// shortened. The age is sent as a number but ageMax and ageMin as text. The birthdate loses
    /// its time of day: 7 March 1990, 15:00 becomes 1990-03-07.
    /// </summary>
    public virtual TrackCallBase? CreateDemographicTrack(int age, string? firstName, string? lastName, string? userName,
        Gender gender, string? email, string? locale, string? timezone,
        int? ageMax = null, int? ageMin = null, DateTime? birthdate = null, string? city = null,
        string? state = null, string? country = null, string? zip = null,
        string? ip = null, string? ipCountry = null, string? phone = null,
        string? pictureUrl = null, bool? emailStatus = null, string? education = null,
        DateTime? clientDeviceTs = null) =>
        !Preconditions.True(education is not { Length: > maxEducationLength },
            "education == null || education.Length <= 45") ? null
        : Make("demographic", new CallBody().Put("age", age).Put("firstName", firstName).Put("lastName", lastName)
            .Put("userName", userName)
            .Put("gender", TrackEnums.StringValue(gender)).Put("email", email).Put("locale", locale)
            .Put("timezone", timezone).PutDeviceTime(clientDeviceTs)
            .PutIfSet("ageMax", ToText(ageMax)).PutIfSet("ageMin", ToText(ageMin)).PutIfSet("city", city)
            .PutIfSet("state", state).PutIfSet("country", country)
            .PutIfSet("zip", zip).PutIfSet("ip", ip).PutIfSet("ipCountry", ipCountry).PutIfSet("phone", phone)
            .PutIfSet("pictureUrl", pictureUrl)
            .PutIfSet("emailStatus", emailStatus).PutIfSet("education", education)
            .PutIfSet("birthdate", birthdate is { } day ? StringUtil.ToStringInvariant(day, "yyyy-MM-dd") : null));

    /// <summary>
    /// Nothing is required, so a call results in every case. The switch turns ssoStatus into the
    /// words true and false and leaves null unset, whereas emailStatus in the demographic call is
    /// passed as a bool.
    /// </summary>
    public virtual TrackCallBase CreateAuthTrack(string? authFlow, DateTime? authTime = null, string? ip = null,
        bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Cvid? connectedCvid = null, string? sessionId = null,
        DateTime? clientDeviceTs = null) =>
        Make("auth", new CallBody().PutDeviceTime(clientDeviceTs).PutIfSet("authFlow", authFlow)
            .PutIfSet("authTime", authTime)
            .PutIfSet("ssoStatus", ssoStatus switch { true => "true", false => "false", _ => null }).PutIfSet("ip", ip)
            .PutIfSet("connectedSnUid", connectedSnUid?.ToString()).PutIfSet("connectedSnid", (int?)connectedSnid)
            .PutIfSet("connectedCvid", connectedCvid?.ToString()).PutIfSet("sessionId", sessionId));

    /// <summary>
    /// The attribute is required, but value1 is written even when null. overrideSnid is cast to its
    /// number and then sent as text, while connectedSnid of the auth call stays a number.
    /// </summary>
    public virtual TrackCallBase? CreateAssociateTrack(string? attribute, string? value1, Taxonomy? taxonomy = null,
        long? value2 = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Cvid? cvid = null) =>
        !Preconditions.NotNullOrEmpty(attribute, "!string.IsNullOrEmpty(attribute)") ? null
        : Make("associate", new CallBody().Put("attribute", attribute).Put("value1", value1)
            .PutDeviceTime(clientDeviceTs).Put(taxonomy)
            .PutIfSet("value2", value2).PutIfSet("value3", value3).PutIfSet("value4", value4)
            .PutIfSet("overrideSnid", ToText((int?)overrideSnid)).PutIfSet("cvid", cvid?.Value));

    /// <summary>The service encrypts the named members when they arrive; they leave here as they are.</summary>
    public virtual TrackCallBase? CreateEncryptAssociateTrack(string[]? encryptFields, string? key, string? value,
        Taxonomy? taxonomy = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Cvid? cvid = null)
    {
        var checks = new MultiPreconditions();
        var encryptable = TrackServiceConstants.EncryptAssociateAllowedEncryptFields;
        // The length test is needed because All is true for an empty array. One name outside the
        // allowed set refuses the whole call.
        checks.True(encryptFields is { Length: > 0 }
            && encryptFields.All(encryptable.Contains), "invalid encryptFields array");
        checks.NotNullOrEmpty(key, "!string.IsNullOrEmpty(key)");
        // Stricter than CreateAssociateTrack, which accepts a missing value.
        checks.NotNullOrEmpty(value, "!string.IsNullOrEmpty(value)");
        return !checks.IsSuccessful ? null
            : Make("encryptAssociate", new CallBody().PutIfSet("encryptFields", encryptFields).Put("key", key)
                .Put("value", value).PutDeviceTime(clientDeviceTs).Put(taxonomy)
                .PutIfSet("value3", value3).PutIfSet("value4", value4)
                .PutIfSet("overrideSnid", ToText((int?)overrideSnid)).PutIfSet("cvid", cvid?.Value));
    }

    /// <summary>
    /// The earlier network and Cvid travel under the general names value2 and value3, the first as
    /// a number and the second as text.
    /// </summary>
    public virtual TrackCallBase CreateSocialNetworkTransitionTrack(Snid priorSnid, Cvid priorCvid,
        DateTime? clientDeviceTs = null) =>
        Make("socialNetworkTransition", new CallBody().PutDeviceTime(clientDeviceTs).Put("value2", (int)priorSnid)
            .Put("value3", priorCvid.ToString()));

    /// <summary>
    /// Null stays null, so that PutIfSet can still see that nothing was given; 18 becomes the text
    /// 18, whatever the culture of the machine.
    /// </summary>
    static string? ToText(int? value) => value is { } number ? StringUtil.ToStringInvariant(number) : null;
}

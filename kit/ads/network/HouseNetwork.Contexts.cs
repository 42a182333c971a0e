/*
 * Keeps the settings that the game hands over before and during a session. Contexts are objects
 * behind handles, and those with free keys share Attributes, so that Set and Remove serve users,
 * OVRA contexts and options alike. A Session ties a user to the running network, which reads the
 * player's id through it.
 */
namespace Corvane.Ads;

// House ads are the same for everybody. So accounts and tokens are accepted, and neither kept nor logged.
// A context goes with its handle, which leaves nothing to destroy.
public sealed partial class HouseNetwork
{
    /// <summary>
    /// Contexts can be made before Initialize, unlike ad slots, which get a zero handle until then.
    /// </summary>
    public NativeHandle CreateUserContext() => new(new User());
    public void DestroyUserContext(NativeHandle user) { }
    /// <summary>
    /// The one id that is kept: getPlayerId returns it for the session's user.
    /// </summary>
    public void SetPlayerId(NativeHandle user, string? playerId) => Living<User>(user)?.PlayerId = playerId;
    public void SetAppNetworkUserId(NativeHandle user, string? userId) { }
    public void SetCvLiveId(NativeHandle user, string? id) { }
    public void SetCvLiveToken(NativeHandle user, string? token) { }
    public void SetFacebookId(NativeHandle user, string? id) { }
    public void SetFacebookToken(NativeHandle user, string? token) { }
    public void SetTolloId(NativeHandle user, string? id) { }
    public void SetTolloToken(NativeHandle user, string? token) { }
    public void SetUserAuthInfo(NativeHandle user, string? snId, string? snCvid, string? snAuthToken) { }

    public void AddCustomTargetingParameter(NativeHandle user, TargetingParameter parameter) =>
        Set(user, parameter.key, parameter.value);

    public void RemoveCustomTargetingParameter(NativeHandle user, string? key) => Remove(user, key);
    public void RemoveAllCustomTargetingParameters(NativeHandle user) => Living<User>(user)?.Values.Clear();

    public NativeHandle CreateOVRAContext() => new(new Attributes());
    public void DestroyOVRAContext(NativeHandle ovra) { }
    public void AddAttributeOVRAContext(NativeHandle ovra, string? key, string? value) => Set(ovra, key, value);
    public void RemoveAttributeOVRAContext(NativeHandle ovra, string? key) => Remove(ovra, key);

    /// <summary>
    /// Living may give null, which makes the whole expression null; the comparison turns that into
    /// false.
    /// </summary>
    public bool KeyExistsOVRAContext(NativeHandle ovra, string? key) =>
        key != null && Living<Attributes>(ovra)?.Values.ContainsKey(key) == true;

    public NativeHandle CreateTelkContext(string? appBundle, string? config) => new(new Thing());

    /// <summary>
    /// The session holds the user object itself, so a player id set later is seen too. A handle
    /// that is no living user gives a session without one, and getPlayerId then returns null.
    /// </summary>
    public NativeHandle CreateCvadeContext(UserContext user, TelkContext? telk = null, OVRAContext? ovra = null) =>
        new(new Session(Living<User>(user.Handle)));

    /// <summary>
    /// The switches below are stored by name, and StartAdsRunner writes them as JSON into its note.
    /// </summary>
    public NativeHandle CreateClientConfigOptions() => new(new Attributes());
    public void SetDevelopmentModeEnabled(NativeHandle options, bool enabled) => Set(options, "development", enabled);
    public void SetBannerHiddenLoadEnabled(NativeHandle options, bool enabled) => Set(options, "hiddenLoad", enabled);
    public void SetStandInAdLoadEnabled(NativeHandle options, bool enabled) => Set(options, "standInLoad", enabled);
    public void SetAdaptiveRotateEnabled(NativeHandle options, bool enabled) => Set(options, "adaptiveRotate", enabled);
    public void SetContinueLoadingEnabled(NativeHandle options, bool enabled) =>
        Set(options, "continueLoading", enabled);
    public void SetTelkEnabled(NativeHandle options, bool enabled) => Set(options, "exchange", enabled);
    public void SetNetworksTestModeEnabled(NativeHandle options, bool enabled) => Set(options, "testMode", enabled);

    static void Set(NativeHandle context, string? key, object? value)
    {
        // A null key or a dead handle is ignored; a key set twice keeps the last value.
        if (key != null) Living<Attributes>(context)?.Values[key] = value;
    }

    static void Remove(NativeHandle context, string? key)
    {
        if (key != null) Living<Attributes>(context)?.Values.Remove(key);
    }

    class Attributes : Thing
    {
        public JsonObject Values { get; } = [];

        /// <summary>
        /// Called when the options are put into the text of the starting note.
        /// </summary>
        public override string ToString() => Json.Serialize(Values);
    }

    /// <summary>
    /// Being an Attributes, a user takes targeting parameters through Set, while Living for User
    /// turns other contexts away.
    /// </summary>
    sealed class User : Attributes
    {
        public string? PlayerId { get; set; }
    }

    sealed class Session(User? user) : Thing
    {
        public User? User => user;
    }
}

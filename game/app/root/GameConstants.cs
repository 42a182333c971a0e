/*
 * Holds the values by which the game knows its build, the addresses of its back end and its ids at
 * outside services. What is fixed for the build is a constant. Addresses are put together from
 * AppSettings.BackEnd at each read, so they follow when another server is set, while a copy kept
 * elsewhere does not. Ids and keys are looked up through AppSettings.Get, which gives an empty
 * string for a name that is not set. The few settable switches are static, so Bootstrap.Reload
 * leaves them as they were.
 */
namespace Pictaro.App;

public enum AppEnvironment { DEVELOPMENT, STAGING, PRODUCTION }

/// <summary>Drawing commands in a frame of fast replay.</summary>
public enum PlaybackSpeeds { LOW = 20, MEDIUM = 25, HIGH = 30 }

/// <summary>What is fixed about this build of the game.</summary>
public static class GameConstants
{
    public const AppEnvironment Environment = AppEnvironment.PRODUCTION;
    public const string Version = "1.0.0";
    public const int CurrentAppVersion = 9;
    public const string SKU = "1.0";
    /// <summary>
    /// Changing this does not change the frame rate: Bootstrap.SetFrameRate has its own 60 and 30.
    /// </summary>
    public const int FPS = 60;
    public static string AppId => AppSettings.Get("appId");
    public static string Package => AppSettings.Get("package");
    public static string ProductName => AppSettings.Get("productName");

    public const string LambdaEndpoint = "px-lambda";
    public const string LambdaAlias = "release-1";
    public static string S3Root => CdnRoot;
    /// <summary>
    /// The name is resolved against BackEnd, which must end in a slash or its last segment is
    /// replaced: "/game/" gives "/game/files/", but "/game" gives "/files/".
    /// </summary>
    public static string CdnRoot => new Uri(AppSettings.BackEnd, "files/").AbsoluteUri;
    public static string DrawingToolUrl => new Uri(AppSettings.BackEnd, "px-drawing/").AbsoluteUri;
    /// <summary>
    /// 900 × 1024 bytes.
    /// </summary>
    public const int MaxDrawingBlobSizeBytes = 921600;

    /// <summary>Seconds.</summary>
    public const float PlayerBlobSaveCycleInterval = 5;
    /// <summary>
    /// The enum's number is the count itself: LOW is 20 commands a frame, so 1200 a second at 60
    /// frames.
    /// </summary>
    public static PlaybackSpeeds PlaybackFFSpeed { get; set; } = PlaybackSpeeds.LOW;

    public static string PolicyUrl => InLanguage("$$LANG$$privacy");
    public static string TosUrl => InLanguage("$$LANG$$terms");
    public static string RatingUrl => StoreUrl;

    /// <summary>It says how to get a new version.</summary>
    public static string StoreUrl => HelpshiftWebpage + "#version";

    /// <summary>Empty as long as nobody else could open it.</summary>
    public static string InviteFriendsUrl => AppSettings.Invitation == "" ? "" : "https://" + AppSettings.Invitation;
    public static string SocialPageUrl => WebRoot + "news";
    public static string HelpshiftWebpage => WebRoot + "support";
    /// <summary>
    /// Keeps its slash at the end because callers append page names as plain text: "support"
    /// becomes "/web/support", and StoreUrl then adds "#version" to that.
    /// </summary>
    static string WebRoot => new Uri(AppSettings.BackEnd, "web/").AbsoluteUri;

    public static string IOSProductId => AppSettings.Get("bundleId");
    public static string AndroidProductId => AppSettings.Get("pushProjectNumber");
    public static string FacebookAppId => AppSettings.Get("socialAppId");
    public static readonly string[] FacebookPermissions = ["public_profile", "email", "user_friends"];
    public static FacebookWrapperBase FacebookWrapperSettings { get; } = new FacebookWrapperNoOp();
    public const string FacebookFriendsFreshness = "1d";
    public static string HelpshiftAppID => AppSettings.Get("supportId");
    public static string HelpshiftDomain => AppSettings.Get("supportDomain");
    public static string AppsFlyerDevKeyAndroid => AppSettings.Get("attributionKey");
    public static string AppsFlyerDevKeyIOS => AppSettings.Get("attributionKeyIOS");
    public static string AppsFlyerAppId => AppSettings.Get("attributionAppId");
    public const bool DisableCaptcha = false;
    public static bool FeatureGDPREnabled { get; set; } = true;
    public static bool FeatureCCPAEnabled { get; set; } = true;

    /// <summary>
    /// LocaleCode is handed over at each read, so take the link when it is opened instead of
    /// keeping it.
    /// </summary>
    static string InLanguage(string page) => Utils.PreProcessLink(WebRoot + page, LocaleCode);

    /// <summary>For counting installations from a shop. Nobody does that on a computer.</summary>
    public static class AdjustConfig
    {
        public static long SecretID => Number("installSecretId");
        public static long Info1 => Number("installInfo1");
        public static long Info2 => Number("installInfo2");
        public static long Info3 => Number("installInfo3");
        public static long Info4 => Number("installInfo4");
        public static string AppToken => AppSettings.Get("installAppToken");
        public static string DeviceTrackingToken => AppSettings.Get("installDeviceToken");
        public static string AppOpenToken => AppSettings.Get("installOpenToken");
        public static string FTUECompleteToken => AppSettings.Get("installTutorialToken");
        public static string GameUpdatedToken => AppSettings.Get("installUpdateToken");
        public static string RegistrationToken => AppSettings.Get("installRegistrationToken");

        /// <summary>
        /// A setting that is missing, not a whole number or too large for a long gives 0, so
        /// callers cannot tell it from a real 0: "42" gives 42, "4.2" gives 0.
        /// </summary>
        static long Number(string name) => long.TryParse(AppSettings.Get(name), out var number) ? number : 0;
    }
}

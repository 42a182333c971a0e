namespace Corvane.Account;

/// <summary>What somebody signs in with.</summary>
public enum AuthenticationMethod
{
    CorvaneSso,
    CorvaneEmailUnverified,
    CorvaneEmailAuthCode,
    CorvaneEmailPassword,
    CorvanePhone,
    Facebook,
    AppleGameCenter,
    GooglePlayGames,
    LegacyAnon,
    SignInWithApple,
    Line,
}

/// <summary>What a refused request may be repeated with.</summary>
public enum SecurityLoginType { CorvaneEmailAuth, CorvaneEmailPassword, Facebook, Captcha }

/// <summary>What a code is asked for.</summary>
public enum AuthContext { Create, Recover, SecurityChallenge, ChangeEmail, Verify }

/// <summary>How an address is proved: by a code that is typed, or by a link in the mail.</summary>
public enum VerificationMethod { Code, Link }

public enum AdvertisementIdentifier { Idfa, Idfv, AndroidId, GoogleAdvertisingId }

/// <summary>The names under which the identity service knows these.</summary>
public static class IdentityServiceUtils
{
    static readonly string[] methods =
    [
        "SSO", "EMAIL_UNVERIFIED", "EMAIL_AUTHCODE", "EMAIL_PASSWORD", "PHONE", "FB", "AGC", "GPG", "ANON", "SIWA",
        "LINE",
    ];
    static readonly string[] securityLogins = ["EMAIL_AUTHCODE", "EMAIL_PASSWORD", "FB", "CAPTCHA"];
    static readonly string[] contexts = ["CREATE", "RECOVER", "SECURITY_CHALLENGE", "CHANGE_EMAIL", "VERIFY"];
    static readonly string[] advertisementIds = ["idfa", "idfv", "android_id", "goog_adv_id"];
    static readonly string[] verifications = ["code", "link"];

    // The service answers "GG" where it is sent "GPG", and never names an account of the old kind.
    static readonly Dictionary<string, AuthenticationMethod> readMethods = methods
        .Select((text, index) => (Text: text == "GPG" ? "GG" : text, Method: (AuthenticationMethod)index))
        .Where(entry => entry.Method != AuthenticationMethod.LegacyAnon)
        .ToDictionary(entry => entry.Text, entry => entry.Method);

    public static string ToServiceString(this AuthenticationMethod method) => Name(method, methods);
    public static string ToServiceString(this SecurityLoginType type) => Name(type, securityLogins);
    public static string ToServiceString(this AdvertisementIdentifier kind) => Name(kind, advertisementIds);
    public static string VerificationMethodToString(this VerificationMethod method) =>
        Name(method, verifications, "code");

    public static string AuthContextToString(this AuthContext context) =>
        Name(context, contexts, "SECURITY_CHALLENGE", "AuthenticationContext");

    public static SecurityLoginType? ToSecurityLoginType(string? text) =>
        Array.IndexOf(securityLogins, text) is >= 0 and var index ? (SecurityLoginType)index : null;

    public static AuthenticationMethod? ToAuthenticationMethod(string? text) =>
        text is not null && readMethods.TryGetValue(text, out var method) ? method : null;

    public static VerificationMethod StringToVerificationMethod(string? text)
    {
        if (text == "link") return VerificationMethod.Link;
        if (text != "code")
            Log<IdentityService>.Error("Unknown JSON string {0} for VerificationMethod, returning {1}", text,
                VerificationMethod.Code);
        return VerificationMethod.Code;
    }

    /// <summary>The network under which analytics and attribution know a login.</summary>
    public static Snid ToSnid(this AuthenticationMethod method)
    {
        switch (method)
        {
            case AuthenticationMethod.Facebook: return Snid.Facebook;
            case AuthenticationMethod.AppleGameCenter: return Snid.AppleGameCenter;
            case AuthenticationMethod.GooglePlayGames: return Snid.GoogleGames;
            case AuthenticationMethod.Line: return Snid.Line;
            case AuthenticationMethod.LegacyAnon or AuthenticationMethod.SignInWithApple:
            case < 0 or > AuthenticationMethod.Line:
                Log<IdentityService>.Error("Unknown AuthenticationMethod {0}, returning Snid.CorvaneLogin", method);
                return Snid.CorvaneLogin;
            default: return Snid.CorvaneLogin;
        }
    }

    static string Name<T>(T value, string[] names, string? otherwise = null, string? kind = null) where T : struct, Enum
    {
        if (Enum.IsDefined(value)) return names[Convert.ToInt32(value)];
        Log<IdentityService>.Error("Unknown {0} {1}, returning {2}", kind ?? typeof(T).Name, value,
            otherwise ?? "empty string");
        return otherwise ?? "";
    }
}

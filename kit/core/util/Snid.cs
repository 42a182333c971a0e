namespace Corvane.Core;

/// <summary>Social networks by the numbers that servers know. Some have several names.</summary>
public enum Snid
{
    Facebook = 1,
    Twitter = 13,
    Corvane = 18,
    Email = 19,
    Google = 21,
    GooglePlay = 21,
    GooglePlus = 21,
    Anonymous = 24,
    WindowsPhone = 33,
    GameCenter = 36,
    AppleGameCenter = 36,
    Steam = 37,
    AmazonGameCircle = 38,
    GoogleGames = 39,
    EmailLogin = 40,
    CorvaneLogin = 40,
    CvisGameAccount = 47,
    CorvaneAccountVovad6 = 47,
    CorvaneIdentityService = 47,
    CvisUserAccount = 51,
    SignInWithApple = 54,
    Line = 56,
    CorvaneSocial = 104,
}

public static class SnidNames
{
    /// <summary>Of several names always the same one, which the platform does not promise.</summary>
    public static string ToName(this Snid snid) => snid switch
    {
        Snid.Google => nameof(Snid.Google),
        Snid.GameCenter => nameof(Snid.GameCenter),
        Snid.EmailLogin => nameof(Snid.EmailLogin),
        Snid.CvisGameAccount => nameof(Snid.CvisGameAccount),
        _ => snid.ToString(),
    };
}

/*
 * Sorts the engine's error texts into WebError values and decides which failures are worth an
 * immediate retry. Classify and IsLowLevelError both ask LeadingCode for a number first and go by
 * the words only where it gives none. The two answer separately, so a new code or text may need a
 * place in both.
 */
using System.Globalization;
using static Corvane.Runtime.NSURLError;

namespace Corvane.Runtime;

// The engine tells what went wrong by a text alone. Some platforms put a number and a comma before it.
public sealed partial class VaeloWebRequest
{
    /// <summary>
    /// Some of these are whole sentences and compared as such; those that go on with a host or
    /// other detail are compared as beginnings. They must match the platform's text to the letter,
    /// including case and full stop.
    /// </summary>
    internal const string ClientTimeout = "timeout exceeded";
    internal const string ClientTimeoutWindows = "Request timeout";
    internal const string ClientTimeoutAndroid = "java.net.SocketTimeoutException:";
    internal const string NoInternet = "No internet connection found.";
    internal const string NoInternet2 = "The Internet connection appears to be offline.";
    internal const string NoInternet3 = "Network is unreachable";
    internal const string NoInternet4 = "Cannot resolve destination host";
    internal const string NoInternetAndroid = "java.net.NoRouteToHostException:";
    internal const string NoDnsPre = "Could not resolve host:";
    internal const string NoDns = "A server with the specified hostname could not be found.";
    internal const string DnsTimeoutPre = "Resolving host timed out:";
    internal const string DnsAndroidPre = "java.net.UnknownHostException:";
    internal const string ConnectionLost = "The network connection was lost.";
    internal const string SslHandshakeErrorIos =
        "An SSL error has occurred and a secure connection to the server cannot be made.";
    internal const string SslHandshakeErrorAndroid1 = "javax.net.ssl.SSLHandshakeException:";
    internal const string SslHandshakeErrorAndroid2 = "javax.net.ssl.SSLException: SSL handshake";

    /// <summary>Failures of the line itself, after which the same request is tried again at once.</summary>
    static bool IsLowLevelError(string? text)
    {
        if (string.IsNullOrEmpty(text))
            return false;
        // A text without a code counts only if it is a lost connection or a failed TLS handshake.
        // A time-out is not among the codes, so it is not repeated at once.
        return LeadingCode(text) switch
        {
            NSURLErrorUnknown => text is ConnectionLost or SslHandshakeErrorIos
                || StartsWithAny(text, SslHandshakeErrorAndroid1, SslHandshakeErrorAndroid2),
            >= NSURLErrorClientCertificateRejected and <= NSURLErrorSecureConnectionFailed => true,
            NSURLErrorUserAuthenticationRequired or NSURLErrorUserCancelledAuthentication => true,
            NSURLErrorNotConnectedToInternet or NSURLErrorResourceUnavailable or NSURLErrorDNSLookupFailed => true,
            NSURLErrorNetworkConnectionLost or NSURLErrorCannotConnectToHost or NSURLErrorCannotFindHost => true,
            _ => false,
        };
    }

    static WebError Classify(string? text)
    {
        // No text means no error, which is why this is None and not UnknownError.
        if (string.IsNullOrEmpty(text))
            return WebError.None;
        // A code below NSURLErrorUnknown settles the matter and the words after it are not read:
        // one for a time-out gives Timeout whatever follows. A negative code without a case of its
        // own ends as UnknownError.
        switch (LeadingCode(text))
        {
            // Covers texts without a code, for which LeadingCode returns NSURLErrorUnknown, and
            // numbers above it, which are no codes of this family. The words decide below.
            case >= NSURLErrorUnknown:
                break;
            // The codes are negative, so the range runs from the lower ClientCertificateRejected
            // up to SecureConnectionFailed and takes in the certificate errors between them.
            case >= NSURLErrorClientCertificateRejected and <= NSURLErrorSecureConnectionFailed:
                return WebError.SslError;
            case NSURLErrorNotConnectedToInternet or NSURLErrorNetworkConnectionLost or NSURLErrorCannotConnectToHost:
                return WebError.NoInternet;
            case NSURLErrorDNSLookupFailed or NSURLErrorCannotFindHost:
                return WebError.NoDns;
            case NSURLErrorUnsupportedURL or NSURLErrorBadURL:
                return WebError.BadRequest;
            case NSURLErrorTimedOut:
                return WebError.Timeout;
            default:
                return WebError.UnknownError;
        }
        if (text == NoDns || StartsWithAny(text, NoDnsPre, DnsTimeoutPre, DnsAndroidPre))
            return WebError.NoDns;
        if (text is NoInternet or NoInternet2 or NoInternet3 or NoInternet4 || StartsWithAny(text, NoInternetAndroid))
            return WebError.NoInternet;
        if (text is ClientTimeout or ClientTimeoutWindows || StartsWithAny(text, ClientTimeoutAndroid))
            return WebError.Timeout;
        // The bare text of a lost connection gives NetworkingError, while the code for the same
        // event gives NoInternet above. NetStatus.IsOffline treats the two differently: only
        // NoInternet counts as offline.
        return text == ConnectionLost ? WebError.NetworkingError : WebError.UnknownError;
    }

    static NSURLError LeadingCode(string text)
    {
        // "-1001, some text" yields -1001. A comma inside an ordinary sentence does no harm,
        // because the words before it do not parse; neither does a number too large for an int.
        var comma = text.IndexOf(',');
        return comma >= 0 && TryParse(text[..comma], out var code) ? (NSURLError)code : NSURLErrorUnknown;
    }

    static bool StartsWithAny(string text, params ReadOnlySpan<string> beginnings)
    {
        // Ordinal, so the language set on the device cannot change what matches.
        foreach (var beginning in beginnings)
            if (text.StartsWith(beginning, StringComparison.Ordinal))
                return true;
        return false;
    }

    /// <summary>
    /// The invariant culture keeps the minus sign readable under each language setting; blanks
    /// around the number are allowed.
    /// </summary>
    static bool TryParse(string text, out int number) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out number);
}

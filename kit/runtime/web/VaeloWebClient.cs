/*
 * Creates the requests that go out through the engine. Each gets the client's hook, settings and
 * proxy function when it is created, so later changes to the hook or the function reach only later
 * requests. The overload with parameters builds on the other one and adds a form as the body.
 */
namespace Corvane.Runtime;

/// <summary>The web client of the game.</summary>
public sealed class VaeloWebClient(NetSettings settings) : WebClientBase
{
    bool disposed;

    /// <summary>Stands in for the engine's web calls; takes the address and the verb.</summary>
    public Func<string, string, IVaeloWebRequestProxy>? CreateVaeloWebRequestProxy { private get; set; }

    public override WebRequestBase? CreateRequest(WebMethod method, string url, byte[]? payload = null)
    {
        // Callers must expect null, both after disposal and for a missing address.
        if (!Preconditions.False(disposed, "disposed") || !Preconditions.NotNull(url, "url"))
            return null;
        var request = new VaeloWebRequest(RewriteHook, settings, CreateVaeloWebRequestProxy)
        {
            Method = method,
            Url = url,
            Bytes = payload,
            HoldCompletion = HoldCompletion,
        };
        Forward(request);
        return request;
    }

    public override WebRequestBase? CreateRequest(string url, IReadOnlyDictionary<string, string>? parameters = null)
    {
        var request = CreateRequest(WebMethod.Post, url);
        // Without parameters it stays a POST with neither body nor content type.
        if (request is null || parameters is null)
            return request;
        request.Parameters = new Dictionary<string, string>(parameters);
        // The pair q and "a b&c" becomes q=a+b%26c.
        request.Text = string.Join('&', parameters.Select(pair => $"{Encode(pair.Key)}={Encode(pair.Value)}"));
        request.Headers["Content-Type"] = "application/x-www-form-urlencoded";
        return request;
    }

    /// <summary>
    /// Forms write a space as a plus. A real plus has already become %2B by then, so the two cannot
    /// be confused.
    /// </summary>
    static string Encode(string text) => Uri.EscapeDataString(text).Replace("%20", "+");

    protected override void Dispose(bool disposing)
    {
        disposed = true;
        DropSubscribers();
    }
}

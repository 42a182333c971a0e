using System.Text;

namespace Corvane.Runtime;

public interface IWebResponse
{
    string? Text { get; }
    byte[]? Bytes { get; }
    int Status { get; }
    IReadOnlyDictionary<string, string>? Headers { get; }

    /// <summary>Finds the header in any letter case.</summary>
    string? GetHeader(string headerName);
}

public sealed class BasicWebResponse : IWebResponse
{
    readonly Dictionary<string, string> headersInAnyCase = new(StringComparer.OrdinalIgnoreCase);
    byte[]? bytes;

    public BasicWebResponse(int status, string? text, byte[]? bytes, IReadOnlyDictionary<string, string>? headers)
    {
        Status = status;
        Text = text;
        this.bytes = bytes;
        Headers = headers;
        foreach (var (name, value) in headers ?? new Dictionary<string, string>())
            headersInAnyCase[name] = value;
    }

    public string? Text { get; }
    public int Status { get; }
    public IReadOnlyDictionary<string, string>? Headers { get; }
    public byte[]? Bytes => bytes ??= Text is null ? null : Encoding.UTF8.GetBytes(Text);

    public string? GetHeader(string headerName) => headersInAnyCase.GetValueOrDefault(headerName);

    public override string ToString()
    {
        var text = new StringBuilder();
        WebText.AppendHeaders(text, "response", Headers);
        return text.Append($"response.Status = {Status}\nresponse.BytesCount = {Bytes?.Length ?? 0}\n").ToString();
    }
}

/// <summary>
/// Requests and answers as text. These texts end up in logs, some of them on a server: so bodies appear by their
/// length only, and headers that may carry credentials without their value.
/// </summary>
static class WebText
{
    static readonly string[] credentials = ["auth", "token", "cookie", "session"];

    public static void AppendHeaders(StringBuilder text, string side,
        IEnumerable<KeyValuePair<string, string>>? headers)
    {
        foreach (var (name, value) in headers ?? [])
        {
            var isSecret = credentials.Any(word => name.Contains(word, StringComparison.OrdinalIgnoreCase));
            text.Append($"{side}.header: {name} = {(isSecret ? "***" : value)}\n");
        }
    }
}

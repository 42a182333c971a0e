/*
 * Offers null-tolerant helpers for encoding and decoding, most of them overloads that narrow down
 * to one worker. Encoding and HTML decoding go to HttpEncoder.Current, so setting another encoder
 * changes them, while URL decoding goes straight to the platform. ParseQueryString builds on both
 * kinds of decoding and returns a collection that can write itself as a query again. UriUtils
 * works on whole addresses and leaves their pairs encoded as they are.
 */
using System.Collections.Specialized;
using System.Diagnostics.CodeAnalysis;
using System.Text;
using Platform = System.Web.HttpUtility;

namespace Corvane.Core;

/// <summary>Texts for addresses, pages and scripts.</summary>
public static class HttpUtility
{
    [return: NotNullIfNotNull(nameof(str))]
    public static string? UrlEncode(string? str) => UrlEncode(str, Encoding.UTF8);
    /// <summary>
    /// A text made only of kept characters, or an empty one, is returned as it is without asking
    /// the current encoder. Otherwise the whole text is encoded: "a b" gives "a+b".
    /// </summary>
    [return: NotNullIfNotNull(nameof(str))]
    public static string? UrlEncode(string? str, Encoding e) =>
        str == null || str.All(IsKept) ? str : UrlEncode(e.GetBytes(str));
    [return: NotNullIfNotNull(nameof(bytes))]
    public static string? UrlEncode(byte[]? bytes) => UrlEncode(bytes, 0, bytes?.Length ?? 0);
    [return: NotNullIfNotNull(nameof(bytes))]
    public static string? UrlEncode(byte[]? bytes, int offset, int count) =>
        bytes == null ? null : Encoding.ASCII.GetString(UrlEncodeToBytes(bytes, offset, count));

    /// <summary>
    /// Unlike the string version this has no shortcut, so the current encoder sees every text but
    /// null.
    /// </summary>
    public static byte[]? UrlEncodeToBytes(string? str) => UrlEncodeToBytes(str, Encoding.UTF8);
    public static byte[]? UrlEncodeToBytes(string? str, Encoding e) =>
        str == null ? null : UrlEncodeToBytes(e.GetBytes(str));
    public static byte[]? UrlEncodeToBytes(byte[]? bytes) => UrlEncodeToBytes(bytes, 0, bytes?.Length ?? 0);
    [return: NotNullIfNotNull(nameof(bytes))]
    public static byte[]? UrlEncodeToBytes(byte[]? bytes, int offset, int count) =>
        bytes == null ? null : HttpEncoder.Current.UrlEncode(bytes, offset, count);

    /// <summary>
    /// Guards the shortcut in UrlEncode and does not steer the encoder. A character added here
    /// would go out unencoded in texts made only of kept characters, but would still be encoded
    /// beside others.
    /// </summary>
    static bool IsKept(char c) => char.IsAsciiLetterOrDigit(c) || "-_.!*()".Contains(c);

    /// <summary>By characters in place of bytes: "%u" and four digits for those beyond ASCII.</summary>
    [return: NotNullIfNotNull(nameof(str))]
    public static string? UrlEncodeUnicode(string? str) =>
        str == null ? null : string.Concat(str.Select(c => c < 128 ? UrlEncode(c.ToString()) : $"%u{(int)c:x4}"));
    /// <summary>
    /// The encoded text is pure ASCII, so each character becomes one byte: "é" turns into "%u00e9",
    /// six bytes.
    /// </summary>
    public static byte[]? UrlEncodeUnicodeToBytes(string? str) =>
        str == null ? null : Encoding.ASCII.GetBytes(UrlEncodeUnicode(str));

    [return: NotNullIfNotNull(nameof(str))]
    public static string? UrlDecode(string? str, Encoding? e = null) => Platform.UrlDecode(str, e ?? Encoding.UTF8);
    public static string? UrlDecode(byte[]? bytes, Encoding? e) => UrlDecode(bytes, 0, bytes?.Length ?? 0, e);
    public static string? UrlDecode(byte[]? bytes, int offset, int count, Encoding? e) =>
        bytes == null ? null : Platform.UrlDecode(bytes, offset, count, e ?? Encoding.UTF8);

    /// <summary>Leaves "%u" as it stands.</summary>
    public static byte[]? UrlDecodeToBytes(byte[]? bytes, int offset, int count) =>
        bytes == null ? null : Platform.UrlDecodeToBytes(bytes, offset, count);
    public static byte[]? UrlDecodeToBytes(byte[]? bytes) => UrlDecodeToBytes(bytes, 0, bytes?.Length ?? 0);
    public static byte[]? UrlDecodeToBytes(string? str) => UrlDecodeToBytes(str, Encoding.UTF8);
    /// <summary>
    /// The encoding is checked only when there is a text; a null text returns null first.
    /// </summary>
    public static byte[]? UrlDecodeToBytes(string? str, Encoding e) =>
        str == null ? null : UrlDecodeToBytes((e ?? throw new ArgumentNullException(nameof(e))).GetBytes(str));

    [return: NotNullIfNotNull(nameof(str))]
    public static string? UrlPathEncode(string? str) =>
        string.IsNullOrEmpty(str) ? str : HttpEncoder.Current.UrlPathEncode(str);

    [return: NotNullIfNotNull(nameof(s))]
    public static string? HtmlEncode(string? s) => Write(s, HttpEncoder.Current.HtmlEncode);
    [return: NotNullIfNotNull(nameof(s))]
    public static string? HtmlAttributeEncode(string? s) => Write(s, HttpEncoder.Current.HtmlAttributeEncode);
    [return: NotNullIfNotNull(nameof(s))]
    public static string? HtmlDecode(string? s) => Write(s, HttpEncoder.Current.HtmlDecode);
    /// <summary>
    /// Takes the object's own ToString, so numbers and dates follow the current culture. Null stays
    /// null.
    /// </summary>
    public static string? HtmlEncode(object? value) => HtmlEncode(value?.ToString());

    /// <summary>
    /// The result is built in full before anything is written, so an encoder that throws leaves the
    /// output untouched. Null writes nothing.
    /// </summary>
    public static void HtmlEncode(string? s, TextWriter output) => output.Write(HtmlEncode(s));
    public static void HtmlAttributeEncode(string? s, TextWriter output) => output.Write(HtmlAttributeEncode(s));
    public static void HtmlDecode(string? s, TextWriter output) => output.Write(HtmlDecode(s));

    public static string JavaScriptStringEncode(string? value, bool addDoubleQuotes = false)
    {
        var text = string.Concat((value ?? "").Select(c => c switch
        {
            '\b' => @"\b",
            '\t' => @"\t",
            '\n' => @"\n",
            '\f' => @"\f",
            '\r' => @"\r",
            '"' => "\\\"",
            '\\' => @"\\",
            < ' ' or '\'' or '<' or '>' => $"\\u{(int)c:x4}",
            _ => c.ToString(),
        }));
        return addDoubleQuotes ? $"\"{text}\"" : text;
    }

    public static HttpQSCollection ParseQueryString(string query) => ParseQueryString(query, Encoding.UTF8);

    /// <summary>Pieces without "=" are values without a name.</summary>
    public static HttpQSCollection ParseQueryString(string query, Encoding encoding)
    {
        ArgumentNullException.ThrowIfNull(query);
        ArgumentNullException.ThrowIfNull(encoding);
        var result = new HttpQSCollection();
        // Without this, splitting the empty text would give one empty piece and so an entry with
        // no name.
        if (query is "" or "?") return result;
        // HTML references are decoded before the split, so "a=1&amp;b=2" gives two pairs.
        foreach (var piece in HtmlDecode(query[0] == '?' ? query[1..] : query).Split('&'))
        {
            // Only the first "=" separates, so "a=b=c" has the value "b=c". URL decoding waits
            // until after both splits, so that "a=b%26c" stays one pair with the value "b&c".
            var parts = piece.Split('=', 2);
            result.Add(parts.Length > 1 ? UrlDecode(parts[0], encoding) : null, UrlDecode(parts[^1], encoding));
        }
        return result;
    }

    static string? Write(string? text, Action<string, TextWriter> encode)
    {
        // Null and "" come back as they are, so encoders get only texts with at least one
        // character.
        if (string.IsNullOrEmpty(text)) return text;
        var output = new StringWriter();
        encode(text, output);
        return output.ToString();
    }

    /// <summary>Names may repeat; reading one joins its values with commas.</summary>
    public sealed class HttpQSCollection : NameValueCollection
    {
        /// <summary>
        /// Each name is written once with its joined values, so "a=1&amp;a=2" comes out as
        /// "a=1%2c2". Names that differ only in case count as the same.
        /// </summary>
        public override string ToString() => string.Join('&', AllKeys.Select(key => $"{key}={UrlEncode(this[key])}"));
    }
}

public static class UriUtils
{
    /// <summary>The pairs as they stand in the address; none for a relative one.</summary>
    public static List<KeyValuePair<string, string>>? GetQueryInfoList(Uri? uri)
    {
        if (uri is not { IsAbsoluteUri: true }) return null;
        // A piece without "=" becomes a name with an empty value, the reverse of ParseQueryString.
        // Empty pieces and a lone "=" are dropped, and nothing is decoded.
        return [.. uri.Query.Trim('?').Split(['&', ';'], StringSplitOptions.RemoveEmptyEntries)
            .Select(piece => piece.Split('=', 2, StringSplitOptions.RemoveEmptyEntries))
            .Where(parts => parts.Length > 0)
            .Select(parts => KeyValuePair.Create(parts[0], parts.Length > 1 ? parts[1] : ""))];
    }

    /// <summary>Appends the pairs as they are.</summary>
    public static Uri? AddQueryInfoList(Uri? uri, IReadOnlyCollection<KeyValuePair<string, string?>>? list)
    {
        // With nothing to add, the same object is returned. Otherwise the address must be
        // absolute, since reading the query of a relative one throws.
        if (uri == null || list is not { Count: > 0 }) return uri;
        var added = string.Join('&', list.Select(pair => pair.Key + "=" + pair.Value));
        var query = uri.Query.TrimStart('?');
        // The old query stays in front: "?a=1" with the pair b, 2 gives "?a=1&b=2".
        return new UriBuilder(uri) { Query = query == "" ? added : query + "&" + added }.Uri;
    }
}

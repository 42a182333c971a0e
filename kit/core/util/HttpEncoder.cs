/*
 * Encodes and decodes text for pages, addresses and headers. Callers go through Current, one
 * setting for the whole process, which falls back to Default until another encoder is set. The
 * HTML encoders share one table of escapes and differ in what they add to it or leave out.
 * Decoding finds the references with a pattern and replaces each one by itself.
 */
using System.Globalization;
using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace Corvane.Core;

/// <summary>
/// The rules behind <see cref="HttpUtility"/>; another encoder can take the place of the current one.
/// </summary>
public partial class HttpEncoder
{
    static HttpEncoder? current;

    public static HttpEncoder Default { get; } = new();

    public static HttpEncoder Current
    {
        get => current ?? Default;
        // Null is refused; to go back to the standard rules, set Default.
        set => current = value ?? throw new ArgumentNullException(nameof(value));
    }

    public virtual void HtmlAttributeEncode(string value, TextWriter output)
    {
        foreach (var c in value) output.Write(c == '>' ? ">" : Escaped(c) ?? c.ToString());
    }

    public virtual void HtmlEncode(string value, TextWriter output)
    {
        foreach (var c in value)
        {
            // The shared escapes come first, then Latin-1 from 160 up and the two full-width angle
            // brackets as numbers: "é" gives "&#233;". Other characters pass unchanged.
            if (Escaped(c) is { } escaped) output.Write(escaped);
            else if (c is >= (char)160 and <= (char)255 or '\uFF1C' or '\uFF1E') output.Write($"&#{(int)c};");
            else output.Write(c);
        }
    }

    /// <summary>
    /// A single pass, so a result is not decoded again: "&amp;amp;lt;" gives "&amp;lt;" and not
    /// "&lt;".
    /// </summary>
    public virtual void HtmlDecode(string value, TextWriter output) => output.Write(Reference().Replace(value, Decode));

    public virtual byte[] UrlEncode(byte[] bytes, int offset, int count) =>
        System.Web.HttpUtility.UrlEncodeToBytes(bytes, offset, count)!;

    public virtual string UrlPathEncode(string value)
    {
        var text = new StringBuilder();
        // Works on UTF-8 bytes, so "é" gives "%c3%a9" and a space "%20". "%" is kept, so a path
        // that is already encoded is not encoded twice.
        foreach (var b in Encoding.UTF8.GetBytes(value))
            text.Append(b is >= 33 and <= 126 ? ((char)b).ToString() : $"%{b:x2}");
        return text.ToString();
    }

    public virtual void HeaderNameValueEncode(string? headerName, string? headerValue, out string? encodedHeaderName,
        out string? encodedHeaderValue) =>
        (encodedHeaderName, encodedHeaderValue) = (EncodeHeaderString(headerName), EncodeHeaderString(headerValue));

    // Control characters would end the header and start another.
    static string? EncodeHeaderString(string? text) =>
        text == null
            ? null
            : string.Concat(text.Select(c => c < 32 && c != '\t' || c == 127 ? $"%{(int)c:x2}" : c.ToString()));

    /// <summary>
    /// Null means that the character needs no escape, which leaves the choice to the caller.
    /// </summary>
    static string? Escaped(char c) => c switch
    {
        '&' => "&amp;",
        '<' => "&lt;",
        '>' => "&gt;",
        '"' => "&quot;",
        '\'' => "&#39;",
        _ => null,
    };

    /// <summary>
    /// The digit limits keep int.Parse from overflowing: at most 999999999, or FFFFFFF, which is
    /// 268435455.
    /// </summary>
    [GeneratedRegex("&(?:#(?<number>[0-9]{1,9})|#[xX](?<hex>[0-9a-fA-F]{1,7})|(?<name>[a-zA-Z0-9]+))(?<end>;?)")]
    private static partial Regex Reference();

    static string Decode(Match match)
    {
        var ends = match.Groups["end"].Length > 0;
        if (match.Groups["name"].Success)
            return ends && match.Value != "&apos;" ? WebUtility.HtmlDecode(match.Value) : match.Value;
        var code = match.Groups["hex"] is { Success: true } hex
            ? int.Parse(hex.ValueSpan, NumberStyles.HexNumber, CultureInfo.InvariantCulture)
            : int.Parse(match.Groups["number"].ValueSpan, CultureInfo.InvariantCulture);
        if (ends && code == 0) return match.Value;
        // Only a closed reference that fits one char is decoded: "&#65;" gives "A". Others are
        // written in decimal, so "&#x1F600;" gives "&#128512;".
        return ends && code <= char.MaxValue ? ((char)code).ToString() : $"&#{code}{match.Groups["end"]}";
    }
}

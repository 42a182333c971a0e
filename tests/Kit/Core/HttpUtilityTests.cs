/*
 * Checks how HttpUtility and UriUtils code and decode texts for addresses, HTML and scripts. All
 * cases sit in one table of actual and expected texts, which is compared as two lists. The calls
 * run while the table is built, so an exception in one of them ends the test before anything is
 * compared.
 */
using Corvane.Core;

namespace Kit.Tests.Core;

public class HttpUtilityTests
{
    [Fact]
    public void Texts_are_coded_for_addresses_pages_and_scripts()
    {
        // Malformed input such as %zz stays as it is. %u0042 becomes B when the result is text,
        // but stays when bytes are asked for. A query part without "=" is filed under the null key
        // by ParseQueryString, whereas GetQueryInfoList takes it as a key with an empty value,
        // also splits at ";" and cuts only at the first "=", so c=x=y gives x=y.
        var cases = new (string? Actual, string Expected)[]
        {
            (HttpUtility.UrlEncode("a b~c é(!)"), "a+b%7ec+%c3%a9(!)"),
            (HttpUtility.UrlEncodeUnicode("a é"), "a+%u00e9"),
            (HttpUtility.UrlDecode("%41%u0042+%zz"), "AB %zz"),
            (Text(HttpUtility.UrlEncodeToBytes("a é")), "a+%c3%a9"),
            (Text(HttpUtility.UrlEncodeUnicodeToBytes("é")), "%u00e9"),
            (Text(HttpUtility.UrlDecodeToBytes("%41+%u0042"u8.ToArray())), "A %u0042"),
            (HttpUtility.UrlDecode("%c3%a9%u0042"u8.ToArray(), null), "éB"),
            (HttpUtility.UrlEncode(null, 1, 2) ?? "none", "none"),
            (HttpUtility.UrlPathEncode("/a b?c=é"), "/a%20b?c=%c3%a9"),
            (HttpUtility.HtmlEncode("<a href='x'>\u00A0€"), "&lt;a href=&#39;x&#39;&gt;&#160;€"),
            (HttpUtility.HtmlAttributeEncode("<a>\"é"), "&lt;a>&quot;é"),
            (HttpUtility.HtmlDecode("&euro;&#x41;&#65;&nosuch;&#0;&apos;&;"), "€AA&nosuch;&#0;&apos;&;"),
            (HttpUtility.HtmlDecode("&#65536;&#x41&amp;&#65"), "&#65536;&#65&&#65"),
            (HttpUtility.JavaScriptStringEncode("it's\n", true), "\"it\\u0027s\\n\""),
            (HttpUtility.ParseQueryString("?a=1&a=%C3%A9&b")["a"], "1,é"),
            (HttpUtility.ParseQueryString("?a=1&a=2&b")[null], "b"),
            (string.Join(" ", UriUtils.GetQueryInfoList(new Uri("http://h/?a=1;b&c=x=y&=z"))!),
                "[a, 1] [b, ] [c, x=y] [z, ]"),
            (UriUtils.AddQueryInfoList(new Uri("http://h/p?a=1"), [new("b", null), new("c", "2")])!.ToString(),
                "http://h/p?a=1&b=&c=2"),
        };
        Assert.Equal(cases.Select(each => each.Expected), cases.Select(each => each.Actual));
    }

    static string Text(byte[]? bytes) => System.Text.Encoding.UTF8.GetString(bytes!);
}

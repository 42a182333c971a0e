using System.Text;

namespace Corvane.Services;

/// <summary>
/// A request as a command line that repeats it. The session's token is left for the reader to fill in.
/// </summary>
public readonly struct CurlCall(WebRequestBase request, string? jsonStr, bool includeCurlRuntime)
{
    public override string ToString()
    {
        var line = new StringBuilder(includeCurlRuntime ? "curl " : "");
        line.Append("-i -X ").Append(request.Method.ToString().ToUpperInvariant());
        foreach (var (name, value) in request.Headers)
        {
            var isSecret = name.Equals("Authorization", StringComparison.OrdinalIgnoreCase);
            line.Append(" -H ").Append(Quote($"{name}:{(isSecret ? "..." : value)}"));
        }
        if (jsonStr is not null) line.Append(" -d ").Append(Quote(jsonStr));
        return line.Append(' ').Append(request.Url).ToString();
    }

    static string Quote(string text) => OperatingSystem.IsWindows()
        ? '"' + text.Replace("\"", "\\\"") + '"'
        : "'" + text.Replace("'", @"'\''") + "'";
}

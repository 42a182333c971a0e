using Pictaro.Backend.Services;

namespace Pictaro.Backend.Identity;

/// <summary>
/// What somebody tries first who would like to see a classmate's games: the list of friends tells him every name.
/// </summary>
static class EasyPasswords
{
    static readonly string[] rows =
    [
        "01234567890", "12345678910", "abcdefghijklmnopqrstuvwxyz", "qwertzuiopasdfghjklyxcvbnm",
        "qwertyuiopasdfghjklzxcvbnm", "azertyuiopqsdfghjklmwxcvbn",
    ];

    static readonly string[] words =
    [
        "password", "passwort", "contrasena", "motdepasse", "senha", "hallo", "hello", "pictaro",
        "abc", "abcd", "qwe", "asd", "asdf",
    ];

    /// <summary>"Annika", "annika2015!", "passwort1", "qwertz", "abc123", "123456", "121212", "miamia".</summary>
    public static bool Has(string password, string name)
    {
        var typed = Typed(password)[0];
        var word = WithoutYear(typed);
        return typed.Distinct().Count() < 3 || typed[..(typed.Length / 2)] == typed[((typed.Length + 1) / 2)..]
            || IsRun(typed) || words.Contains(word) || word.Length > 4 && IsRun(word)
            // Somebody has typed it behind his name by mistake, and everybody reads it there.
            || Typed(name).Any(read => read.Contains(typed))
            || word != "" && name.Split(' ', '-').Append(name).SelectMany(Typed).Select(WithoutYear).Contains(word);
    }

    /// <summary>Without signs: others ask for one. "Jürgen" is also "juergen".</summary>
    static string[] Typed(string text) => LookAlikes.AsTyped(LookAlikes.Fold(text));

    static string WithoutYear(string text) => text.Trim([.. "0123456789"]);

    static bool IsRun(string text) =>
        rows.Any(row => row.Contains(text) || row.Contains(string.Concat(text.Reverse())));
}

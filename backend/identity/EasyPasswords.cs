using Pictaro.Backend.Services;

namespace Pictaro.Backend.Identity;

/// <summary>
/// What somebody tries first who would like to see a classmate's games: the list of friends tells him every name.
/// </summary>
static class EasyPasswords
{
    static readonly string[] rows =
    [
        "012345678910", "abcdefghijklmnopqrstuvwxyz", "qwertzuiopasdfghjklyxcvbnm", "qwertyuiopasdfghjklzxcvbnm",
        "azertyuiopqsdfghjklmwxcvbn",
    ];

    static readonly string[] words =
    [
        "password", "passwort", "contrasena", "motdepasse", "senha", "hallo", "hello", "pictaro",
        "abc", "abcd", "qwe", "asd", "asdf",
    ];

    /// <summary>"Annika", "annika2015", "passwort1", "qwertz", "abc123", "123456", "111111".</summary>
    public static bool Has(string password, string name)
    {
        var typed = Plain(password);
        var word = WithoutYear(typed);
        return typed.Distinct().Count() < 4 || IsRun(typed) || words.Contains(word) || word.Length > 4 && IsRun(word)
            || word != "" && name.Split(' ', '-').Append(name).Any(part => word == WithoutYear(Plain(part)));
    }

    static string Plain(string text) => LookAlikes.WithoutAccents(LookAlikes.Fold(text));
    static string WithoutYear(string text) => text.TrimEnd([.. "0123456789"]);

    static bool IsRun(string text) =>
        rows.Any(row => row.Contains(text) || row.Contains(string.Concat(text.Reverse())));
}

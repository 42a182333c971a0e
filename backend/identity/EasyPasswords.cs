namespace Pictaro.Backend.Identity;

/// <summary>
/// What somebody tries first who would like to see a classmate's games: the list of friends tells him every name.
/// </summary>
static class EasyPasswords
{
    static readonly string[] rows =
    [
        "01234567890", "abcdefghijklmnopqrstuvwxyz", "qwertzuiopasdfghjklyxcvbnm", "qwertyuiopasdfghjklzxcvbnm",
        "azertyuiopqsdfghjklmwxcvbn",
    ];

    static readonly string[] words =
        ["password", "passwort", "contraseña", "contrasena", "motdepasse", "senha", "hallo", "hello", "pictaro"];

    /// <summary>Whatever figures stand behind it: "Annika", "passwort1", "qwertz", "123456", "111111".</summary>
    public static bool Has(string password, string name)
    {
        var typed = Plain(password);
        var word = typed.TrimEnd([.. "0123456789"]);
        return typed.Distinct().Count() < 3 || IsRun(typed)
            || word != "" && (word == Plain(name) || words.Contains(word) || word.Length > 3 && IsRun(word));
    }

    static string Plain(string text) => text.Replace(" ", "").ToLowerInvariant();

    static bool IsRun(string text) =>
        rows.Any(row => row.Contains(text) || row.Contains(string.Concat(text.Reverse())));
}

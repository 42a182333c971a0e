/*
 * Forms possessives by looking only at the first or last letter of a name: French puts a word in
 * front, the others add an ending or leave the name alone.
 */
using System.Collections.Frozen;

namespace Corvane.Localisation;

/// <summary>Puts a name into its possessive form.</summary>
public delegate string Substituter(string text);

public static class Substituters
{
    internal static readonly FrozenSet<char> FrenchVowels = "aàáâäeèéêëiìíîïoòóôöuùúûü".ToFrozenSet();

    public static readonly Substituter Da = text => text + (EndsInS(text) ? "'" : "s");
    public static readonly Substituter De = Da;
    public static readonly Substituter Nl = Da;
    public static readonly Substituter En = text => text + (EndsInS(text) ? "'" : "'s");
    public static readonly Substituter Fr = text => (text.Length > 0 && IsFrenchVowel(text[0]) ? "d'" : "de ") + text;
    /// <summary>
    /// The empty text is returned early because text[^1] would throw on it.
    /// </summary>
    public static readonly Substituter No = text => text.Length == 0
        ? text
        : text + (text[^1] is 's' or 'x' or 'z' ? "'" : "s");
    public static readonly Substituter Sv = text => EndsInS(text) ? text : text + "s";

    /// <summary>
    /// The set holds only small letters, so the letter is lowered first: "Émile" gives "d'Émile".
    /// </summary>
    internal static bool IsFrenchVowel(char letter) =>
        FrenchVowels.Contains(char.ToLower(letter, CultureUtil.GetCultureInfo("fr-FR")));

    static bool EndsInS(string text) => text.EndsWith('s');
}

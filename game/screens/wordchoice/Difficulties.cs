/*
 * Turns a word's difficulty into translated text, or none for an unknown value, and puts it on a
 * tag.
 */
namespace Pictaro.Screens;

/// <summary>How the difficulty of a word is told to the player.</summary>
public static class Difficulties
{
    public static string Name(this WordComplexity complexity) => complexity switch
    {
        WordComplexity.EASY => T("Word_Select_Difficulty_Easy"),
        WordComplexity.MEDIUM => T("Word_Select_Difficulty_Medium"),
        WordComplexity.HARD => T("Word_Select_Difficulty_Hard"),
        _ => "",
    };

    public static void Show(this Tag tag, WordComplexity complexity)
    {
        // The tag must already have its squares; the enum's number serves as their level.
        tag.Difficulty!.Level = (int)complexity;
        tag.Text = complexity.Name();
    }
}

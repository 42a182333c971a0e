namespace Pictaro.App;

public static partial class Utils
{
    /// <summary>
    /// Asks the word filter about a text that others will read. Never fails: a check that broke off counts as bad.
    /// </summary>
    public static Task<ProfanityResult> GetProfanityResult(string? sentence)
    {
        var language = LocalizationManager.Instance.GetCurrentLocaleParent();
        if (string.IsNullOrEmpty(sentence) || string.IsNullOrEmpty(language))
            return Task.FromResult(ProfanityResult.Unchecked);
        var languages = language == "en" ? language : language + ",en";
        return Game.Cvk.ProfanityFilter.TagOut(sentence, languages).Callback(asked => asked switch
        {
            { IsCompletedSuccessfully: false } => new ProfanityResult(T("Profanity_Cancelled"), ProfanityResult.Mark),
            { Result.IsSuccessful: true } => new("0", asked.Result.SuccessValue),
            _ => new(asked.Result.ErrorValue.ToString(), null),
        });
    }

    /// <summary>
    /// The error is "0" after a check that worked. The text is absent when the filter refused to answer.
    /// </summary>
    public sealed record ProfanityResult(string errorMessage, string? taggedText)
    {
        internal const string Mark = "<profanity>";

        internal static readonly ProfanityResult Unchecked = new("", "false");

        public bool IsProfane => taggedText?.Contains(Mark, StringComparison.Ordinal) == true;
    }
}

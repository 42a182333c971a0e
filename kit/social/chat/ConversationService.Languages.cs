/*
 * Reads and changes a player's chat language and his translation setting, and lists the languages
 * to choose from. Getter and setter share one reader, so a setter returns what the service
 * answered and not the value passed in. The readers first pick the player's entry out of the
 * answer with OwnSettings and then take one member from it.
 */
namespace Corvane.Social.Conversations;

public sealed partial class ConversationService
{
    /// <summary>
    /// The languages are the keys of the answer; the values under them are ignored.
    /// </summary>
    public Task<Result<HashSet<string>, SupportedLanguagesError>> GetSupportedLanguages(
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("listSupportedLanguages").For(appAuthTarget, ignorePermissionChecks)
            .Send<HashSet<string>, SupportedLanguagesError>(json => [.. json.Keys]);

    /// <summary>
    /// A successful result may hold null, when the entry names no language.
    /// </summary>
    public Task<Result<string?, UserLanguageError>> GetUserLanguage(
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("getUserLanguage").For(appAuthTarget, ignorePermissionChecks)
            .Send<string?, UserLanguageError>(ReadLanguage);

    /// <summary>
    /// The language is sent as given, without a check of its own.
    /// </summary>
    public Task<Result<string?, UserLanguageError>> SetUserLanguage(
        string language, Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("setUserLanguage").With("language", language).For(appAuthTarget, ignorePermissionChecks)
            .Send<string?, UserLanguageError>(ReadLanguage);

    public Task<Result<bool, TranslationStatusError>> GetUserTranslationStatus(
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("getUserTranslationStatus").For(appAuthTarget, ignorePermissionChecks)
            .Send<bool, TranslationStatusError>(ReadTranslationStatus);

    /// <summary>
    /// Uses With and not WithFlag, because false has to be sent to switch translation off.
    /// </summary>
    public Task<Result<bool, TranslationStatusError>> SetUserTranslationStatus(
        bool realtime, Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("setUserTranslationStatus").With("translationEnabled", realtime)
            .For(appAuthTarget, ignorePermissionChecks)
            .Send<bool, TranslationStatusError>(ReadTranslationStatus);

    string? ReadLanguage(JsonObject json) => OwnSettings(json).GetString("language", null);

    /// <summary>
    /// False means either switched off or not mentioned in the entry; the caller cannot tell these
    /// apart.
    /// </summary>
    bool ReadTranslationStatus(JsonObject json) => OwnSettings(json).GetBool("translationEnabled", false);

    /// <summary>The application has no session, and is told of the one player whom it has named.</summary>
    JsonObject? OwnSettings(JsonObject json) =>
        Player is { } player ? json.GetDictionary(player.ToString(), null) : json.Values.FirstOrDefault() as JsonObject;
}

/*
 * Asks SDL for the user's preferred languages and returns them in SDL's order, or an empty list
 * when it has none.
 */
using static SDL.SDL3;

namespace Vaelo;

static class SystemLanguages
{
    /// <summary>Such as "de-AT", or "fr" alone.</summary>
    public static unsafe List<string> Read()
    {
        var count = 0;
        var locales = SDL_GetPreferredLocales(&count);
        var names = new List<string>();
        for (var i = 0; locales != null && i < count; i++)
        {
            var language = Marshal.PtrToStringUTF8((nint)locales[i]->language);
            var country = Marshal.PtrToStringUTF8((nint)locales[i]->country);
            // Without a country "fr-" is left, and the trim makes it "fr".
            names.Add($"{language}-{country}".TrimEnd('-'));
        }
        SDL_free((nint)locales);
        return names;
    }
}

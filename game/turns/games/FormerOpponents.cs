namespace Pictaro.Turns;

/// <summary>
/// Those whose games have ended lately. Nobody means them by somebody new, and for a day their first drawings are offered
/// to everybody, also to whoever has guessed them.
/// </summary>
static class FormerOpponents
{
    const int Day = 24 * 3600;
    const char Gap = ' ', Since = ':';

    static string Key => Preferences.KeyOf(LambdaService.PlayerId, "former_opponents");

    public static IEnumerable<long> All => Read().Keys;

    public static void Add(long player)
    {
        var former = Read();
        former[player] = PXTimeUtil.SystemTimeInSeconds;
        Engine.Prefs.SetString(Key, string.Join(Gap, former.Select(one => $"{one.Key}{Since}{one.Value}")));
        Engine.Prefs.Save();
    }

    static Dictionary<long, long> Read() => Engine.Prefs.GetString(Key).Split(Gap, StringSplitOptions.RemoveEmptyEntries)
        .Select(one => one.Split(Since).Select(ConvertInvariant.ToInt64).ToArray())
        .Where(one => PXTimeUtil.SystemTimeInSeconds - one[1] < Day)
        .ToDictionary(one => one[0], one => one[1]);
}

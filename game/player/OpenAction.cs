namespace Pictaro.Player;

/// <summary>
/// An action that the game has to finish by itself: it hands over what was paid for, or passes the turn. Until then it
/// goes out under one id, also after a restart: whoever was cut off pays once, and still sees what he has won.
/// </summary>
sealed record OpenAction(string Id, SecurePlayerBlobData Before)
{
    const char Gap = '|';

    /// <summary>The occasion of what the next one has, whatever that is.</summary>
    const string Next = "next";

    public static OpenAction New(SecurePlayerBlobData now) => new(Guid.NewGuid().ToString("N"), now);

    /// <summary>None when it has not gone out for this occasion, or was refused.</summary>
    /// <param name="occasion">Says something else as soon as the action has been finished.</param>
    public static OpenAction? Find(string name, string occasion) =>
        Read(name) is [var id, var before, var open] && (open == occasion || open == Next)
            ? new(id, SecurePlayerBlobData.Read(before))
            : null;

    /// <summary>What the action is open for, if it is.</summary>
    public static string? FindOccasion(string name) => Read(name) is [_, _, var open] ? open : null;

    /// <summary>The one that is open for this occasion, or a new one. It is on the disk before it goes out.</summary>
    public static async Task<OpenAction> Take(string name, string occasion, SecurePlayerBlobData now)
    {
        var action = Find(name, occasion) ?? New(now);
        Keep(name, action.Id, action.Before.Text, occasion);
        await Engine.Prefs.SaveAndWait();
        return action;
    }

    /// <summary>What it was paid for is gone, and nothing was handed over.</summary>
    public static void LeaveToNext(string name)
    {
        if (Read(name) is not [var id, var before, _]) return;
        Keep(name, id, before, Next);
        Engine.Prefs.Save();
    }

    public static void Close(string name)
    {
        Engine.Prefs.Delete(Key(name));
        Engine.Prefs.Save();
    }

    static void Keep(string name, string id, string before, string occasion) =>
        Engine.Prefs.SetString(Key(name), string.Join(Gap, id, before, occasion));

    static string[] Read(string name) => Engine.Prefs.GetString(Key(name)).Split(Gap, 3);

    static string Key(string name) => Preferences.KeyOf(LambdaService.PlayerId, "open_" + name);
}

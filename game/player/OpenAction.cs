namespace Pictaro.Player;

/// <summary>
/// An action that the game has to finish by itself: it hands over what was paid for, or passes the turn. Until then it
/// goes out under one id, also after a restart: whoever was cut off pays once, and still sees what he has won.
/// </summary>
sealed record OpenAction(string Id, SecurePlayerBlobData Before)
{
    const char Gap = '|';

    public static OpenAction New(SecurePlayerBlobData now) => new(Guid.NewGuid().ToString("N"), now);

    /// <summary>None when it has not gone out for this occasion, or was refused.</summary>
    /// <param name="occasion">Says something else as soon as the action has been finished.</param>
    public static OpenAction? Find(string name, string occasion) =>
        Read(name) is [var id, var before, var open] && open == occasion
            ? new(id, SecurePlayerBlobData.Read(before))
            : null;

    /// <summary>What the action is open for, if it is.</summary>
    public static string? FindOccasion(string name) => Read(name) is [_, _, var open] ? open : null;

    /// <summary>The one that is open for this occasion, or a new one. It is on the disk before it goes out.</summary>
    public static async Task<OpenAction> Take(string name, string occasion, SecurePlayerBlobData now)
    {
        if (Find(name, occasion) is { } open) return open;
        var action = New(now);
        Engine.Prefs.SetString(Key(name), string.Join(Gap, action.Id, now.Text, occasion));
        await Engine.Prefs.SaveAndWait();
        return action;
    }

    public static void Close(string name)
    {
        Engine.Prefs.Delete(Key(name));
        Engine.Prefs.Save();
    }

    static string[] Read(string name) => Engine.Prefs.GetString(Key(name)).Split(Gap, 3);

    static string Key(string name) => $"open_{name}_{LambdaService.PlayerId}";
}

namespace Pictaro.Player;

/// <summary>
/// An action that the game has to finish by itself: it hands over what was paid for, or passes the turn. Until then it
/// goes out under one id, also after a restart: whoever was cut off pays once, and still sees what he has won.
/// </summary>
/// <param name="Occasion">
/// Says something else as soon as the action has been finished. What is paid for whatever comes next has
/// <see cref="Any"/>, and <see cref="Paid"/> once the server has taken the price.
/// </param>
sealed record OpenAction(string Id, SecurePlayerBlobData Before, string Occasion)
{
    public const string Any = "", Paid = "paid";

    const char Gap = '|';

    public bool IsPaid => Occasion == Paid;

    public static OpenAction New(SecurePlayerBlobData now, string occasion = Any) =>
        new(Guid.NewGuid().ToString("N"), now, occasion);

    /// <summary>None when it has not gone out, was refused, or has had its effect.</summary>
    public static OpenAction? Find(string name) =>
        Engine.Prefs.GetString(Key(name)).Split(Gap, 3) is [var id, var before, var occasion]
            ? new(id, SecurePlayerBlobData.Read(before), occasion)
            : null;

    /// <summary>The one that is open for this occasion, or a new one. It is on the disk before it goes out.</summary>
    public static async Task<OpenAction> Take(string name, string occasion, SecurePlayerBlobData now)
    {
        if (Find(name) is { } open && open.Occasion == occasion) return open;
        var action = New(now, occasion);
        action.Keep(name);
        await Engine.Prefs.SaveAndWait();
        return action;
    }

    public static void Close(string name)
    {
        Engine.Prefs.Delete(Key(name));
        Engine.Prefs.Save();
    }

    public void Keep(string name)
    {
        Engine.Prefs.SetString(Key(name), string.Join(Gap, Id, Before.Text, Occasion));
        Engine.Prefs.Save();
    }

    static string Key(string name) => Preferences.KeyOf(LambdaService.PlayerId, "open_" + name);
}

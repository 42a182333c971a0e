namespace Corvane.Tracking;

/// <summary>
/// Writes into every request for whom it speaks: for a player of the game, or for a user across all games.
/// </summary>
public sealed class StandardPropsStrategy
{
    /// <summary>Speaks for the user, and so needs no player.</summary>
    public static readonly StandardPropsStrategy Vovad4 = new(null);
    public static readonly StandardPropsStrategy Vovad5 = new(Snid.Corvane);
    public static readonly StandardPropsStrategy Cvis = new(Snid.CvisGameAccount);

    readonly Snid? playerNetwork;

    StandardPropsStrategy(Snid? playerNetwork) => this.playerNetwork = playerNetwork;

    public bool IsByPlayer => playerNetwork is not null;

    public bool CanWrite(ServiceSession? session) => session is not null && (!IsByPlayer || session.HasPlayerId);

    public void Write(JsonFragment request, ServiceSession session, ClientId clientId)
    {
        request.Put("overrideSnid", ToText((int)(playerNetwork ?? session.Snid)));
        if (IsByPlayer) request.Put("playerId", session.PlayerId.ToString());
        else request.Put("cvid", session.Cvid.ToString());
        request.Put("clientId", ToText((int)clientId));
    }

    static string ToText(int number) => StringUtil.ToStringInvariant(number);
}

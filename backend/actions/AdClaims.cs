using System.Security.Cryptography;

namespace Pictaro.Backend.Actions;

/// <summary>
/// Proofs that an advertisement was watched to its end. They are signed with a key that never leaves this machine's data,
/// hold for one player and one place, run out, and count once.
/// </summary>
sealed class AdClaims(Database database, Clock clock)
{
    const int Life = 15 * 60;

    readonly byte[] key = database.Change(db =>
    {
        db.Run("INSERT OR IGNORE INTO keys VALUES ('ad-claims', $1)", RandomNumberGenerator.GetBytes(32));
        return db.First("SELECT secret FROM keys WHERE name = 'ad-claims'", row => (byte[])row.GetValue(0))!;
    }).GetAwaiter().GetResult();

    public void Map(Routes routes) => routes.Post("/ads/claim", async call =>
    {
        var player = call.Caller.Player;
        var json = await call.Json();
        var (impression, place) = (json.Text("impressionId") ?? "", json.Text("surface") ?? "");
        if (!SecureRecord.AdPlaces.Contains(place))
            throw Refusal.BadRequest("No such place shows advertisements.");
        var shown = Encode($"{player}|{place}|{impression}");
        var claim = Encode($"{player}|{place}|{clock.Now + Life}|{Guid.NewGuid():N}");
        await call.Answer(new JsonObject
        {
            ["providerPayload"] = shown,
            ["providerPayloadSignature"] = Sign(shown),
            ["rewardClaim"] = claim,
            ["rewardClaimSignature"] = Sign(claim),
        });
    });

    /// <summary>Checks the four texts of a claim and marks it as used.</summary>
    public void Use(PlayerAction action, string place)
    {
        var (shown, claim) = (action.Text(0), action.Text(2));
        if (!Secrets.Same(Sign(shown), action.Text(1)) || !Secrets.Same(Sign(claim), action.Text(3)))
            throw new InvalidAction("The claim is not signed here.");
        var parts = Decode(claim).Split('|');
        if (parts[0] != action.Player.ToString(CultureInfo.InvariantCulture) || parts[1] != place || !Decode(shown).StartsWith($"{parts[0]}|{place}|", StringComparison.Ordinal))
            throw new InvalidAction("The claim is for somebody or something else.");
        var expires = long.Parse(parts[2], CultureInfo.InvariantCulture);
        if (expires <= clock.Now)
            throw new InvalidAction("The claim has run out.");
        if (action.Db.Run("INSERT OR IGNORE INTO tokens VALUES ($1, 'ad-claim', $2, $3, $4, '')", Secrets.Hash(claim), action.Player, clock.Now, expires) == 0)
            throw new DuplicateAction();
    }

    string Sign(string text) => Convert.ToHexStringLower(HMACSHA256.HashData(key, Encoding.UTF8.GetBytes(text)));

    static string Encode(string text) => Convert.ToHexStringLower(Encoding.UTF8.GetBytes(text));

    static string Decode(string text) => Encoding.UTF8.GetString(Convert.FromHexString(text));
}

/*
 * Issues, checks and withdraws privacy PINs, and tells the game how an account's privacy request
 * stands. The tokens table holds only a hash made from player and PIN together, and issuing,
 * checking and withdrawing all find a PIN through that same hash. Map adds two routes: one gives
 * callers a PIN for themselves, the other reads the request status from the accounts table.
 */
namespace Pictaro.Backend.Services;

/// <summary>The state of an account's privacy requests, and the PIN that opens its privacy pages.</summary>
sealed class Compliance(ServerContext server)
{
    /// <summary>Too long to be found by trying. The game remembers one for a week, on each device its own.</summary>
    const int PinDigits = 12;

    /// <summary>
    /// In seconds, 691200 in all. That is a day more than the week for which the game remembers a
    /// PIN, so a remembered one still works.
    /// </summary>
    const int PinLife = 8 * 86400;

    /// <summary>
    /// The account must still exist, even if the PIN has not run out. A PIN issued at 1000 expires
    /// at 692200 and last works at 692199.
    /// </summary>
    public static bool IsPin(Connection db, long player, string pin, long now) =>
        Accounts.Exists(db, player)
            && db.First("SELECT 1 FROM tokens WHERE hash = $1 AND expires > $2", row => true, Hash(player, pin), now);

    /// <summary>
    /// Earlier PINs stay valid, as nothing here removes them. The plain PIN exists only in the
    /// returned text and can't be read back from the table.
    /// </summary>
    public static string IssuePin(Connection db, long player, long now)
    {
        var pin = Secrets.NewCode(PinDigits);
        db.Run("INSERT INTO tokens VALUES ($1, 'pin', $2, $3, $4, '')", Hash(player, pin), player, now, now + PinLife);
        return pin;
    }

    /// <summary>
    /// Removes this one PIN and leaves the player's others. If none matches, nothing happens.
    /// </summary>
    public static void TakeBack(Connection db, long player, string pin) =>
        db.Run("DELETE FROM tokens WHERE hash = $1", Hash(player, pin));

    /// <summary>
    /// The player is part of the hashed text, so the same digits don't open another player's pages.
    /// Changing this text would make all stored PINs unfindable.
    /// </summary>
    static string Hash(long player, string pin) => Secrets.Hash($"pin {player} {pin}");

    public void Map(Routes routes)
    {
        routes.Post("/compliance/v1/apps/{app}/players/{player}/pin", async call =>
        {
            var player = call.Caller.Player;
            // The player in the address must be the caller, and this is checked before a PIN is
            // made.
            if (call.RouteNumber("player") != player)
                throw Refusal.Denied("A PIN is given to its own player.");
            var pin = await call.ChangeInAnyCase(db => IssuePin(db, player, server.Clock.Now));
            await call.Answer(new JsonObject
            {
                ["status_code"] = 0,
                ["data"] = new JsonObject
                {
                    ["app_id"] = call.RouteNumber("app"),
                    ["player_id"] = player,
                    ["pin"] = pin,
                },
            });
        });

        routes.Post("/userdata/getUserAttributesV2", async call =>
        {
            var player = call.Caller.Player;
            // Only the first app id counts, and without one the key in the answer is "".
            var app = (await call.Json()).Items("appIds").FirstOrDefault().AsText() ?? "";
            // Without an account row the status is null, which gets the same empty answer as
            // "live". The time is stored in seconds and goes out as text in milliseconds, so 5
            // becomes "5000".
            var (status, at) = server.Database.Read(db =>
                db.First("SELECT status, status_at FROM accounts WHERE player = $1",
                    row => (row.GetString(0), row.GetInt64(1)), player));
            // An account without a request has nothing to tell, and counts as live.
            await call.Answer(status is null or "live" ? new JsonObject() : new JsonObject
            {
                [player.ToString(CultureInfo.InvariantCulture)] = new JsonObject
                {
                    [app] = new JsonObject
                    {
                        ["gdpr_request_status.status"] = status,
                        ["gdpr_request_status.stat_date"] = (at * 1000).ToString(CultureInfo.InvariantCulture),
                    },
                },
            });
        });
    }
}

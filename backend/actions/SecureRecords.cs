/*
 * Stores each player's wallet and progress as one JSON object, in Base64 under a single key of the
 * record table. Create has to come first, since Read throws for a player without a record. What
 * Read returns is a separate copy, so changes last only once Write has stored the whole object
 * again.
 */
namespace Pictaro.Backend.Actions;

/// <summary>Makes, reads and writes the secure records.</summary>
sealed class SecureRecords(Func<Catalogue> catalogue)
{
    const int StartCoins = 100;
    const int StartBombs = 5;

    public void Create(Connection db, long player)
    {
        var adTimes = new JsonObject();
        // A place without a time here would never cool down.
        foreach (var place in AdPlace.All.Select(place => place.Name))
            adTimes[place] = 0;
        // Asked for at each call and held here, so that all the level fields below come from the
        // same catalogue.
        var levels = catalogue().Levels;
        // Level and RewardedLevel start equal, so the starting level's own rewards are not paid:
        // if 0 experience means level 1, RaiseLevel pays from level 2 on.
        Write(db, player, new SecureRecord(new JsonObject
        {
            ["PlayerID"] = player,
            ["Coins"] = StartCoins,
            ["Bombs"] = StartBombs,
            ["ColorsData"] = new JsonObject(),
            ["XP"] = 0,
            ["AccountSuspended"] = false,
            ["Level"] = levels.For(0).Id,
            ["RewardedLevel"] = levels.For(0).Id,
            ["MaxLevel"] = levels.Highest,
            ["AdShownTimestamps"] = adTimes,
            ["ProductExtensionCounts"] = new JsonObject(),
            ["PurchasedProductIDs"] = new JsonObject(),
            ["PurchasedProductExpiryTimestamps"] = new JsonObject(),
            ["SoloStars"] = 0,
            ["SelectedArtBookCategoryID"] = 0,
            ["ArtBookProgress"] = new JsonObject(),
            ["Badges"] = new JsonObject(),
            ["Frames"] = new JsonObject(),
        }));
    }

    public static SecureRecord Read(Connection db, long player)
    {
        var stored = RecordTable.Get(db, player, RecordKeeper.Secure, 0)
            ?? throw new InvalidDataException($"Player {player} has no secure record.");
        return new SecureRecord(JsonNode.Parse(Convert.FromBase64String(stored.Value))!.AsObject());
    }

    /// <summary>
    /// Null without a record, where Read throws.
    /// </summary>
    public static long? VersionOf(Connection db, long player) =>
        RecordTable.Get(db, player, RecordKeeper.Secure, 0)?.Cas;

    /// <summary>Gives the record's new token.</summary>
    public static long Write(Connection db, long player, SecureRecord record) =>
        RecordTable.Put(db, player, RecordKeeper.Secure, Payload.Write(JsonText.Of(record.Json)));
}

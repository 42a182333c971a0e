/*
 * Checks the text form in which records are stored and exchanged: that it loses nothing, matches
 * what other readers expect, and survives damaged, foreign or newer content. Records are written
 * with ToStringData and read into an existing object with MergeFrom, and most of them use Base64
 * over UTF-8 JSON, which Stored and Json pack and unpack. Fill and Values walk the members by
 * reflection for the round trip, while Missing compares JSON trees. The last tests cover merging,
 * where a list must either combine both sides or stay as it was.
 */
using System.Collections;
using System.Text;
using System.Text.Json.Nodes;

using Game.Tests.App;
using Pictaro.Events;
using Pictaro.Records;

namespace Game.Tests.Records;

public class RecordTests
{
    static string Stored(string json) => Convert.ToBase64String(Encoding.UTF8.GetBytes(json));
    /// <summary>
    /// Works only for records whose text is a single Base64 piece. OpponentBlockListData writes
    /// several pieces with commas and would fail here.
    /// </summary>
    static string Json(BaseBlobData data) => Encoding.UTF8.GetString(Convert.FromBase64String(data.ToStringData()));

    /// <summary>
    /// Gives every member that can be set a value of its own, so that one which is stored nowhere or in the wrong place
    /// shows.
    /// </summary>
    static void Fill(object target, ref int next)
    {
        // The order of the branches matters: collections are filled in place and must be caught
        // before the CanWrite test, because they may have no setter.
        foreach (var member in target.GetType().GetProperties())
        {
            var value = member.GetValue(target);
            // Raised for each member, even one that is skipped, and carried into nested objects by
            // ref, so that no two numbers or texts are alike and a swap is noticed.
            next++;
            // Arrays have a fixed size, so their parts are filled where they stand. A List is not
            // of fixed size and goes on to the branches below.
            if (value is IList { IsFixedSize: true } parts) foreach (var part in parts) Fill(part, ref next);
            else if (value is List<string> texts) texts.AddRange([$"\"Zoë\\:{next}", "b"]);
            else if (value is List<long> ids) ids.AddRange([long.MaxValue - next, 2]);
            else if (value is Dictionary<string, bool> levels) levels["l" + next] = true;
            else if (value is Dictionary<int, string> options) options[next] = "1,2";
            else if (value is PlayerData or GameProgressData) Fill(value, ref next);
            else if (!member.CanWrite) continue;
            else if (member.PropertyType == typeof(string)) member.SetValue(target, $"\"ü\\ '\n{next}");
            else if (member.PropertyType == typeof(long)) member.SetValue(target, (1L << 60) + next);
            else if (member.PropertyType == typeof(int)) member.SetValue(target, next + 10);
            else if (member.PropertyType == typeof(bool)) member.SetValue(target, !(bool)value!);
            else if (member.PropertyType.IsEnum) member.SetValue(target, Enum.ToObject(member.PropertyType, 2));
        }
    }

    /// <summary>
    /// Flattens an object into lines such as "Coins 5", sorted by member name, so that two objects
    /// can be compared as text and a failure names the member. Parts that are neither string nor
    /// long are opened up in turn, as are the two nested data objects. Dictionaries and lists keep
    /// their own order, which is therefore compared too.
    /// </summary>
    static string[] Values(object target) =>
    [
        .. target.GetType().GetProperties().OrderBy(member => member.Name).SelectMany(member => member.GetValue(target) switch
        {
            IDictionary map => map.Keys.Cast<object>().Select(key => $"{member.Name}[{key}] {map[key]}"),
            IList list =>
                list.Cast<object>()
                    .SelectMany((part, i) => part is string or long ? [$"{member.Name}[{i}] {part}"] : Values(part)),
            PlayerData or GameProgressData => Values(member.GetValue(target)!),
            var value => [$"{member.Name} {value}"],
        }),
    ];

    /// <summary>
    /// Each pair is the record to write and an untouched one to read into. The two games have
    /// different ids, so an id that is not read from the text is noticed.
    /// </summary>
    public static TheoryData<BaseBlobData, BaseBlobData> Whole => new()
    {
        { new PlayerBlobData(), new PlayerBlobData() },
        { new GameData("game_a"), new GameData("game_b") },
    };

    [Theory, MemberData(nameof(Whole))]
    public void Every_member_comes_back_as_it_was(BaseBlobData written, BaseBlobData read)
    {
        var next = 0;
        Fill(written, ref next);
        read.MergeFrom(written.ToStringData());
        Assert.Equal(Values(written), Values(read));
    }

    /// <summary>
    /// Lets a record be changed inside an expression, as the theory data need. It returns the same
    /// instance, not a copy.
    /// </summary>
    static T With<T>(T data, Action<T> change)
    {
        change(data);
        return data;
    }

    /// <summary>The server and the other player's game read these texts too.</summary>
    public static TheoryData<BaseBlobData, string> Forms => new()
    {
        {
            With(new GameData("game_a"), game =>
            {
                (game.CurrentPlayer, game.Creator, game.CurrentWord, game.GameMode) =
                    (TurnPlayer.PlayerTwo, 7, "CAT", GameMode.MODE_PLAYBACK);
                // Only the first player is replaced. The second shows how an untouched one is
                // written: null for the two keys, but an empty text for the word options.
                game.Players[0] = new()
                {
                    PlayerId = 7,
                    DrawingKey = "d",
                    GuessTrackKey = "g",
                    RegularWordOptions = "4,5",
                    ArtBookWordOptions = { [3] = "12,45", [5] = "7" },
                    SpecialWordOptions = "hook,sail",
                    PaidWordOptions = "sail",
                    BombedPlaces = "CAT:2",
                };
            }),
            """
            {"CreationTime":0,"CurrentPlayer":2,"Creator":7,"CurrentStreak":1,"CurrentWord":"CAT","CurrentWordDifficulty":0,"CurrentWordReward":0,
            "GameId":"game_a","GameMode":"MODE_PLAYBACK","LongestStreak":1,"LastMoveTime":0,"GameType":0,"GameSource":0,"IsDxAutoStartReserved":false,
            "IsSpecialWord":false,"WordLanguage":"","LastNudgeTime":0,"PreviousStreak":0,"Players":[{"PlayerId":7,"DrawingKey":"d","GuessTrackKey":"g","CorrectNumGuessKey":0,"WrongNumGuessKey":0,
            "NudgeStatus":false,"RegularWordOptions":"4,5","ArtBookWordOptions":"3:12,45|5:7","HasPlayed":false,
            "SpecialWordOptions":"hook,sail","PaidWordOptions":"sail","BombedPlaces":"CAT:2","HasRefreshedWords":false},{"PlayerId":0,"DrawingKey":null,"GuessTrackKey":null,
            "CorrectNumGuessKey":0,"WrongNumGuessKey":0,"NudgeStatus":false,"RegularWordOptions":"","ArtBookWordOptions":"","HasPlayed":false,
            "SpecialWordOptions":"","PaidWordOptions":"","BombedPlaces":"","HasRefreshedWords":false}]}
            """
        },
        {
            With(new GameListData(7),
                list => list.Add(new() { UniqueID = "a", Creator = 7, OpponentID = 8, CreationTime = 9 })),
            """[{"Owner":7},{"UniqueID":"a","Creator":7,"OpponentID":8,"CreationTime":9,"IsMarkForDelete":false,"HasPlayed":false,"HasSpecialWords":false,"HasRefreshedWords":false}]"""
        },
        { With(new BlockListData(), list => list.AddPlayerId(7, isGameDataDeleted: true)), """[{"playerId":7,"isGameDataDeleted":true}]""" },
        { new DrawingBlobData(7, "drawing_a"), """{"Creator":7,"DrawingKey":"drawing_a","DrawingData":""}""" },
        { new GuessBlobData(7, "guessing_a") { GuessingData = [1, 2] }, """{"Creator":7,"GuessingKey":"guessing_a","GuessingData":"AQI="}""" },
        {
            With(new InboxBlobData(7),
                inbox => inbox.InboxCommands.Add(
                    new() { CommandType = InboxCommandType.AddGame, UniqueID = "Ab3", SourceUserID = 42 })),
            """{"Creator":7,"Commands":"CommandType-AddGame:UniqueID-Ab3:SourceUserID-42"}"""
        },
    };

    /// <summary>
    /// The comparison is of plain text, so the order of members counts, and so does the difference
    /// between null and an empty text. The line breaks in the expected JSON are there for reading
    /// only and are taken out first.
    /// </summary>
    [Theory, MemberData(nameof(Forms))]
    public void Records_are_stored_in_the_form_that_others_read(BaseBlobData data, string json) =>
        Assert.Equal(json.ReplaceLineEndings(""), Json(data));

    [Fact]
    public void What_others_have_written_is_read_as_far_as_it_makes_sense()
    {
        var game = With(new GameData("game_a"), game => game.Players[0].PlayerId = 7);
        game.MergeFrom(Stored("""
            {"CurrentStreak":0,"LongestStreak":2000000000,"GameMode":"2","Creator":9007199254740993,"Players":[{"PlayerId":8}]}
            """));
        // Streaks of 0 and of two billion are both refused and leave 1. The creator's id is 2^53 +
        // 1, which a double would round. The list with a single player is passed over, since a
        // game has two, so player 7 stays.
        Assert.Equal((1, 1, GameMode.MODE_GUESSING, 9007199254740993, 7),
            (game.CurrentStreak, game.LongestStreak, game.GameMode, game.Creator, game.Players[0].PlayerId));
        game.MergeFrom(Stored("""
            {"GameMode":"mode_guessing","CurrentPlayer":1,"CurrentWord":"DOG",
            "Players":[{"ArtBookWordOptions":"3:1,2|x:5|4:7:8|3:9","BombedPlaces":"CAT:2"},{}]}
            """));
        // With two players the list is taken, and a missing PlayerId becomes 0. Of the art book
        // options, "x:5" has no number as key and "4:7:8" has a part too many, while the second
        // entry for 3 replaces the first. The mode's name in lower case is not recognised and
        // gives the default.
        Assert.Equal((default, 0, "[3, 9]"),
            (game.GameMode, game.Players[0].PlayerId, string.Join(' ', game.Players[0].ArtBookWordOptions)));
        // The bombed places were noted for CAT, but the current word is DOG, so they don't apply.
        Assert.Empty(game.GetBombedPlaces());
        game.MergeFrom(Stored($$"""{"CurrentWord":"{{new string('A', 100_000)}}"}"""));
        // Passes whether the endless word is cut or refused, but not if it is stored whole or
        // leaves nothing.
        Assert.InRange(game.CurrentWord!.Length, 1, 100);

        var secure = new SecurePlayerBlobData();
        // Numbers may come as text, as the "3" for coin_pack does. Of the three art book entries
        // only c-3 is kept: c-4 has two numbers instead of six, and c-0 is dropped despite its
        // six.
        secure.MergeFrom(Stored("""
            {"PlayerID":7,"Coins":5,"ColorsData":{"11223344":99},"AdShownTimestamps":{"coin_pack":"3"},"PurchasedProductIDs":{"red":["t1"]},
            "PurchasedProductExpiryTimestamps":{"red":[1800000000]},"ArtBookProgress":{"c-3":"1,2,3,4,5,6","c-0":"1,2,3,4,5,6","c-4":"1,2"}}
            """));
        Assert.Equal((5, 99, 3, "t1", 1800000000), (secure.Coins.Count, secure.Colors.ColorList.Last().Value.expiryDate, secure.AdShownTimestampDict["coin_pack"],
            secure.PurchasedProductIDs["red"][0], secure.PurchasedProductExpiryTimestamps["red"][0]));
        Assert.Equal([3], secure.ArtBookProgressDict.Keys);

        var inbox = new InboxBlobData(7);
        string[] lines =
        [
            "CommandType-DeleteGame:UniqueID-a:SourceUserID-42,", "UniqueID-b:SourceUserID-x7",
            "CommandType-deletegame:UniqueID-c",
        ];
        // Each line is packed by itself and the pieces are joined. The empty piece and the "%",
        // which is no Base64, add no command.
        inbox.MergeFrom(string.Join("LA==", lines.Select(Stored).Append("").Append("%")));
        // The second line names no command and is dropped. In the third, the lower-case name is
        // not recognised and falls back to CreateGame, and the missing source becomes 0.
        Assert.Equal([(InboxCommandType.DeleteGame, "a", 42L), (InboxCommandType.CreateGame, "c", 0L)],
            inbox.InboxCommands.Select(c => (c.CommandType, c.UniqueID, c.SourceUserID)));

        var blockers = new OpponentBlockListData();
        blockers.MergeFrom($"Nw==,{Stored("[]")},{Stored("x")},NDI=,");
        // Pieces that hold no id are dropped one by one and the others are kept. A comma is
        // written after each id, also after the last.
        Assert.Equal("Nw==,NDI=,", blockers.ToStringData());
    }

    /// <summary>
    /// Each text has members that the record doesn't know, at different depths: at the top, inside
    /// a player, in a nested section, as a whole event or in a list entry.
    /// </summary>
    public static TheoryData<BaseBlobData, string> Newer => new()
    {
        {
            new GameData("game_a"),
            """{"Paper":"'blue'","Players":[{"PlayerId":7,"Pen":{"Size":2.5}},{"PlayerId":8,"Pen":null}]}"""
        },
        {
            new PlayerBlobData(),
            """{"PlayerData":{"Theme":"dark"},"GameProgressData":{"Sparks":[3]},"ShelfData":{"A":true}}"""
        },
        { new EventsData(), """{"eventsBlobSave":{"NEW_EVENT":{"id":"a"}},"eventsFriends":[7]}""" },
        { new GameListData(7), """[{"UniqueID":"a","Creator":7,"Colour":"'red'"},{"UniqueID":"b","Creator":8}]""" },
        { new BlockListData(), """[{"playerId":8,"isGameDataDeleted":true,"Since":1800000000}]""" },
    };

    /// <summary>Two players share a game, and one player two computers, whose copies are of different age.</summary>
    [Theory, MemberData(nameof(Newer))]
    public void What_a_newer_version_has_written_stays(BaseBlobData data, string stored)
    {
        using var game = new RunningGame();
        data.MergeFrom(Stored(stored));
        // Events are written by the manager from its own state, so it too must leave the unknown
        // event in place.
        if (data is EventsData events) EventManager.WriteTo(events);
        var written = JsonNode.Parse(Json(data))!;
        // A game list is written with its owner as first element, which the stored text lacks.
        // Without this step each index would be off by one.
        if (data is GameListData) written.AsArray().RemoveAt(0);
        // The check runs one way: members that writing has added don't matter, but a lost one is
        // named by its place, such as $.Players[0].Pen.Size.
        Assert.Equal("", Missing(JsonNode.Parse(stored), written));
    }

    /// <summary>Names the values that are not where they were.</summary>
    static string Missing(JsonNode? expected, JsonNode? actual, string place = "$") => expected switch
    {
        JsonObject members => string.Concat(
            members.Select(member => Missing(member.Value, actual?[member.Key], $"{place}.{member.Key}"))),
        JsonArray items => string.Concat(
            items.Select((item, index) => Missing(item, actual?[index], $"{place}[{index}]"))),
        _ => JsonNode.DeepEquals(expected, actual) ? "" : place + " ",
    };

    /// <summary>Half a list, saved again, would be the end of the other half.</summary>
    [Theory]
    [InlineData("%")]
    [InlineData("""[{"UniqueID":"b","Creator":7},{"UniqueID":"c","Cre""")]
    [InlineData("""{"UniqueID":"b"}""")]
    public void A_damaged_list_changes_nothing(string text)
    {
        var list = With(new GameListData(7), list => list.Add(new() { UniqueID = "a" }));
        // "%" goes in unpacked so that it fails as Base64, while the other texts are packed and
        // fail later, as JSON or by being no list.
        Assert.ThrowsAny<Exception>(() => list.MergeFrom(text == "%" ? text : Stored(text)));
        // The cut text contains a complete entry "b". That it is absent shows that nothing is
        // merged before the whole text has been read.
        Assert.Equal(["a"], list.GameList.Select(entry => entry.UniqueID));
    }

    /// <summary>As an error it would fail every start.</summary>
    [Theory]
    [InlineData("%")]
    [InlineData("""[{"playerId":8},{"play""")]
    public void A_damaged_block_list_is_passed_over(string text)
    {
        var blocked = With(new BlockListData(), list => list.AddPlayerId(7, isGameDataDeleted: true));
        var blockers = With(new OpponentBlockListData(), list => list.AddPlayerId(7));
        blocked.MergeFrom(text == "%" ? text : Stored(text));
        // A readable piece stands in front of the damage, yet it is not added either: text that
        // isn't Base64 spoils the whole, unlike a decoded piece that merely holds no id.
        blockers.MergeFrom("OA==," + text);
        Assert.Equal([7, 7], [.. blocked.GetAllPlayerIds(), .. blockers.GetAllPlayerIds()]);
    }

    /// <summary>
    /// Two copies of the game have each added a game and ended two. Each has also noted something: of one that the
    /// other has ended, and of one that goes on.
    /// </summary>
    [Fact]
    public void Changes_of_two_lists_come_together()
    {
        static string Game(char id, bool hasPlayed) =>
            $$"""{'UniqueID':'{{id}}','HasPlayed':{{(hasPlayed ? "true" : "false")}}}""";
        static string List(string ids, string noted) =>
            Stored($"[{string.Join(',', ids.Select(id => Game(id, noted.Contains(id))))}]");

        var list = new GameListData(7);
        // This first merge is the common state from which both copies start, and later changes are
        // judged against it.
        list.MergeFrom(List("abcdef", noted: ""));
        foreach (var id in "ab") list.Remove(list.Find("game_" + id)!);
        foreach (var id in "de")
        {
            var entry = list.Find("game_" + id)!;
            // Entries are replaced, not altered in place, so the list learns through Change which
            // of them were touched here.
            list.Change(entry, entry with { HasPlayed = true });
        }
        list.Add(new() { UniqueID = "g" });
        // The other copy has ended c and d, added h, and noted something about b and f.
        list.MergeFrom(List("abefh", noted: "bf"));
        // An end on either side wins over a note on the other, so b and d are gone. Notes on games
        // that go on survive from both sides, f from there and e from here. Entries taken from the
        // stored text come first, then those changed or added here.
        Assert.Equal(["f True", "h False", "e True", "g False"],
            list.GameList.Select(entry => $"{entry.UniqueID} {entry.HasPlayed}"));
    }
}

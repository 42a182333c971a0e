using System.Text;
using System.Text.Json.Nodes;
using Backend.Tests;
using Pictaro.Records;
using Pictaro.Turns;

namespace Journeys.Tests;

/// <summary>
/// A game whose turns are played by bare requests, as honestly as the program plays them, to bring it to the step
/// under test.
/// </summary>
/// <param name="place">Of two games that have crossed, the one that comes first by its id goes on.</param>
public sealed class RawGame(Player creator, Player second, string place = "")
{
    public const string Word = "TURTLE";

    readonly string key = place + Guid.NewGuid().ToString("N")[place.Length..24];
    readonly PlayerGameData[] seats = [new() { PlayerId = creator.Id }, new() { PlayerId = second.Id }];
    int streak = 1;

    public string Id => "game_" + key;
    public Player Second => second;

    /// <summary>The time of the last one; each that follows comes a second later.</summary>
    public int LastMove { get; set; } = 5;

    /// <summary>The creator is to draw, and the second player is told of the game.</summary>
    public async Task Begin()
    {
        await Store(creator, creator, GameMode.MODE_WORD_SELECTION, GameType.REGULAR_UNSENT);
        var command = $"CommandType-AddGame:UniqueID-{key}:SourceUserID-{creator.Id}";
        await creator.Save("inboxBlob", $$"""{"Creator":{{second.Id}},"Commands":"{{command}}"}""");
    }

    /// <summary>The creator has drawn, and anybody may take the second seat.</summary>
    public Task Offer() => Store(creator, new GameData(Id)
    {
        Creator = creator.Id,
        CurrentPlayer = TurnPlayer.PlayerTwo,
        GameMode = GameMode.MODE_PLAYBACK,
        GameType = GameType.UNASSIGNED,
        CurrentWord = Word,
        Players = [new() { PlayerId = creator.Id }, new()],
    });

    public async Task Draw(Player player)
    {
        Assert.Equal(200, (await player.Act("on_draw", Id, creator.Id, second.Id, 4, 0, 1)).Status);
        await StoreTrack(player, "Drawing", Assets.Bytes($"files/Bots/BotDrawPlaybacks/Easy/{Word}/1.bytes")!);
        LastMove++;
        await Store(player, player == creator ? second : creator, GameMode.MODE_PLAYBACK);
    }

    /// <summary>Solves the word, which lies backwards among the letters that were dealt.</summary>
    public async Task Guess(Player player)
    {
        var recorder = new GuessRecorder();
        recorder.Init();
        recorder.RecordCommand(new() { Type = GuessCommandType.SetTiles, StringTiles = "ELTRUTABCDFG" });
        for (var place = 0u; place < Word.Length; place++)
            recorder.RecordCommand(
                new() { Type = GuessCommandType.MoveTiles, SourceIndex = 11 - place, DestinationIndex = place });
        await StoreTrack(player, "Guessing", recorder.GuessingBuffer.Contents.ToArray());
        Assert.Equal(200, (await player.Act("on_guess", Id, creator.Id, second.Id, 4, 0, 1)).Status);
        streak++;
        LastMove++;
        seats.First(seat => seat.PlayerId == player.Id).CorrectNumGuessKey++;
        await Store(player, player, GameMode.MODE_WORD_SELECTION);
    }

    public async Task GiveUp(Player player)
    {
        Assert.Equal(200, (await player.Act("on_give_up", Id)).Status);
        streak = 1;
        await Store(player, player, GameMode.MODE_WORD_SELECTION);
    }

    public async Task Watch(Player player)
    {
        Assert.Equal(200, (await player.Act("on_playback", Id, creator.Id, second.Id)).Status);
        await Store(player, player, GameMode.MODE_GUESSING);
    }

    /// <summary>Only a player who waits can do it.</summary>
    public async Task Nudge(Player player)
    {
        var game = (await Stored())!;
        if (game.CurrentPlayer == TurnPlayer.PlayerOne == (player == creator)) return;
        game.LastNudgeTime = 6;
        await Store(player, game);
    }

    /// <summary>Gives other words to the player who is to draw. He stays at the same step.</summary>
    public async Task ChangeWords(Player player, string ids)
    {
        var game = (await Stored())!;
        game.Players.First(seat => seat.PlayerId == player.Id).RegularWordOptions = ids;
        await Store(player, game);
    }

    /// <summary>As another copy of the player's game would, in whose turn nothing was done.</summary>
    public Task Overtake(Player player, string record) =>
        StoreTrack(player, record == "drawingBlob" ? "Drawing" : "Guessing", [1, 2, 3]);

    /// <summary>Without a word to the other player.</summary>
    public Task Delete(Player player) =>
        player.Call("DELETE", "blob/gameBlob",
            $$$"""{"payload":{"ttl":0,"cas":"","value":"{{{Player.Base64($"{creator.Id},{Id}")}}}"}}""");

    /// <summary>None when it is gone.</summary>
    public async Task<GameData?> Stored()
    {
        if (await Read("gameBlob/gameId", Id, creator) is not { } record) return null;
        var game = new GameData(Id);
        game.MergeFrom(record["blob"]!.GetValue<string>());
        return game;
    }

    public Task<byte[]> StoredGuess(Player player) => ReadTrack("guessing", player);

    public Task<byte[]> StoredDrawing(Player player) => ReadTrack("drawing", player);

    async Task<byte[]> ReadTrack(string kind, Player player) =>
        Convert.FromBase64String(
            (await Read($"{kind}Blob/{kind}Key", $"{kind}_{key}", player))?["blob"]!.GetValue<string>() ?? "");

    async Task<JsonNode?> Read(string path, string name, Player owner) =>
        (await owner.Call("GET", $"blob/{path}/{name}/ownerId/{owner.Id}")).Entry(name, owner.Id)["data"];

    Task Store(Player writer, Player toMove, GameMode mode, GameType type = GameType.REGULAR) =>
        Store(writer, new GameData(Id)
        {
            Creator = creator.Id,
            CurrentPlayer = toMove == creator ? TurnPlayer.PlayerOne : TurnPlayer.PlayerTwo,
            GameMode = mode,
            GameType = type,
            CurrentStreak = streak,
            CurrentWord = Word,
            CurrentWordDifficulty = 1,
            CurrentWordReward = 4,
            LastMoveTime = LastMove,
            Players = seats,
        });

    async Task Store(Player writer, GameData game)
    {
        var text = Encoding.UTF8.GetString(Convert.FromBase64String(game.ToStringData()));
        await writer.Save("gameBlob", text, (await Read("gameBlob/gameId", Id, creator))?["cas"]);
    }

    async Task StoreTrack(Player player, string kind, byte[] track)
    {
        var small = kind.ToLowerInvariant();
        var name = $"{small}_{key}";
        var record = $$"""{"Creator":{{player.Id}},"{{kind}}Key":"{{name}}","{{kind}}Data":"{{Convert.ToBase64String(track)}}"}""";
        await player.Save(small + "Blob", record, (await Read($"{small}Blob/{small}Key", name, player))?["cas"]);
    }
}

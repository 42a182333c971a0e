using System.Globalization;

namespace Pictaro.Records;

/// <summary>Times are in seconds.</summary>
public sealed class GameData(string gameId) : BaseBlobData
{
    /// <summary>
    /// Ten turns a day for 27 years. Others could once write any number into a game, and each guess in it then spoilt
    /// the player's longest streak again.
    /// </summary>
    const int LongestPossible = 100_000;

    /// <summary>Each letter becomes a tile. A word of millions, from a stranger's server, would stop the window.</summary>
    const int LongestWord = 100;

    string others = "";

    public string GameId { get; set; } = gameId;
    public long CreationTime { get; set; }
    public long Creator { get; set; }
    public TurnPlayer CurrentPlayer { get; set; }

    /// <summary>Turns in a row that have gone well.</summary>
    public int CurrentStreak { get; set; } = 1;

    /// <summary>What it was before the last guess; 0 when that is unknown.</summary>
    public int PreviousStreak { get; set; }
    public string? CurrentWord { get; set; }
    public int CurrentWordDifficulty { get; set; }

    /// <summary>Experience.</summary>
    public int CurrentWordReward { get; set; }
    public GameMode GameMode { get; set; }
    public int LongestStreak { get; set; } = 1;

    /// <summary>When the last drawing was sent.</summary>
    public long LastMoveTime { get; set; }

    /// <summary>Always two; the creator comes first.</summary>
    public PlayerGameData[] Players { get; set; } = [new(), new()];
    public GameType GameType { get; set; }
    public bool IsSpecialWord { get; set; }

    /// <summary>"pt": the one in which its drawer plays. Empty in older games.</summary>
    public string WordLanguage { get; set; } = "";
    public GameSource GameSource { get; set; }

    /// <summary>Held back for an automatic start.</summary>
    public bool IsDxAutoStartReserved { get; set; }

    /// <summary>0 since the last drawing.</summary>
    public long LastNudgeTime { get; set; }

    /// <summary>None when the record names no player.</summary>
    internal PlayerGameData? PlayerToMove =>
        CurrentPlayer is TurnPlayer.PlayerOne or TurnPlayer.PlayerTwo ? Players[(int)CurrentPlayer - 1] : null;

    /// <summary>The last turn has gone well, or the streak begins anew.</summary>
    public void UpdateStreak(bool reset)
    {
        if (reset)
            CvTrackManager.Instance.LogMilestone("new_px_streak_end",
                Players[1].PlayerId.ToString(CultureInfo.InvariantCulture));
        PreviousStreak = CurrentStreak;
        CurrentStreak = reset ? 1 : CurrentStreak + 1;
        LongestStreak = Math.Max(LongestStreak, CurrentStreak);
    }

    public override string ToStringData() => RecordText.Write(Members.Write(List, others));

    public override void MergeFrom(string text)
    {
        if (RecordText.ReadObject(text) is { } json) others = Members.Read(json, List);
        if (CurrentWord is { Length: > LongestWord } endless) CurrentWord = endless[..LongestWord];
    }

    void List(Members m)
    {
        CreationTime = m.Number("CreationTime", CreationTime);
        CurrentPlayer = (TurnPlayer)m.Number("CurrentPlayer", (int)CurrentPlayer, missing: 0);
        Creator = m.Number("Creator", Creator);
        CurrentStreak = m.Other("CurrentStreak", CurrentStreak, streak => streak, ReadStreak);
        CurrentWord = m.Text("CurrentWord", CurrentWord);
        CurrentWordDifficulty = m.Number("CurrentWordDifficulty", CurrentWordDifficulty);
        CurrentWordReward = m.Number("CurrentWordReward", CurrentWordReward);
        GameId = m.Text("GameId", GameId);
        GameMode = m.Other("GameMode", GameMode, mode => mode.ToString(), ReadMode);
        LongestStreak = m.Other("LongestStreak", LongestStreak, streak => streak, ReadStreak);
        LastMoveTime = m.Number("LastMoveTime", LastMoveTime);
        GameType = (GameType)m.Number("GameType", (int)GameType, missing: 0);
        GameSource = (GameSource)m.Number("GameSource", (int)GameSource, missing: 0);
        IsDxAutoStartReserved = m.Flag("IsDxAutoStartReserved", IsDxAutoStartReserved);
        IsSpecialWord = m.Flag("IsSpecialWord", IsSpecialWord);
        WordLanguage = m.Text("WordLanguage", WordLanguage);
        LastNudgeTime = m.Number("LastNudgeTime", LastNudgeTime);
        PreviousStreak = m.Other("PreviousStreak", PreviousStreak, streak => streak, stored => ReadStreak(stored, 0));
        Players = m.Other(
            "Players", Players, players => players.Select(player => player.Write()).ToList(), ReadPlayers);
    }

    static int ReadStreak(object? stored) => ReadStreak(stored, 1);

    static int ReadStreak(object? stored, int least) =>
        stored is long streak && streak > least && streak <= LongestPossible ? (int)streak : least;

    static GameMode ReadMode(object? stored) =>
        Enum.TryParse<GameMode>(stored as string, out var mode) ? mode : default;

    /// <summary>Anything but two players leaves those who are there.</summary>
    PlayerGameData[] ReadPlayers(object? stored) =>
        stored is List<object?> { Count: 2 } seats ? [.. seats.Select(PlayerGameData.Read)] : Players;
}

/// <summary>One player's part in a game.</summary>
public sealed class PlayerGameData
{
    string others = "";

    /// <summary>0 while the seat is free.</summary>
    public long PlayerId { get; set; }
    public string? DrawingKey { get; set; }
    public string? GuessTrackKey { get; set; }

    /// <summary>Right guesses in this game.</summary>
    public int CorrectNumGuessKey { get; set; }
    public int WrongNumGuessKey { get; set; }
    public int NumGuesses => CorrectNumGuessKey + WrongNumGuessKey;

    /// <summary>The player has drawn or guessed in this game.</summary>
    public bool HasPlayed { get; set; }

    /// <summary>The other one has asked this player to go on.</summary>
    public bool NudgeStatus { get; set; }

    /// <summary>Ids of the words that this player may draw next, joined by ",".</summary>
    public string RegularWordOptions { get; set; } = "";

    /// <summary>The same for each category of the art book.</summary>
    public Dictionary<int, string> ArtBookWordOptions { get; set; } = [];

    /// <summary>The same for special words, by their keys.</summary>
    public string SpecialWordOptions { get; set; } = "";

    /// <summary>Those of them that the player has paid for.</summary>
    public string PaidWordOptions { get; set; } = "";

    /// <summary>He has paid for other regular words than the first.</summary>
    public bool HasRefreshedWords { get; set; }

    /// <summary>"CAT:0,2": where bombs have placed letters in the word that this player guesses.</summary>
    public string BombedPlaces { get; set; } = "";

    /// <summary>
    /// What was offered and paid for in another game is so in this one, unless the player has words here already. And
    /// whoever has played there has played here.
    /// </summary>
    internal void GoOnFrom(PlayerGameData other)
    {
        HasPlayed |= other.HasPlayed;
        if (RegularWordOptions != "") return;
        RegularWordOptions = other.RegularWordOptions;
        ArtBookWordOptions = other.ArtBookWordOptions;
        SpecialWordOptions = other.SpecialWordOptions;
        // What stays behind is lost with that game, and made up for.
        (PaidWordOptions, other.PaidWordOptions) = (other.PaidWordOptions, "");
        (HasRefreshedWords, other.HasRefreshedWords) = (other.HasRefreshedWords, false);
    }

    internal static PlayerGameData Read(object? stored)
    {
        var player = new PlayerGameData();
        player.others = Members.Read(stored as JsonObject ?? [], player.List);
        return player;
    }

    internal JsonObject Write() => Members.Write(List, others);

    void List(Members m)
    {
        PlayerId = m.Number("PlayerId", PlayerId);
        DrawingKey = m.Text("DrawingKey", DrawingKey);
        GuessTrackKey = m.Text("GuessTrackKey", GuessTrackKey);
        CorrectNumGuessKey = m.Number("CorrectNumGuessKey", CorrectNumGuessKey);
        WrongNumGuessKey = m.Number("WrongNumGuessKey", WrongNumGuessKey);
        NudgeStatus = m.Flag("NudgeStatus", NudgeStatus);
        RegularWordOptions = m.Text("RegularWordOptions", RegularWordOptions);
        ArtBookWordOptions = m.Other("ArtBookWordOptions", ArtBookWordOptions,
            WordOptions.ConvertArtBookWordOptionsDictToString,
            stored => WordOptions.ConvertArtBookWordOptionsStringToDict(stored as string));
        HasPlayed = m.Flag("HasPlayed", HasPlayed);
        SpecialWordOptions = m.Text("SpecialWordOptions", SpecialWordOptions);
        PaidWordOptions = m.Text("PaidWordOptions", PaidWordOptions);
        BombedPlaces = m.Text("BombedPlaces", BombedPlaces);
        HasRefreshedWords = m.Flag("HasRefreshedWords", HasRefreshedWords);
    }
}

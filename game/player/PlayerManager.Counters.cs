using System.Globalization;

namespace Pictaro.Player;

/// <summary>Counts what the player does, and remembers the latest words.</summary>
public sealed partial class PlayerManager
{
    const long LapserSeconds = 14 * 24 * 60 * 60;
    const long FriendsCheckSeconds = 2 * 24 * 60 * 60;

    /// <summary>The counters that grow by one.</summary>
    public enum PlayerAttributes
    {
        NumCorrectGuesses,
        NumFailGuesses,
        CurrentNumCorrectGuesses,
        CurrentNumFailGuesses,
        EasyWordsCount,
        MediumWordsCount,
        HardWordsCount,
        SpecialWordsCount,
        NumTurns,
    }

    /// <summary>How many words are remembered; 0 for none.</summary>
    public int LastDrawnWordsLimit { get; set; }
    public int LastGuessedWordsLimit { get; set; }

    /// <summary>When the counters of the day began; long ago when that is unknown.</summary>
    public DateTime CurrentDay =>
        DateTime.TryParseExact(Progress.CurrentDay, "s", CultureInfo.InvariantCulture, DateTimeStyles.None, out var day)
            ? day
            : new(2001, 1, 1);

    public void IncrementNumDrawings() => NumDrawings++;
    public void IncrementNumGames() => NumGamesPlayed++;

    public void IncrementPlayerAttributes(PlayerAttributes playerAttributes)
    {
        _ = playerAttributes switch
        {
            PlayerAttributes.NumCorrectGuesses => Progress.NumCorrectGuesses++,
            PlayerAttributes.NumFailGuesses => Progress.NumFailGuesses++,
            PlayerAttributes.CurrentNumCorrectGuesses => Progress.CurrentNumCorrectGuesses++,
            PlayerAttributes.CurrentNumFailGuesses => Progress.CurrentNumFailGuesses++,
            PlayerAttributes.EasyWordsCount => Progress.EasyWordsCount++,
            PlayerAttributes.MediumWordsCount => Progress.MediumWordsCount++,
            PlayerAttributes.HardWordsCount => Progress.HardWordsCount++,
            PlayerAttributes.SpecialWordsCount => Progress.SpecialWordsCount++,
            PlayerAttributes.NumTurns => Progress.NumTurns++,
            _ => 0,
        };
        if (playerAttributes == PlayerAttributes.HardWordsCount) Progress.HardDrawings++;
        Changed();
    }

    /// <summary>A new day begins, with the turn that has just been played.</summary>
    public void UpdateCurrentDay()
    {
        var progress = Progress;
        // The same in every language, or a change of language would end the counting of days.
        progress.CurrentDay = PXTimeUtil.CurrentTime().ToString("s", CultureInfo.InvariantCulture);
        progress.NumTurns = 1;
        progress.EasyWordsCount = progress.MediumWordsCount = progress.HardWordsCount = progress.SpecialWordsCount = 0;
        progress.CurrentNumCorrectGuesses = progress.CurrentNumFailGuesses = 0;
        Changed();
    }

    /// <summary>Whether it was longer than all before.</summary>
    public bool UpdateOverallLongestStreak(int streak)
    {
        if (streak <= OverallLongestStreak) return false;
        Progress.OverallLongestStreak = streak;
        Changed();
        return true;
    }

    public void AddToLastDrawnWords(string word) => Remember(Progress.LastDrawnWords, word, LastDrawnWordsLimit);
    public void AddToLastGuessedWords(string word) => Remember(Progress.LastGuessedWords, word, LastGuessedWordsLimit);

    public void ClearPlayedSoloLevels()
    {
        Progress.SoloLevelsPlayed.Clear();
        Changed();
    }

    public void AddToPlayedSoloLevels(int level)
    {
        Progress.SoloLevelsPlayed[ConvertInvariant.ToString(level)] = true;
        Changed();
    }

    /// <summary>Whether the player has been away for two weeks since this was last asked.</summary>
    public bool IsLapser()
    {
        var (last, now) = (Player.SessionTime, PXTimeUtil.SystemTimeInSeconds);
        Player.SessionTime = now;
        return last > 0 && now - last >= LapserSeconds;
    }

    /// <summary>True at most once in two days.</summary>
    public bool CanCheckLowEngagedFacebookFriends()
    {
        if (PXTimeUtil.SecondsSince(Player.FacebookFriendsLapserTime) < FriendsCheckSeconds) return false;
        Player.FacebookFriendsLapserTime = PXTimeUtil.SystemTimeInSeconds;
        return true;
    }

    void Remember(List<string> words, string word, int limit)
    {
        if (string.IsNullOrEmpty(word) || limit < 1) return;
        words.Add(word);
        if (words.Count > limit) words.RemoveRange(0, words.Count - limit);
        Changed();
    }
}

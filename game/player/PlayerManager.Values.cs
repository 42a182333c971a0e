/*
 * Gives the rest of the game typed access to the values in two records that PlayerManager holds.
 * Player and progress data come from PlayerBlob, and writes to them go through Changed, which only
 * marks the record dirty; the save beat sends it later. SoloLevelsPlayed is the exception and sets
 * no mark. Level, experience, badges and the suspension flag come from the secure record, which
 * has no setters here because the server changes it. AskWhetherSuspended is the one method here
 * that loads anything, and it replaces the held secure record only when the account turns out to
 * be suspended.
 */
namespace Pictaro.Player;

/// <summary>What the records say about the player. Whatever is set here is stored within seconds.</summary>
public sealed partial class PlayerManager
{
    /// <summary>
    /// Looked up through PlayerBlob at each use, because a load may put another record in its
    /// place; a reference kept from before would then write into a record that is no longer saved.
    /// </summary>
    PlayerData Player => PlayerBlob.Data.PlayerData;
    GameProgressData Progress => PlayerBlob.Data.GameProgressData;
    SecurePlayerBlobData Secure => SecurePlayerBlob.Data;

    public string PlayerName
    {
        get => Player.PlayerName ?? "";
        set
        {
            // The value is stored and marked before the event goes out, so a listener that reads
            // PlayerName gets the new one. Setting the same name again also marks the record and
            // raises the event.
            Player.PlayerName = value;
            Changed();
            EventsUtil.SafeInvoke(PlayerNameChanged, Log<PlayerManager>.Instance, value);
        }
    }

    public string PlayerEmailID
    {
        get => Player.PlayerEmailID ?? "";
        set
        {
            Player.PlayerEmailID = value;
            Changed();
            EventsUtil.SafeInvoke(PlayerEmailChanged, Log<PlayerManager>.Instance, value);
        }
    }

    /// <summary>Of the terms and the privacy policy that the player accepted.</summary>
    public int TOSPPVersion => Player.TOSPPVersion;
    public bool IsFacebookAlreadyConnected
    {
        get => Player.IsFacebookAlreadyConnected;
        set { Player.IsFacebookAlreadyConnected = value; Changed(); }
    }
    public string CCPAStatus => Player.CCPAStatus;
    public string RegionalAgeGateState => Player.RegionalAgeGateState;
    public long RegionalAgeGateCooldown => Player.RegionalAgeGateCooldown;
    public int DynamicPopupVersion
    {
        get => Player.DynamicPopupVersion;
        set { Player.DynamicPopupVersion = value; Changed(); }
    }
    public long SessionDayStartTime
    {
        get => Player.StatsSessionDayStartTime;
        set { Player.StatsSessionDayStartTime = value; Changed(); }
    }
    public long SessionDaySessionCount
    {
        get => Player.StatsSessionDaySessionCount;
        set { Player.StatsSessionDaySessionCount = value; Changed(); }
    }

    /// <summary>
    /// NumDrawings++ goes through the setter too: with 7 stored it reads 7, writes 8 and marks the
    /// record.
    /// </summary>
    public int NumDrawings { get => Progress.NumDrawings; set { Progress.NumDrawings = value; Changed(); } }
    public int NumGamesPlayed { get => Progress.NumGamesPlayed; set { Progress.NumGamesPlayed = value; Changed(); } }
    public int NumTurns => Progress.NumTurns;
    public int NumCorrectGuesses => Progress.NumCorrectGuesses;
    public int NumFailGuesses => Progress.NumFailGuesses;
    public int CurrentNumCorrectGuesses => Progress.CurrentNumCorrectGuesses;
    public int CurrentNumFailGuesses => Progress.CurrentNumFailGuesses;
    public int EasyWordsCount => Progress.EasyWordsCount;
    public int MediumWordsCount => Progress.MediumWordsCount;
    public int HardWordsCount => Progress.HardWordsCount;
    public int SpecialWordsCount => Progress.SpecialWordsCount;
    public int HardDrawings => Progress.HardDrawings;
    public int OverallLongestStreak => Progress.OverallLongestStreak;
    public string RollingAverageData => Progress.RollingAverageData ?? "";
    public IReadOnlyList<string> LastDrawnWords => Progress.LastDrawnWords;
    public IReadOnlyList<string> LastGuessedWords => Progress.LastGuessedWords;
    public IReadOnlyList<long> ExcludedPlayerIds => Progress.ExcludedPlayerIDs;
    public int CurrentWordDifficulty => Progress.CurrentWordDifficulty;
    public int CurrentWordDifficultyCount => Progress.CurrentWordDifficultyCount;

    /// <summary>What is set here waits for another change to be saved.</summary>
    public IReadOnlyDictionary<string, bool> SoloLevelsPlayed
    {
        get => Progress.SoloLevelsPlayed;
        set => Progress.SoloLevelsPlayed = new(value);
    }


    public bool IsAccountSuspended => Secure.AccountSuspendedFlag;
    public int Level => Secure.Level;
    public int MaxLevel => Secure.MaxLevel;
    public int PlayerXP => Secure.PlayerXP;
    public IReadOnlyDictionary<BadgeType, Dictionary<string, List<BadgeIcon>>> Badges => Secure.AllBadges;
    public IReadOnlyDictionary<FrameType, List<FrameIcon>> Frames => Secure.AllFrames;
    /// <summary>
    /// Hands out the dictionary of the held secure record itself. An entry added by a caller sets
    /// no dirty mark, and is gone from here once another secure record takes its place.
    /// </summary>
    public Dictionary<string, long> AdShownTimestampDict => Secure.AdShownTimestampDict;
    public Dictionary<int, ArtBookProgress> ArtBookProgressDict => Secure.ArtBookProgressDict;
    public int SelectedArtBookCategoryID => Secure.SelectedArtBookCategoryID;

    /// <summary>True when the way home is closed. Then the player is told, each time.</summary>
    public bool CheckForAccountSuspension()
    {
        if (IsAccountSuspended)
            PopupManager.Instance.Show("CSAccountSuspended", null,
                (_, _) => GameStateManager.Home(checkForPopups: true));
        return IsAccountSuspended;
    }

    /// <summary>In the middle of the game. Anything else in the wallet waits for whoever needs it.</summary>
    public async Task AskWhetherSuspended()
    {
        var stored = await BlobManager.LoadSecurePlayerBlob(Pid);
        // After an error or without a suspension the loaded record is dropped whole. If 50 coins
        // are held and 70 are stored, Coins still says 50 afterwards.
        if (stored.HasError || !stored.Data.AccountSuspendedFlag) return;
        // Must come before the check, which reads the flag from the held record and would
        // otherwise still find the old value.
        SecurePlayerBlob = stored;
        CheckForAccountSuspension();
    }

    public void UpdateTOSPPVersion(int tosppVersion)
    {
        Player.TOSPPVersion = tosppVersion;
        Changed();
    }

    public void UpdateCCPAStatus(string status)
    {
        Player.CCPAStatus = status;
        Changed();
    }

    public void UpdateRegionalAgeGateState(string state)
    {
        Player.RegionalAgeGateState = state;
        Changed();
    }

    public void UpdateRegionalAgeGateCooldown(long cooldown)
    {
        Player.RegionalAgeGateCooldown = cooldown;
        Changed();
    }

    public void UpdateRollingAverageData(string raData)
    {
        Progress.RollingAverageData = raData;
        Changed();
    }

    /// <summary>
    /// Adds to the ids already there, where the other updates replace the old value.
    /// </summary>
    public void UpdateExcludedPlayerIds(long playerId)
    {
        Progress.ExcludedPlayerIDs.Add(playerId);
        Changed();
    }

    public void UpdateCurrentWordDifficultyParams(int wordDifficulty, int difficultyCount)
    {
        (Progress.CurrentWordDifficulty, Progress.CurrentWordDifficultyCount) = (wordDifficulty, difficultyCount);
        Changed();
    }

    /// <summary>
    /// Several changes between two beats go out in one save. A save clears the mark before it
    /// sends, so a change made while it is under way sets it again and goes with the next one.
    /// While the record has no version, the mark alone leads to no save.
    /// </summary>
    void Changed() => PlayerBlob.IsDirty = true;
}

namespace Pictaro.Social;

// The player's own document, and what others' documents are told.
public sealed partial class FinderManager
{
    const string LastUpdated = "lastUpdatedTimestamp";
    const string ConcurrencyError = "Concurrent modification detected";
    const int MostRepetitions = 5;
    const float FirstPause = 0.25f;

    readonly TaskLock saves = new();

    /// <summary>
    /// What the server does not have yet. It outlives every failure, and every newer document that comes in between.
    /// </summary>
    readonly JsonObject unsaved = [];

    bool isInitializeForReloadOnAppResume;

    PlayerProfileDocument OwnDocument
    {
        get
        {
            var id = LambdaService.PlayerId;
            if (playerDocs.GetValueOrDefault(id) is { } known) return known;
            var document = new PlayerProfileDocument { PlayerID = id, PlayerName = PlayerProfileDocument.GivenName(id) };
            playerDocs[id] = document;
            return document;
        }
    }

    /// <summary>What others see of the player's progress, named as in his document.</summary>
    public static JsonObject OwnProgress
    {
        get
        {
            var player = PlayerManager.Instance;
            return new()
            {
                ["XP"] = player.PlayerXP,
                ["level"] = WordManager.Instance.CurrentLevel,
                ["drawingsCount"] = player.NumDrawings,
                ["hardWordsCount"] = player.HardDrawings,
                ["gamesCount"] = player.NumGamesPlayed,
                ["longestStreak"] = GameManager.GetOverallLongestStreak(),
                ["correctGuessCount"] = player.NumCorrectGuesses,
                ["failedGuessCount"] = player.NumFailGuesses,
            };
        }
    }

    /// <summary>
    /// Changes members of the player's own document, named as the server knows them. True once the server has them.
    /// What could not be saved, or was not meant to be yet, goes with the next save; without a connection that is as
    /// soon as it is back.
    /// </summary>
    public async Task<bool> UpdateSelfPlayerDocument(JsonObject changes, bool saveDoc = true)
    {
        foreach (var (key, value) in changes) unsaved[key] = value;
        // To the others it is when the player was there last, and an open window goes on without him.
        if (!Renewal.IsPlayerGone) unsaved[LastUpdated] = PXTimeUtil.SystemTimeInSeconds;
        OwnDocument.Update(unsaved);
        var player = PlayerManager.Instance;
        if (player.PlayerName == PlayerBlob.NoName && OwnDocument.PlayerName is { } name) player.PlayerName = name;
        return saveDoc && await saves.Lock(SaveOwnDocument);
    }

    /// <summary>Brings all of it up to date for the others.</summary>
    public void UpdateSelfProgress(bool saveDoc = true) =>
        UpdateSelfPlayerDocument(OwnProgress, saveDoc).LogIfAnyErrors(Log<FinderManager>.Instance, "UpdateSelfProgress");

    public void UpdateSelfPlayerDocumentOnGuess() => UpdateSelfPlayerDocument(new()
    {
        ["correctGuessCount"] = PlayerManager.Instance.NumCorrectGuesses,
        ["failedGuessCount"] = PlayerManager.Instance.NumFailGuesses,
        ["gamesCount"] = PlayerManager.Instance.NumGamesPlayed,
        ["longestStreak"] = PlayerManager.Instance.OverallLongestStreak,
        ["XP"] = PlayerManager.Instance.PlayerXP,
    }).LogIfAnyErrors(Log<FinderManager>.Instance, "UpdateSelfPlayerDocumentOnGuess");

    public Task UpdateSelfPlayerDocumentOnLevelCurveOrMaxLevelChange(bool saveDoc = true) => UpdateSelfPlayerDocument(
        new() { ["level"] = WordManager.Instance.CurrentLevel, ["XP"] = PlayerManager.Instance.PlayerXP }, saveDoc)
        .LogIfAnyErrors(Log<FinderManager>.Instance, "UpdateSelfPlayerDocumentOnLevelCurveOrMaxLevelChange");

    /// <summary>
    /// What art book and solo mode have brought is what the server says, also when the game was not there to see it.
    /// </summary>
    public void CheckForFinderAndSecureBlobSync()
    {
        if (GetPlayerDetails(LambdaService.PlayerId) is not { } document) return;
        var player = PlayerManager.Instance;
        // He is connected by another name, and somebody else has taken the one from before.
        var hasGivenName = document.PlayerName == PlayerProfileDocument.GivenName(document.PlayerID);
        if (document.DisplayName != "" && hasGivenName && !unsaved.ContainsKey("playerName")) player.GiveUpName();
        var changes = new JsonObject();
        if (!BadgeManager.Instance.IsProperSyncForBadges(BadgeType.ART_BOOK))
            changes[BadgeManager.Owned] = IconLists.GetBlobSaveObject(new BadgeMapping(document.AllBadgeIconsAchieved)
            {
                [BadgeType.ART_BOOK] = player.Badges.GetValueOrDefault(BadgeType.ART_BOOK) ?? [],
            });
        var frames = FrameManager.Instance;
        if (!frames.IsProperSyncForFrames(FrameType.ART_BOOK) || !frames.IsProperSyncForFrames(FrameType.SOLO_MODE))
            changes[FrameManager.Owned] = IconLists.GetBlobSaveObject(new FrameMapping(document.AllFrameIconsAchieved)
            {
                [FrameType.ART_BOOK] = player.Frames.GetValueOrDefault(FrameType.ART_BOOK) ?? [],
                [FrameType.SOLO_MODE] = player.Frames.GetValueOrDefault(FrameType.SOLO_MODE) ?? [],
            });
        if (changes.Count > 0)
            UpdateSelfPlayerDocument(changes).LogIfAnyErrors(Log<FinderManager>.Instance, "SecureRecordSync");
    }

    /// <summary>Saves what is not saved yet, and when the player was there last.</summary>
    public void ResaveFinderDoc() =>
        UpdateSelfPlayerDocument([]).LogIfAnyErrors(Log<FinderManager>.Instance, "ResaveFinderDoc");

    async Task<bool> SaveOwnDocument()
    {
        for (var repetition = 0; repetition < MostRepetitions; repetition++)
        {
            if (unsaved.Count == 0) return true; // a save before this one has taken everything along
            var sent = new JsonObject(unsaved);
            var result =
                await LambdaService.Instance.UpdateFinderDocument(OwnDocument.Version, OwnDocument.GetParams());
            if (result.IsSuccessful)
            {
                foreach (var (key, value) in sent)
                    if (unsaved.TryGetValue(key, out var now) && Equals(now, value)) unsaved.Remove(key);
                if (PlayerProfileDocument.Parse(result.Results) is { } saved) OnSuccessFullDocParse(saved);
                // Whoever takes his badge off has none there.
                foreach (var lost in sent.Keys.Where(key => sent[key] != null).Except(result.Results.Keys))
                    Log<FinderManager>.Error("The server keeps no \"{0}\" in the documents of players.", lost);
                return true;
            }
            if (result.ErrorInfo!.Message is "0" or "100" or "408")
            {
                NetworkManager.Instance.TryLater(ResaveFinderDoc);
                return false;
            }
            if (result.ErrorInfo.Message != ConcurrencyError) return false;

            // Somebody else was faster. His changes stay, and the player's own come on top.
            if (repetition > 0) await DelayRoutineManager.Instance.Delay(FirstPause * (1 << repetition));
            await LoadPlayerDocument(LambdaService.PlayerId, getUpdatedDoc: true);
        }
        NetworkManager.Instance.TryLater(ResaveFinderDoc);
        return false;
    }

    /// <summary>From here on the document is brought up to date whenever the game comes back to the front.</summary>
    public void InitializeForReloadOnAppResume() => isInitializeForReloadOnAppResume = true;

    public void OnApplicationPaused(bool paused)
    {
        if (!paused && isInitializeForReloadOnAppResume)
            ReloadAndSave().LogIfAnyErrors(Log<FinderManager>.Instance, "OnApplicationPaused");
    }

    async Task ReloadAndSave()
    {
        await LoadPlayerDocument(LambdaService.PlayerId, getUpdatedDoc: true);
        await UpdateSelfPlayerDocument([]);
    }

    /// <summary>
    /// Changes another player's document; the server takes from strangers only what the matchmaking needs. False when
    /// it could not be saved. If somebody else was faster, the newest document is there now, and the caller decides
    /// whether the change still makes sense.
    /// </summary>
    public async Task<bool> UpdateOtherPlayerDocument(
        PlayerProfileDocument document, JsonObject changes, ITagLogger? tagLogger = null,
        GameSource gameSource = default)
    {
        if (document.PlayerID == LambdaService.PlayerId) return await UpdateSelfPlayerDocument(changes);
        document = playerDocs.GetValueOrDefault(document.PlayerID) ?? document;
        document.Update(changes);
        var name = document.PlayerName;
        Tell("0-0 Updating doc of " + name);
        var result = await LambdaService.Instance.UpdateFinderDocument(document.Version, document.GetParams());
        if (result.IsSuccessful)
        {
            if (PlayerProfileDocument.Parse(result.Results) is { } saved) OnSuccessFullDocParse(saved);
            Tell($"0-0 Updated doc of {name} successfully");
        }
        else if (result.ErrorInfo!.Message == ConcurrencyError)
        {
            Tell($"0-0 Error in updating {name}'s doc, fetching latest doc first");
            await LoadPlayerDocument(document.PlayerID, getUpdatedDoc: true);
            Tell($"0-0 Latest updated doc of {name} fetched successfully");
        }
        return result.IsSuccessful;

        void Tell(string message) => tagLogger?.Log(gameSource.ToString(), message);
    }
}

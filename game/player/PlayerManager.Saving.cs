namespace Pictaro.Player;

/// <summary>Saves the player record a few seconds after every change, and at once when the game is put away.</summary>
public sealed partial class PlayerManager
{
    /// <summary>The one that is under way, or was last. It never fails.</summary>
    Task save = Task.CompletedTask;

    /// <summary>The last save has failed, and perhaps only its answer was lost.</summary>
    bool isLastSaveUnsettled;

    bool HasUnsavedChanges => PlayerBlob.IsDirty || !save.IsCompleted || isLastSaveUnsettled;

    /// <summary>Has the record saved with the next beat, or now.</summary>
    public void SavePlayerBlob(bool force)
    {
        PlayerBlob.IsDirty = true;
        if (force) SaveNow();
    }

    /// <summary>
    /// Saves on regular beats while the game is in use. When it no longer is, what has changed goes out at once.
    /// </summary>
    public void SetupPlayerBlobSave(bool applicationHasFocus)
    {
        saveBeat.HeartBeat -= SavePlayerBlob;
        if (applicationHasFocus) saveBeat.HeartBeat += SavePlayerBlob;
        else _ = SaveChanges();
    }

    /// <summary>Does nothing: the tracking counts the sessions.</summary>
    public void IncrementSessionAndSaveBlob() { }

    /// <summary>For whoever ends the session: afterwards everything is stored that can be.</summary>
    public async Task SaveChanges()
    {
        await save;
        SavePlayerBlob();
        await save;
    }

    void OnPaused(bool paused) => SetupPlayerBlobSave(!paused);

    void OnQuitting()
    {
        var end = SaveChanges();
        Engine.FinishBeforeEnd(() => end.IsCompleted);
    }

    /// <summary>
    /// Elsewhere he goes on with what was stored when he came there, and another save would throw him out of his turn. Only
    /// what he has just finished here, such as a drawing, is worth that.
    /// </summary>
    void SavePlayerBlob()
    {
        if (!Whereabouts.IsAsking) SaveNow();
    }

    void SaveNow()
    {
        // Without a version the record was never loaded, and an empty one must not take the place of the stored one.
        if (!save.IsCompleted || PlayerBlob.Cas == null || !HasUnsavedChanges) return;
        if (!NetworkManager.Instance.IsInternetAvailable || IsStillLoading) return;
        save = SafeBlobSave(PlayerBlob);
    }

    /// <summary>
    /// The record may still turn out to be another player's; only what he answers about terms and age is saved there.
    /// </summary>
    static bool IsStillLoading =>
        GameStateManager.Instance.Current<GameStateLoadingScreen>() && !ComplianceManager.IsAsking;

    async Task SafeBlobSave(PlayerBlob player)
    {
        try
        {
            if (isLastSaveUnsettled && !await SettleLastSave(player) || !player.IsDirty) return;
            // Changes from now on are for the next save.
            player.IsDirty = false;
            isLastSaveUnsettled = (await BlobManager.SavePlayerBlob(player)).HasError;
        }
        catch (Exception e)
        {
            isLastSaveUnsettled = true;
            Log<PlayerManager>.Error(e, "SavePlayerBlob");
        }
    }

    /// <summary>
    /// The stored record tells whether the failed save has landed: then it has another version. It also has one when
    /// the player has gone on elsewhere, which is not to be overwritten by something older. False then, and while the
    /// server cannot be asked.
    /// </summary>
    async Task<bool> SettleLastSave(PlayerBlob player)
    {
        var stored = await BlobManager.LoadPlayerBlob(Pid, create: false);
        if (stored.HasError || Whereabouts.IsElsewhere(player, stored)) return false;
        if (stored.Cas == player.Cas) player.IsDirty = true;
        player.Cas = stored.Cas;
        isLastSaveUnsettled = false;
        return true;
    }
}

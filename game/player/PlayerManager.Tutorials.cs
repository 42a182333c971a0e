namespace Pictaro.Player;

public sealed partial class PlayerManager
{
    /// <summary>Until the record is loaded, nobody knows what the player has seen.</summary>
    public bool KnowsTutorials => PlayerBlob is { Cas: not null };

    /// <summary>Base tutorials count as seen for players who are not to see them.</summary>
    public bool CheckFTUECompleted(string ftueName) =>
        (FTUEManager.Instance.IsBaseFTUE(ftueName) && !FTUEManager.Instance.IsFTUEOVRAActive)
        || (KnowsTutorials && Player.CompletedFTUES.Contains(ftueName));

    public void SetFTUECompleted(string ftueName)
    {
        if (!KnowsTutorials || CheckFTUECompleted(ftueName)) return;
        Player.CompletedFTUES.Add(ftueName);
        Changed();
    }

    /// <summary>Does nothing: what a player has seen is never shown to him again.</summary>
    public void ResetFTUE(string completedFTUE) { }
}

namespace Pictaro.Player;

/// <summary>The name under which others find the player. No two players have the same.</summary>
public sealed partial class PlayerManager
{
    const int NameTries = 4;

    string GivenName => "player_" + PlayerId;

    /// <summary>Empty for whoever still has the name that he was given.</summary>
    public string ChosenName => PlayerName == GivenName || PlayerName == PlayerBlob.NoName ? "" : PlayerName;

    public void UpdatePlayerName(string playerNameToSave)
    {
        Publish().LogIfAnyErrors(Log<PlayerManager>.Instance, "UpdatePlayerName");
        PlayerName = playerNameToSave;

        // The server keeps the old name when somebody else has taken the new one in the same moment.
        async Task Publish()
        {
            var finder = FinderManager.Instance;
            if (await finder.UpdateSelfPlayerDocument(new() { ["playerName"] = playerNameToSave })
                && finder.GetPlayerDetails(PlayerId)?.PlayerName is { } name && name != PlayerName)
                PlayerName = name;
        }
    }

    /// <summary>
    /// A name that somebody has gets a number, and another one after it. In the end the player's id makes the name.
    /// </summary>
    public async Task UpdatePlayerNameWithRetries(string playerName)
    {
        for (var tries = 0; tries < NameTries; tries++)
        {
            var found = await FinderManager.Instance.LoadPlayerDocumentByPlayerName(playerName, getUpdatedDoc: true);
            if (!found.IsSuccessful) break;
            if (found.SuccessValue is not { } owner || owner.PlayerID == PlayerId)
            {
                UpdatePlayerName(playerName);
                return;
            }
            playerName += Random.Shared.Next(100);
        }
        // Whether a name is free is unknown when the server does not answer; this one always is.
        UpdatePlayerName(GivenName);
    }
}

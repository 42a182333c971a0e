namespace Pictaro.Player;

/// <summary>The name under which others find the player. No two players have the same.</summary>
public sealed partial class PlayerManager
{
    const int NameTries = 4;

    string GivenName => PlayerProfileDocument.GivenName(PlayerId);

    /// <summary>Empty for whoever still has the name that he was given.</summary>
    public string ChosenName => PlayerName == GivenName || PlayerName == PlayerBlob.NoName ? "" : PlayerName;

    public void UpdatePlayerName(string playerNameToSave)
    {
        Publish().LogIfAnyErrors(Log<PlayerManager>.Instance, "UpdatePlayerName");
        PlayerName = playerNameToSave;

        // The server keeps the old name when somebody else has taken the new one in the same moment. Whoever has
        // another name by the time it answers keeps that.
        async Task Publish()
        {
            var finder = FinderManager.Instance;
            if (await finder.UpdateSelfPlayerDocument(new() { ["playerName"] = playerNameToSave })
                && finder.GetPlayerDetails(PlayerId)?.PlayerName is { } name
                && PlayerName == playerNameToSave && name != playerNameToSave)
                PlayerName = name;
        }
    }

    /// <summary>
    /// Whoever connects again may do so under another name. The one before is free then: it may be his sister's.
    /// </summary>
    public void GiveUpName() => PlayerName = GivenName;

    /// <summary>By the name that others see they look for him, and nobody else is to have it.</summary>
    public async Task TakeNameOf(FacebookUserInfo identity)
    {
        var letters = identity.UserName.Where(letter => !char.IsWhiteSpace(letter) && !char.IsPunctuation(letter));
        if (string.Concat(letters) is { Length: > 0 } name) await UpdatePlayerNameWithRetries(name);
    }

    /// <summary>
    /// A name that somebody has gets a number, and another one after it. In the end the player's id makes the name.
    /// </summary>
    public async Task UpdatePlayerNameWithRetries(string playerName)
    {
        for (var tries = 0; tries < NameTries; tries++)
        {
            var isTaken = await FinderManager.Instance.IsNameTaken(playerName);
            if (isTaken == null) break;
            if (isTaken == false)
            {
                UpdatePlayerName(playerName);
                return;
            }
            playerName += Random.Shared.Next(100);
        }
        // Whether a name is free is unknown when the server does not answer; this one always is. Whoever has chosen one
        // keeps it.
        if (ChosenName == "") UpdatePlayerName(GivenName);
    }
}

/*
 * Adds cards for blocked people and bots beneath the other search hits. Fill calls this only for a
 * search that is not empty, and the answer tells it to hide the no-matches text when a blocked
 * player was found.
 */
namespace Pictaro.Screens;

// Those whom the player has blocked: only a search for their names finds them, to let them come back.
public sealed partial class FriendsTabPage
{
    bool AddBlocked(string text, List<PlayerProfileDocument> found)
    {
        var blocked = friends.BlockListBlob.Data;
        var people = found.Where(player => blocked.ContainsPlayerId(player.PlayerID))
            .Select(player => (player.PlayerID, player.ShownName));
        // People are picked from the documents that the search found, but bots are matched by name
        // here. Ids without bot data drop out at OfType.
        var bots = blocked.GetAllPlayerIds().Select(BotManager.Instance.GetBotData).OfType<BotManager.BotData>()
            .Select(bot => (bot.BotMetaData.ID, bot.BotMetaData.Name))
            .Where(bot => bot.Name.Contains(text, StringComparison.InvariantCultureIgnoreCase));
        (long, string)[] all = [.. people, .. bots];
        foreach (var (id, name) in all) AddBlocked(id, name);
        return all.Length > 0;
    }

    void AddBlocked(long playerId, string name)
    {
        using var building = Scene.Build();
        var shown = Utils.formatPlayerName(name, TurnsMenuItem.NameLength);
        var card = friendsMenu.PlayerCard("Blocked_" + shown, shown, T("Blocked"), waiting: true);
        card.Portrait.ShowPlayer(playerId);
        card.Button.Text = T("Profile");
        card.Button.OnPointerUpEvent.AddListener(() => GameStateManager.GoToProfileOf(playerId));
    }
}

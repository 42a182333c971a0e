/*
 * Lets a player hide, block, remove, report or ignore others, and keeps his chat settings. Hiding
 * and blocking change the conversation, while ignoring, language and translation change the
 * caller's own settings, which are read by Tables.SettingsOf and stored under his id. Offenders
 * gives the players meant by hiding, blocking, reporting users and ignoring.
 */
namespace Pictaro.Backend.Talk;

sealed partial class ChatCall
{
    IReadOnlyList<string> Languages => server.Pages.Languages;

    /// <summary>
    /// The caller himself is dropped without an error, so nobody can block, hide, ignore or report
    /// himself by this list.
    /// </summary>
    IEnumerable<long> Offenders => Players("offensiveCVIDs").Where(player => player != caller);

    JsonObject Hide(bool hides)
    {
        var conversation = Open("read");
        var hidden = conversation.Hidden.GetValueOrDefault(caller, []);
        // Kept under the caller, so it changes nothing for other readers. Hiding somebody twice
        // has no further effect.
        conversation.Hidden[caller] = [.. hides ? hidden.Union(Offenders) : hidden.Except(Offenders)];
        Tables.Store(conversation);
        return Show(conversation);
    }

    JsonObject Block(bool blocks)
    {
        var conversation = Open("revoke");
        // Leaves just the players whose state differs from the one wanted, and never the creator.
        // With 7 blocked, blocking 7 and 8 gives 8 alone. The list has to be taken before Blocked
        // changes, since the query looks at it.
        var changed = Offenders
            .Where(player => player != conversation.Creator && conversation.Blocked.Contains(player) != blocks)
            .ToList();
        // Told first, so that whoever is shut out hears of it too.
        if (changed.Count > 0)
            Tell(conversation, blocks ? "blockUsers" : "unblockUsers");
        // Flips each one in the list: as they all differ from the wanted state, this adds them
        // when blocking and takes them out when unblocking. An unblocked player is not subscribed
        // again by this.
        conversation.Blocked.SymmetricExceptWith(changed);
        foreach (var player in changed)
            conversation.Remove(player);
        Tables.Store(conversation);
        return Show(conversation);
    }

    JsonObject RemovePlayers()
    {
        var conversation = Open("revoke");
        // The test itself removes, so the list holds those for whom Remove reported a change. The
        // creator cannot be removed.
        var removed = Players("cvids").FindAll(player => player != conversation.Creator && conversation.Remove(player));
        Tables.Store(conversation);
        // These are no longer subscribers, so they are named as listeners.
        Tell(conversation, "removePlayer", listeners: removed);
        if (removed.Count > 0)
            Tell(conversation, "removedPlayersFromChat", new() { ["cvid"] = Ids(removed) });
        return new() { ["conversationID"] = conversation.Id, ["removedCVIDs"] = Ids(removed) };
    }

    JsonObject ReportUsers()
    {
        var conversation = Open("read");
        foreach (var player in Offenders)
            Report(new() { ["reportedCvid"] = $"{player}" });
        return Show(conversation);
    }

    void Report(JsonObject report)
    {
        // The whole request is kept beside the reported player. The index reports_reported reads
        // reportedCvid out of this text, so the name of that member must stay.
        report["request"] = JsonNode.Parse(json.GetRawText());
        db.Run("INSERT INTO reports VALUES ($1, $2, $3, $4)", Guid.NewGuid().ToString("N"), caller,
            JsonText.Of(report), now);
    }

    /// <summary>Answers with all whom the caller ignores now.</summary>
    JsonObject Ignore(bool ignores)
    {
        var settings = Tables.SettingsOf(caller);
        var hasChanged = false;
        // The operator |= evaluates its right side even when hasChanged is true, so no player is
        // skipped. TryAdd keeps the time at which the ignoring began.
        foreach (var player in Offenders)
            hasChanged |= ignores ? settings.Ignored.TryAdd(player, now) : settings.Ignored.Remove(player);
        // Acknowledging nobody is how the list is read.
        if (hasChanged)
            Tables.Store(caller, settings);
        return Own(ShowIgnored(settings));
    }

    /// <summary>A player is not told who ignores him.</summary>
    JsonObject GetPreferences()
    {
        var settings = Tables.SettingsOf(caller);
        return Own(new() { ["ignoredUsers"] = ShowIgnored(settings), ["modifiedTime"] = settings.Modified });
    }

    static JsonObject ShowIgnored(ChatSettings settings) =>
        Keyed(settings.Ignored, player => player.Key, player => new JsonObject { ["beginTime"] = player.Value });

    JsonObject ListLanguages() => Keyed(Languages, language => language, _ => true);

    JsonObject SetLanguage() => json.Text("language") is { } language && Languages.Contains(language)
        ? ChangeSettings(settings => settings.Language = language)
        : throw BadInput("The language is not supported.");

    /// <summary>
    /// False is an answer too; just a missing flag is refused.
    /// </summary>
    JsonObject SetTranslation() => json.Flag("translationEnabled") is { } isWanted
        ? ChangeSettings(settings => settings.IsTranslated = isWanted)
        : throw BadInput("It is not said whether translations are wanted.");

    JsonObject ChangeSettings(Action<ChatSettings> change)
    {
        var settings = Tables.SettingsOf(caller);
        change(settings);
        Tables.Store(caller, settings);
        // Reads the settings anew, so the answer shows what was stored.
        return ShowSettings();
    }

    JsonObject ShowSettings()
    {
        var settings = Tables.SettingsOf(caller);
        return Own(new() { ["language"] = settings.Language, ["translationEnabled"] = settings.IsTranslated });
    }

    JsonObject Own(JsonObject value) => new() { [$"{caller}"] = value };
}

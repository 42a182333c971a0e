namespace Pictaro.Backend.Actions;

/// <summary>The actions of the quest and of the solo mode.</summary>
static class EventActions
{
    public static readonly Dictionary<string, Action<PlayerAction>> All = new()
    {
        ["on_milestone_completion"] = action => action.Catalogue.Quest.Complete(action),
        ["on_quest_task_skip"] = action => action.Catalogue.Quest.Skip(action),
        ["on_quest_event_completion"] = action => action.Catalogue.Quest.End(action),
        // Nothing hangs on it but the new token that tells the game it has arrived.
        ["on_quest_task_completion"] = _ => { },
        ["on_solo_normalmode_win"] = action => action.Catalogue.Solo.Win(action, free: false),
        ["on_solo_freemode_win"] = action => action.Catalogue.Solo.Win(action, free: true),
        ["on_solo_hint_reveal"] = action => action.Catalogue.Solo.PayHelp(action, "drawing_guide"),
        ["on_solo_word_reveal"] = action => action.Catalogue.Solo.PayHelp(action, "word_hint"),
    };
}

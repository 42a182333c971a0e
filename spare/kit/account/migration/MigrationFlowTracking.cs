/*
 * Turns the steps of a migration into counted tracking entries. Both MigrationStep overloads
 * translate their enum values through the name tables, add a step number and log under one counter
 * name, drawing on the same running count. The state overload gets its step number from
 * StepNumber, the action overload from a table.
 */
namespace Corvane.Account;

/// <summary>
/// The name tables below list their texts in the order of these members, so a member added or moved
/// here needs the same change there.
/// </summary>
public enum TrackMigrateState { Assign, Login, Migrate, Rollback }
public enum TrackMigrateInfo { Vovad5, Initiate, Fail, Fallback, Success, Cvis, None }
public enum TrackMigrateSource { Anon, Fb, Install, None }
public enum TrackMigrateAction { View, Click, Success, Fail }

/// <summary>Counts the steps of a migration.</summary>
public sealed class MigrationFlowTracking(TrackServiceBase trackService)
{
    const string Counter = "cvis_migration";

    static readonly TrackedNames<TrackMigrateState> states = new("unknown_migrate_state_choice",
        ["assign", "login", "migrate", "roll_back"]);
    static readonly TrackedNames<TrackMigrateInfo> infos = new("unknown_migrate_info_choice",
        ["vovad_5", "initiate", "fail", "fall_back", "success", "cvis", ""]);
    static readonly TrackedNames<TrackMigrateSource> sources = new("unknown_migrate_source_choice",
        ["anon", "fb", "new_install", ""]);
    static readonly TrackedNames<TrackMigrateAction> actions = new("unknown_migrate_action_choice",
        ["view", "click", "success", "fail"]);
    /// <summary>
    /// Success and Fail share step 3, as both end the flow.
    /// </summary>
    static readonly TrackedNames<TrackMigrateAction> actionSteps = new("-3",
        ["1", "2", "3", "3"]);

    /// <summary>
    /// Shared by both overloads and raised after use: the first entry of this instance carries 1,
    /// the next 2, whichever overload logs it.
    /// </summary>
    int count = 1;

    public void MigrationStep(TrackMigrateState state, TrackMigrateInfo info, TrackMigrateSource source,
        string? contextOrError = null) =>
        trackService.LogCount(Counter, count++,
            new(states[state], infos[info], sources[source], contextOrError, StepNumber(state, info)));

    /// <summary>
    /// The first two names are fixed; only the action chooses the third name and the step number.
    /// </summary>
    public void MigrationStep(TrackMigrateAction action, string? contextOrError = null) =>
        trackService.LogCount(
            Counter, count++, new("facebook_auth", "reconnect", actions[action], contextOrError, actionSteps[action]));

    /// <summary>
    /// Migrate goes from 2 on Initiate to 3 on Fail or Success and 4 on Fallback. Login with Cvis
    /// has an empty step on purpose of its case, not as an error.
    /// </summary>
    static string StepNumber(TrackMigrateState state, TrackMigrateInfo info)
    {
        switch (state, info)
        {
            case (TrackMigrateState.Assign, _) or (TrackMigrateState.Login, TrackMigrateInfo.Vovad5): return "1";
            case (TrackMigrateState.Login, TrackMigrateInfo.Cvis): return "";
            case (TrackMigrateState.Migrate, TrackMigrateInfo.Initiate): return "2";
            case (TrackMigrateState.Migrate, TrackMigrateInfo.Fail or TrackMigrateInfo.Success): return "3";
            case (TrackMigrateState.Migrate, TrackMigrateInfo.Fallback): return "4";
            case (TrackMigrateState.Rollback, _): return "5";
            // An undefined state gets -3 without a log entry. The default is left for defined
            // states with an info they do not expect, such as Login with Fail, which is logged
            // too.
            case var _ when !Enum.IsDefined(state): return "-3";
            default:
                Log<MigrationFlowTracking>.Error("Unexpected TrackMigrateInfo: {0} {1}", state, info);
                return "-3";
        }
    }
}

/*
 * Counts the steps of an account migration, and of a reconnect, on one counter. Both MigrationStep
 * overloads turn enum values into texts by using them as array indexes, and send these with a
 * running number. The step text comes from StepNumber for a migration and from a table for a
 * reconnect.
 */
using Corvane.Tracking;

namespace Corvane.Account;

public enum TrackMigrateState { Assign, Login, Migrate, Rollback }
public enum TrackMigrateInfo { Vovad5, Initiate, Fail, Fallback, Success, Cvis, None }
public enum TrackMigrateSource { Anon, Fb, Install, None }
public enum TrackMigrateAction { View, Click, Success, Fail }

/// <summary>Counts the steps of a migration.</summary>
public sealed class MigrationFlowTracking(TrackServiceBase trackService)
{
    const string Counter = "cvis_migration";

    /// <summary>
    /// The enum's value is the index, so a table needs the order and length of its enum: Rollback
    /// is 3 and gives "roll_back". An enum member without a text would throw
    /// IndexOutOfRangeException.
    /// </summary>
    static readonly string[] states = ["assign", "login", "migrate", "roll_back"];
    static readonly string[] infos = ["vovad_5", "initiate", "fail", "fall_back", "success", "cvis", ""];
    static readonly string[] sources = ["anon", "fb", "new_install", ""];
    static readonly string[] actions = ["view", "click", "success", "fail"];
    static readonly string[] actionSteps = ["1", "2", "3", "3"];

    /// <summary>
    /// Both overloads share it and raise it after use: the first call sends 1, the next 2.
    /// </summary>
    int count = 1;

    public void MigrationStep(TrackMigrateState state, TrackMigrateInfo info, TrackMigrateSource source, string? contextOrError = null) =>
        trackService.LogCount(Counter, count++, new(states[(int)state], infos[(int)info], sources[(int)source], contextOrError, StepNumber(state, info)));

    public void MigrationStep(TrackMigrateAction action, string? contextOrError = null) =>
        trackService.LogCount(Counter, count++, new("facebook_auth", "reconnect", actions[(int)action], contextOrError, actionSteps[(int)action]));

    /// <summary>
    /// The first matching arm decides. A pair without one, such as Login with Initiate, is logged
    /// as an error and still counted, with "-3" as its step.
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
            default:
                Log<MigrationFlowTracking>.Error("Unexpected TrackMigrateInfo: {0} {1}", state, info);
                return "-3";
        }
    }
}

namespace Corvane.Attribution;

/// <summary>Knows which services of attribution are switched on.</summary>
public interface IMMPToggleConfigAdapterBase
{
    Task<MMPToggleConfigResult> GetMMPToggleConfigAsync();
}

public sealed class MMPToggleConfigResult : Result
{
    public const string MMP_TOGGLE_CONFIG_KEY_ADJUST_ENABLED = "adjust_enabled";
    public const string MMP_TOGGLE_CONFIG_KEY_APPSFLYER_ENABLED = "appsflyer_enabled";

    public static readonly IReadOnlyDictionary<string, string?> defaultMMPToggleConfig = new Dictionary<string, string?>
    {
        [MMP_TOGGLE_CONFIG_KEY_ADJUST_ENABLED] = "True",
        [MMP_TOGGLE_CONFIG_KEY_APPSFLYER_ENABLED] = "True",
    };

    public static readonly MMPToggleConfigResult defaultMMPToggleConfigResult = new(defaultMMPToggleConfig);

    public MMPToggleConfigResult(IReadOnlyDictionary<string, string?> response) => Response = response;
    public MMPToggleConfigResult(ErrorInfo error) : base(error) { }

    public IReadOnlyDictionary<string, string?>? Response { get; }
}

/// <summary>
/// Asks for the switches, a few times if need be. A program has one such request at a time, which all trackers share.
/// </summary>
sealed class SwitchRequest
{
    readonly TaskCompletionSource<MMPToggleConfigResult> outcome = new();
    readonly IMMPToggleConfigAdapterBase adapter;
    readonly UATrackerSettings settings;
    readonly Func<TimeSpan, Task> wait;

    public SwitchRequest(IMMPToggleConfigAdapterBase adapter, UATrackerSettings settings, Func<TimeSpan, Task> wait)
    {
        this.adapter = adapter;
        this.settings = settings;
        this.wait = wait;
        InFlight = this;
        Attempt(0, settings.MMPToggleConfigRetryInitialDelay);
    }

    public static SwitchRequest? InFlight { get; private set; }
    public Task<MMPToggleConfigResult> Outcome => outcome.Task;

    /// <summary>The services behind it are taken down, so an answer might never come.</summary>
    public void GiveUp() => End(new(new ErrorInfo(message: "disposed")));

    void Attempt(int retries, TimeSpan delay)
    {
        if (!Outcome.IsCompleted) Ask().Callback(ended => Judge(Read(ended), retries, delay));
    }

    void Judge(MMPToggleConfigResult result, int retries, TimeSpan delay)
    {
        if (Outcome.IsCompleted) return;
        if (!result.IsSuccessful && retries < settings.MMPToggleConfigMaxRetries)
        {
            var longer = delay * settings.MMPToggleConfigRetryIntervalMultiplier;
            var next = longer < settings.MMPToggleConfigMaxRetryDelay ? longer : settings.MMPToggleConfigMaxRetryDelay;
            wait(delay).Callback(_ => Attempt(retries + 1, next));
            return;
        }
        if (!result.IsSuccessful) Log<UATracker>.Error("UATracker RequestMMPToggleConfig failed, result={0}", result);
        End(result);
    }

    Task<MMPToggleConfigResult> Ask()
    {
        try { return adapter.GetMMPToggleConfigAsync(); }
        catch (Exception e) { return Task.FromException<MMPToggleConfigResult>(e); }
    }

    static MMPToggleConfigResult Read(Task<MMPToggleConfigResult> ended)
    {
        if (ended.IsCompletedSuccessfully) return ended.Result;
        var error = ended.Exception?.InnerException ?? new TaskCanceledException();
        Log<UATracker>.Error("{0} exception {1}", "UATracker.RequestMMPToggleConfigAsync", error.Message);
        return new(new ErrorInfo(exception: error));
    }

    void End(MMPToggleConfigResult result)
    {
        if (InFlight == this) InFlight = null;
        outcome.TrySetResult(result);
    }
}

/// <summary>The switches are the variables of an experiment.</summary>
public sealed class MMPToggleConfigAdapter(OVRAService ovraService, OVRAEnvironment ovraEnvironment)
    : IMMPToggleConfigAdapterBase
{
    const string requestMMPConfig = "all_games_mmp_config";

    public Task<MMPToggleConfigResult> GetMMPToggleConfigAsync() =>
        ovraService.Assignments([requestMMPConfig], environment: ovraEnvironment).Callback(ended =>
        {
            if (ended.Exception?.InnerException is not { } error)
                return ParseMMPToggleConfigResultFromOVRAResults(ended.IsCanceled ? null : ended.Result);
            Log<MMPToggleConfigAdapter>.Error("MMPToggleConfigAdapter GetMMPToggleConfigAsync exception {0}",
                error.Message);
            return new(new ErrorInfo(message: error.Message));
        });

    static MMPToggleConfigResult ParseMMPToggleConfigResultFromOVRAResults(AssignmentsResult? answer)
    {
        if (answer is null) return Fail("received null response");
        if (!answer.IsSuccessful) return Fail($"{answer.ErrorInfo}");
        return answer.Assignments.GetValueOrDefault(requestMMPConfig) switch
        {
            null => Fail("missing experiment"),
            { IsSuccessful: false } => Fail("assignmentResult is null or assignmentResult is not successful"),
            { Variables.Count: 0 } => Fail("no values returned"),
            var assignment => new(assignment.Variables.ToDictionary(one => one.Key, string? (one) => one.Value)),
        };

        static MMPToggleConfigResult Fail(string why)
        {
            var message = $"{nameof(ParseMMPToggleConfigResultFromOVRAResults)} {why}";
            Log<MMPToggleConfigAdapter>.Error(message);
            return new(new ErrorInfo(message: message));
        }
    }
}

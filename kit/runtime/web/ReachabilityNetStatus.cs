/*
 * Turns a reachability function into the online status of the base class. The periodic check of
 * the base calls ActiveCheck, which sets Reachability; its setter passes the answer on to IsOnline
 * and raises an event for the kind of network. GetLatestOnlineStatus asks the function directly
 * while no periodic check is running.
 */
namespace Corvane.Runtime;

/// <summary>Online as long as the machine says that the network can be reached.</summary>
public class ReachabilityNetStatus : NetStatusBase
{
    readonly Func<Reachability> internetReachabilityFunc;
    Reachability reachability;
    bool monitoring;

    public ReachabilityNetStatus(Func<Reachability> internetReachabilityFunc, NetSettings settings,
        ThreadDispatcherBase threadDispatcher) : base(settings, threadDispatcher)
    {
        Preconditions.NotNull(internetReachabilityFunc, "internetReachabilityFunc");
        this.internetReachabilityFunc = internetReachabilityFunc;
    }

    public event EventHandler? LostReachability;
    public event EventHandler? GainedCarrierDataNet;
    public event EventHandler? GainedLocalAreaNet;

    public Reachability Reachability
    {
        get => IsUsable() ? reachability : Reachability.None;
        private set
        {
            if (!IsUsable())
                return;
            var changed = value != reachability;
            reachability = value;
            // Set even when nothing changed, since this also completes the first check. It comes
            // before the events below: on a loss, WentOffline and StatusChanged are raised first,
            // then LostReachability.
            IsOnline = value != Reachability.None;
            if (changed)
                Raise(value switch
                {
                    Reachability.None => LostReachability,
                    Reachability.LocalNetwork => GainedLocalAreaNet,
                    _ => GainedCarrierDataNet,
                });
        }
    }

    public override void StartPeriodicCheck()
    {
        // Set before the base starts, as its first check may run within that call.
        monitoring = true;
        base.StartPeriodicCheck();
    }

    public override void StopPeriodicCheck()
    {
        monitoring = false;
        base.StopPeriodicCheck();
    }

    /// <summary>Asks the machine when the periodic check does not.</summary>
    public bool GetLatestOnlineStatus()
    {
        // Sets IsOnline alone, so Reachability and its events stay with the periodic check. While
        // that runs, its last answer is returned without asking again.
        if (IsUsable() && !monitoring)
            IsOnline = internetReachabilityFunc() != Reachability.None;
        return IsOnline;
    }

    protected override Task ActiveCheck()
    {
        Reachability = internetReachabilityFunc();
        return Task.CompletedTask;
    }
}

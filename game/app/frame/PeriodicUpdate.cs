namespace Pictaro.App;

/// <summary>
/// The regular beats of the game. Each scene has its own: subscriptions to the beats of an earlier one are silent.
/// </summary>
public sealed class PeriodicUpdate : Component
{
    public static ManualHeartBeat PerSecondBeat { get; private set; } = new();
    public static ManualHeartBeat PerFrameBeat { get; private set; } = new();
    public static ManualHeartBeat ThreeSecondBeat { get; private set; } = new();
    public static ManualHeartBeat PerMinuteBeat { get; private set; } = new();

    /// <summary>Saves the player's record.</summary>
    public static ManualHeartBeat PlayerBlobSaveBeat { get; private set; } = new();

    protected override void Created()
    {
        Run(Beat(PerSecondBeat = new(), 1));
        Run(Beat(PerFrameBeat = new(), 0));
        Run(Beat(ThreeSecondBeat = new(), 3));
        Run(Beat(PerMinuteBeat = new(), 60));
        Run(Beat(PlayerBlobSaveBeat = new(), GameConstants.PlayerBlobSaveCycleInterval));
    }

    static IEnumerator<object?> Beat(ManualHeartBeat beat, float seconds)
    {
        var wait = new WaitSeconds(seconds);
        while (true)
        {
            yield return wait;
            beat.Pump();
        }
    }
}

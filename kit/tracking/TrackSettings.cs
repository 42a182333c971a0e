/*
 * Holds the settings of the tracking package and of its heartbeat as immutable records, each with
 * a mutable Builder that can start from an existing record. Build checks its input and gives null
 * instead of a record when the check fails, so callers have to handle null. The heartbeat interval
 * is kept as plain seconds and is checked only when BuildHeartbeatSettings turns it into settings
 * of its own.
 */
namespace Corvane.Tracking;

/// <summary>What the tracking package is built with.</summary>
public sealed record TrackSettings
{
    public BatchedTrackSettings BatchedTrackSettings { get; init; } = BatchedTrackSettings.DefaultBuilder.Build()!;

    /// <summary>Where what is not yet sent survives a restart. When empty, it does not.</summary>
    public string StoragePath { get; init; } = "";
    /// <summary>
    /// Null leaves the choice to the receiver; TrackServiceJson takes Vovad5 then.
    /// </summary>
    public StandardPropsStrategy? StandardPropsStrategy { get; init; }
    public string AppVersion { get; init; } = "";

    /// <summary>The program is a server and no player's.</summary>
    public bool InitializeForServer { get; init; }
    public int TrackHeartbeatIntervalSecs { get; init; } = TrackServiceConstants.TrackHeartbeatDefaultIntervalSecs;

    /// <summary>None when the interval is no time.</summary>
    internal TrackHeartbeatSettings? BuildHeartbeatSettings() => new TrackHeartbeatSettings.Builder
    {
        Interval = TimeSpan.FromSeconds(TrackHeartbeatIntervalSecs),
        InitializeForServer = InitializeForServer,
    }.Build();

    public sealed class Builder(TrackSettings? from = null)
    {
        /// <summary>
        /// Null in a builder made without a source, so it must be set before Build can succeed.
        /// </summary>
        public BatchedTrackSettings.Builder? BatchedTrackSettings { get; set; } =
            from is null ? null : new(from.BatchedTrackSettings);
        public string StoragePath { get; set; } = from?.StoragePath ?? "";
        public StandardPropsStrategy? StandardPropsStrategy { get; set; } = from?.StandardPropsStrategy;
        public string AppVersion { get; set; } = from?.AppVersion ?? "";
        public bool InitializeForServer { get; set; } = from?.InitializeForServer ?? false;
        public int TrackHeartbeatIntervalSecs { get; set; } =
            from?.TrackHeartbeatIntervalSecs ?? TrackServiceConstants.TrackHeartbeatDefaultIntervalSecs;

        /// <summary>
        /// Only the presence of the batch settings is checked here. An interval of 0 passes and
        /// shows up later as null from BuildHeartbeatSettings.
        /// </summary>
        public TrackSettings? Build() => !Given.All((BatchedTrackSettings, "TrackSettings")) ? null : new()
        {
            BatchedTrackSettings = BatchedTrackSettings!.Build()!,
            StoragePath = StoragePath,
            StandardPropsStrategy = StandardPropsStrategy,
            AppVersion = AppVersion,
            InitializeForServer = InitializeForServer,
            TrackHeartbeatIntervalSecs = TrackHeartbeatIntervalSecs,
        };
    }
}

/// <summary>
/// The interval is checked in the Builder; the constructor takes any value.
/// </summary>
public sealed record TrackHeartbeatSettings(TimeSpan Interval, bool InitializeForServer)
{
    public static readonly TrackHeartbeatSettings Default =
        new(TimeSpan.FromSeconds(TrackServiceConstants.TrackHeartbeatDefaultIntervalSecs), InitializeForServer: false);

    public sealed class Builder(TrackHeartbeatSettings from)
    {
        /// <summary>
        /// Starts from Default, so a caller sets only what differs.
        /// </summary>
        public Builder() : this(Default) { }

        public TimeSpan Interval { get; set; } = from.Interval;
        public bool InitializeForServer { get; set; } = from.InitializeForServer;

        /// <summary>
        /// Zero is refused as well as negative time: 1 second passes, 0 gives null.
        /// </summary>
        public TrackHeartbeatSettings? Build() =>
            Preconditions.True(Interval > TimeSpan.Zero, "Interval > TimeSpan.Zero")
                ? new(Interval, InitializeForServer) : null;
    }
}

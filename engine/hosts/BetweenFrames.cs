using System.Reflection;

namespace Vaelo;

/// <summary>
/// Where the program that drives a <see cref="HeadlessHost"/> is while no frame runs. What it calls of the game there
/// goes on in a frame, as if it had begun in one. Its own awaits cannot wait for that: it runs the frames.
/// </summary>
public sealed class BetweenFrames : SynchronizationContext
{
    static readonly Assembly engine = typeof(Engine).Assembly;
    static readonly Assembly? driver = Assembly.GetEntryAssembly();

    /// <summary>One for each host, there before the host is.</summary>
    static volatile BetweenFrames ofThisHost = new();

    BetweenFrames() { }

    bool IsOver => this != ofThisHost;

    /// <summary>
    /// A host does this for whoever makes it. That does not reach the caller of an async method, who has to ask.
    /// </summary>
    public static void Enter() => SetSynchronizationContext(ofThisHost);

    /// <summary>What the game still waits for does not go on, least of all in the frames of the next host.</summary>
    internal static void End()
    {
        ofThisHost = new();
        SetSynchronizationContext(null);
    }

    public override void Post(SendOrPostCallback d, object? state)
    {
        var awaiting = Era.AwaitingMethod(state)?.Assembly;
        if (awaiting == driver) GoOnDriving(() => d(state));
        else if (IsBuiltOnEngine(awaiting)) GoOnInFrame(() => d(state));
        else base.Post(d, state);
    }

    static void GoOnDriving(Action step)
    {
        // What a frame has ended must not run beside that frame.
        if (Current is Era)
        {
            step();
            return;
        }
        ThreadPool.QueueUserWorkItem(_ =>
        {
            Enter();
            step();
        });
    }

    void GoOnInFrame(Action step)
    {
        if (IsOver) return;
        if (Current is Era) step();
        else Engine.Post(() => GoOnInFrame(step));
    }

    static bool IsBuiltOnEngine(Assembly? assembly) =>
        assembly == engine || assembly?.GetReferencedAssemblies().Any(used => used.FullName == engine.FullName) == true;
}

using System.Reflection;

namespace Vaelo;

/// <summary>
/// The time of one scene. What is awaited in it comes back to a frame, whatever thread it ended on. Once the scene is
/// left, the code that built it does not go on: the world in which it began is gone. Libraries finish their work.
/// </summary>
public sealed class Era : SynchronizationContext
{
    readonly Assembly? program;
    volatile bool isOver;

    Era(Assembly? program) => this.program = program;

    public static new Era Current { get; private set; } = new(null);

    /// <summary>Whether a step that was handed over in this era is not to be taken any more.</summary>
    public bool HasEndedFor(Delegate step) => isOver && step.Method.Module.Assembly == program;

    public override void Post(SendOrPostCallback d, object? state) => Engine.Post(() =>
    {
        if (!isOver || AwaitingMethod(state)?.Assembly != program) d(state);
    });

    public override void Send(SendOrPostCallback d, object? state)
    {
        if (Engine.IsMainThread)
        {
            d(state);
            return;
        }
        using var done = new ManualResetEventSlim();
        Engine.Post(() =>
        {
            try
            {
                d(state);
            }
            finally
            {
                done.Set();
            }
        });
        done.Wait();
    }

    /// <summary>A scene of this program is about to be built; of none when the engine starts.</summary>
    internal static void Begin(Assembly? program)
    {
        Current = new(program);
        Enter();
    }

    /// <summary>What the program still begins while its scene is taken down is over before it has begun.</summary>
    internal static void End()
    {
        if (Current is not { program: { } program, isOver: false }) return;
        Current.isOver = true;
        Current = new(program) { isOver = true };
        Enter();
    }

    /// <summary>
    /// Before each step of a frame. An await goes on unasked when its task ends in its own era, and an async method
    /// that has ended the era puts the old one back as it returns.
    /// </summary>
    internal static void Enter()
    {
        if (SynchronizationContext.Current is Era era && era != Current) SetSynchronizationContext(Current);
    }

    /// <summary>
    /// The runtime posts the box of an async method; its last type argument is the method's state machine.
    /// </summary>
    internal static Type? AwaitingMethod(object? posted) =>
        (posted is Delegate step ? step.Target : posted)?.GetType().GenericTypeArguments.LastOrDefault();
}

/*
 * Hands out the finished services by type and takes them down at the end. Get only looks into the
 * state that the Initializer has filled and does not build anything. A service enters the creation
 * stack after those its factory asked for, so Dispose, which pops from the top, reaches it before
 * them.
 */
namespace Corvane.Core;

/// <summary>The application as its services see it.</summary>
public sealed record CvkSettings(string AppId, string AppVersion);

/// <summary>
/// The container: every service once, built together by <see cref="Builder.Build"/> in the order in which their types
/// were first registered, and torn down newest first.
/// </summary>
public sealed partial class Cvk : IDisposable
{
    public delegate T Factory<out T>(Initializer init);
    public delegate T Decorator<T>(Initializer init, T service);

    readonly CvkState state;

    Cvk(CvkState state) => this.state = state;

    public T Get<T>() => (T)Get(typeof(T))!;

    public object? Get(Type type)
    {
        ArgumentNullException.ThrowIfNull(type);
        // Only the exact type matches: a service registered under an interface is not found under
        // its class. A service that is null is returned as null.
        return state.Instances.TryGetValue(type, out var service) ? service : throw NotRegistered(type);
    }

    public void Dispose()
    {
        // Popping empties the stack, so a second Dispose finds nothing to do.
        while (state.InstancesCreatedOrder.TryPop(out var created))
        {
            var (type, service) = created;
            var actions = state.InstancesDisposalActions.GetValueOrDefault(type, []);
            // The action added last runs first, and all of them run before the service's own
            // Dispose, while it is still usable.
            for (var i = actions.Count - 1; i >= 0; i--)
            {
                // A failure is logged and the loop goes on, so one service cannot keep the others
                // from being disposed.
                try { actions[i](); }
                catch (Exception e)
                {
                    Log<Cvk>.Error(e, "Exception thrown during registered disposal action {0} of {1}: {2}", type.Name,
                        service?.GetType().Name, e.Message);
                }
            }
            actions.Clear();
            try { (service as IDisposable)?.Dispose(); }
            catch (Exception e)
            {
                Log<Cvk>.Error(e, "Exception thrown during disposal {0} of {1}: {2}", type.Name,
                    service?.GetType().Name, e.Message);
            }
        }
        // Cleared last, so that disposal code can still get other services by type; afterwards Get
        // throws for all types.
        state.Instances.Clear();
        state.InstancesDisposalActions.Clear();
    }

    static Exception NotRegistered(Type type) =>
        new InvalidOperationException(
            "Attempting to get " + type.Name + " which has not been registered with set or set factory");

    /// <summary>What the built container and the context kept by its factories share.</summary>
    internal sealed class CvkState
    {
        public Dictionary<Type, object?> Instances { get; } = [];
        public Stack<(Type Type, object? Service)> InstancesCreatedOrder { get; } = [];
        public Dictionary<Type, List<Action>> InstancesDisposalActions { get; } = [];

        /// <summary>
        /// Actions are kept per type, whether or not it is registered. Those of a type that is not
        /// built are dropped without being run.
        /// </summary>
        public void OnDispose(Type type, Action action)
        {
            ArgumentNullException.ThrowIfNull(type);
            ArgumentNullException.ThrowIfNull(action);
            if (!InstancesDisposalActions.TryGetValue(type, out var actions))
                InstancesDisposalActions[type] = actions = [];
            actions.Add(action);
        }
    }
}

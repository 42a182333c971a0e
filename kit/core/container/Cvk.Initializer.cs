namespace Corvane.Core;

public sealed partial class Cvk
{
    /// <summary>
    /// Given to factories and decorators: builds on demand what they ask for. May be kept to look services up later.
    /// </summary>
    public sealed class Initializer
    {
        readonly Builder builder;
        readonly CvkState state;
        readonly Stack<Type> cycleStack = [];

        internal Initializer(Builder builder, CvkState state) => (this.builder, this.state) = (builder, state);

        public static event Action<string>? OnTypeConstructionStarted;
        public static event Action<string>? OnTypeConstructionFinished;

        public T Get<T>() => (T)Get(typeof(T))!;

        public object? Get(Type type)
        {
            ArgumentNullException.ThrowIfNull(type);
            if (state.Instances.TryGetValue(type, out var service)) return service;
            if (!builder.Factories.TryGetValue(type, out var factory)) throw NotRegistered(type);
            if (cycleStack.Contains(type))
                throw new InvalidOperationException("Cycle detected when executing factory for " + type.Name + "\n"
                    + string.Join(" -> ", cycleStack.Append(type).Select(each => each.Name)));

            Announce(OnTypeConstructionStarted, type);
            cycleStack.Push(type);
            try
            {
                service = factory(this);
                foreach (var decorator in builder.Decorators.GetValueOrDefault(type, []))
                    service = decorator(this, service);
                state.Instances.Add(type, service);
                state.InstancesCreatedOrder.Push((type, service));
            }
            finally
            {
                cycleStack.Pop();
            }
            Announce(OnTypeConstructionFinished, type);
            return service;
        }

        /// <summary>Undoes what a factory or decorator did, before the service of that type is disposed.</summary>
        public void OnDispose<T>(Action action) => OnDispose(typeof(T), action);
        public void OnDispose(Type type, Action action) => state.OnDispose(type, action);

        static void Announce(Action<string>? handlers, Type type)
        {
            try { handlers?.Invoke(type.FullName ?? type.Name); }
            catch (Exception)
            {
                // Whoever watches the construction must not disturb it.
            }
        }
    }
}

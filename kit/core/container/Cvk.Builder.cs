/*
 * Gathers what a container needs and then builds it. Register creates a package, registers those
 * it lists and lets its Init add to the tables; Set and SetFactory may also be called directly.
 * Build gives the builder and its state to an Initializer, asks it for each registered type and
 * wraps the same state in a Cvk. The Initializer reads the factories and decorators at the moment
 * it needs them, not from a copy.
 */
namespace Corvane.Core;

public sealed partial class Cvk
{
    /// <summary>
    /// Collects one factory per service type, with its decorators and disposal actions. Used for one container.
    /// </summary>
    public sealed class Builder
    {
        public interface ITypeLocator
        {
            IEnumerable<Type> GetTypes();
        }

        sealed class DefaultTypeLocator : ITypeLocator
        {
            /// <summary>
            /// GetExportedTypes is not supported by dynamic assemblies, so they are left out. It
            /// gives public types only, so internal packages have to be registered by hand.
            /// </summary>
            public IEnumerable<Type> GetTypes() =>
                AppDomain.CurrentDomain.GetAssemblies().Where(assembly => !assembly.IsDynamic)
                    .SelectMany(assembly => assembly.GetExportedTypes());
        }

        internal OrderedDictionary<Type, Dependency> Dependencies { get; } = [];
        // Keeps the place at which a type was first registered when its factory is replaced.
        internal OrderedDictionary<Type, Factory<object?>> Factories { get; } = [];
        internal Dictionary<Type, List<Decorator<object?>>> Decorators { get; } = [];
        /// <summary>
        /// Shared with the Initializer and the Cvk, so disposal actions added before or during the
        /// build reach Dispose. A second Build would find the services of the first in it, hence
        /// one container per builder.
        /// </summary>
        readonly CvkState state = new();

        /// <summary>
        /// The settings become a service like the others, so factories can ask for CvkSettings.
        /// </summary>
        public Builder(CvkSettings settings) => Set(settings);

        /// <summary>
        /// Registers a package after everything it builds on, so that it may replace what those have set.
        /// </summary>
        public Builder Register<T>() where T : Dependency => Register(typeof(T));

        public Builder Register(Type type)
        {
            if (Dependencies.ContainsKey(type)) return this;
            // The package needs a public constructor without parameters.
            var dependency = (Dependency)Activator.CreateInstance(type)!;
            // Stored before its needs are visited, or two packages that list each other would
            // recurse without end. If A and B do so and A is registered first, B runs Init before
            // A.
            Dependencies.Add(type, dependency);
            foreach (var needed in dependency.Dependencies) Register(needed);
            dependency.Init(this);
            return this;
        }

        public void RegisterAll(ITypeLocator? locator = null)
        {
            // Abstract classes cannot be created; this also passes over the generic Dependency
            // forms.
            foreach (var type in (locator ?? new DefaultTypeLocator()).GetTypes())
                if (type.IsSubclassOf(typeof(Dependency)) && !type.IsAbstract) Register(type);
        }

        public void Set<T>(T instance) => Set(typeof(T), instance);
        /// <summary>
        /// A finished instance is treated like a built one: decorators are applied to it, and the
        /// container disposes it.
        /// </summary>
        public void Set(Type type, object? instance) => SetFactory(type, _ => instance);

        public void SetFactory<T>(Factory<T> factory)
        {
            ArgumentNullException.ThrowIfNull(factory);
            // The lambda is needed for value types: their Factory<T> does not convert to
            // Factory<object?>, so the result is boxed here.
            SetFactory(typeof(T), init => factory(init));
        }

        public void SetFactory(Type type, Factory<object?> factory)
        {
            ArgumentNullException.ThrowIfNull(type);
            ArgumentNullException.ThrowIfNull(factory);
            Factories[type] = factory;
        }

        public void AddDecorator<T>(Decorator<T> decorator)
        {
            ArgumentNullException.ThrowIfNull(decorator);
            AddDecorator(typeof(T), (init, service) => decorator(init, (T)service!));
        }

        public void AddDecorator(Type type, Decorator<object?> decorator)
        {
            ArgumentNullException.ThrowIfNull(type);
            ArgumentNullException.ThrowIfNull(decorator);
            if (!Decorators.TryGetValue(type, out var decorators)) Decorators[type] = decorators = [];
            // Decorators run in the order added, each on the result of the one before. They
            // survive a replaced factory, and without a factory for the type they are not called.
            decorators.Add(decorator);
        }

        public bool RemoveDecorators<T>() => RemoveDecorators(typeof(T));
        public bool RemoveDecorators(Type type) => Decorators.Remove(type);

        public void OnDispose<T>(Action action) => OnDispose(typeof(T), action);
        public void OnDispose(Type type, Action action) => state.OnDispose(type, action);

        /// <summary>
        /// Builds every registered service. With validation, packages that need each other are checked first.
        /// </summary>
        public Cvk Build(bool validateDependencyUnions)
        {
            if (validateDependencyUnions) ValidateDependencyUnions();
            var init = new Initializer(this, state);
            // The keys are copied so that a factory may register more types without breaking the
            // loop; such a late type is built only when something asks for it. Types already built
            // as a need of another come straight from the state.
            foreach (var type in Factories.Keys.ToArray()) init.Get(type);
            return new Cvk(state);
        }

        void ValidateDependencyUnions()
        {
            foreach (var type in Dependencies.Keys)
            {
                foreach (DependencyUnionExpectedAttribute union in type.GetCustomAttributes(
                    typeof(DependencyUnionExpectedAttribute), false))
                {
                    var (present, needed) = (union.IfPresentDependencyClassName, union.ThenRequiredDependencyClassName);
                    // Only one case counts: the first package is there and the second is not. A
                    // required union then stops the build with an exception, a suggested one just
                    // warns.
                    if (!IsRegistered(present) || IsRegistered(needed)) continue;
                    var text = $"The class {type.Name} {(union.IsRequired ? "requires" : "suggests")} {needed} if {present} is registered. "
                        + $"Please either register the package {union.ThenRequiredPackageName} containing {needed} "
                        + $"or remove the package {union.IfPresentPackageName} containing {present}";
                    if (union.IsRequired) throw new InvalidOperationException(text);
                    Log<Cvk>.Warn(text + " to remove this warning.");
                }
            }
        }

        /// <summary>
        /// Compares the bare class name without regard to case, so classes of the same name in
        /// different namespaces count as the same.
        /// </summary>
        bool IsRegistered(string className) =>
            Dependencies.Keys.Any(type => type.Name.Equals(className, StringComparison.OrdinalIgnoreCase));
    }
}

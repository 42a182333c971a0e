namespace Pictaro.App;

/// <summary>How one manager is made and when it is taken down.</summary>
sealed record ManagerPlace(Type Type, int Disposed, Func<object> Make)
{
    public const int Never = int.MaxValue;

    public static ManagerPlace Plain<T>(int disposed, Func<T> make) where T : class => new(typeof(T), disposed, make);

    /// <summary>For managers that take a package.</summary>
    public static ManagerPlace Plain<T>(int disposed, Func<PackageProviderCvk, T> make) where T : class =>
        new(typeof(T), disposed, () => make(Game.Cvk));

    /// <summary>A component on a scene object of its own, which goes with the scene.</summary>
    public static ManagerPlace OnObject<T>(int disposed, string name) where T : Component, new() =>
        new(typeof(T), disposed, () => new SceneObject(name).Add<T>());
}

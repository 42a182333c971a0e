namespace Pictaro.App;

/// <summary>The running game. Both are missing before the start and while the game restarts.</summary>
public static class Game
{
    public static GameClasses? Instance { get; internal set; }

    /// <summary>The services of the kit.</summary>
    public static PackageProviderCvk? Cvk { get; internal set; }

    /// <summary>The one manager of this class; its own "Instance" asks here.</summary>
    public static T? Get<T>() where T : class => Instance?.Get<T>();
}

namespace Pictaro.App;

/// <summary>
/// The running game. Its code may take it for granted: what a game has begun does not go on after its end (see
/// <see cref="Era"/>).
/// </summary>
public static class Game
{
    static GameClasses? classes;
    static PackageProviderCvk? cvk;

    public static GameClasses Instance
    {
        get => classes ?? throw Missing<GameClasses>();
        internal set => classes = value;
    }

    /// <summary>The services of the kit.</summary>
    public static PackageProviderCvk Cvk
    {
        get => cvk ?? throw Missing<PackageProviderCvk>();
        internal set => cvk = value;
    }

    /// <summary>False before the kit's packages are built, and between two games.</summary>
    public static bool IsRunning => cvk != null;

    /// <summary>The one manager of this class; its own "Instance" asks here.</summary>
    public static T Get<T>() where T : class => classes?.Find<T>() ?? throw Missing<T>();

    /// <summary>For the few that may be called while the managers are still being made.</summary>
    public static bool Has<T>() where T : class => classes?.Find<T>() != null;

    internal static void Forget()
    {
        classes = null;
        cvk = null;
    }

    static InvalidOperationException Missing<T>() => new($"There is no {typeof(T).Name}: no game has made one.");
}

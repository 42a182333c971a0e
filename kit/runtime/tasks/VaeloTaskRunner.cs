/*
 * Supplies the one component on which VaeloTaskUtil runs its routines. The provider hands it out
 * as an interface, creates it at the first request and, after Cleanup, again at the next.
 */
namespace Corvane.Runtime;

public interface IVaeloTaskRunner
{
    Routine RunCoroutine(IEnumerator<object?> coroutine);
}

/// <summary>Carries the routines that belong to no object, from scene to scene.</summary>
public sealed class VaeloTaskRunnerComponent : Component, IVaeloTaskRunner
{
    static VaeloTaskRunnerComponent? instance;

    public static VaeloTaskRunnerComponent GetOrCreateInstance()
    {
        // An instance that is no longer alive counts as none, so a new carrier is built and the
        // field overwritten.
        if (instance.Alive() is { } living) return living;
        var carrier = new SceneObject("Vaelo Task Runner");
        carrier.KeepAcrossScenes();
        return instance = carrier.Add<VaeloTaskRunnerComponent>();
    }

    public static void Cleanup()
    {
        // Destroys the whole carrier object, not just the component, or empty carriers would pile
        // up across scenes.
        instance.Alive()?.Object.DestroyNow();
        instance = null;
    }

    public Routine RunCoroutine(IEnumerator<object?> coroutine) => Run(coroutine);
}

public static class VaeloTaskRunnerProvider
{
    public static IVaeloTaskRunner GetOrCreateInstance() => VaeloTaskRunnerComponent.GetOrCreateInstance();
    public static void Cleanup() => VaeloTaskRunnerComponent.Cleanup();
}

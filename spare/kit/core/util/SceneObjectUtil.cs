namespace Corvane.Core;

public static class SceneObjectUtil
{
    /// <summary>The object, then everything below it, also what is hidden.</summary>
    public static void RecurseSceneObjects(SceneObject sceneObject, Action<SceneObject> action)
    {
        action(sceneObject);
        foreach (var child in sceneObject.Children) RecurseSceneObjects(child, action);
    }

    public static void GetComponentsInChildren<T>(SceneObject sceneObject, List<T> components) where T : class =>
        RecurseSceneObjects(sceneObject, each => components.AddRange(each.GetAll<T>()));
}

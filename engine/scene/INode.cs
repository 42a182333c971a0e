namespace Vaelo;

/// <summary>
/// A scene object, or a component as its representative: something that can be placed and built upon.
/// </summary>
public interface INode
{
    SceneObject Object { get; }

    /// <summary>Where things go that are put into it.</summary>
    SceneObject Inside { get; }
}

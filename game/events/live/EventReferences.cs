namespace Pictaro.Events;

/// <summary>A data file of an event: the id by which its manager knows it, and its path in the content.</summary>
public sealed record EventMetaFile(string fileId, string Path)
{
    /// <summary>Its text; empty when it is missing.</summary>
    public string file => AssetManager.LoadAsset<string>(Path) ?? "";
}

public sealed record PopupInfo(string popupId, Func<SceneObject, SceneObject> popup);

/// <summary>
/// What an event brings along: data files, popups, its card, and the screen that opens inside the events tab.
/// </summary>
public class EventReferences(EventType type)
{
    public IReadOnlyList<EventMetaFile> eventMetaFiles { get; init; } = [];
    public IReadOnlyList<PopupInfo> popupInfos { get; init; } = [];

    /// <summary>Builds an <see cref="EventMetaItemUtility"/>.</summary>
    public required Func<SceneObject, SceneObject> Card { get; init; }

    /// <summary>Builds an <see cref="EventScreen"/>.</summary>
    public Func<SceneObject, SceneObject>? Screen { get; init; }

    public static string CardPath(EventType type) => $"Prefabs/{type}_Meta_Card";

    public static string ScreenPath(EventType type) => $"Prefabs/{type}_Screen";

    /// <summary>Makes its templates known.</summary>
    public virtual void Register()
    {
        foreach (var (id, build) in popupInfos) AssetManifest.AddPopup(id, build);
        Templates.Register(CardPath(type), Card);
        if (Screen != null) Templates.Register(ScreenPath(type), Screen);
    }
}

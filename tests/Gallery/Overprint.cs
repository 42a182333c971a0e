using Vaelo;

namespace Gallery;

/// <summary>Finds texts that are printed over each other.</summary>
sealed class Overprint
{
    /// <summary>In units of the canvas. Less is a touch.</summary>
    const float Least = 2;

    readonly List<(Rect Place, string? Text)> drawn = [];
    readonly List<string> found = [];

    /// <summary>On the screen as it is now, a line for each pair.</summary>
    public static IReadOnlyList<string> Find()
    {
        var print = new Overprint();
        foreach (var root in Scene.Current.Roots) print.Add(root, CanvasRoot.Rect);
        return print.found;
    }

    void Add(SceneObject o, Rect visible)
    {
        if (!o.Active || o.Get<CanvasGroup>()?.Alpha == 0) return;
        var toCanvas = o.Box.ToWorldMatrix;
        var place = o.Box.Rect.Transform(toCanvas).Intersect(visible);
        foreach (var graphic in o.GetAll<Graphic>())
            if (graphic is TextGraphic text)
                foreach (var line in text.Lines)
                    Add(text.PlainText, line.Transform(toCanvas).Intersect(visible));
            else if (graphic is not HitArea) drawn.Add((place.Grow(1), null));
        if (o.Get<Clip>() != null) visible = place;
        foreach (var child in o.Children) Add(child, visible);
    }

    /// <summary>What lies below the line's own ground is covered by that.</summary>
    void Add(string text, Rect line)
    {
        var ground = drawn.FindLastIndex(one => one.Text == null
            && one.Place.Contains(line.Min) && one.Place.Contains(line.Max));
        foreach (var (place, below) in drawn.Skip(ground + 1))
            if (below != null && place.Intersect(line) is { Width: > Least, Height: > Least })
                found.Add($"\"{text}\" is printed over \"{below}\"");
        drawn.Add((line, text));
    }
}

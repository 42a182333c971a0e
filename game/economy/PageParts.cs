namespace Pictaro.Economy;

/// <summary>What the shop, the art book and the collections have in common.</summary>
static class PageParts
{
    /// <summary>Of a page between its margins.</summary>
    public const float Width = CanvasRoot.Width - 2 * Theme.Margin;

    public static void DestroyChildren(this SceneObject parent)
    {
        foreach (var child in parent.Children.ToArray()) child.DestroyNow();
    }

    /// <summary>A white bar for choices that share its width.</summary>
    public static CvHorizontalLayoutGroup ChoiceStrip(this INode parent, string name)
    {
        var strip = parent.Shares(name, 112, 10);
        strip.Padding = new(12, 12, 12, 12 + Theme.SmallEdge);
        var ground = strip.Object.Add<Block>();
        ground.Edge = Theme.SmallEdge;
        ground.Radius = 40;
        return strip;
    }

    /// <summary>Of all that are added to one parent, one is chosen.</summary>
    public static Choice AddChoice(this INode parent, string name, string text, string icon, Action chosen)
    {
        var group = parent.Object.Get<CvTabGroup>() ?? parent.Object.Add<CvTabGroup>();
        var choice = parent.Choice(name, text, group, icon);
        choice.OnValueChanged.AddListener(isChosen =>
        {
            if (isChosen) chosen();
        });
        return choice;
    }

    /// <summary>As if it had been so all along: nobody is told.</summary>
    public static void ShowAsChosen(this Choice choice)
    {
        if (choice.IsSelected) return;
        choice.SetState(true);
        choice.Set(true, sendCallback: false);
    }
}

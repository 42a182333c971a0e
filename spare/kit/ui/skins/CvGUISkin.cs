/*
 * Keeps skins as plain, editable data: a concrete skin owns one list of named elements, and a skin
 * list gathers skins of different kinds. The lists are handed out directly, so callers edit them
 * in place. Initialize puts a new list in place of the old one, so a reference taken earlier no
 * longer belongs to the skin. Names may repeat; the skin list can only report that.
 */
namespace Corvane.Ui;

/// <summary>A named list of colours, fonts, gradients or sprites that layouts refer to.</summary>
public abstract class CvGUISkinAbstract
{
    public string Name { get; set; } = "";

    /// <summary>Empties the skin.</summary>
    public abstract void Initialize();

    /// <summary>One place towards the front.</summary>
    public static void MoveElementUp<T>(T element, List<T> list) => Move(element, list, -1);

    /// <summary>One place towards the end.</summary>
    public static void MoveElementDown<T>(T element, List<T> list) => Move(element, list, 1);

    /// <summary>
    /// Swaps the first entry equal to the element with its neighbour. In A, B, C, moving B by -1
    /// gives B, A, C, while moving A by -1 leads to index -1 and changes nothing.
    /// </summary>
    static void Move<T>(T element, List<T> list, int by)
    {
        var from = list.IndexOf(element);
        var to = from + by;
        // An absent element has index -1, and moving it by 1 would give the valid target 0, so the
        // source index needs a check of its own.
        if (from < 0 || to < 0 || to >= list.Count) return;
        (list[from], list[to]) = (list[to], list[from]);
    }
}

public abstract class SkinElement
{
    public string Name { get; set; } = "";
}

public sealed class ColorElement : SkinElement
{
    public Color Color { get; set; }
}

public sealed class ColorBlockElement : SkinElement
{
    public CvColorBlock ColorBlock { get; set; } = CvColorBlock.DefaultColorBlock;
}

public sealed class FontElement : SkinElement
{
    public string Font { get; set; } = "";
    public string MaterialPreset { get; set; } = "";
}

public sealed class GradientElement : SkinElement
{
    public Color TopLeft { get; set; }
    public Color TopRight { get; set; }
    public Color BottomLeft { get; set; }
    public Color BottomRight { get; set; }
}

public sealed class SpriteElement : SkinElement
{
    public Sprite? Sprite { get; set; }
}

public sealed class CvGUISkinColor : CvGUISkinAbstract
{
    public List<ColorElement> ColorMap { get; private set; } = [];

    public override void Initialize() => ColorMap = [];
}

public sealed class CvGUISkinColorBlock : CvGUISkinAbstract
{
    public List<ColorBlockElement> ColorBlockMap { get; private set; } = [];

    public override void Initialize() => ColorBlockMap = [];
}

public sealed class CvGUISkinFont : CvGUISkinAbstract
{
    public List<FontElement> FontMap { get; private set; } = [];

    public override void Initialize() => FontMap = [];
}

public sealed class CvGUISkinGradient : CvGUISkinAbstract
{
    public List<GradientElement> GradientMap { get; private set; } = [];

    public override void Initialize() => GradientMap = [];
}

public sealed class CvGUISkinSprite : CvGUISkinAbstract
{
    public List<SpriteElement> SpriteMap { get; private set; } = [];
    public string AtlasPackingTag { get; set; } = "";

    /// <summary>
    /// The name and the packing tag outlast this; only the elements go.
    /// </summary>
    public override void Initialize() => SpriteMap = [];
}

public sealed class CvGUISkinList
{
    public List<CvGUISkinAbstract?> Skins { get; } = [];

    public void AddNewSkin(CvGUISkinAbstract skin) => Skins.Add(skin);

    /// <summary>
    /// Takes out the first match only, so a skin that was added twice stays in the list once. An
    /// absent skin changes nothing.
    /// </summary>
    public void RemoveSkin(CvGUISkinAbstract skin) => Skins.Remove(skin);

    /// <summary>The list itself, without entries whose skin is gone.</summary>
    public List<CvGUISkinAbstract?> GetSkins()
    {
        // This shortens the stored list itself, so indices taken before the call may point
        // elsewhere afterwards.
        Skins.RemoveAll(static skin => skin == null);
        return Skins;
    }

    /// <summary>
    /// The skin that bears the name is counted too, hence more than 1: one bearer gives false, two
    /// give true. Case matters.
    /// </summary>
    public bool IsSkinDuplicated(string name) => Skins.Count(skin => skin?.Name == name) > 1;
}

/// <summary>Colours that are kept outside a skin, with the file they come from.</summary>
public sealed class CvRuntimeColorsAsset
{
    public List<ColorElement> ColorMap { get; private set; } = [];
    public List<ColorBlockElement> ColorBlockMap { get; private set; } = [];
    public string FilePath { get; set; } = "";

    /// <summary>
    /// The file path stays, so an emptied asset still knows its file.
    /// </summary>
    public void Initialize() => (ColorMap, ColorBlockMap) = ([], []);
}

namespace Pictaro.Screens;

/// <summary>Words to choose from, below each other.</summary>
public sealed class WordMenu : Component
{
    readonly List<WordItem> wordItems = [];
    Column list = null!;

    public IReadOnlyList<WordItem> WordItems => wordItems;

    public static WordMenu Build(INode parent)
    {
        var menu = new SceneObject("WordMenu", parent.Inside).Sized(WordItem.Width, 0).Add<WordMenu>();
        menu.list = menu.Object.Column("Words");
        menu.list.Object.Add<CanvasGroup>();
        return menu;
    }

    /// <summary>A row for each word. The menu keeps this height, whatever words come later.</summary>
    public void Init(IEnumerable<WordModel> words, WordRowOptions options)
    {
        Clear();
        foreach (var word in words) AddWordItem(word, options);
        var height = wordItems.Sum(item => item.Box.Height + list.Spacing) - list.Spacing;
        (Object.Get<LayoutElement>() ?? Object.Add<LayoutElement>()).PreferredHeight = MathF.Max(0, height);
    }

    public void Clear()
    {
        foreach (var item in wordItems)
        {
            item.Enable(false);
            item.Object.Destroy();
        }
        wordItems.Clear();
    }

    /// <summary>The new words fade in and slide up. Rows that get none keep theirs.</summary>
    public void ReplaceWords(IEnumerable<WordModel> words)
    {
        foreach (var (item, word) in wordItems.Zip(words)) item.ReplaceWord(word);
        Step(0);
        Motion.NewWords.Play(this, Step);

        void Step(float part)
        {
            list.Object.Get<CanvasGroup>()!.Alpha = part;
            list.Box.Position = new(0, (part - 1) * Box.Height / 10);
        }
    }

    /// <summary>As the reports want them.</summary>
    public static string Joined(IEnumerable<WordModel> words) => string.Join(',', words.Select(word => word.WordText));

    void AddWordItem(WordModel word, WordRowOptions options)
    {
        var item = WordItem.Build(list, "Word" + wordItems.Count, options);
        item.ReplaceWord(word);
        wordItems.Add(item);
    }
}

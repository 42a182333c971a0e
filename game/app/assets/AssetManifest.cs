namespace Pictaro.App;

/// <summary>Where the authored data of the game lies, and the paths of its templates.</summary>
public static class AssetManifest
{
    public const string adSection = "AdSection";

    const string Screens = "Screens/", Popups = "Popups/", Pieces = "Pieces/";

    public static string? languagesFile => Data("languages");
    public static string? wordsFile => Data("words");
    public static string? spellingsFile => Data("spellings");
    public static string? categoriesFile => Data("categories");
    public static string? specialWordsFile => Data("specialwords");
    public static string? specialCategoriesMappingFile => Data("specialdays");
    public static string? levelsFile => Data("levels");
    public static string? identitiesFile => Data("identities");
    public static string? storeProductsFile => Data("store");
    public static string? lnParamsFile => Data("notices");
    public static string? botMetaDataFile => Data("bots");
    public static string? lootBoxDataFile => Data("lootboxes");
    public static string? ftueDataFile => Data("tutorials");
    public static string? playerTitleFile => Data("titles");
    public static string? eventsColorPack => Data("event-colors");
    public static string? artBookCategories => Data("artbook");
    public static string? artBookCategoryStyles => Data("artbook-styles");
    public static string? soundsFile => Data("sounds");

    /// <summary>While the program's folder is there. All else is asked for when the game begins.</summary>
    public static void ReadAhead() => _ = (spellingsFile, specialCategoriesMappingFile, identitiesFile);

    public static string ScreenPath(Type screen) => Screens + screen.Name;

    /// <summary>The path of a popup's template, if there is one.</summary>
    public static string? GetPopupById(string id) => Registered(Popups + id);

    /// <summary>The path of any other template by its name, if there is one.</summary>
    public static string? GetTemplateByName(string id) => Registered(Pieces + id);

    public static void AddScreen<T>(Func<SceneObject, SceneObject> build) where T : Screen =>
        Templates.Register(ScreenPath(typeof(T)), build);

    /// <summary>Of two with one id the first stays, so no event takes the place of a popup of the game.</summary>
    public static void AddPopup(string id, Func<SceneObject, SceneObject> build) => AddFirst(Popups + id, build);

    public static void AddPiece(string name, Func<SceneObject, SceneObject> build) => AddFirst(Pieces + name, build);

    static void AddFirst(string path, Func<SceneObject, SceneObject> build)
    {
        if (!Templates.Has(path)) Templates.Register(path, build);
    }

    static string? Registered(string path) => Templates.Has(path) ? path : null;

    static string? Data(string name) => Assets.Text("data/" + name);
}

namespace Pictaro.App;

/// <summary>
/// Loads content by its path: a <see cref="Sprite"/> from below the sprites, a text or bytes from anywhere.
/// </summary>
public static class AssetManager
{
    const string Sprites = "sprites/";

    public static T? LoadAsset<T>(string assetPath) where T : class =>
        typeof(T) == typeof(Sprite) ? Assets.Sprite(assetPath) as T
        : typeof(T) == typeof(string) ? Assets.Text(assetPath) as T
        : typeof(T) == typeof(byte[]) ? Assets.Bytes(assetPath) as T
        : throw new InvalidCastException($"No asset is a {typeof(T).Name}.");

    public static T[] LoadAllAssets<T>(string assetPath) where T : class
    {
        var paths = typeof(T) == typeof(Sprite)
            ? Assets.List(Sprites + assetPath, "*").Select(file => Path.ChangeExtension(file[Sprites.Length..], null))
            : Assets.List(assetPath, "*");
        return [.. paths.Select(LoadAsset<T>).OfType<T>()];
    }

    /// <summary>Reads in the background, and fails when there is no such asset.</summary>
    public static async Task<T> LoadAssetAsync<T>(string assetPath) where T : class
    {
        if (await Task.Run(() => LoadAsset<T>(assetPath)) is { } asset) return asset;
        var message = $"Unable to find asset {assetPath} of type {typeof(T).Name}";
        Engine.Log(LogKind.Error, message);
        throw new FileNotFoundException(message);
    }
}

/*
 * Builds three pages that try out the image parts of the engine: a GIF player in three settings, a
 * packed texture and text with emojis. Each builder gets a new page object from the gallery's
 * program and fills it from files, with no player data involved. Positions are fixed numbers, with
 * a title above each block.
 */
using Corvane.Ui;
using Vaelo;

namespace Gallery;

/// <summary>Animated pictures, packed sprites and emojis.</summary>
static class PicturePages
{
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["animated-pictures"] = Animated,
        ["sprite-atlas"] = Atlas,
        ["emojis"] = Emojis,
    };

    static void Animated(SceneObject page)
    {
        // The GIF lies beside the gallery's sources, not in the content folder, so the path climbs
        // out of that folder first. GetFullPath resolves the dots, and the player is then given
        // the path as a file URI.
        var file = Path.GetFullPath(Path.Combine(Engine.ContentFolder, "../tests/Gallery/shapes.gif"));
        (string Title, Action<CvGifPlayer> Set)[] ways =
        [
            ("In a loop", _ => { }),
            ("Once", player => player.Loop = false),
            ("Slowly, without a cache",
                player => (player.OverrideTimeScale, player.TimeScale, player.CacheFrames) = (true, 0.25f, false)),
        ];
        foreach (var (i, (title, set)) in ways.Index())
        {
            Pages.Title(page, title, 80 + i * 600);
            var screen = new SceneObject(title, page).At(36, 140 + i * 600, 675, 450);
            screen.Add<RawImage>();
            var player = screen.Add<CvGifPlayer>();
            player.GifPath = new Uri(file).AbsoluteUri;
            set(player);
        }
    }

    static void Atlas(SceneObject page)
    {
        // A sprite is chosen by the part of its name before the first hyphen, so "avatar-owl"
        // counts as "avatar". The images are drawn at half size and handed to the packer with the
        // largest area first.
        var images = Assets.List("sprites", "*.svg").Select(Path.GetFileNameWithoutExtension)
            .Where(name => name!.Split('-')[0] is "avatar" or "mascot" or "category" or "tool" or "wordmark" or "pack")
            .Select(name => Assets.Sprite(name!)!)
            .Select(sprite => Texture.FromSprite(sprite, sprite.Width / 2, sprite.Height / 2))
            .OrderByDescending(image => image.Width * image.Height).ToList();
        var atlas = new Texture(0, 0);
        CvSpritePacker.PackTextures(atlas, images, padding: 2, maxSize: 4096);
        Pages.Title(page, $"{images.Count} sprites on {atlas.Width} x {atlas.Height} pixels", 80);
        // The height follows the shape of the packed atlas, so its size can be read only after
        // packing: 2048 x 1024 would give a sheet 504 high. The float keeps the division from
        // being cut to whole numbers.
        var sheet = page.Panel("Sheet", Theme.White, 0).At(36, 140, 1008, 1008f * atlas.Height / atlas.Width);
        sheet.Group("Atlas").Add<RawImage>().Texture = atlas;
    }

    static void Emojis(SceneObject page)
    {
        const string message = "Your 🦊 looks like a 🐱, but the 🐙 was on 🔥! Take a ⭐️ and two 💣💣, dear 🧑‍🎨.";
        var catalogue = CvEmojiAsset.Parse(Assets.Text("emoji/catalogue.txt")!);
        CvEmojiManager.Init(catalogue, "emoji/");
        // Despite their name, SurrogateCodes must hold whole code points, as ConvertFromUtf32
        // throws on real surrogates. The main code goes first and the rest follow in order, which
        // is how joined emojis are spelled.
        var all = catalogue.Emojis.Select(emoji =>
            string.Concat(emoji.SurrogateCodes.Prepend(emoji.UTF32CharacterCode).Select(char.ConvertFromUtf32)));
        Show("The catalogue", CvEmojiManager.ApplyEmojis(string.Join(' ', all)), 80, 84);
        Show("In a message", CvEmojiManager.ApplyEmojis(message), 680, 52);
        Show("Without them", CvEmojiManager.RemoveEmojis(message), 1280, 52);

        void Show(string title, string text, float y, float size)
        {
            Pages.Title(page, title, y);
            page.Panel("Card", Theme.White).At(36, y + 60, 1008, 460).Paragraph("Text", text, size)
                .Fill(36, 24, 36, 24);
        }
    }
}

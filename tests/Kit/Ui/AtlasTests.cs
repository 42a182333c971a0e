/*
 * Checks the path from single pictures to emoji tags: packing textures into an atlas, choosing a
 * free rectangle, queueing changes to an atlas and replacing emojis in text by sprite tags. The
 * packing tests compare exact corners, and then pack a seeded random set to check overlap and
 * occupancy. The emoji tests call Init on the static CvEmojiManager before using it, and Dispose
 * clears its atlas data again.
 */
using Corvane.Ui;
using Vaelo;
using static Corvane.Ui.FreeRectChoiceHeuristic;

namespace Kit.Tests.Ui;

/// <summary>Packing sprites, and the emojis that are drawn from them.</summary>
public sealed class AtlasTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly LogCapture log = new();

    public void Dispose()
    {
        // The manager is static, so its atlas data would otherwise reach into the next test.
        CvEmojiManager.ClearAtlasData();
        log.Dispose();
        host.Dispose();
    }

    // The images are squares of these sides; 0 is a missing one.
    [Theory]
    [InlineData(4096, "32x16 0,0 12,0", 10, 10)]
    [InlineData(4096, "32x32 0,0 0,12 12,0", 10, 10, 10)]
    [InlineData(16, "16x16 0,0 0,0", 0, 16)]
    [InlineData(16, "16x32 0,0 0,12", 10, 10)]
    [InlineData(16, null, 16, 1)]
    public void An_atlas_grows_until_all_fit(int maxSize, string? expected, params int[] sides)
    {
        // The atlas starts empty and takes its size from the packing. With a padding of 2, the
        // second square of 10 starts at 10 + 2 = 12.
        var atlas = new Texture(0, 0);
        var places = CvSpritePacker.PackTextures(atlas,
            [.. sides.Select(side => side == 0 ? null : new Texture(side, side))], 2, maxSize);
        // Places come back as fractions of the atlas, so they are multiplied by its final size to
        // get pixels.
        var corners = places?.Select(place => $"{place.X * atlas.Width},{place.Y * atlas.Height}");
        Assert.Equal(expected, corners == null ? null : $"{atlas.Width}x{atlas.Height} {string.Join(' ', corners)}");
    }

    // Beside 4 x 6 in a bin of 10 x 10 there are 6 x 10, above it 10 x 4.
    [Theory]
    [InlineData(RectBestShortSideFit, 6, 2, 4, 0)]
    [InlineData(RectBestShortSideFit, 2, 4, 0, 6)]
    [InlineData(RectBestLongSideFit, 2, 4, 4, 0)]
    [InlineData(RectBestAreaFit, 6, 2, 0, 6)]
    [InlineData(RectBottomLeftRule, 2, 4, 4, 0)]
    [InlineData(RectContactPointRule, 3, 4, 0, 6)]
    public void Each_rule_has_its_place(FreeRectChoiceHeuristic rule, int width, int height, int x, int y)
    {
        var packer = new CvSpritePacker(10, 10, rotations: false);
        packer.Insert(4, 6, rule);
        // 7 x 7 fits neither free rectangle. The failed insert returns the default Rect and must
        // leave the free ones as they were.
        Assert.Equal(default, packer.Insert(7, 7, rule));
        // The free rectangles overlap in the corner above and beside the first one; they are not a
        // partition of the space.
        Assert.Equal([new(0, 6, 10, 4), new(4, 0, 6, 10)], packer.FreeRectangles);
        // For 6 x 2 the short side fit leaves 0 in 6 x 10 but 2 in 10 x 4, so it goes to 4,0. The
        // area fit leaves 48 against 28 and takes 0,6.
        Assert.Equal(new(x, y, width, height), packer.Insert(width, height, rule));

        var random = new Random(1);
        // Sides of 3 to 19 average 11, so 60 pieces need about 7260 units of area and 64 x 64 has
        // 4096. Some are expected to stay in the list.
        List<Rect> left =
            [.. Enumerable.Range(0, 60).Select(_ => new Rect(0, 0, random.Next(3, 20), random.Next(3, 20)))];
        List<Rect> placed = [];
        packer.Init(64, 64, rotations: true);
        packer.Insert(left, placed, rule);
        Assert.Equal(60, left.Count + placed.Count);
        // The one match is the rectangle itself, so no two overlap.
        Assert.All(placed, one => Assert.Single(placed, one.Touches));
        Assert.InRange(packer.Occupancy(), 0.8f, 1);
    }

    [Fact]
    public void Changes_wait_in_a_queue()
    {
        CvSpriteInfo Member(string name) => new() { Source = Assets.Sprite(name) };
        var atlas = new CvSpriteAtlas { Sprites = { Member("coin"), Member("bomb") } };
        var added = new Texture(64, 32) { Name = "new" };
        atlas.QueueAction_AddSprites([added, added, "no picture", null]);
        // Repeated additions, things that are no texture, a second removal and a member unknown to
        // the atlas are dropped. One addition and one removal stay pending, and the atlas keeps
        // its two sprites.
        foreach (var member in new[] { atlas.Sprites[0], atlas.Sprites[0], Member("star") })
            atlas.QueueAction_RemoveSprite(member);
        Assert.Equal((2, 2), (atlas.PendingActions.Count, atlas.Sprites.Count));
        Assert.Equal(["bomb", "new"], atlas.GetSpriteListWithAppliedActions().Select(member => member.Name));
    }

    [Theory]
    [InlineData("a😀b", "a[1f600]b", "ab", false)]
    [InlineData("😀\uFE0F", "[1f600]", "", true)]
    [InlineData("👍🏻👍", "[1f44d-1f3fb][1f44d]", "", true)]
    [InlineData("👍x", "[1f44d]x", "x", false)]
    [InlineData("😀😀😀", "[1f600][1f600][1f600]", "", false)]
    [InlineData("🇩x", "🇩x", "🇩x", false)]
    public void Emojis_become_tags(string text, string tagged, string bare, bool isAtMostTwoEmojis)
    {
        var asked = new List<string>();
        // A catalogue line holds the code and the number of its sheet. The loader gets a sheet
        // name ending in that number, one digit here.
        CvEmojiManager.Init(CvEmojiAsset.Parse("1f600 0\n1f44d 2\n1f44d-1f3fb 0\n1f1e9-1f1ea 0"), name =>
        {
            asked.Add(name);
            return new() { EmojiAtlasIndex = name[^1] - '0' };
        });
        var applied = CvEmojiManager.ApplyEmojis(text);
        // The brackets in the test data are shorthand for the full tag. A longer sequence wins
        // over its beginning, and a lone half of a flag stays text.
        Assert.Equal(tagged.Replace("[", "<voffset=-0.2em><size=125%><sprite name=\"")
            .Replace("]", "\"></size></voffset>"), applied);
        Assert.Equal((bare, isAtMostTwoEmojis),
            (CvEmojiManager.RemoveEmojis(text), CvEmojiManager.IsStringOnlyEmojis(applied, 2)));
        Assert.Distinct(asked);
    }

    [Fact]
    public void Every_shipped_emoji_has_its_picture_and_a_missing_sheet_is_named()
    {
        // The added line sends 1f600 to a sheet 7 that does not exist. It relies on the catalogue
        // text ending in a line break.
        var catalogue = CvEmojiAsset.Parse(Assets.Text("emoji/catalogue.txt") + "1f600 7");
        CvEmojiManager.Init(catalogue, assetArchive: null);
        CvEmojiManager.Init(catalogue, "emoji/");
        Assert.Contains("1f600", CvEmojiManager.ApplyEmojis("🐻💣😀"));
        Assert.StartsWith("EmojiAtlas7", Assert.Single(log.Take()));
        // The last entry is the added one without a picture, so it is left out.
        Assert.All(catalogue.Emojis[..^1], emoji =>
            Assert.Equal(1, CvEmojiManager.EmojiAtlas!.Find(emoji.RenderedUnicodeHexCode)!.AlphaAt(0.5f, 0.5f), 0.1f));
    }
}

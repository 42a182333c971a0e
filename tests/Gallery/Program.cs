/*
 * Runs the gallery from the command line: it registers the templates, gathers the page tables into
 * Pages.All and then chooses a mode by the arguments. Without arguments it lists the names,
 * "--check" hands Build to the inspection, and "--window" opens a live window. Otherwise it builds
 * one page on a headless stage, carries out the steps in order and writes a PNG. Build is the
 * common way in for all three drawing modes. Film and Draw use the headless host and so work only
 * in the last mode, while the static helpers need no host.
 */
using Corvane.Core;
using Corvane.Services;
using Corvane.Ui;
using Gallery;
using Pictaro.App;
using Vaelo;

// Draws one picture of a building block, or of a screen, popup or piece of the game by the end of its path, or shows it
// in a window.
GameTemplates.Register();
foreach (var (name, build) in DrawingPages.All) Pages.All.Add(name, build);
foreach (var (name, build) in ThingsPages.All) Pages.All.Add(name, build);
foreach (var (name, build) in NoticePages.All) Pages.All.Add(name, build);
foreach (var (name, build) in AdPages.All) Pages.All.Add(name, build);
foreach (var (name, build) in PicturePages.All) Pages.All.Add(name, build);
foreach (var (name, build) in TutorialPages.All) Pages.All.Add(name, build);
foreach (var (name, build) in SoloPages.All) Pages.All.Add(name, build);
foreach (var (name, build) in QuestPages.All) Pages.All.Add(name, build);
foreach (var (name, build) in HomePages.All) Pages.All.Add(name, build);
foreach (var (name, build) in PeoplePages.All) Pages.All.Add(name, build);
foreach (var (name, build) in GuessPages.All) Pages.All.Add(name, build);
if (args.Length == 0)
{
    Console.WriteLine("dotnet run --project tests/Gallery -- NAME out.png [state]\ndotnet run --project tests/Gallery -- --check\ndotnet run --project tests/Gallery -- --window NAME\n\nBlocks:");
    foreach (var (name, _) in Pages.All) Console.WriteLine("  " + name);
    Console.WriteLine("\nTemplates (states: press:NAME, click:NAME, draw:NAME, sketch:DRAWING, after:SECONDS, film:SECONDS, sheet:PART, several with commas):");
    foreach (var path in Templates.Paths.Order()) Console.WriteLine("  " + path);
    return 0;
}

// Whatever number the inspection returns, the exit code is 0 for none and 1 for anything else.
if (args is ["--check"]) return Inspection.Run(name => Build(name)) == 0 ? 0 : 1;

if (args is ["--window", var shown])
{
    var settings = new EngineSettings
    {
        ProductName = shown,
        DataFolder = Path.Combine(Path.GetTempPath(), "pictaro-gallery"),
    };
    DesktopHost.Run(settings, (SkiaSharp.SKColor)Theme.Ground, _ => { }, () =>
    {
        Stage.Load();
        // The stage is set at the end of the first frame.
        Engine.Post(() => Engine.Post(() => Build(shown)));
    });
    return 0;
}

// Slashes of a template path become hyphens, since they would otherwise name folders: "a/b" is
// written to "a-b.png".
var file = args.Length > 1 ? args[1] : args[0].Replace('/', '-') + ".png";
using var host = Stage.Open();
if (!Build(args[0])) return 1;
var root = CanvasRoot.Root;
host.Advance(1);
var steps = args.Length > 2 ? args[2].Split(',') : [];
for (var i = 0; i < steps.Length; i++)
{
    // Only the first colon divides a step, so a name may contain further ones. Without a colon
    // IndexOf gives -1 and the whole step becomes the name too; as it matches no verb, it ends up
    // as a press.
    var (what, of) = (steps[i].Split(':')[0], steps[i][(steps[i].IndexOf(':') + 1)..]);
    switch (what)
    {
        case "after": host.Advance(Seconds(of)); continue;
        case "sketch": DrawingPad.Sketch(host, of); continue;
        case "sheet":
            File.WriteAllBytes(file, DrawingSheet.Draw(Seconds(of)));
            Console.WriteLine(file);
            return 0;
        case "film":
            File.WriteAllBytes(file, Film(Seconds(of)));
            Console.WriteLine(file);
            return 0;
    }
    if (root.Find(of) is not { } target)
    {
        Console.Error.WriteLine($"There is no \"{of}\".");
        return 1;
    }
    if (what == "click") host.Click(target);
    else if (what == "draw") Draw(target);
    else Press(target);
    // A film that comes next must catch the movement from its start, so the usual half second is
    // left out before it.
    if (i + 1 == steps.Length || !steps[i + 1].StartsWith("film:")) host.Advance(0.5);
}
File.WriteAllBytes(file, host.Picture());
Console.WriteLine(file);
return 0;

static double Seconds(string text) => double.Parse(text, System.Globalization.CultureInfo.InvariantCulture);

// Eight pictures of a movement, from left to right and from top to bottom.
byte[] Film(double seconds)
{
    const int across = 4, width = 360, height = 640;
    using var sheet = SkiaSharp.SKSurface.Create(new SkiaSharp.SKImageInfo(across * width, 2 * height));
    // Each picture is taken before time moves on, so "film:2" shows 0, 0.25 and so on up to 1.75
    // seconds, not the end itself. Picture 5 lands in the second column of the second row.
    for (var i = 0; i < 2 * across; i++)
    {
        using var picture = SkiaSharp.SKImage.FromEncodedData(host.Picture());
        sheet.Canvas.DrawImage(
            picture, SkiaSharp.SKRect.Create(i % across * width, i / across * height, width - 2, height - 2),
            new SkiaSharp.SKSamplingOptions(SkiaSharp.SKFilterMode.Linear, SkiaSharp.SKMipmapMode.Linear));
        host.Advance(seconds / (2 * across));
    }
    using var whole = sheet.Snapshot();
    return whole.Encode(SkiaSharp.SKEncodedImageFormat.Png, 100).ToArray();
}

// Drags along a wave of 61 points around the target's centre, over 80% of its width. The sine runs
// from 0 to 10 radians, about one and a half waves, and swings by 30% of the height either way.
void Draw(SceneObject target)
{
    var (x, y) = HeadlessHost.Centre(target);
    var (width, height) = (target.Box.Width * 0.8f, target.Box.Height * 0.3f);
    host.Drag(1,
        [.. Enumerable.Range(0, 61)
            .Select(i => new System.Numerics.Vector2(x + width * (i / 60f - 0.5f), y + height * MathF.Sin(i / 6f)))]);
}

// Looks for a page by its exact name first, then for a template by its whole path or its end. The
// slash in the comparison keeps "Card" from matching ".../BigCard". When several paths fit, the
// first one wins; when none does, the name itself is tried, and a null result becomes false.
static bool Build(string name)
{
    SignIn();
    var root = UICanvasRoot.Instance.uiRoot;
    if (!Pages.All.TryGetValue(name, out var page))
        return Templates.Create(Templates.Paths.FirstOrDefault(path => path == name || path.EndsWith('/' + name)) ?? name, root) != null;
    using (Scene.Build()) page(root.Group("Page"));
    return true;
}

// What shows the player's own things needs to know who he is.
static void SignIn()
{
    var session = new ServiceSession(null, new("7"), Snid.CvisGameAccount, new("7"), null);
    session.SetPlayerId(new(7));
    Pictaro.App.Game.Cvk.ServiceClient.SetSession(session);
}

// Feeds a Down without an Up, so the target stays held in the picture. Feed counts height from the
// opposite edge to Centre, hence the subtraction.
static void Press(SceneObject target)
{
    var (x, y) = HeadlessHost.Centre(target);
    PointerInput.Feed(PointerAction.Down, new(x, CanvasRoot.Height - y));
}

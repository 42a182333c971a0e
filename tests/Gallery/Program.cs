using Corvane.Ui;
using Gallery;
using Pictaro.App;
using Vaelo;

// Draws one picture of a building block, or of a screen, popup or piece of the game by the end of its path, or shows it in a window.
GameTemplates.Register();
foreach (var (name, build) in TutorialPages.All) Pages.All.Add(name, build);
if (args.Length == 0)
{
    Console.WriteLine("dotnet run --project tests/Gallery -- NAME out.png [state]\ndotnet run --project tests/Gallery -- --window NAME\n\nBlocks:");
    foreach (var (name, _) in Pages.All) Console.WriteLine("  " + name);
    Console.WriteLine("\nTemplates (states: press:NAME, click:NAME, draw:NAME, sketch:DRAWING, after:SECONDS, several with commas):");
    foreach (var path in Templates.Paths.Order()) Console.WriteLine("  " + path);
    return 0;
}

if (args is ["--window", var shown])
{
    var settings = new EngineSettings { ProductName = shown, DataFolder = Path.Combine(Path.GetTempPath(), "pictaro-gallery") };
    DesktopHost.Run(settings, (SkiaSharp.SKColor)Theme.Ground, _ => { }, () => Build(shown));
    return 0;
}

var file = args.Length > 1 ? args[1] : args[0].Replace('/', '-') + ".png";
using var host = new HeadlessHost();
if (!Build(args[0])) return 1;
var root = CanvasRoot.Root;
host.Advance(1);
foreach (var step in args.Length > 2 ? args[2].Split(',') : [])
{
    var (what, of) = (step.Split(':')[0], step[(step.IndexOf(':') + 1)..]);
    if (what == "after")
    {
        host.Advance(double.Parse(of, System.Globalization.CultureInfo.InvariantCulture));
        continue;
    }
    if (what == "sketch")
    {
        DrawingPad.Sketch(host, of);
        continue;
    }
    if (root.Find(of) is not { } target)
    {
        Console.Error.WriteLine($"There is no \"{of}\".");
        return 1;
    }
    if (what == "click") host.Click(target);
    else if (what == "draw") Draw(target);
    else Press(target);
    host.Advance(0.5);
}
File.WriteAllBytes(file, host.Picture());
Console.WriteLine(file);
return 0;

void Draw(SceneObject target)
{
    var (x, y) = HeadlessHost.Centre(target);
    var (width, height) = (target.Box.Width * 0.8f, target.Box.Height * 0.3f);
    host.Drag(1, [.. Enumerable.Range(0, 61).Select(i => new System.Numerics.Vector2(x + width * (i / 60f - 0.5f), y + height * MathF.Sin(i / 6f)))]);
}

static bool Build(string name)
{
    var root = CanvasRoot.Root;
    root.Panel("Ground", Theme.Ground, 0);
    if (!Pages.All.TryGetValue(name, out var page))
        return Templates.Create(Templates.Paths.FirstOrDefault(path => path == name || path.EndsWith('/' + name)) ?? name, root) != null;
    using (Scene.Build()) page(root.Group("Page"));
    return true;
}

static void Press(SceneObject target)
{
    var (x, y) = HeadlessHost.Centre(target);
    PointerInput.Feed(PointerAction.Down, new(x, CanvasRoot.Height - y));
}

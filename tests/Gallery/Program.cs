using Corvane.Ui;
using Gallery;
using Pictaro.App;
using Vaelo;

// Draws one picture of a building block, or of a screen, popup or piece of the game by the end of its path.
GameTemplates.Register();
foreach (var (name, build) in TutorialPages.All) Pages.All.Add(name, build);
if (args.Length == 0)
{
    Console.WriteLine("dotnet run --project tests/Gallery -- NAME out.png [state]\n\nBlocks:");
    foreach (var (name, _) in Pages.All) Console.WriteLine("  " + name);
    Console.WriteLine("\nTemplates (states: press:NAME, click:NAME, after:SECONDS, several with commas):");
    foreach (var path in Templates.Paths.Order()) Console.WriteLine("  " + path);
    return 0;
}

var file = args.Length > 1 ? args[1] : args[0].Replace('/', '-') + ".png";
using var host = new HeadlessHost();
var root = CanvasRoot.Root;
root.Panel("Ground", Theme.Ground, 0);
if (Pages.All.TryGetValue(args[0], out var page))
    using (Scene.Build())
        page(root.Group("Page"));
else if (Templates.Create(Templates.Paths.FirstOrDefault(path => path == args[0] || path.EndsWith('/' + args[0])) ?? args[0], root) == null)
    return 1;
host.Advance(1);
foreach (var step in args.Length > 2 ? args[2].Split(',') : [])
{
    var (what, of) = (step.Split(':')[0], step[(step.IndexOf(':') + 1)..]);
    if (what == "after")
    {
        host.Advance(double.Parse(of, System.Globalization.CultureInfo.InvariantCulture));
        continue;
    }
    if (root.Find(of) is not { } target)
    {
        Console.Error.WriteLine($"There is no \"{of}\".");
        return 1;
    }
    if (what == "click") host.Click(target);
    else Press(target);
    host.Advance(0.5);
}
File.WriteAllBytes(file, host.Picture());
Console.WriteLine(file);
return 0;

static void Press(SceneObject target)
{
    var (x, y) = HeadlessHost.Centre(target);
    PointerInput.Feed(PointerAction.Down, new(x, CanvasRoot.Height - y));
}

/*
 * Starts the game: after the checks that can end it early, it opens the player's profile and runs
 * either in a window or without one, steered by lines from standard input. A command line that
 * BackendProcess.Serve takes ends here with its result, before a profile exists. Both ways build a
 * Launcher from the profile and a search, and start it through Launch. The exit code is 2 for
 * arguments that can't be read and 1 for a refusal.
 */
using Pictaro.Desktop;

Terminal.Join();
if (Engine.FindContentFolder() is not { } content)
    return Refuse($"""
        The rest of the game is missing: there is no folder "content" in {AppContext.BaseDirectory}
        Start the game in the folder that it came in. If that is a ZIP file, unpack all of it first.
        """);
args = Arguments.WithoutOwnName(args);
if (BackendProcess.Serve(args, content) is { } served) return served;
if (Arguments.Read(args) is not { } arguments) return 2;
Engine.FollowContent();

using var profile = new Profile(arguments.Profile, isForVisit: arguments.Server != null);
profile.CompileAhead();
AppSettings.OpeningLine = BackendProcess.OpeningLine(arguments.Port);
return arguments.Headless ? RunWithoutWindow() : RunInWindow();

int RunWithoutWindow()
{
    using var host = new HeadlessHost(profile.Settings, scale: 0.5f);
    try
    {
        if (profile.Refusal != null) throw profile.Refusal;
        var launcher = new Launcher(profile, Search());
        // Waits here for the search. GetResult rethrows a StartException as itself, not wrapped in
        // an AggregateException, so the catch below sees it.
        Launch(launcher, Task.FromResult(launcher.Find().GetAwaiter().GetResult()));
    }
    catch (StartException refusal)
    {
        Engine.Tell(refusal.Text);
        return 1;
    }
    var commands = new Dictionary<string, Action<string>>
    {
        ["outage"] = change => BackEndWatch.IsCutOff = change == "on",
        ["minimise"] = change => host.SetMinimised(change == "on"),
    };
    new LineScript(host, commands).Run(Console.In, Console.Out);
    return 0;
}

int RunInWindow()
{
    try
    {
        // The window shows the loading picture and stays alive while the back end is looked for.
        DesktopHost.Run(profile.Settings, LoadingPicture.Surroundings, LoadingPicture.Paint, () =>
        {
            _ = GameScene.WarmUp();
            Engine.ShowIcon(Assets.Sprite("app-icon"));
            if (arguments.Watched) new Thread(AnswerWatcher) { IsBackground = true }.Start();
            if (profile.Refusal is { } refusal) Launcher.Refuse(refusal);
            else
            {
                var launcher = new Launcher(profile, Search());
                // Searches on a pool thread so that frames go on; a failure stays in the task that
                // the launcher receives.
                Launch(launcher, Task.Run(launcher.Find));
            }
        });
        return profile.Refusal == null ? 0 : 1;
    }
    catch (NoWindowException problem)
    {
        return Refuse(problem.Message);
    }
}

int Refuse(string reason)
{
    Engine.Tell(reason);
    // Started by a click it has no terminal.
    if (args.Length == 0) DesktopHost.ShowMessage("Pictaro", reason);
    return 1;
}

// ReadLine blocks, so it has a thread of its own, while each answer is made on the main thread in
// a frame.
static void AnswerWatcher()
{
    while (Console.ReadLine() is { } line) Engine.Post(() => Console.WriteLine(Answer(line)));
    Engine.Quit();
}

static string Answer(string line)
{
    if (line != Arguments.LoseCard) return LineScript.State(line);
    return DesktopHost.LoseCard() ? "ok" : "failed: the window draws in memory";
}

// Whoever hands out a game may have set the server that it is for.
IBackEndSearch Search()
{
    // A given server wins. A port alone, such as 8891, yields "" and so skips the setting and
    // leads to BackendSearch.
    var server = arguments.Server ?? (arguments.Port == null ? AppSettings.Get("server") : "");
    return server != "" ? new ServerSearch(server, isOwn: arguments.Server == null) : new BackendSearch(arguments.Port);
}

// Posted, so that Run begins inside a frame, under the synchronization context set there.
void Launch(Launcher launcher, Task<(Greeting, string?)> first) =>
    Engine.Post(() => launcher.Run(first).LogIfAnyErrors(Log<Launcher>.Instance, "keep_back_end"));

using Pictaro.Desktop;

if (BackendProcess.Serve(args) is { } served) return served;
if (Arguments.Read(args) is not { } arguments) return 2;

using var profile = Profile.Open(arguments.Profile);
if (profile == null) return 1;

var backEnd = new Uri($"http://localhost:{arguments.Port}/");
if (arguments.Headless)
{
    using var host = new HeadlessHost(profile.Settings, scale: 0.5f);
    BackendProcess.Find(backEnd).Wait();
    StartGame();
    new LineScript(host, new Dictionary<string, Action<string>> { ["outage"] = change => BackEndWatch.IsCutOff = change == "on" }).Run(Console.In, Console.Out);
}
else
{
    try
    {
        // The window shows the loading picture and stays alive while the back end is looked for.
        DesktopHost.Run(profile.Settings, LoadingPicture.Surroundings, LoadingPicture.Paint, () => BackendProcess.Find(backEnd).Callback(_ => StartGame()));
    }
    catch (NoWindowException problem)
    {
        Console.Error.WriteLine(problem.Message);
        return 1;
    }
}
return 0;

// Without a back end the game says that it has no connection, and goes on once there is one.
void StartGame() => Engine.Post(() =>
{
    AppSettings.BackEnd = backEnd;
    Engine.ShowIcon(Assets.Sprite("app-icon"));
    GameScene.Register();
    Scene.Load(Bootstrap.SceneName);
    BackendProcess.KeepRunning(backEnd).LogIfAnyErrors(Log<GameClasses>.Instance, "keep_back_end");
});

using Pictaro.Desktop;

if (BackendProcess.Serve(args) is { } served) return served;
if (Arguments.Read(args) is not { } arguments) return 2;

using var profile = Profile.Open(arguments.Profile);
if (profile == null) return 1;

if (arguments.Headless)
{
    using var host = new HeadlessHost(profile.Settings, scale: 0.5f);
    Start();
    new LineScript(host).Run(Console.In, Console.Out);
}
else
{
    DesktopHost.Run(profile.Settings, LoadingPicture.Ground, LoadingPicture.Paint, Start);
}
return 0;

// The window shows the loading picture and stays alive while the back end is looked for.
static void Start() => Engine.Post(static async () =>
{
    AppSettings.BackEnd = await BackendProcess.Find();
    GameScene.Register();
    Scene.Load(Bootstrap.SceneName);
});

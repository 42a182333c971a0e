using Corvane.Runtime;
using Pictaro.App;
using Vaelo;

/// <summary>
/// A game with all its managers, but without a player, a screen or a back end: for single pieces of it.
/// </summary>
static class Stage
{
    /// <summary>A host with the stage set.</summary>
    public static HeadlessHost Open()
    {
        // What an earlier stage has begun never ends, and counts as pending.
        TaskUtil.Cleanup();
        var host = new HeadlessHost();
        Load();
        host.Step();
        return host;
    }

    /// <summary>It is there from the next frame on.</summary>
    public static void Load()
    {
        // Nobody answers there, whatever else runs on this machine. The game counts as online all the same.
        AppSettings.BackEnd = new("http://127.0.0.1:1/");
        Engine.ReachabilitySource = null;
        GameScene.Register();
        Scene.Load(Bootstrap.StageName);
    }
}

using Bench;

namespace Journeys.Tests;

/// <summary>The program as it is built has to bring the network's runtime along, and to get by without it.</summary>
public sealed class SoloProgramJourney(ProgramServer server) : IClassFixture<ProgramServer>
{
    [Fact]
    public async Task An_umbrella_is_seen()
    {
        server.Edit(("unlockLevel", 1));
        using var program = new PlayedProgram(server.Port);
        await StartDrawing(program);
        program.Do("wait 0.5");
        program.Do("drag 1 240 1000 300 820 420 740 540 720 660 740 780 820 840 1000 240 1000");
        program.Do("drag 1 540 1000 540 1340 500 1400 440 1350");
        program.Do("wait SoloStarRewardPopup 60");
    }

    [Fact]
    public async Task Without_the_runtime_the_mode_says_so_and_the_rest_can_be_played()
    {
        server.Edit(("unlockLevel", 1));
        var copy = CopyWithoutRuntime();
        try
        {
            using var program = new PlayedProgram(server.Port, program: copy.FullName);
            await StartDrawing(program);
            program.Do("wait GenericInfoPopup 60");
            Assert.Contains(program.Texts("GenericInfoPopup"), text => text.Contains("Robo"));
            program.Click("GenericInfoPopup/Window/Box/Buttons/Okay");
            program.Do("gone SoloDrawingScreen");
            program.Click("SoloModeFeatureUIScreen/Top/Back");
            program.Click("TabBar/Home");
            Assert.Equal(100, program.Owns("Coins"));
            program.Click("StartGameButton");
            program.Click("QuickGameButton");

            program.Do("quit");
            var (code, said) = program.End();
            Assert.Equal(0, code);
            Assert.Contains("doodles cannot be loaded", said);
        }
        finally
        {
            copy.Directory!.Delete(recursive: true);
        }
    }

    async Task StartDrawing(PlayedProgram program)
    {
        program.Do("wait SoloEventMotdPopup 60");
        program.Do("wait 0.5");
        program.Do("key Escape");
        program.Click("TabBar/Events");
        program.Click("SoloModeCard");
        await server.Pass(2);
        program.Do("wait 4");
        program.Click("SoloModeFeatureUIScreen/Start");
        program.Do("wait SoloDrawingScreen");
    }

    /// <summary>Beside the built one, from where it finds the content too.</summary>
    static FileInfo CopyWithoutRuntime()
    {
        var built = new FileInfo(ServerProcess.Program);
        var folder = Directory.CreateDirectory(built.DirectoryName + "-without-runtime").FullName;
        foreach (var file in built.Directory!.GetFiles().Where(file => !file.Name.Contains("onnxruntime")))
            file.CopyTo(Path.Combine(folder, file.Name), overwrite: true);
        return new(Path.Combine(folder, built.Name));
    }
}

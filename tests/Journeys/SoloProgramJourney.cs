namespace Journeys.Tests;

/// <summary>The riddles in the program as it is built.</summary>
public sealed class SoloProgramJourney(ProgramServer server) : IClassFixture<ProgramServer>
{
    [Fact]
    public void An_umbrella_is_seen()
    {
        server.Edit(("unlockLevel", 1));
        using var program = new PlayedProgram(server.Port);
        program.Do("wait SoloEventMotdPopup 60");
        program.Do("wait 0.5");
        program.Do("key Escape");
        program.Click("TabBar/Events");
        program.Click("SoloModeCard");
        program.Do("wait 4");
        program.Click("SoloModeFeatureUIScreen/Start");
        program.Do("wait SoloDrawingScreen");
        program.Do("wait 0.5");
        program.Do("drag 1 240 1000 300 820 420 740 540 720 660 740 780 820 840 1000 240 1000");
        program.Do("drag 1 540 1000 540 1340 500 1400 440 1350");
        program.Do("wait SoloStarRewardPopup 60");
    }
}

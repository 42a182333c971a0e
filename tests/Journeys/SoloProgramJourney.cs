/*
 * Plays the built program against a back end and checks that two drawn strokes are enough to bring
 * up the star reward. Both tests go through Begin, which clears away the greeting popup, and then
 * DrawUmbrella, which opens the solo card, draws and waits for SoloStarRewardPopup. The second
 * test moves the program's folder between those two calls, so what is read after the move has to
 * be found at the new place.
 */
using Backend.Tests;
using Bench;
using Pictaro.Backend;

namespace Journeys.Tests;

/// <summary>The riddles in the program as it is built.</summary>
public sealed class SoloProgramJourney(ProgramServer server) : IClassFixture<ProgramServer>
{
    [Fact]
    public void An_umbrella_is_seen()
    {
        server.Edit(("unlockLevel", 1));
        using var program = new PlayedProgram(server.Port);
        Begin(program);
        DrawUmbrella(program);
    }

    /// <summary>What the riddles and the recogniser need is read when somebody comes to them.</summary>
    [Fact]
    public void An_umbrella_is_seen_after_the_folder_of_the_game_was_moved()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "There the folder stays where it is.");
        server.Edit(("unlockLevel", 1));
        var folder = Directory.CreateTempSubdirectory("pictaro-game-").FullName;
        var (downloaded, kept) = (Path.Combine(folder, "downloads"), Path.Combine(folder, "games"));
        var content = Directory.CreateDirectory(Path.Combine(downloaded, "content")).FullName;
        // Only the folders of the real content are linked. The two JSON files are copied, and
        // experiments.json comes from the server, so the edit of unlockLevel has to come before
        // the copy.
        foreach (var part in Directory.GetDirectories(RunningServer.RealContent))
            Directory.CreateSymbolicLink(Path.Combine(content, Path.GetFileName(part)), part);
        File.Copy(Path.Combine(RunningServer.RealContent, "settings.json"), Path.Combine(content, "settings.json"));
        File.Copy(server.EditedExperiments, Path.Combine(content, "experiments.json"));
        foreach (var file in Directory.GetFiles(Path.GetDirectoryName(ServerProcess.Program)!))
            File.Copy(file, Path.Combine(downloaded, Path.GetFileName(file)));

        var program = Path.Combine(downloaded, Path.GetFileName(ServerProcess.Program));
        using (var game = new PlayedProgram(ServerProcess.FreePort(), program: program))
        {
            Begin(game);
            Directory.Move(downloaded, kept);
            // An announcement made before the move would still name the content under downloads,
            // so the journey goes on only when the path lies under games.
            game.WaitUntil(
                () => DataFolder.Announced(game.ServerFolder)?.Content == Path.Combine(kept, "content"),
                "a back end with its content");
            game.Do("wait 2");
            game.Do("gone NoInternetConnection 60");
            DrawUmbrella(game);
        }
        Directory.Delete(folder, recursive: true);
    }

    static void Begin(PlayedProgram program)
    {
        program.Do("wait SoloEventMotdPopup 60");
        program.Do("wait 0.5");
        program.Do("key Escape");
        program.Do("gone SoloEventMotdPopup");
    }

    static void DrawUmbrella(PlayedProgram program)
    {
        program.Click("TabBar/Events");
        program.Click("SoloModeCard");
        program.Do("wait 4");
        program.Click("SoloModeFeatureUIScreen/Start");
        program.Do("wait SoloDrawingScreen");
        program.Do("wait 0.5");
        // After the leading 1 come pairs of x and y. The first stroke ends where it began, at 240
        // 1000, and so closes the canopy; the second hangs the handle from 540 1000, the middle of
        // its lower edge.
        program.Do("drag 1 240 1000 300 820 420 740 540 720 660 740 780 820 840 1000 240 1000");
        program.Do("drag 1 540 1000 540 1340 500 1400 440 1350");
        program.Do("wait SoloStarRewardPopup 60");
    }
}

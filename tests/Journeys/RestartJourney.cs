/*
 * Lets two players play one shared game through a single running program that is restarted 240
 * times, at random moments and as a random one of the two. Introduce first gives both players a
 * record and saves it. Then each restart signs in as one player and steps the host frame by frame,
 * while Play presses whatever the screen offers. The state of the game on the server, read through
 * RawGame, decides who gets the long runs. After every restart the logged errors must be empty,
 * and at the end neither player's record may hold the other's name or games.
 */
using Backend.Tests;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>Two players take turns at one program, which starts anew as either of them at any moment.</summary>
public sealed class RestartJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    /// <summary>
    /// Also the upper bound for the streak checked at the end.
    /// </summary>
    const int Restarts = 240;

    /// <summary>Long frames: most of a turn is waiting.</summary>
    const double Frame = 0.3;

    /// <summary>
    /// The order counts: Play clicks the first of these that is visible and leaves the rest for
    /// later frames.
    /// </summary>
    static readonly string[] Buttons =
    [
        "LevelUpRewardPopup/Window/Box/Buttons/Collect", "DrawingSentPopup/Window/Box/Buttons/Okay",
        "WordMenu/Words/Word0",
        "LoginScreen/Guest",
    ];

    readonly GameWithoutWindow game = new(server);
    /// <summary>
    /// Set once the turn has been opened from the home screen and cleared at every restart, so a
    /// turn is opened that way at most once per start.
    /// </summary>
    bool isOpened;

    public void Dispose() => game.Dispose();

    [Fact]
    public async Task Nothing_of_an_ended_game_goes_on()
    {
        Player[] players = [await server.SignUp(), await server.SignUp()];
        var round = new RawGame(players[0], players[1]);
        await round.Begin();
        await round.Draw(players[0]);
        foreach (var player in players) Introduce(player, round, players[0]);
        game.TakeErrors();

        // The fixed seed gives the same series of random numbers in every run.
        var random = new Random(12);
        for (var restart = 0; restart < Restarts; restart++)
        {
            // The stored player counts from one and the array from zero, so a stored 1 gives
            // players[0].
            var toMove = (int)(await round.Stored())!.CurrentPlayer - 1;
            // About one start in three is long and goes to the player whose turn it is, so that
            // turns get finished: up to 130 frames of 0.3 seconds, or 39 seconds. The others last
            // at most 30 frames, or 9 seconds, and may belong to the player who has to wait.
            var isLong = random.Next(3) == 0;
            var player = players[isLong ? toMove : random.Next(2)];
            GameScene.Start(() => Remember(player));
            isOpened = false;
            for (var frames = 1 + random.Next(isLong ? 130 : 30); frames > 0; frames--)
            {
                game.Host.Step(Frame);
                Play(round);
            }
            // Taking the errors empties the list, so a failure names the restart in which it
            // arose.
            Assert.True(game.TakeErrors() is var errors && errors is [],
                $"Restart {restart}: {string.Join('\n', errors)}");
        }

        // Without a lower bound the test would also pass if no turn were ever finished.
        Assert.InRange((await round.Stored())!.CurrentStreak, 6, Restarts);
        foreach (var player in players)
        {
            Assert.True(game.Start(player));
            // The name is compared both in memory and in the document on the server, since a save
            // by the wrong player could spoil either one alone.
            var (own, document) =
                (PlayerManager.Instance, await player.Call("GET", $"blob/finderDoc/ownerId/{player.Id}/version/0"));
            Assert.Equal((Name(player), Name(player)),
                (own.PlayerEmailID, (string?)document.Json["data"]!["playerName"]));
            Assert.Contains(GameListManager.Instance.GameList, entry => entry.GameID == round.Id);
            // A game in which this player is neither creator nor opponent must have come from the
            // other's list.
            Assert.All(GameListManager.Instance.GameList,
                entry => Assert.True(entry.Creator == player.Id || entry.OpponentID == player.Id));
        }
    }

    static string Name(Player player) => "player_" + player.Id;

    /// <summary>Leaves a mark in the player's record, by which it would be known under another's name.</summary>
    void Introduce(Player player, RawGame round, Player creator)
    {
        Assert.True(game.Start(player));
        game.ReachHome();
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        PlayerManager.Instance.PlayerEmailID = Name(player);
        // Only the creator enters the game in his list here. AddGame gets the id without its first
        // five characters, while the list entry is later found under the whole id.
        if (player == creator)
            GameListManager.Instance.AddGame(player.Id, round.Second.Id, round.Id[5..], updateIfExists: false);
        game.Play(GameListManager.Instance.SaveBlob);
        // Two save intervals pass, so the changed record has been saved before the next player
        // starts.
        game.Host.Advance(2 * GameConstants.PlayerBlobSaveCycleInterval);
    }

    /// <summary>Does what the screen asks for.</summary>
    void Play(RawGame round)
    {
        // Closing an introduction does not end the frame's work; a click on a button does.
        if (Playing.Introductions.Any(Shows)) game.Host.Press(Key.Escape);
        if (Buttons.FirstOrDefault(Shows) is { } button)
        {
            game.Host.Click(Scene.Current.Find(button)!);
            return;
        }
        switch (GameStateManager.Instance.CurrentState())
        {
            // A drawing that was being sent opens its turn by itself.
            case GameStateHome when !isOpened && !PopupManager.Instance.IsAnyPopUpActive()
                && GameManager.Instance.GetGameFromCache(round.Id) is { IsPlayerTurn: true } turn:
                isOpened = true;
                // isOpened is already set when this is posted, so the following frames do not post
                // it again.
                Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.Id, turn.OpponentId, "Mia", ""));
                break;
            case GameStateGuessing when Shows("GuessingScreen") && !Shows("GuessingScreen/Shield"):
                var rack = Scene.Current.Find("GuessingScreen")!.Get<GuessingScreen>()!.TileRackHandler;
                // The number of filled cells is the index of the letter wanted next: with two
                // cells filled it is index 2, the third letter. Counting afresh each frame needs
                // no memory of earlier clicks, so a restart in mid-word does no harm.
                var next = rack.TileRackModel.Word.ElementAtOrDefault(
                    rack.WordCells.Count(cell => cell.LetterTile != null));
                if (rack.LetterCells.FirstOrDefault(cell => cell.LetterTile?.TileLetter == next) is { } tile)
                    game.Host.Click(tile.Object);
                break;
            case GameStateDrawing when !PopupManager.Instance.IsAnyPopUpActive() && Shows("SendButton/SendButton"):
                // One short stroke is enough of a drawing to be sent.
                game.Host.Drag(0.05, new(200, 600), new(800, 700));
                game.Host.Click(Scene.Current.Find("SendButton/SendButton")!);
                break;
        }
    }
}

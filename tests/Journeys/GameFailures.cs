using Backend.Tests;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>
/// Begins and ends games with trouble for one of the requests. In the end both players must have the game once, or
/// neither, and the other one must have heard of it.
/// </summary>
public sealed class GameFailures(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    const int Losses = 5;

    static readonly Trouble[] troubles =
        [Trouble.Lost, Trouble.AnswerLost, Trouble.KilledBefore, Trouble.KilledAfter, Trouble.Away];

    readonly GameWithoutWindow game = new(server);
    volatile bool isStruck, isTold;

    public static TheoryData<string, Trouble> Beginning =>
        Table("PUT gameBlob", "PUT gameListBlob", "PUT inboxBlob", "POST message");

    public static TheoryData<string, Trouble> Ending =>
        Table("PUT gameListBlob", "DELETE gameBlob", "PUT inboxBlob", "POST message");

    static GameManager Games => GameManager.Instance;
    static IReadOnlyList<GameListEntry> Listed => GameListManager.Instance.GameList;

    public void Dispose() => game.Dispose();

    [Theory, MemberData(nameof(Beginning))]
    public async Task A_new_game_reaches_both_players(string request, Trouble trouble)
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Start(me);
        Strike(request, trouble);
        game.Do(() => Games.CreateNewGame(friend.Id, "Mia", ""));
        Recover(me, trouble);

        var entry = Assert.Single(Listed);
        Assert.Equal([$"CommandType-AddGame:UniqueID-{entry.UniqueID}:SourceUserID-{me.Id}"],
            await GamesJourney.Inbox(friend));
        Assert.Equal(GameType.REGULAR_UNSENT, Assert.Single(Games.GetYourTurnGames()).Data.GameType);
    }

    [Theory, MemberData(nameof(Ending))]
    public async Task An_ended_game_is_over_for_both_players(string request, Trouble trouble)
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        var round = new RawGame(friend, me);
        await round.Begin();
        Start(me);
        Strike(request, trouble);
        game.Play(() => GameListManager.Instance.DeleteGame(round.Id, isGameAlreadyDeleted: false));
        Recover(me, trouble);

        Assert.Empty(Listed);
        Assert.Null(await round.Stored());
        Assert.Equal([$"CommandType-DeleteGame:UniqueID-{round.Id["game_".Length..]}:SourceUserID-{me.Id}"],
            await GamesJourney.Inbox(friend));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task An_ended_game_does_not_come_back_by_its_old_invitation(bool isRestarted)
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        var round = new RawGame(friend, me);
        await round.Begin();
        game.Line.Choose = request => request.StartsWith("DELETE") && request.EndsWith("inboxBlob") ? Fault.Cut : null;
        Start(me);
        game.Play(() => GameListManager.Instance.DeleteGame(round.Id, isGameAlreadyDeleted: false));
        game.Host.Advance(5);
        if (isRestarted) Start(me);
        game.Line.Choose = _ => null;
        game.Host.Advance(60);
        game.Do(() => GameManager.RefreshGames(true));
        game.Host.Advance(5);
        Assert.Empty(Listed);
    }

    [Fact]
    public async Task A_game_is_not_lost_because_the_server_is_away_while_it_starts()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Start(me);
        game.Line.Choose = _ => Fault.Error;
        game.Do(() => Games.CreateNewGame(friend.Id, "Mia", ""));
        game.Host.Advance(2.5);
        game.Line.Choose = _ => null;
        game.Click("WordMenu/Words/Word0");
        game.Do(() => GameManager.RefreshGames(true));
        game.Host.Advance(20);
        Assert.True(Shows("DrawingScreen"));
        Assert.False(Shows("GameAlreadyDeleted"));
        Assert.Equal(friend.Id, Assert.Single(Listed).OpponentID);
        Assert.Single(await GamesJourney.Inbox(friend));
    }

    static TheoryData<string, Trouble> Table(params string[] requests) =>
        [.. requests.SelectMany(request => troubles.Select(trouble => (request, trouble)))];

    void Start(Player me)
    {
        Assert.True(game.Start(me));
        BackEndWatch.Start(game.Line.Address);
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        Engine.Post(() => GameStateManager.Home());
        game.Host.Advance(1);
    }

    void Strike(string request, Trouble trouble)
    {
        var (method, end) = (request.Split(' ')[0], request.Split(' ')[1]);
        var losses = Losses;
        game.Line.Choose = asked =>
        {
            if (isStruck && trouble is not (Trouble.Lost or Trouble.AnswerLost)) return Fault.Cut;
            var isMeant = asked.StartsWith(method) && asked.EndsWith(end) && Interlocked.Decrement(ref losses) >= 0;
            if (!isMeant)
            {
                isTold |= asked.EndsWith("message");
                return null;
            }
            isStruck = true;
            return trouble is Trouble.AnswerLost or Trouble.KilledAfter ? Fault.AnswerLost : Fault.Cut;
        };
    }

    void Recover(Player me, Trouble trouble)
    {
        Assert.True(game.Host.WaitUntil(() => isStruck, 30));
        var isKilled = trouble is Trouble.KilledBefore or Trouble.KilledAfter;
        if (isKilled) Scene.Load(Bootstrap.StageName);
        // What the kit still repeats for a dead program must not get through.
        if (isKilled || trouble == Trouble.Away) game.Host.Advance(60);
        if (isKilled || trouble == Trouble.Away) Mend();
        if (isKilled) Start(me);
        Assert.True(game.Host.WaitUntil(() => isTold, 120));
        game.Host.Advance(5);
        // What counts is what the next start finds.
        Start(me);

        void Mend() => game.Line.Choose = asked =>
        {
            isTold |= asked.EndsWith("message");
            return null;
        };
    }
}

namespace Pictaro.Turns;

/// <summary>Moves the tiles as somebody did who guessed, or as a computer player would.</summary>
public sealed class GuessPlaybackHandler : ReplayClock
{
    const float GUESS_PLAYBACKSPEED = 4, GivingUp = 1, ListPause = 1;

    /// <summary>
    /// Ticks: a minute for whoever watches. He has no button to hurry it, and a track can say that a move took days.
    /// </summary>
    const uint Patience = (uint)(60_000 * GUESS_PLAYBACKSPEED / DrawingProcessor.SAMPLE_RATE);

    IReadOnlyList<GuessCommand> commands = [];
    IEnumerator<float>? simulation;
    TileRackHandler rack = null!;
    Action<bool>? finished;
    bool solved;
    float wait;

    protected override int CommandCount => commands.Count;

    internal static GuessPlaybackHandler Build(TileRackHandler rack)
    {
        var playback = rack.Object.Add<GuessPlaybackHandler>();
        playback.rack = rack;
        return playback;
    }

    public static float GetPlaybackSpeed(double milliseconds) => SpeedFor(milliseconds, GUESS_PLAYBACKSPEED);

    /// <summary>One command after the other at an even pace, whatever their times.</summary>
    public void StartPlayback(IReadOnlyList<GuessCommand> list)
    {
        commands = list;
        simulation = null;
        finished = null;
        RestartEvenly(ListPause);
    }

    /// <summary>
    /// The rack holds the tiles that were dealt then. The callback learns whether the word was found.
    /// </summary>
    public void StartPlayback(GuessParser guess, Action<bool>? finished)
    {
        (commands, simulation, this.finished, solved) = (guess.GuessCommands, null, finished, !guess.DidGiveUp);
        Restart(GUESS_PLAYBACKSPEED);
    }

    /// <summary>Without parameters there is nothing to guess, and the computer player gives up.</summary>
    public void StartPlaybackSimulation(Action<bool>? finished, GuessSimulationParams? parameters)
    {
        (commands, this.finished, solved) = ([], finished, parameters != null);
        simulation = (parameters?.Play(rack) ?? [GivingUp]).GetEnumerator();
        wait = 0;
        Restart(1);
    }

    protected override void GoOn()
    {
        if (simulation == null)
        {
            base.GoOn();
            return;
        }
        for (wait -= Engine.DeltaTime; wait <= 0; wait += simulation.Current)
        {
            if (simulation.MoveNext()) continue;
            Finish();
            return;
        }
    }

    protected override void Play(int index)
    {
        // The next one waits for its own pause, however late this one came.
        currentCommandsETA = currentWindowTime + commands[index].DTime;
        ProcessCommand(commands[index]);
    }

    /// <summary>Shows one command at once.</summary>
    public void ProcessCommand(GuessCommand command)
    {
        switch (command.Type)
        {
            case GuessCommandType.MoveTiles or GuessCommandType.SwapTiles:
                rack.SwapLetterTiles(command.SourceIndex, command.DestinationIndex, false);
                break;
            case GuessCommandType.MoveTileLocked or GuessCommandType.SwapTilesLocked:
                rack.SwapLetterTiles(command.SourceIndex, command.DestinationIndex, true);
                break;
            case GuessCommandType.UsedBomb:
                rack.ApplyBombMask(command.BombMask);
                break;
            case GuessCommandType.Shuffle:
                rack.OnShuffle((int)command.Seed);
                break;
            case GuessCommandType.Recall:
                rack.OnRecall(false);
                break;
        }
    }

    protected override void Progressed()
    {
        if (currentCommandIndex >= commands.Count) Finish();
        else if (currentWindowTime > Patience) EnableFastPlay = true;
    }

    void Finish()
    {
        StopPlayback();
        finished?.Invoke(solved);
    }
}

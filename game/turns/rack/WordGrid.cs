namespace Pictaro.Turns;

public enum TileRackState { Normal, Win, Lose }

/// <summary>Shows whether the word is right.</summary>
public interface ITileRackStateUpdate
{
    void UpdateUI(TileRackState state);
}

/// <summary>The answer row. Its colour says whether the word is right.</summary>
public sealed class WordGrid : Component, ITileRackStateUpdate
{
    Block answerPanelBg = null!;
    Tone phase = Tone.Cobalt;
    Tween? landing;

    public TileRackState State { get; private set; }

    /// <summary>Holds the answer cells.</summary>
    public SceneObject contents { get; private set; } = null!;

    internal static WordGrid Build(INode parent)
    {
        var bar = parent.Bar("WordGrid", Tone.Cobalt).At(0, 0, CanvasRoot.Width, 172);
        var grid = bar.Object.Add<WordGrid>();
        (grid.answerPanelBg, grid.contents) = (bar, bar.Object.Group("contents"));
        return grid;
    }

    /// <summary>The colour of the turn's phase, while nothing is decided.</summary>
    public void SetPhase(Tone tone)
    {
        phase = tone;
        UpdateState(TileRackState.Normal);
    }

    /// <summary>The row and the tiles in it take their colours, and a sound, when the last one has landed.</summary>
    public void UpdateState(TileRackState state, float secondsToLand = 0)
    {
        State = state;
        landing?.Kill();
        if (state == TileRackState.Normal) ShowState();
        else landing = Tween.Float(0, 1, secondsToLand, _ => { }, Object).Then(Announce);
    }

    /// <summary>The colours are there at once, and nothing is heard.</summary>
    internal void Settle()
    {
        landing?.Kill();
        ShowState();
    }

    void Announce()
    {
        ShowState();
        VFXManager.Instance.PlaySound(State == TileRackState.Win ? "fanfare" : "invalid");
    }

    void ShowState()
    {
        UpdateUI(State);
        foreach (var cell in contents.GetAllBelow<GridLetterCell>(true))
        {
            cell.Tone = answerPanelBg.Tone;
            cell.LetterTile?.UpdateUI(State);
        }
    }

    public void UpdateUI(TileRackState state)
    {
        answerPanelBg.Tone = state switch
        {
            TileRackState.Win => Tone.Jade,
            TileRackState.Lose => Tone.Tomato,
            _ => phase,
        };
    }
}

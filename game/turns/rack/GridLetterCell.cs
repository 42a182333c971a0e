/*
 * Ties a numbered place on the rack to the tile lying in it. Word and pool cells share one type,
 * so tiles can be exchanged between them alike; only a word cell also has an answer view, which
 * shows aim and tone. The link to a tile runs both ways: LetterTile.Put sets both ends, and
 * whoever moves a tile must clear the cell it leaves.
 */
namespace Pictaro.Turns;

/// <summary>A place for one tile, in the word or in the pool.</summary>
public sealed class GridLetterCell : Component
{
    /// <summary>
    /// Null in a pool cell, which therefore ignores IsTarget and Tone.
    /// </summary>
    AnswerCell? answer;

    /// <summary>Its number in the puzzle.</summary>
    public int Index { get; private set; }

    public bool IsInWord => answer != null;
    public float Width => Box.Width;

    /// <summary>None while it is empty.</summary>
    public LetterTile? LetterTile { get; set; }

    /// <summary>A dragged tile would land here.</summary>
    public bool IsTarget
    {
        set
        {
            if (answer != null) answer.IsTarget = value;
        }
    }

    internal Tone Tone
    {
        set
        {
            if (answer != null) answer.Tone = value;
        }
    }

    internal static GridLetterCell BuildAnswer(INode row, int index, (float X, float Width) place, Tone phase)
    {
        var view = row.AnswerCell("Cell" + index, phase).At(place.X, 16, place.Width);
        view.BlocksPointer = false;
        var cell = view.Object.Add<GridLetterCell>();
        (cell.Index, cell.answer) = (index, view);
        return cell;
    }

    internal static GridLetterCell BuildPool(INode pool, int index, Rect place)
    {
        var cell = pool.Group("Cell" + index).At(place.X, place.Y, place.Width, place.Height).Add<GridLetterCell>();
        cell.Index = index;
        var empty = cell.TakenPlace("Empty").At(0, 8, place.Width);
        empty.BlocksPointer = false;
        // A quarter of the width at most, so narrow cells of a long pool keep their shape.
        empty.Radius = MathF.Min(Theme.BlockRadius, place.Width / 4);
        return cell;
    }
}

/*
 * Draws a short burst over a cell: At hangs a graphic on it, and a tween drives Show from 0 to 1,
 * each step asking for a repaint, then destroys the object.
 */
namespace Pictaro.Turns;

/// <summary>A puff of round shapes where a bomb has gone off.</summary>
sealed class Explosion : Graphic
{
    const int Pieces = 9;
    const float Seconds = 0.45f, Reach = 120;
    static readonly Color[] colors = [Tone.Sun.Face, Tone.Tomato.Face, Tone.White.Face];

    float time;

    public static void At(GridLetterCell cell)
    {
        var puff = cell.Group("ExplosionVFX").Add<Explosion>();
        puff.BlocksPointer = false;
        // Above a tile in flight (1) and a dragged one (2).
        puff.Object.Add<DrawOrder>().Order = 3;
        Tween.Float(0, 1, Seconds, puff.Show, puff.Object).Then(puff.Object.Destroy);
    }

    void Show(float at)
    {
        time = at;
        Changed();
    }

    protected override void Paint(Painter p)
    {
        for (var i = 0; i < Pieces; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / Pieces);
            // Odd pieces get only 84 of the 120, so the ring is ragged.
            var way = Reach * time * (i % 2 == 0 ? 1 : 0.7f);
            p.Circle(p.Rect.Center.X + cos * way, p.Rect.Center.Y + sin * way, (i % 3 * 6 + 22) * (1 - time),
                colors[i % colors.Length]);
        }
    }
}

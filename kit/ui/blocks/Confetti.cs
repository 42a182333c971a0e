/*
 * Throws paper pieces down the screen, with one particle system for each form and all pieces
 * emitted at once. Confetti leaves its object to the caller; Celebrate destroys it when its time
 * is up.
 */
namespace Corvane.Ui;

public static partial class Blocks
{
    /// <summary>Confetti for a popup that is shown again and again: it clears itself away.</summary>
    public static void Celebrate(this INode parent)
    {
        // Longer than the longest life of a piece, 2.6, so none is cut off in its fall.
        const float seconds = 3;
        var falling = parent.Confetti();
        // Behind the box, where it hides no text.
        parent.Object.Get<PopupBox>()?.Window.MoveToFront();
        // The tween moves nothing and serves only as a clock.
        Tween.Float(0, 1, seconds, _ => { }, falling).Then(falling.Destroy);
    }

    /// <summary>Circles, squares and triangles that fall once through the whole screen.</summary>
    public static SceneObject Confetti(this INode parent, string name = "Confetti", int pieces = 36)
    {
        // Pieces start less than 300 above the top edge, so a fall of 400 more than the height
        // carries them past the bottom.
        const float shortest = 1.6f, longest = 2.6f, fall = CanvasRoot.Height + 400;
        var falling = parent.Group(name);
        foreach (var form in (string[])["circle", "square", "triangle"])
        {
            var o = falling.Group(form);
            var system = o.Add<ParticleSystem>();
            var shown = o.Add<CvParticleSystem>();
            shown.Sprite = Assets.Sprite("confetti-" + form);
            shown.IsAdditive = false;
            // Whole division: 36 pieces give 12 of each form, 38 give 12 as well, and fewer than 3
            // give none.
            for (var i = 0; i < pieces / 3; i++)
            {
                // Speed is the fall divided by this life, so short-lived pieces drop faster.
                var life = float.Lerp(shortest, longest, Random.Shared.NextSingle());
                system.Emit(new Particle
                {
                    Position = new((Random.Shared.NextSingle() - 0.5f) * CanvasRoot.Width,
                        CanvasRoot.Height / 2 + Random.Shared.Next(20, 300)),
                    Velocity = new(Random.Shared.Next(-90, 90), -fall / life),
                    Size = Random.Shared.Next(20, 42),
                    Rotation = Random.Shared.Next(360),
                    Spin = Random.Shared.Next(-240, 240),
                    Color = Theme.Confetti[Random.Shared.Next(Theme.Confetti.Count)],
                    StartLifetime = life,
                    RemainingLifetime = life,
                });
            }
        }
        return falling;
    }
}

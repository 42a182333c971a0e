/*
 * Checks where boxes end up on the canvas, from their anchors, pivots and offsets and from the
 * turning and scaling of their parents. Both tests hang their objects under the parent placed in
 * the constructor and compare world coordinates, whose origin is the middle of the canvas with y
 * upwards.
 */
using System.Numerics;

namespace Vaelo.Tests;

public sealed class BoxTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly SceneObject parent = new("parent");

    /// <summary>
    /// Place counts from the top left: on a canvas of 1080 by 1920 the left edge is 100 - 540 =
    /// -440 and the bottom 960 - 200 - 300 = 460.
    /// </summary>
    public BoxTests() => parent.Box.Place(100, 200, 400, 300);

    public void Dispose() => host.Dispose();

    /// <summary>
    /// In the last row the width is stretched to 400. The pivot's anchor point lies at a quarter of
    /// that, 100; adding 5 and taking off a quarter of the box's own width leaves 5, so the left
    /// edge is -440 + 5 = -435. The bottom is 460 + 150 + 7 = 617.
    /// </summary>
    [Theory]
    // Anchors (min, max), pivot, position, size delta; then the rectangle it has on the canvas.
    [InlineData(0, 0, 0, 0, 0, 0, 0, 0, 50, 20, -440, 460, 50, 20)]
    [InlineData(1, 1, 1, 1, 1, 1, -10, -10, 50, 20, -100, 730, 50, 20)]
    [InlineData(0.5, 0.5, 0.5, 0.5, 0.5, 0.5, 0, 0, 50, 20, -265, 600, 50, 20)]
    [InlineData(0, 0, 1, 1, 0.5, 0.5, 0, 0, -20, -40, -430, 480, 380, 260)]
    [InlineData(0, 0.5, 1, 0.5, 0.25, 0, 5, 7, 0, 30, -435, 617, 400, 30)]
    public void Anchors_pivot_and_offsets_place_the_rectangle(float ax, float ay, float bx, float by, float px,
        float py, float x, float y, float dw, float dh, float left, float bottom, float width, float height)
    {
        var box = new SceneObject("child", parent).Box;
        (box.AnchorMin, box.AnchorMax, box.Pivot) = (new(ax, ay), new(bx, by), new(px, py));
        (box.Position, box.SizeDelta) = (new(x, y), new(dw, dh));

        Assert.Equal(new Rect(left, bottom, width, height), WorldRect(box));

        // Moving one offset leaves the opposite side where it was.
        box.OffsetMin += new Vector2(3, 4);
        Assert.Equal(new Rect(left + 3, bottom + 4, width - 3, height - 4), WorldRect(box));
        box.SetSize(70, 80);
        Assert.Equal(new Vector2(70, 80), box.Size);
    }

    [Fact]
    public void Children_follow_a_turned_and_scaled_parent_and_keep_their_place_when_moved_to_another()
    {
        var child = new SceneObject("child", parent);
        child.Box.Position = new(100, 0);
        var grandchild = new SceneObject("grandchild", child);
        // Read before the parent changes, so that a stale position kept from here would show
        // below.
        _ = grandchild.Box.WorldPosition;
        parent.Box.Scale = new(2, 2);
        parent.Box.Rotation = 90;

        // The parent's middle is (-240, 610). The offset (100, 0), doubled and turned by 90
        // degrees, becomes (0, 200).
        Near(new(-240, 810), child.Box.WorldPosition);
        Near(new(-240, 810), grandchild.Box.WorldPosition);

        child.SetParent(null, keepWorldPosition: true);
        Near(new(-240, 810), child.Box.WorldPosition);

        // At half scale the screen point is canvas point (300 - 540, 1775 - 960) = (-240, 815), 5
        // above the child. The plain (0, 5) also shows that the child kept its place but not the
        // parent's turn and scale.
        CanvasRoot.ScaleFactor = 0.5f;
        Near(new(0, 5), child.Box.ToLocal(new(150, 887.5f)));
        // The factor is static and would otherwise carry over into other tests.
        CanvasRoot.ScaleFactor = 1;
        // A scale of zero cannot be inverted, so there is no local point to return.
        parent.Box.Scale = Vector2.Zero;
        Assert.False(parent.Box.TryToLocal(default, out _));
    }

    static void Near(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 0.01f, $"{actual} is not {expected}");

    /// <summary>
    /// Two opposite corners describe the rectangle only while the box is not turned.
    /// </summary>
    static Rect WorldRect(Box box)
    {
        Span<Vector2> corners = stackalloc Vector2[4];
        box.WorldCorners(corners);
        return Rect.Between(corners[0], corners[2]);
    }
}

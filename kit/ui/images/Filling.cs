namespace Corvane.Ui;

/// <summary>The part of a rectangle that a filled image shows.</summary>
static class Filling
{
    /// <summary>The rectangle has its y downwards, as everything that is painted.</summary>
    public static SKPath Shape(Rect rect, FillMethod method, float amount, int origin, bool clockwise)
    {
        using var path = new SKPathBuilder();
        var (width, height) = (rect.Width, rect.Height);
        switch (method)
        {
            case FillMethod.Horizontal:
                var left = origin == 1 ? rect.XMax - width * amount : rect.X;
                path.AddRect(new Rect(left, rect.Y, width * amount, height));
                break;
            case FillMethod.Vertical:
                var top = origin == 1 ? rect.Y : rect.YMax - height * amount;
                path.AddRect(new Rect(rect.X, top, width, height * amount));
                break;
            case FillMethod.Radial90:
                // A quarter turn about the corner, clockwise from the side that comes first.
                var corner = new Vector2(origin is 0 or 1 ? rect.X : rect.XMax, origin is 1 or 2 ? rect.Y : rect.YMax);
                Sector(path, corner, new(width, height), 90 - 90 * origin, 90, amount, clockwise);
                break;
            case FillMethod.Radial180:
                var center = origin switch
                {
                    0 => new(rect.Center.X, rect.YMax),
                    1 => new(rect.X, rect.Center.Y),
                    2 => new(rect.Center.X, rect.Y),
                    _ => new Vector2(rect.XMax, rect.Center.Y),
                };
                Vector2 reach = origin % 2 == 0 ? new(width / 2, height) : new(width, height / 2);
                Sector(path, center, reach, 180 - 90 * origin, 180, amount, clockwise);
                break;
            case FillMethod.Radial360:
                Sector(path, rect.Center, new(width / 2, height / 2), -90 + 90 * origin, 360, amount, clockwise);
                break;
        }
        return path.Detach();
    }

    /// <summary>
    /// Turns about a centre. Angles are those of a square that is stretched to the reach, so that a diagonal meets its
    /// corner.
    /// </summary>
    static void Sector(
        SKPathBuilder path, Vector2 center, Vector2 reach, float start, float whole, float amount, bool clockwise)
    {
        var sign = clockwise ? -1 : 1;
        if (!clockwise && whole < 360) start -= whole;
        var sweep = whole * amount;
        path.MoveTo(center.X, center.Y);
        Add(start);
        for (var corner = 45f; corner < sweep; corner += 90) Add(start + sign * corner);
        Add(start + sign * sweep);
        path.Close();

        void Add(float degrees)
        {
            var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
            var edge = MathF.Max(MathF.Abs(sin), MathF.Abs(cos));
            path.LineTo(center.X + cos / edge * reach.X, center.Y - sin / edge * reach.Y);
        }
    }
}

/*
 * Turns each "d" attribute of an SVG picture into polylines, one for each contour, with places at
 * even distances along it. Read collects them in the order of the document; transforms in the SVG
 * are not applied.
 */
using System.Numerics;
using System.Xml.Linq;
using SkiaSharp;

namespace Pictaro.Content.Recogniser;

/// <summary>The ways along which a hand traces a level's hint, in the 100 x 100 units of its picture.</summary>
static class HintLines
{
    /// <summary>
    /// The distance between two places is at most this.
    /// </summary>
    const float Step = 1.5f;

    public static Vector2[][] Read(string svg) =>
        [.. XDocument.Parse(svg).Descendants().Attributes("d").SelectMany(path => Strokes(path.Value))];

    static IEnumerable<Vector2[]> Strokes(string pathData)
    {
        using var path = SKPath.ParseSvgPathData(pathData);
        using var measure = new SKPathMeasure(path);
        do
        {
            // A contour of length 4 gets 3 steps and so 4 places, at 0, 1.33, 2.67 and 4. Both
            // ends are included.
            var steps = (int)(measure.Length / Step) + 1;
            // Evaluated lazily, so it has to be read before NextContour moves the measure on.
            var places = Enumerable.Range(0, steps + 1).Select(i => measure.GetPosition(measure.Length * i / steps));
            if (measure.Length > 0) yield return [.. places.Select(place => new Vector2(place.X, place.Y))];
        }
        while (measure.NextContour());
    }
}

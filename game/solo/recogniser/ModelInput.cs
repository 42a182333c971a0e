namespace Pictaro.Solo;

/// <summary>
/// What the network gets to see of the paper: the surroundings of the strokes in 28 x 28 cells, the top row first,
/// ink 1 and paper 0. The model is trained through this code, so a change here asks for a new model.
/// </summary>
public static class ModelInput
{
    public const int Side = 28;

    const int MarginX = 80, MarginY = 40;

    /// <summary>A dot, or a line without width or height.</summary>
    public static bool IsTooSmall(Rect strokes) =>
        (int)strokes.XMax - (int)strokes.X < 1 || (int)strokes.YMax - (int)strokes.Y < 1;

    /// <param name="strokes">The box around the strokes, in pixels from the top left of the paper.</param>
    public static unsafe float[] GetAIModelInputArray(RenderTarget paper, Rect strokes)
    {
        var (left, width) = Crop(strokes.X, strokes.XMax, MarginX, paper.Width);
        var (bottom, height) = Crop(paper.Height - strokes.YMax, paper.Height - strokes.Y, MarginY, paper.Height);

        // Megabytes for a moment. A pool would keep them, once for each thread and size.
        using var memory = SKData.Create(Math.Max(1, width * height) * sizeof(float));
        var red = new Span<float>((void*)memory.Data, width * height);
        for (var row = 0; row < height; row++)
        {
            var pixels = paper.Pixels.Slice((paper.Height - 1 - bottom - row) * paper.Width + left, width);
            ReadRed(pixels, red.Slice(row * width, width));
        }
        return invertInput(shrink(red, width, height, Side, Side), Side);
    }

    /// <summary>
    /// The mean of the values that fall into each cell. Places are rounded half to even, and only the index as a whole
    /// is kept within bounds: the last columns spill into the next row, the last rows into the last cell.
    /// </summary>
    public static float[] shrink(ReadOnlySpan<float> values, int oldWidth, int oldHeight, int newWidth, int newHeight)
    {
        var sums = new float[newWidth * newHeight];
        var counts = new int[sums.Length];
        var columns = new float[oldWidth];
        for (var y = 0; y < oldHeight;)
        {
            // The rows of one row of cells are added up first, which takes a tenth of the time.
            var (row, first) = (Cell(y, oldHeight, newHeight), y);
            Array.Clear(columns);
            for (; y < oldHeight && Cell(y, oldHeight, newHeight) == row; y++)
                Add(values.Slice(y * oldWidth, oldWidth), columns);

            for (var x = 0; x < oldWidth; x++)
            {
                var cell = Math.Min(sums.Length - 1, row * newWidth + Cell(x, oldWidth, newWidth));
                sums[cell] += columns[x];
                counts[cell] += y - first;
            }
        }
        for (var cell = 0; cell < sums.Length; cell++) sums[cell] /= Math.Max(1, counts[cell]);
        return sums;
    }

    /// <summary>Turns a square upside down, and light into dark.</summary>
    public static float[] invertInput(float[] input, int width)
    {
        var output = new float[input.Length];
        for (var i = 0; i < input.Length; i++) output[i + width * (width - 1 - 2 * (i / width))] = 1 - input[i];
        return output;
    }

    /// <summary>A margin that finds no room before the strokes is added behind them.</summary>
    static (int Start, int Length) Crop(float min, float max, int margin, int paper)
    {
        var (first, last) = ((int)Math.Clamp(min, 0, paper), (int)Math.Clamp(max, 0, paper));
        var start = Math.Max(first - margin, 0);
        return (start, Math.Min(last - first + 2 * margin, paper - start));
    }

    static int Cell(int place, int oldSize, int newSize) => (int)Math.Round((float)newSize / oldSize * place);

    static void ReadRed(ReadOnlySpan<uint> pixels, Span<float> red)
    {
        var x = 0;
        for (; x <= pixels.Length - Vector<uint>.Count; x += Vector<uint>.Count)
        {
            var levels = Vector.AsVectorInt32(new Vector<uint>(pixels[x..]) >> 16 & new Vector<uint>(255));
            (Vector.ConvertToSingle(levels) / 255).CopyTo(red[x..]);
        }
        for (; x < pixels.Length; x++) red[x] = (pixels[x] >> 16 & 255) / 255f;
    }

    static void Add(ReadOnlySpan<float> row, Span<float> sums)
    {
        var x = 0;
        for (; x <= row.Length - Vector<float>.Count; x += Vector<float>.Count)
            (new Vector<float>(sums[x..]) + new Vector<float>(row[x..])).CopyTo(sums[x..]);
        for (; x < row.Length; x++) sums[x] += row[x];
    }
}

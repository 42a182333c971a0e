using System.Numerics.Tensors;

namespace Pictaro.Solo;

/// <summary>
/// A small convolutional network, as the trainer writes it: one step after the other, from a picture to a score for
/// each class. Between the steps the values lie cell by cell, with the channels of a cell side by side.
/// </summary>
sealed class NeuralNetwork
{
    delegate void Step(float[] from, float[] to);

    readonly List<(Step Run, float[] Result)> steps = [];
    int side, channels = 1;

    /// <summary>Throws where the model is damaged or asks for what is unknown here.</summary>
    /// <param name="side">Of the picture, in cells.</param>
    public NeuralNetwork(byte[] model, int side)
    {
        this.side = side;
        var nodes = OnnxReader.Read(model);
        Input = $"{nodes[0].Input}, Single [1, {side}, {side}, 1]";
        foreach (var node in nodes) Add(node);
        Output = $"{nodes[^1].Output}, Single [1, {Scores.Length}]";
    }

    /// <summary>What goes in and what comes out: name, kind and sizes.</summary>
    public string Input { get; }
    public string Output { get; }

    /// <summary>Of the last run. One for each class, which together make 1.</summary>
    public ReadOnlySpan<float> Scores => steps[^1].Result;

    public void Run(float[] picture)
    {
        var values = picture;
        foreach (var (run, result) in steps)
        {
            run(values, result);
            values = result;
        }
    }

    void Add(OnnxNode node)
    {
        switch (node.Operation)
        {
            // One channel lies the same way in any order.
            case "Transpose" when channels == 1: break;
            case "Conv": AddConvolution(node.Weights[0], node.Weights[1]); break;
            case "Relu": Add((from, to) => TensorPrimitives.Max(from, 0, to)); break;
            case "MaxPool": AddPooling(); break;
            case "Flatten": AddFlattening(); break;
            case "Gemm": AddLinear(node.Weights[0], node.Weights[1]); break;
            case "Softmax": Add((from, to) => TensorPrimitives.SoftMax(from, to)); break;
            default: throw new InvalidDataException($"The step \"{node.Operation}\" is unknown.");
        }
    }

    /// <summary>Its result has the present size.</summary>
    void Add(Step step) => steps.Add((step, new float[side * side * channels]));

    /// <summary>Each cell is made from itself and its eight neighbours; beyond the edge there is nothing.</summary>
    /// <param name="weights">For each new channel, each old one, and each of the nine.</param>
    void AddConvolution(float[] weights, float[] bias)
    {
        var (size, before, after) = (side, channels, bias.Length);
        var rows = Turn(weights, after, before * 9);
        channels = after;
        Add((from, to) =>
        {
            for (var cell = 0; cell < size * size; cell++)
            {
                var sums = to.AsSpan(cell * after, after);
                bias.CopyTo(sums);
                for (var near = 0; near < 9; near++)
                {
                    var (x, y) = (cell % size + near % 3 - 1, cell / size + near / 3 - 1);
                    if (x < 0 || y < 0 || x >= size || y >= size) continue;
                    AddWeighted(from.AsSpan((y * size + x) * before, before), rows, near, 9, sums);
                }
            }
        });
    }

    /// <summary>Of four cells the largest value stays.</summary>
    void AddPooling()
    {
        var (size, depth) = (side, channels);
        side /= 2;
        Add((from, to) =>
        {
            for (var cell = 0; cell < to.Length / depth; cell++)
            {
                var first = (cell / (size / 2) * size + cell % (size / 2)) * 2 * depth;
                var largest = to.AsSpan(cell * depth, depth);
                from.AsSpan(first, depth).CopyTo(largest);
                foreach (var other in (ReadOnlySpan<int>)[1, size, size + 1])
                    TensorPrimitives.Max(largest, from.AsSpan(first + other * depth, depth), largest);
            }
        });
    }

    /// <summary>What follows has learnt the values channel by channel.</summary>
    void AddFlattening()
    {
        var (cells, depth) = (side * side, channels);
        channels *= cells;
        side = 1;
        Add((from, to) => Turn(from, cells, depth).CopyTo(to, 0));
    }

    void AddLinear(float[] weights, float[] bias)
    {
        if (weights.Length != side * side * channels * bias.Length)
            throw new InvalidDataException("The model is for pictures of another size.");
        channels = bias.Length;
        Add((from, to) =>
        {
            bias.CopyTo(to, 0);
            AddWeighted(from, weights, 0, 1, to);
        });
    }

    /// <summary>Adds, for each value, its row of weights times the value. Most values are 0.</summary>
    static void AddWeighted(ReadOnlySpan<float> values, float[] rows, int first, int stride, Span<float> sums)
    {
        for (var i = 0; i < values.Length; i++)
            if (values[i] != 0)
            {
                var row = rows.AsSpan((i * stride + first) * sums.Length, sums.Length);
                TensorPrimitives.MultiplyAdd(row, values[i], sums, sums);
            }
    }

    /// <summary>Makes the columns of a table its rows.</summary>
    static float[] Turn(float[] table, int rows, int columns)
    {
        if (table.Length != rows * columns) throw new InvalidDataException("The model's weights are incomplete.");
        var turned = new float[table.Length];
        for (var i = 0; i < table.Length; i++) turned[i % columns * rows + i / columns] = table[i];
        return turned;
    }
}

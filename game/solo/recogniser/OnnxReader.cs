using System.Runtime.InteropServices;
using System.Text;

namespace Pictaro.Solo;

/// <summary>One step of a network, with what it has learnt.</summary>
sealed record OnnxNode(string Operation, string Input, string Output, float[][] Weights);

/// <summary>
/// Reads as much of an ONNX file as our own trainer writes: steps that follow each other, and their weights. Such a
/// file is a protocol buffer, in which every message is a row of numbered fields.
/// </summary>
static class OnnxReader
{
    const int Graph = 7, Node = 1, Initializer = 5;

    public static List<OnnxNode> Read(byte[] file)
    {
        var graph = Fields(file).Single(field => field.Number == Graph).Value;
        var weights = All(graph, Initializer).ToDictionary(tensor => Text(tensor, 8).Single(), Numbers);
        return [.. All(graph, Node).Select(node => ReadNode(node, weights))];
    }

    static OnnxNode ReadNode(ReadOnlyMemory<byte> node, Dictionary<string, float[]> weights)
    {
        var inputs = Text(node, 1).ToList();
        return new(Text(node, 4).Single(), inputs[0], Text(node, 2).Single(),
            [.. inputs.Skip(1).Select(name => weights[name])]);
    }

    static float[] Numbers(ReadOnlyMemory<byte> tensor) =>
        MemoryMarshal.Cast<byte, float>(All(tensor, 4).Single().Span).ToArray();

    static IEnumerable<string> Text(ReadOnlyMemory<byte> message, int number) =>
        All(message, number).Select(text => Encoding.UTF8.GetString(text.Span));

    static IEnumerable<ReadOnlyMemory<byte>> All(ReadOnlyMemory<byte> message, int number) =>
        Fields(message).Where(field => field.Number == number).Select(field => field.Value);

    /// <summary>Those that have a length of their own. Between them lie plain numbers, which nobody asks for.</summary>
    static IEnumerable<(int Number, ReadOnlyMemory<byte> Value)> Fields(ReadOnlyMemory<byte> message)
    {
        for (var rest = message; rest.Length > 0;)
        {
            var key = TakeNumber(ref rest);
            var length = TakeNumber(ref rest);
            if ((key & 7) == 0) continue;
            if ((key & 7) != 2) throw new InvalidDataException("This is no model.");
            yield return (key >> 3, rest[..length]);
            rest = rest[length..];
        }
    }

    /// <summary>Seven bits in each byte, the lowest first, until one has its top bit clear.</summary>
    static int TakeNumber(ref ReadOnlyMemory<byte> rest)
    {
        var (number, bits) = (0L, 0);
        for (var more = true; more; bits += 7)
        {
            var next = rest.Span[0];
            rest = rest[1..];
            number |= (long)(next & 127) << bits;
            more = next > 127;
        }
        return (int)number;
    }
}

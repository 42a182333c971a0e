/*
 * Turns a trained network into the bytes of an ONNX model with one input, "drawing", and one
 * output, "scores". Write adds the nodes in the order of the calculation, and Node links each to
 * the one before through the field flow, while Store puts the weights into the graph. Dropout is
 * left out, as it serves only training. An instance holds one graph and is used for one call of
 * Write.
 */
using Google.Protobuf;
using Onnx;
using static TorchSharp.torch;

namespace Pictaro.Content.Recogniser;

/// <summary>Writes a trained network node by node, with each batch norm folded into its convolution.</summary>
sealed class OnnxFile
{
    const int Side = ModelInput.Side;
    /// <summary>
    /// Has to equal the epsilon of the network's batch norms, which keep the library's default, or
    /// the folded weights differ from what was trained.
    /// </summary>
    const double NormEpsilon = 1e-5;

    readonly GraphProto graph = new() { Name = "doodles" };
    /// <summary>
    /// The name of the latest output, which the next node takes as its input.
    /// </summary>
    string flow = "drawing";

    public static byte[] Write(Network network)
    {
        var file = new OnnxFile();
        file.graph.Input.Add(Port(file.flow, 1, Side, Side, 1));
        file.Node("Transpose", [], Numbers("perm", 0, 3, 1, 2));
        foreach (var stage in network.Stages) file.Add(stage);
        file.Node("Flatten", []);
        // Transposed because Gemm multiplies the input by a matrix of inputs x classes, while the
        // linear layer stores classes x inputs.
        file.Node("Gemm", [network.Last.weight.t(), network.Last.bias!]);
        file.Node("Softmax", []);
        // Nothing reads the last output by its generated name, so it can be renamed to match the
        // port below.
        file.graph.Node[^1].Output[0] = "scores";
        file.graph.Output.Add(Port("scores", 1, network.Last.weight.shape[0]));
        var operators = new OperatorSetIdProto { Version = 13 };
        return new ModelProto { IrVersion = 8, Graph = file.graph, OpsetImport = { operators } }.ToByteArray();
    }

    void Add(Network.Stage stage)
    {
        var norm = stage.Norm;
        // The norm computes weight * (y - mean) / sqrt(variance + epsilon) + bias, which is y *
        // factor plus a constant. With weight 2, variance 4, mean 3 and bias 1 the factor is about
        // 1 and the constant -2, so y = 5 gives 3 either way.
        var factor = norm.weight / (norm.running_var! + NormEpsilon).sqrt();
        // One factor for each output channel, which is the first dimension of the weights.
        var weights = stage.Convolution.weight * factor.reshape(-1, 1, 1, 1);
        Node("Conv", [weights, norm.bias! - norm.running_mean! * factor], Numbers("pads", 1, 1, 1, 1));
        Node("Relu", []);
        // The strides are written out because ONNX takes 1 if they are missing, which would not
        // halve the side.
        if (stage.Pools) Node("MaxPool", [], Numbers("kernel_shape", 2, 2), Numbers("strides", 2, 2));
    }

    void Node(string operation, Tensor[] weights, params AttributeProto[] attributes)
    {
        // The count makes the name unique: the first convolution follows the transpose and becomes
        // "Conv1".
        var output = operation + graph.Node.Count;
        graph.Node.Add(new NodeProto
        {
            OpType = operation,
            Input = { flow, weights.Select(Store) },
            Output = { output },
            Attribute = { attributes },
        });
        flow = output;
    }

    /// <summary>
    /// Copies the values in row order. The transposed matrix is only a view of the original memory,
    /// so it has to be made contiguous first.
    /// </summary>
    string Store(Tensor weights)
    {
        var name = "weights" + graph.Initializer.Count;
        graph.Initializer.Add(new TensorProto
        {
            Name = name,
            DataType = (int)TensorProto.Types.DataType.Float,
            Dims = { weights.shape },
            FloatData = { weights.detach().contiguous().data<float>().ToArray() },
        });
        return name;
    }

    static AttributeProto Numbers(string name, params long[] values) =>
        new() { Name = name, Type = AttributeProto.Types.AttributeType.Ints, Ints = { values } };

    static ValueInfoProto Port(string name, params long[] sizes)
    {
        var dimensions = sizes.Select(size => new TensorShapeProto.Types.Dimension { DimValue = size });
        var shape = new TensorShapeProto { Dim = { dimensions } };
        var tensor = new TypeProto.Types.Tensor { ElemType = (int)TensorProto.Types.DataType.Float, Shape = shape };
        return new() { Name = name, Type = new() { TensorType = tensor } };
    }
}

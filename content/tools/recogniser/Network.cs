/*
 * Builds the network that tells drawings apart and trains it on samples from Lessons. The
 * constructor sets up the stages and the last layer; Train then repeats a step of taking a
 * prepared batch, running it forward, and adjusting the weights. Run is the forward pass for
 * training only. OnnxFile reads Stages and Last afterwards and rebuilds the same calculation, so a
 * change to Run has to be made there too.
 */
using TorchSharp;
using TorchSharp.Modules;
using static TorchSharp.torch;

namespace Pictaro.Content.Recogniser;

/// <summary>Five convolutions with three poolings between them, and one linear layer.</summary>
sealed class Network
{
    public sealed record Stage(Conv2d Convolution, BatchNorm2d Norm, bool Pools);

    const int Threads = 2, Batch = 128, Cells = ModelInput.Side * ModelInput.Side;
    const double PeakRate = 0.003, WeightDecay = 0.05, Dropout = 0.3;

    /// <summary>
    /// Only gathers the parameters for the optimizer. Its own forward pass is not used, as it lacks
    /// the pooling and the activations that Run adds.
    /// </summary>
    readonly Sequential layers = nn.Sequential();
    readonly int classes;

    public Network(int classes)
    {
        this.classes = classes;
        Stages =
            [Add(1, 32, pools: true), Add(32, 64), Add(64, 64, pools: true), Add(64, 128), Add(128, 128, pools: true)];
        // Three poolings halve the side and round down, and 3 must be left over: this holds for a
        // side from 24 to 31.
        Last = nn.Linear(128 * 3 * 3, classes);
        layers.append(Last);
    }

    public Stage[] Stages { get; }
    public Linear Last { get; }

    public void Train(Lessons lessons, int samples)
    {
        set_num_threads(Threads);
        // A remainder is dropped: 1000 samples make 7 steps, which is 896 samples.
        var steps = samples / Batch;
        var optimizer = optim.AdamW(layers.parameters(), PeakRate, weight_decay: WeightDecay);
        var losses = new List<float>();
        var next = Prepare(lessons);
        for (var step = 0; step < steps; step++)
        {
            var (inputs, targets) = next.Result;
            // Started only after the last batch is finished, so no two tasks use the random
            // numbers and the queue of Lessons at once.
            next = Prepare(lessons);

            // Frees the tensors of this step when it ends; without it they would pile up until the
            // garbage collector ran.
            using var scope = NewDisposeScope();
            // The middle of the step is used, so the rate is never 0. With 100 steps the first is
            // at 0.005 and gets a twentieth of the peak, 0.00015.
            foreach (var group in optimizer.ParamGroups) group.LearningRate = Rate((step + 0.5) / steps);
            // With the channels last in memory the convolutions take half the time.
            var pictures = tensor(inputs, [Batch, ModelInput.Side, ModelInput.Side, 1]).permute(0, 3, 1, 2);
            // Cross-entropy against targets that spread over several classes, averaged over the
            // batch.
            var loss = -(Run(pictures).log_softmax(1) * tensor(targets, [Batch, classes])).sum() / Batch;
            optimizer.zero_grad();
            loss.backward();
            optimizer.step();

            losses.Add(loss.item<float>());
            if (losses.Count < 200) continue;
            Console.WriteLine(
                $"{DateTime.Now:T}  {(step + 1) * Batch} of {samples} samples, loss {losses.Average():F3}");
            losses.Clear();
        }
        // This batch is not learned from, but waiting for it leaves Lessons idle on return and
        // brings up an error in the task.
        next.Wait();
    }

    /// <summary>The next samples are drawn while the network learns from the last ones.</summary>
    Task<(float[] Inputs, float[] Targets)> Prepare(Lessons lessons) => Task.Run(() =>
    {
        var (inputs, targets) = (new float[Batch * Cells], new float[Batch * classes]);
        for (var i = 0; i < Batch; i++)
            lessons.Next(inputs.AsSpan(i * Cells, Cells), targets.AsSpan(i * classes, classes));
        return (inputs, targets);
    });

    /// <summary>The convolutions run in 16 bits, which is twice as fast; the weights keep all 32.</summary>
    Tensor Run(Tensor pictures)
    {
        var flow = pictures.to(bfloat16);
        foreach (var stage in Stages)
        {
            // The gradient passes back through the conversion to the 32-bit weights, which are the
            // ones the optimizer changes.
            flow = nn.functional.conv2d(flow, stage.Convolution.weight.to(bfloat16), padding: [1, 1]);
            flow = stage.Norm.call(flow);
            // Pooling first gives the same result as pooling last, since relu keeps the order of
            // values, and leaves it a quarter of them to handle.
            flow = (stage.Pools ? nn.functional.max_pool2d(flow, 2) : flow).relu();
        }
        return Last.call(nn.functional.dropout(flow.flatten(1).to(float32), Dropout));
    }

    /// <summary>Up within the first tenth, then down to nothing.</summary>
    static double Rate(double done) => PeakRate * Math.Min(done / 0.1, (1 - done) / 0.9);

    Stage Add(int channelsIn, int channelsOut, bool pools = false)
    {
        // No bias, because the norm that follows adds one of its own. The padding is repeated in
        // Run and in OnnxFile, and all three must agree.
        var stage = new Stage(nn.Conv2d(channelsIn, channelsOut, 3, padding: 1, bias: false),
            nn.BatchNorm2d(channelsOut), pools);
        layers.append(stage.Convolution).append(stage.Norm);
        return stage;
    }
}

using System.Runtime.InteropServices;
using Microsoft.ML.OnnxRuntime;

namespace Pictaro.Solo;

/// <summary>What the recogniser says: the answer if it has seen that, and else its best guess.</summary>
/// <param name="Score">How sure it is, up to 1.</param>
/// <param name="IsNear">It has thought of the answer.</param>
public readonly record struct Prediction(bool Won, string Result, float Score, bool IsNear);

/// <summary>One neural network that names drawings. It may be used on any thread, but on one at a time.</summary>
public sealed class DrawingPredictor : IDisposable
{
    const int Threads = 2;

    /// <summary>With less, a word is there because something has to come next: a fish would win as a whale.</summary>
    const float LeastScore = 0.03f;

    /// <summary>The robot says that the answer is near when it is among so many guesses.</summary>
    const int NearPlaces = 6;

    readonly InferenceSession interpreter;
    readonly RunOptions run;
    readonly float[] inputs, outputs0;
    readonly OrtValue[] inputTensors, outputTensors;

    /// <summary>Throws where the model is damaged, has other classes, or this machine has no runtime for it.</summary>
    public DrawingPredictor(byte[] model, int numberOfClasses)
    {
        SwitchOffTelemetry();
        using var options = new SessionOptions { IntraOpNumThreads = Threads, EnableCpuMemArena = false };
        // Between two strokes the threads would otherwise keep a core busy with waiting.
        options.AddSessionConfigEntry("session.intra_op.allow_spinning", "0");
        interpreter = new(model, options);
        run = new();

        var shape = interpreter.InputMetadata[interpreter.InputNames[0]].Dimensions;
        inputs = new float[shape[1] * shape[2]];
        outputs0 = new float[numberOfClasses];
        inputTensors = [OrtValue.CreateTensorValueFromMemory(inputs, [1, shape[1], shape[2], 1])];
        outputTensors = [OrtValue.CreateTensorValueFromMemory(outputs0, [1, numberOfClasses])];

        // The first run is the slow one, and it shows whether model and labels belong together.
        try
        {
            Invoke(inputs);
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <summary>A line for each tensor that goes in or comes out.</summary>
    public IEnumerable<string> IOInfo =>
        Describe("input", interpreter.InputMetadata).Concat(Describe("output", interpreter.OutputMetadata));

    public void Invoke(ReadOnlySpan<float> values)
    {
        values[..inputs.Length].CopyTo(inputs);
        interpreter.Run(run, interpreter.InputNames, inputTensors, interpreter.OutputNames, outputTensors);
    }

    /// <summary>
    /// What the drawing shows. One stroke too many takes nothing away: what was there before it counts as well.
    /// </summary>
    public Prediction Judge(float[] drawing, float[]? beforeLastStroke, string[] labels, string answer, int allowance)
    {
        Invoke(drawing);
        var seen = Predict();
        if (seen.Won || beforeLastStroke == null) return seen;
        Invoke(beforeLastStroke);
        return Predict() is { Won: true } earlier ? earlier : seen;

        Prediction Predict()
        {
            var (label, score) = answer == "" ? ("", 0) : GetResults(labels, answer, allowance);
            var isNear = Rank(labels).Take(NearPlaces).Any(guess => guess.Label == answer);
            return new(label.Replace('_', ' ') == answer.Replace('_', ' '), label, score, isNear);
        }
    }

    /// <summary>
    /// What the last run saw: the word if it is among the best so many, and else the best label. Only the first place
    /// counts however small its score is.
    /// </summary>
    public (string Label, float Score) GetResults(string[] labels, string word, int numberOfTopPredictions)
    {
        var ranking = Rank(labels);
        return ranking.Take(numberOfTopPredictions)
            .Where((guess, place) => place == 0 || guess.Score >= LeastScore)
            .LastOrDefault(guess => guess.Label == word, ranking.FirstOrDefault());
    }

    public void Dispose()
    {
        inputTensors[0].Dispose();
        outputTensors[0].Dispose();
        run.Dispose();
        interpreter.Dispose();
    }

    /// <summary>The best first.</summary>
    List<(string Label, float Score)> Rank(string[] labels) =>
        [.. labels.Select((label, i) => (Label: label, Score: outputs0[i])).OrderByDescending(guess => guess.Score)];

    static IEnumerable<string> Describe(string direction, IReadOnlyDictionary<string, NodeMetadata> tensors) =>
        tensors.Select((tensor, i) => $"{direction} {i}: {tensor.Key}, {tensor.Value.ElementDataType} "
            + $"[{string.Join(", ", tensor.Value.Dimensions)}]");

    /// <summary>
    /// Unless told before its first use, the runtime stores a device id and reports to its maker. Outside Windows it
    /// only listens to the environment of the C library, of which .NET keeps a mere copy.
    /// </summary>
    static void SwitchOffTelemetry()
    {
        const string variable = "ORT_DISABLE_TELEMETRY";
        if (OperatingSystem.IsWindows()) Environment.SetEnvironmentVariable(variable, "1");
        else if (setenv(variable, "1", overwrite: 1) != 0)
            throw new InvalidOperationException($"{variable} cannot be set.");
        OrtEnv.Instance().DisableTelemetryEvents();
    }

    [DllImport("libc")]
    static extern int setenv(string name, string value, int overwrite);
}

using Pictaro.Content.Recogniser;

// Trains the solo mode's recogniser and writes content/models/doodles.onnx and doodles.txt. See README.md.
const int threads = 2;
if (args is not [var folder, var content, var count, .. var options] || !int.TryParse(count, out var samples))
{
    Console.Error.WriteLine("Usage: DOODLES_FOLDER CONTENT_FOLDER SAMPLES [--hold-back]");
    return 2;
}

var holdBack = options.Contains("--hold-back");
var all = Doodles.Read(folder);
var levels = LevelData.ParseLevelData(File.ReadAllText(Path.Combine(content, "data/solo-levels.json"))).ToArray();
var hints = levels.ToDictionary(
    level => level.Answer,
    level => HintLines.Read(File.ReadAllText(Path.Combine(content, "sprites", level.HintImageFileName + ".svg"))));

var model = Path.Combine(content, "models/doodles.onnx");
if (samples > 0)
{
    Doodles[] taught = holdBack ? [.. all.Select(doodles => doodles.NotHeldBack)] : all;
    var network = new Network(all.Length);
    network.Train([.. Enumerable.Range(0, threads).Select(seed => new Lessons(taught, hints, seed))], samples);
    File.WriteAllBytes(model, OnnxFile.Write(network));
    File.WriteAllText(Path.ChangeExtension(model, "txt"), string.Join('\n', all.Select(doodles => doodles.Label)));
}

using var predictor = new DrawingPredictor(File.ReadAllBytes(model), all.Length);
var exam = new Exam(predictor, [.. all.Select(doodles => doodles.HeldBack)], levels);
// Drawings that it has learnt from would flatter it.
if (holdBack)
{
    exam.RightThings();
    exam.WrongThings();
}
exam.PlainMarks();
exam.Hints(hints);
return 0;

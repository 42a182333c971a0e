using Pictaro.Content.Recogniser;

// Trains the solo mode's recogniser, writes it to content/models, and measures it. See README.md.
if (args is not [var folder, var content, var count] || !int.TryParse(count, out var samples))
{
    Console.Error.WriteLine("Usage: DOODLES_FOLDER CONTENT_FOLDER SAMPLES");
    return 2;
}

var all = Doodles.Read(folder);
var levels = LevelData.ParseLevelData(File.ReadAllText(Path.Combine(content, "data/solo-levels.json"))).ToArray();
var hints = levels.ToDictionary(
    level => level.Answer,
    level => HintLines.Read(File.ReadAllText(Path.Combine(content, "sprites", level.HintImageFileName + ".svg"))));

var model = Path.Combine(content, "models/doodles.onnx");
if (samples > 0)
{
    var network = new Network(all.Length);
    network.Train(new Lessons([.. all.Select(doodles => doodles.NotHeldBack)], hints), samples);
    File.WriteAllBytes(model, OnnxFile.Write(network));
    File.WriteAllText(Path.ChangeExtension(model, "txt"), string.Join('\n', all.Select(doodles => doodles.Label)));
}

// On drawings that it has not learnt from: they would flatter it.
var predictor = new DrawingPredictor(File.ReadAllBytes(model), all.Length);
var exam = new Exam(predictor, [.. all.Select(doodles => doodles.HeldBack)], levels);
exam.RightThings();
exam.WrongThings();
exam.PlainMarks();
exam.Hints(hints);
return 0;

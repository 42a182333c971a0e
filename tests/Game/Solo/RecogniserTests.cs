/*
 * Checks the way from a pen drawing to a recognised word: the paper is cropped around the ink's
 * box, shrunk to 28 x 28 cells and handed to the model, whose results are weighed against a
 * level's answer. The first three tests try the shrinking and cropping with numbers that can be
 * worked out by hand. The last one runs the model from the assets over the levels and their hint
 * drawings. There the order counts: Show draws and invokes the predictor, and Wins only reads what
 * that last invocation left behind.
 */
using Corvane.Ui;
using Pictaro.Content.Recogniser;
using Pictaro.Solo;
using Pictaro.Turns;

namespace Game.Tests.Solo;

public sealed class RecogniserTests
{
    [Fact]
    public void Shrinking_rounds_half_to_even_and_spills_into_the_next_row()
    {
        // Every value is the number of its column.
        var values = Enumerable.Range(0, 56 * 28).Select(i => (float)(i % 56)).ToArray();
        // A column goes to cell column / 2, with halves going to the even neighbour. Columns 0 and
        // 1 (0.5) meet in cell 0, column 2 is alone in cell 1, and columns 3, 4 and 5 (1.5, 2,
        // 2.5) meet in cell 2 with a mean of 4.
        var cells = ModelInput.shrink(values, 56, 28, 28, 28);
        Assert.Equal([0.5f, 2, 4, 6], cells[..4]);
        // Column 55 gives 27.5 and so cell 28, one past the row's end, which in the flat array is
        // the first cell of the next row.
        Assert.Equal((0 + 1 + 55) / 3f, cells[28]);
    }

    [Theory]
    [InlineData(400, 300, 10, 10)]
    [InlineData(-500, -500, 3000, 3000)]
    [InlineData(1200, 1000, 50, 50)]
    public void Paper_is_zero_and_ink_is_one_wherever_the_pen_has_been(float x, float y, float width, float height)
    {
        // The boxes lie inside the paper, around it and wholly beyond it, and still the 28 * 28 =
        // 784 cells must show nothing but the paper's colour.
        using var paper = new RenderTarget(1080, 960);
        foreach (var (colour, expected) in new[] { (Color.White, 0f), (Color.Black, 1f) })
        {
            paper.Fill(colour);
            Assert.Equal(Enumerable.Repeat(expected, 784),
                ModelInput.GetAIModelInputArray(paper, new(x, y, width, height)));
        }
    }

    [Fact]
    public void The_top_row_comes_first_and_a_margin_without_room_goes_to_the_other_side()
    {
        using var paper = new RenderTarget(1080, 960);
        paper.Fill(Color.White);
        // The crop is 280 x 280 from (0, 260), ten pixels to a cell.
        paper.Draw(canvas => canvas.Clear(SkiaSharp.SKColors.Black), new(45, 306, 10, 10));
        // A square centred on this box would begin at 60 - 140 = -80, so it is pushed right to 0;
        // downwards 400 - 140 = 260 fits.
        var cells = ModelInput.GetAIModelInputArray(paper, new(0, 300, 120, 200));
        Assert.Equal(4 * 28 + 5, Array.IndexOf(cells, cells.Max()));
    }

    [Fact]
    public void Tracing_its_hint_wins_a_level_and_hardly_another_and_plain_marks_win_none()
    {
        using var host = Stage.Open();
        var labels = Assets.Text("models/doodles.txt")!.Split('\n');
        var predictor = new DrawingPredictor(Assets.Bytes("models/doodles.onnx")!, labels.Length);
        var surface = DrawingSurface.Build(CanvasRoot.Root.Group("Paper").At(0, 0, SoloPaper.Size.X, SoloPaper.Size.Y));
        surface.Setup();
        var levels = LevelData.ParseLevelData(Assets.Text("data/solo-levels.json")!);
        Assert.Equal(Enumerable.Range(0, 100).Select(id => (long)id), levels.Select(level => level.ID));

        var wrongWins = 0;
        Assert.All(levels, level =>
        {
            Assert.True(Assets.Has("sprites/" + level.ImageFileName));
            Show(HintLines.Read(Assets.Text("sprites/" + level.HintImageFileName)!));
            Assert.True(Wins(level));
            // The level has just been seen to win with its own hint, so that win is taken off.
            wrongWins += levels.Count(Wins) - 1;
        });
        // What looks like another thing may win as that, but not whatever is left when the likely ones are taken.
        Assert.InRange(wrongWins, 0, levels.Count / 4);
        const string circle = "M20 50a30 30 0 1 0 60 0a30 30 0 1 0-60 0", square = "M20 20H80V80H20Z";
        const string line = "M10 20L90 70", zigzag = "M5 70l15-40 15 40 15-40 15 40 15-40";
        foreach (var mark in new[] { circle, square, line, zigzag })
        {
            Show(HintLines.Read($"<path d='{mark}'/>"));
            Assert.DoesNotContain(levels, Wins);
        }

        bool Wins(LevelData level) =>
            predictor.GetResults(labels, level.Answer, level.PredictionAllowance).Label == level.Answer;

        void Show(Vector2[][] strokes)
        {
            surface.ClearDrawing();
            // Hint coordinates from 0 to 100 land on 140 to 940 across and 80 to 880 down, so (20,
            // 50) becomes (300, 480).
            var placed = strokes.Select(stroke => stroke.Select(place => new Vector2(140, 80) + place * 8).ToArray())
                .ToArray();
            foreach (var stroke in placed) surface.DrawLineV2(stroke, new PencilTool { Size = SoloPaper.PencilWidth });
            var places = placed.SelectMany(stroke => stroke);
            var box = Rect.Between(places.Aggregate(Vector2.Min), places.Aggregate(Vector2.Max));
            predictor.Invoke(ModelInput.GetAIModelInputArray(surface.Target!, box));
        }
    }
}

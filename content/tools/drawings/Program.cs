using Pictaro.Content.Drawings;

// Records every drawing of content/drawings under its word in each language, for the games against computer players.
var content = args[0];
using var turn = TakeTurn();
Portraits.Paint(content);
var folder = Path.Combine(content, "files/Bots/BotDrawPlaybacks/New");
Delete(folder);

var difficulties = File.ReadLines(Path.Combine(content, "data/words.csv")).Skip(1).Select(line => line.Split(','))
    .ToDictionary(row => row[1], row => Enum.Parse<Difficulty>(row[2]));
var texts = File.ReadLines(Path.Combine(content, "texts/words.txt"))
    .Select(line => line.Split(' ', StringSplitOptions.RemoveEmptyEntries))
    .Where(row => row.Length > 1 && row[0].StartsWith("wordlist_", StringComparison.Ordinal))
    .ToDictionary(row => row[0]["wordlist_".Length..], row => row[1..]);

// All languages share one list, so a text that means something else in another (BOOT: a shoe, a boat) gets no drawing.
var ambiguous = texts.SelectMany(row => row.Value.Select(word => word.TrimEnd('*')).Distinct()).CountBy(word => word)
    .Where(word => word.Value > 1).Select(word => word.Key).ToHashSet();

var drawings = new SortedDictionary<string, int>(StringComparer.Ordinal);
foreach (var file in Directory.GetFiles(Path.Combine(content, "drawings"), "*.strokes")
    .OrderBy(Path.GetFileNameWithoutExtension, StringComparer.Ordinal))
{
    // "cat-2" is another picture of a cat.
    var key = Path.GetFileNameWithoutExtension(file).Split('-')[0];
    if (!texts.TryGetValue(key, out var words) || !difficulties.TryGetValue(key, out var difficulty))
    {
        Console.Error.WriteLine($"{file}(1): error: the game has no word \"{key}\".");
        return 1;
    }
    var strokes = File.ReadAllLines(file);
    if (Hand.FindFault(strokes) is var (line, fault))
    {
        Console.Error.WriteLine($"{file}({line}): error: {fault}");
        return 1;
    }
    // A star marks a word that stands for another thing than the one that is drawn.
    foreach (var word in words.Distinct().Where(word => !word.EndsWith('*') && !ambiguous.Contains(word)))
    {
        var number = drawings[word] = drawings.GetValueOrDefault(word) + 1;
        Directory.CreateDirectory(Path.Combine(folder, word));
        File.WriteAllBytes(Path.Combine(folder, word, number + ".bytes"), Hand.Draw(strokes, word, (int)difficulty));
    }
}
File.WriteAllText(Path.Combine(folder, "bot_easy.txt"),
    string.Join('\n', drawings.Select(drawing => $"{drawing.Key}:{drawing.Value}")));
var place = Path.Combine(folder, "../Easy");
Delete(place);
Directory.Move(folder, place);
return 0;

static void Delete(string folder)
{
    if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
}

// Two who start the game for the first time build it at the same moment.
static Mutex TakeTurn()
{
    var mutex = new Mutex("pictaro-drawings", new NamedWaitHandleOptions { CurrentSessionOnly = false });
    try
    {
        mutex.WaitOne();
    }
    catch (AbandonedMutexException)
    {
        // The one before was killed, and what it has begun is begun anew.
    }
    return mutex;
}

enum Difficulty { EASY = 1, MEDIUM, HARD }

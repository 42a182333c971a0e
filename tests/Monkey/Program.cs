using Monkey;

// Three players who do anything, on one real back end: dotnet run -c Release --project tests/Monkey -- --seed 1
// --minutes 10
switch (args)
{
    case ["--copy", var folder, var backEnd, var seed, var ahead]:
        using (var copy = new Copy(folder, new(backEnd), int.Parse(seed), long.Parse(ahead))) copy.Serve();
        return 0;
    case ["--seed", var seed, "--minutes", var minutes] when int.TryParse(seed, out var number) && int.TryParse(minutes, out var length):
        using (var run = new Run(number)) return await run.Play(length) ? 0 : 1;
    default:
        Console.Error.WriteLine("Monkey --seed N --minutes M");
        return 2;
}

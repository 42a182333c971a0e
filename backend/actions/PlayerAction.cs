namespace Pictaro.Backend.Actions;

/// <summary>
/// One action at work on its player's secure record. What it changes is stored when it returns, and not when it throws.
/// </summary>
sealed class PlayerAction(Connection db, ServerContext server, long player, string[] parameters)
{
    public Connection Db => db;
    public ServerContext Server => server;
    public Catalogue Catalogue { get; } = server.Catalogue;
    public long Player => player;
    public long Now { get; } = server.Clock.Now;
    public SecureRecord Record { get; } = SecureRecords.Read(db, player);

    /// <summary>What the player is told to have won; it stands in the record already.</summary>
    public Dictionary<string, int> Rewards { get; } = [];

    public bool Has(int position) => position < parameters.Length;

    public string Text(int position) =>
        position < parameters.Length
            ? parameters[position]
            : throw new InvalidAction($"Parameter {position} is missing.");

    public int Number(int position) =>
        int.TryParse(Text(position), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number)
            ? number
            : throw new InvalidAction($"Parameter {position} is no number.");

    /// <summary>The game that the first parameter names. The player must have a seat in it.</summary>
    internal Game Game() =>
        server.Records.FindGame(db, Text(0)) is { } game && game.Has(player)
            ? game
            : throw new InvalidAction("The player has no such game.");

    public void Reward(IEnumerable<Reward> rewards)
    {
        foreach (var reward in rewards)
            if (Give(reward))
                Rewards[reward.Currency] = Rewards.GetValueOrDefault(reward.Currency) + reward.Amount;
    }

    /// <summary>
    /// False for colours that the store no longer has. That must not fail the turn that has won them.
    /// </summary>
    public bool Give(Reward reward)
    {
        if (reward.Currency.StartsWith(Actions.Reward.Colors, StringComparison.Ordinal))
            return Catalogue.Store.GiveColors(Record, reward.Currency[Actions.Reward.Colors.Length..], Now);
        Record.Add(reward.Currency, reward.Amount);
        return true;
    }

    public void AddExperience(int points)
    {
        Record.Experience += points;
        RaiseLevel();
    }

    /// <summary>
    /// Brings the level up to the experience, with what each level on the way brings: also those that the player has
    /// reached by other rules, and has not been paid for.
    /// </summary>
    public void RaiseLevel()
    {
        var level = Catalogue.Levels.For(Record.Experience).Id;
        Reward(Catalogue.Levels.RewardsBetween(Record.RewardedLevel, level));
        Record.Level = Math.Max(Record.Level, level);
        Record.RewardedLevel = Math.Max(Record.RewardedLevel, level);
    }
}

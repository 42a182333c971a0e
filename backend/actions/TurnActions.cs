namespace Pictaro.Backend.Actions;

/// <summary>What drawing, guessing and watching bring, and what bombs and other words cost.</summary>
static class TurnActions
{
    public static readonly Dictionary<string, Action<PlayerAction>> All = new()
    {
        ["on_draw"] = Draw,
        ["on_guess"] = Guess,
        ["on_playback"] = Playback,
        ["on_give_up"] = action =>
        {
            Turns.Guess(action, isSolved: false);
            action.Record.BombsBought = 0;
        },
        ["on_game_delete"] = action =>
        {
            // The other player may have deleted it already.
            if (action.Server.Records.FindGame(action.Db, action.Text(0)) is not null)
                action.Game();
            // Whoever regrets what he has drawn there does not want anybody else to get it.
            action.Server.Documents.WithdrawGames(action.Db, action.Player);
        },
        ["on_bomb_consumed"] = action =>
        {
            if (action.Record.Bombs < 1)
                throw new InvalidAction("There is no bomb left.");
            action.Record.Bombs--;
        },
        ["on_zero_bomb_purchase"] = action =>
        {
            action.Record.Pay(action.Catalogue.Store.BombPrice(action.Record.BombsBought));
            action.Record.BombsBought++;
            action.Record.Bombs++;
        },
        ["on_words_refresh"] = action => action.Record.Pay(action.Catalogue.Words.ShuffleFee),
        ["on_special_category_select"] = action => action.Record.Pay(action.Catalogue.Words.SpecialCategoryFee),
        ["on_level_curve_change"] =
            action => action.Record.Level = action.Catalogue.Levels.For(action.Record.Experience).Id,
        ["on_max_level_change"] = action =>
        {
            action.RaiseLevel();
            action.Record.MaxLevel = action.Catalogue.Levels.Highest;
        },
    };

    static void Draw(PlayerAction action)
    {
        if (Turns.Draw(action))
            action.AddExperience(AddCredits(action, guessed: false));
    }

    static void Guess(PlayerAction action)
    {
        var streak = Turns.Guess(action, isSolved: true);
        AddCredits(action, guessed: true);
        action.AddExperience(action.Catalogue.Levels.GuessExperience);
        action.Record.Coins += action.Catalogue.Streaks.CoinsFor(streak);
        action.Record.BombsBought = 0;
    }

    static void Playback(PlayerAction action) =>
        action.Record.Coins += action.Catalogue.Streaks.CoinsFor(Turns.Watch(action));

    /// <summary>
    /// The word's reward, category and difficulty come after the game and its players. Gives the reward that counts.
    /// </summary>
    static int AddCredits(PlayerAction action, bool guessed)
    {
        var (claimed, category, difficulty) = (action.Number(3), action.Number(4), action.Number(5));
        var reward = action.Catalogue.Words.Reward(difficulty, claimed);
        if (action.Catalogue.ArtBook.IsOpen(action.Record.Level, action.Now))
            action.Catalogue.ArtBook.AddCredits(action.Record, category, reward, difficulty, guessed);
        return reward;
    }
}

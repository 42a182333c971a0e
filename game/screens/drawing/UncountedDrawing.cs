namespace Pictaro.Screens;

/// <summary>
/// A drawing whose turn is about to pass, and what the game counts of it by itself. It is written down before, for the
/// program may be killed when the turn has passed and nobody here has heard of it: the next start counts it then.
/// </summary>
/// <param name="Number">
/// How many drawings the player had sent before. Both are stored in one record, so none counts twice, wherever he goes on.
/// </param>
/// <param name="Game">As it was before the turn passed.</param>
sealed record UncountedDrawing(int Number, GameBlob Game)
{
    const char Gap = '|';

    static PlayerManager Player => PlayerManager.Instance;
    static string Key => Preferences.KeyOf(LambdaService.PlayerId, "uncounted_drawing");

    /// <summary>It is on the disk before the task ends.</summary>
    public static async Task<UncountedDrawing> Keep(GameBlob game)
    {
        // The player may have been told that the one before it was not sent, and it has arrived after all.
        TakeUp();
        var drawing = new UncountedDrawing(Player.NumDrawings, game.Copy());
        var (number, record) = (ConvertInvariant.ToString(drawing.Number), game.ToStringData());
        Engine.Prefs.SetString(Key, string.Join(Gap, number, record, game.GameId));
        await Engine.Prefs.SaveAndWait();
        return drawing;
    }

    /// <summary>Counts the last one, if its turn has passed and nobody has heard of it.</summary>
    public static void TakeUp()
    {
        if (Read() is not { } drawing || drawing.Number != Player.NumDrawings) return;
        var (before, now) = (drawing.Game, GameManager.Instance.GetGameFromCache(drawing.Game.GameId));
        if (now is not { IsStepOpen: false } || now.Step == before.Step) return;
        // How quickly the player has drawn cannot be told any more.
        before.Data.LastMoveTime = PXTimeUtil.SystemTimeInSeconds;
        drawing.Count(isRewarded: false);
    }

    /// <param name="isRewarded">It has brought a new level.</param>
    public QuestProgress? Count(bool isRewarded)
    {
        var word = Game.Data;
        var difficulty = (WordComplexity)word.CurrentWordDifficulty;
        if (!word.IsSpecialWord)
        {
            Player.AddToLastDrawnWords(word.CurrentWord ?? "");
            WordManager.Instance.UpdateCurrentWordDifficultyParams(difficulty);
        }
        WordManager.CountingTitle(Player.IncrementNumDrawings);
        if (GameManager.TakePart(Game)) Player.IncrementNumGames();
        UAManager.Instance.TrackDrawingEvent(Player.NumDrawings);
        TellMatchmaking(difficulty);
        WordManager.Instance.FollowExperience(isRewarded);
        var progress = QuestEventManager.Instance.CountGameAction(
            new(UpperTaskType.DRAW, difficulty, word.IsSpecialWord, word.CurrentStreak), Game.OpponentId);
        FinderManager.Instance.UpdateSelfProgress();
        Player.SavePlayerBlob(force: true);
        return progress;
    }

    void TellMatchmaking(WordComplexity difficulty)
    {
        var habits = PlayerRecommendationManager.Instance;
        habits.UpdatePlayerAttributes(isDrawingSent: true, Game.Data.LastMoveTime, saveDoc: false);
        EngagementTracker.Instance.NumberOfDrawings.UpdateTotalHistory(habits.CalculateCurrentNumOfDrawing());
        habits.UpdateWordDifficultyChoices(difficulty, Game.Data.IsSpecialWord, saveDoc: false);
    }

    static UncountedDrawing? Read()
    {
        if (Engine.Prefs.GetString(Key).Split(Gap, 3) is not [var number, var record, var gameId]) return null;
        var game = new GameBlob(new(LambdaService.PlayerId), gameId, create: false);
        game.MergeFrom(record);
        return new(ConvertInvariant.ToInt32(number), game);
    }
}

namespace Pictaro.Economy;

// What the art book tells the player by itself: rewards, its opening, and a category that has run out.
public sealed partial class ArtBookManager
{
    public const string UnlockTutorial = "art_book_unlock", BadgeTutorial = "art_book_badge";
    public const string GameTutorial = "art_book_start_game", CategoryTutorial = "art_book_start_category";

    /// <summary>Among the tutorials that were seen: he has been told that it is open.</summary>
    const string Announcement = "art_book_announced";

    /// <summary>The preference with the category whose end has been told.</summary>
    static string CategoryExpiryToastShown =>
        Preferences.KeyOf(LambdaService.PlayerId, nameof(CategoryExpiryToastShown));

    const float TutorialDelay = 0.2f;

    static FTUEManager Tutorials => FTUEManager.Instance;

    /// <summary>It is open, and the player has neither been told yet nor found a category by himself.</summary>
    public bool IsIntroductionDue => IsFeatureEnabled && GetNumberOfCategoriesEverPurchased() == 0
        && !new[] { Announcement, UnlockTutorial }.Any(Tutorials.CheckFTUECompleted);

    /// <summary>The tier, then the frames. The player may follow either to his profile.</summary>
    public static async Task ShowRewards(ArtBookResult result)
    {
        if (result.Tier != null) await ArtBookTierRewardPopup.Open(result);
        if (result.FrameIcons.Count > 0) await FrameRewardPopup.Open(result.FrameIcons);
    }

    /// <summary>Tells that it has opened. True when the player has gone to see it.</summary>
    public async Task<bool> Introduce()
    {
        Tutorials.AbortFTUE();
        var wantsToSeeIt = await ArtBookFeatureInfoPopup.Ask(hasOpened: true, canBackClose: false);
        Player.SetFTUECompleted(Announcement);
        if (!wantsToSeeIt) return false;
        GameStateManager.TransitionBasedOnScreenType(SCREEN_TYPE.ARTBOOK_TAB, checkForPopups: true);
        StartArtbookFTUE();
        return true;
    }

    public void StartArtbookFTUE()
    {
        if (Tutorials.IsFTUEActive("homescreen")) Tutorials.AbortFTUE();
        DelayRoutineManager.Instance.DoAfterDelay(TutorialDelay, () =>
        {
            Tutorials.ShowFTUE(UnlockTutorial);
            if (Tutorials.IsFTUEActive(UnlockTutorial)) Tutorials.SetFTUECallback(LeadToAGame);
            else if (!Tutorials.CheckFTUECompleted(GameTutorial)) LeadToAGame();
        });

        static void LeadToAGame()
        {
            // Whoever is waited for has no need of another game: he may look around, and his next words tell of the
            // categories.
            if (GameManager.Instance.GetYoursAndTheirTurn().Yours.Count > 0)
            {
                Player.SetFTUECompleted(GameTutorial);
                return;
            }
            GameStateManager.TransitionBasedOnScreenType(SCREEN_TYPE.NONE);
            Tutorials.ShowFTUE(GameTutorial);
        }
    }

    /// <summary>Nobody is taught what he has done already.</summary>
    public void BypassFTUEsIfApplicable()
    {
        if (GetNumberOfCategoriesEverPurchased() > 0) Player.SetFTUECompleted(CategoryTutorial);
        var badges = FinderManager.Instance.GetPlayerDetails(Player.PlayerId)?.AllBadgeIconsAchieved;
        if (BadgeManager.Instance.GetRefreshedBadgeIcons(badges).Count > 0) Player.SetFTUECompleted(BadgeTutorial);
    }

    /// <summary>Once, until a category is bought or chosen again.</summary>
    public void ShowCategoryExpiredToastMessageIfApplicable(Action<string> showToast)
    {
        if (!artBookParams.IsHomeToasterEnabled || CategoryInUse is not { } category) return;
        // Earlier versions have noted it for all players of the computer.
        var told = Engine.Prefs.GetInt(CategoryExpiryToastShown, Engine.Prefs.GetInt(nameof(CategoryExpiryToastShown)));
        if (!IsCategoryExpired(category.ID) || told == category.ID) return;
        showToast(T("art_book_category_expired_toast_message", category.Title));
        Engine.Prefs.SetInt(CategoryExpiryToastShown, category.ID);
    }

    public void ResetCategoryExpiredToastMessageShownStatus() => Engine.Prefs.SetInt(CategoryExpiryToastShown, 0);
}

using System.Text.RegularExpressions;

namespace Pictaro.Screens;

/// <summary>Asks for the name under which others find the player.</summary>
public sealed partial class EditUsernamePopup : Popup
{
    public const string Id = "editUsernamePopup";

    const int Shortest = 3, Longest = 18;
    const string Refused = "User_Name_Edit_Refused", Taken = "User_Name_Edit_Already_Taken";
    const string Failed = "User_Name_Edit_Failed";

    TextInput playerNameField = null!;
    TextGraphic playerNameError = null!;
    PushButton back = null!;
    Action<string>? onUsernameUpdated;
    string playerName = "";
    bool isPlayerNameChangeInProgress;

    /// <summary>
    /// With letters, digits and blanks as others type them: Japanese and Chinese input methods often make them wide.
    /// </summary>
    string TypedName => string.Concat(playerNameField.Text.Select(Narrow)).Trim(' ');

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("EditUsernamePopup", Tone.Sun, T("User_Name_Edit_Title"), "think");
        var view = popup.Object.Add<EditUsernamePopup>();
        view.playerNameField = popup.TextInput("Name", T("Friends_Search_Hint"), 2 * Longest);
        // "Taken" is said of one name, and would be read of the next one, too.
        view.playerNameField.Field.Changed += _ => view.ShowError(null);
        view.playerNameField.Field.Submitted += _ => view.onSaveButtonClicked();
        view.playerNameError = popup.Paragraph("Error", "", color: Tone.Tomato.Edge);
        view.ShowError(null);
        view.back = popup.Button("Back", "", Tone.Pale, clicked: () => view.Hide(true));
        popup.Button("Save", T("User_Name_Edit_Save"), clicked: view.onSaveButtonClicked);
        return popup.Object;
    }

    /// <summary>The key of what can be seen to be wrong with a name without asking anybody.</summary>
    public static string? Complaint(string name) => name.Length switch
    {
        0 => "User_Name_Edit_Empty",
        _ when name.Any(char.IsWhiteSpace) || !AlphaNumeric().IsMatch(name) || !NoSpecial().IsMatch(name) =>
            "User_Name_Edit_Invalid",
        < Shortest => "User_Name_Edit_Short",
        > Longest => "User_Name_Edit_Long",
        _ => null,
    };

    /// <summary>Ends when he has answered, or does not want to.</summary>
    public static Task Ask(Action<string>? onUpdated = null) =>
        PopupManager.Instance.ShowAndWait(Id, PlayerManager.Instance.ChosenName, onUpdated);

    public override bool Takes(object?[] values) => values is [string] or [string, Action<string> or null];

    protected override void OnShowing(object?[]? inData)
    {
        playerName = playerNameField.Text = inData?.FirstOrDefault()?.ToString() ?? "";
        back.Text = T(playerName == "" ? "Not_Now" : "CancelGameButton_Start");
        onUsernameUpdated = inData?.ElementAtOrDefault(1) as Action<string>;
        ShowError(null);
        playerNameField.Field.BeginAnew();
        CvTrackManager.Instance.LogCounter(Stats.Settings, 1, "player_name", "view");
    }

    protected override void OnHiding()
    {
        playerNameField.Field.Focused = false;
        base.OnHiding();
    }

    void ShowError(string? key)
    {
        playerNameError.Object.Active = playerNameField.IsWrong = key != null;
        if (key == null) return;
        playerNameError.Text = T(key);
        playerNameField.Field.Focused = true;
    }

    void onSaveButtonClicked()
    {
        var name = TypedName;
        if (isPlayerNameChangeInProgress) return;
        if (name != "" && name == playerName)
        {
            Hide(true);
            return;
        }
        var complaint = Complaint(name);
        ShowError(complaint);
        var work = complaint == null ? Change(name) : CheckWords(name);
        work.LogIfAnyErrors(Log<EditUsernamePopup>.Instance, "change_name");
    }

    /// <summary>A bad word counts for more than the length: another length would not help.</summary>
    async Task CheckWords(string name)
    {
        var words = await Utils.GetProfanityResult(name);
        if (words.IsProfane && IsRunning && TypedName == name) ShowError(Refused);
    }

    async Task Change(string name)
    {
        isPlayerNameChangeInProgress = true;
        var complaint = await PopupManager.Instance.BehindSpinner(Save(name), "LoadingIndicatorPopup_SavingData");
        isPlayerNameChangeInProgress = false;
        if (complaint != null)
        {
            ShowError(complaint);
            return;
        }
        Hide(false);
        onUsernameUpdated?.Invoke(name);
    }

    /// <summary>Gives the key of the reason why the player keeps his old name.</summary>
    async Task<string?> Save(string name)
    {
        var words = await Utils.GetProfanityResult(name);
        if (words.IsProfane) return Refused;
        if (words.taggedText == null) return "Profanity_Cancelled";

        var finder = FinderManager.Instance;
        var isTaken = await finder.IsNameTaken(name);
        if (isTaken != false) return isTaken == null ? Failed : Taken;
        if (!await finder.UpdateSelfPlayerDocument(new() { ["playerName"] = name }))
        {
            // Or the next save would take it along after all.
            var before = PlayerManager.Instance.PlayerName;
            await finder.UpdateSelfPlayerDocument(new() { ["playerName"] = before }, saveDoc: false);
            return Failed;
        }
        // The server keeps the old name when somebody else was faster.
        if (finder.GetPlayerDetails(LambdaService.PlayerId)?.PlayerName != name) return Taken;
        PlayerManager.Instance.PlayerName = name;
        FriendManager.Instance.ChangeFormerName(name);
        GameManager.Instance.TellOfNewName();
        await PlayerManager.Instance.SaveChanges();
        return null;
    }

    static char Narrow(char letter) => letter switch
    {
        '\u3000' => ' ',
        >= '\uFF01' and <= '\uFF5E' => (char)(letter - '\uFF01' + '!'),
        _ => letter,
    };

    [GeneratedRegex("[A-Za-z0-9]+")]
    private static partial Regex AlphaNumeric();

    /// <summary>
    /// "\w" knows neither many vowels of Hindi and its neighbours nor the signs that keep letters of Persian apart.
    /// </summary>
    [GeneratedRegex(@"^[\w\p{Mc}\u200C\u200D]+$")]
    private static partial Regex NoSpecial();
}

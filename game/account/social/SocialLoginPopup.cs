namespace Pictaro.Account;

/// <summary>
/// Makes an identity on the social network, or signs in to one. Answers with what the network has issued.
/// </summary>
public sealed class SocialLoginPopup : Popup
{
    const float Side = 126, Gap = 16.8f;
    const int PerRow = 6, LongestPassword = 128;
    const string ComposedPassword = "social_login_composed_password";
    const string Failed = "Player_Action_Failed";

    /// <summary>
    /// From here on lie Chinese, kana, Hangul, wide and unknown letters, which no key types by itself.
    /// </summary>
    const char FirstComposed = '\u2E80';

    TextInput name = null!, password = null!;

    /// <summary>A new password brings the games back, and nobody sees a slip behind dots.</summary>
    TextInput again = null!;

    TextGraphic message = null!;
    SceneObject pictures = null!;
    Choice create = null!, existing = null!;
    TextField lastTyped = null!;
    string picture = "", ownName = "", taken = "";

    /// <summary>Whether he is the one of this name, who has the same password.</summary>
    string asked = "";

    bool isAsking;

    bool IsNew => pictures.Active;

    /// <summary>
    /// Where he goes on after choosing a way. A name that is taken is right for whoever signs in, and wrong for whoever
    /// is new. Any other tells nothing, and he stays where he was.
    /// </summary>
    TextField Next => name.Text == "" ? name.Field
        : name.Text != taken ? lastTyped
        : IsNew ? name.Field : password.Field;

    /// <summary>
    /// An input method has made something else of the keys. He sees only dots, and another computer may make something
    /// else again.
    /// </summary>
    bool IsPasswordComposed => password.Text.Any(letter => letter >= FirstComposed);

    /// <summary>
    /// A guest's name may well grow or shrink when he connects, and who has just let go of his looks for another. The
    /// next one at the computer would take his games, and has to see that.
    /// </summary>
    bool IsPerhapsSomebodyElse
    {
        get
        {
            if (!AuthenticationUtil.IsAnonymousAccount || FriendManager.Instance.FormerName != null) return false;
            var (known, typed) = (ownName.Replace(" ", ""), name.Text.Replace(" ", ""));
            return !typed.Contains(known, StringComparison.OrdinalIgnoreCase)
                && !known.Contains(typed, StringComparison.OrdinalIgnoreCase);
        }
    }

    /// <summary>The server of this computer knows nobody who has connected at another one.</summary>
    static string WrongPassword => AppSettings.IsElsewhere ? "social_login_wrong_elsewhere" : "social_login_wrong";

    /// <summary>Somebody else may sit here than the guest whose games these are.</summary>
    string Explanation => !IsNew ? "social_login_existing_text"
        : !AuthenticationUtil.IsAnonymousAccount ? "social_login_new_text"
        : FriendManager.OwnName == "" ? "social_login_new_guest_text" : "social_login_new_owner_text";

    public static SceneObject Build(SceneObject parent)
    {
        // The server reads the same file, and takes nothing else.
        var identities = Json.Deserialize(AssetManifest.identitiesFile) as JsonObject;
        var popup = parent.Popup("SocialLoginPopup", Tone.Cobalt, T("Connect"));
        var view = popup.Object.Add<SocialLoginPopup>();
        var ways = popup.Group("Ways").Sized(840, 96);
        var group = ways.Add<CvTabGroup>();
        view.create = ways.Choice("New", T("social_login_new"), group).At(0, 0, 413, 96);
        view.existing = ways.Choice("Existing", T("social_login_existing"), group).At(427, 0, 413, 96);
        view.BuildPictures(popup, identities.GetListOrDefault<string>("animals"));
        view.name = popup.TextInput(
            "Name", T("social_login_name"), Utils.GetIntOrDefault(identities, "longest_name"));
        view.password = popup.TextInput("Password", T("social_login_password"), LongestPassword, secret: true);
        view.again = popup.TextInput("Again", T("social_login_password_again"), LongestPassword, secret: true);
        view.message = popup.Paragraph("Text", "");
        // Whoever invited him could read the password that brings back his games at home. Also when that server says
        // that another one was wrong: then it is the next that he would try.
        if (AppSettings.IsElsewhere) popup.Paragraph("Elsewhere", T("social_login_elsewhere"));
        popup.Button("Back", T("CancelGameButton_Start"), Tone.Pale, clicked: () => view.Hide(true));
        popup.Button("Connect", T("Connect"), icon: "icon-connect", clicked: () =>
        {
            // The other half of a double click has not read the answer. But it has taken the keys.
            if (PointerInput.Primary.IsRepeated) view.lastTyped.BeginAnew();
            else view.Submit();
        });

        view.name.Field.Next = view.password.Field;
        // What was wrong with one name would be read of the next one, too.
        view.name.Field.Changed += _ => view.Say(null);
        view.password.Field.Changed += _ => view.again.Text = "";
        view.name.Field.FocusChanged += _ => view.lastTyped = view.name.Field;
        view.password.Field.FocusChanged += _ => view.lastTyped = view.password.Field;
        view.again.Field.FocusChanged += _ => view.lastTyped = view.again.Field;
        // In the next frame, or the same key would be pressed there too.
        view.name.Field.Submitted += _ => Engine.Post(view.password.Field.BeginAnew);
        view.password.Field.Submitted += _ =>
        {
            if (view.IsNew) Engine.Post(view.again.Field.BeginAnew);
            else view.Submit();
        };
        view.again.Field.Submitted += _ => view.Submit();
        view.existing.OnValueChanged.AddListener(isChosen => view.Choose(isNew: !isChosen));
        view.create.OnPointerUpEvent.AddListener(view.GoOnTyping);
        view.existing.OnPointerUpEvent.AddListener(view.GoOnTyping);
        view.create.IsSelected = true;
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData)
    {
        name.Text = ownName = FriendManager.Instance.LastName;
        asked = "";
        // A guest is new here. Whoever has logged out, or has a name already, comes back.
        var isNew = AuthenticationUtil.IsAnonymousAccount;
        (lastTyped, taken) = (name.Field, isNew ? "" : name.Text);
        (isNew ? create : existing).IsSelected = true;
        // Letting go and connecting again is the way to another name or password. His friends know him by the rest.
        if (FriendManager.LastPicture is { Length: > 0 } last
            && pictures.Find(Path.GetFileNameWithoutExtension(last))?.Get<Choice>() is { } own)
            own.IsSelected = true;
        Choose(isNew);
    }

    protected override void OnHiding()
    {
        password.Text = again.Text = "";
        name.Field.Focused = password.Field.Focused = again.Field.Focused = false;
        base.OnHiding();
    }

    void BuildPictures(INode parent, IReadOnlyList<string> animals)
    {
        var rows = (animals.Count + PerRow - 1) / PerRow;
        pictures = parent.Group("Pictures").Sized(840, rows * (Side + Gap) - Gap);
        var group = pictures.Add<CvTabGroup>();
        // Those who leave it as it stands would all look alike, and home shows no name.
        var proposed = Random.Shared.Next(animals.Count);
        foreach (var (i, animal) in animals.Index())
        {
            var choice = pictures.Choice(animal, "", group)
                .At(i % PerRow * (Side + Gap), i / PerRow * (Side + Gap), Side, Side);
            choice.Object.Portrait("Picture", 108, "avatar-" + animal, frame: "").At(9, 12);
            choice.OnValueChanged.AddListener(isChosen => picture = isChosen ? animal : picture);
            choice.OnPointerUpEvent.AddListener(GoOnTyping);
            if (i == proposed) choice.IsSelected = true;
        }
    }

    void Choose(bool isNew)
    {
        pictures.Active = again.Object.Active = isNew;
        password.Field.Next = again.Field;
        (isNew ? again : password).Field.Next = name.Field;
        if (!isNew && lastTyped == again.Field) lastTyped = password.Field;
        Say(null);
        Next.BeginAnew();
    }

    /// <summary>His click on an animal or a way has taken the keys.</summary>
    void GoOnTyping() => lastTyped.Focused = true;

    void Say(string? complaint)
    {
        message.Text = T(complaint ?? Explanation, GuestGamesPopup.Owner);
        var isWarning = complaint != null || IsNew && IsPerhapsSomebodyElse;
        message.Color = isWarning ? Tone.Tomato.Edge : Theme.Ink;
    }

    void Submit()
    {
        if (!isAsking) Connect().LogIfAnyErrors(Log<SocialLoginPopup>.Instance, "social_login");
    }

    async Task Connect()
    {
        isAsking = true;
        var complaint = await PopupManager.Instance.BehindSpinner(Ask());
        isAsking = false;
        if (complaint == null) return;
        Say(complaint);
        // When only the name was mistyped, the password is still there.
        var isOfName = complaint.StartsWith("User_Name_", StringComparison.Ordinal)
            || complaint is "social_login_short_name" or "social_login_taken";
        var isHalfTyped = IsNew && password.Text != "" && again.Text == "";
        (isOfName ? name : isHalfTyped ? again : password).Field.BeginAnew();
    }

    /// <summary>Closes with the token, or gives the key of what was wrong.</summary>
    async Task<string?> Ask()
    {
        // A new name would belong to whoever is suspended here. Its owner would be shut out at his own computer, too.
        if (IsNew && PlayerManager.Instance.CheckForAccountSuspension())
        {
            Hide(true);
            return null;
        }
        if (IsNew && IsPasswordComposed) return ComposedPassword;
        // Who looks at the keys has typed his password over the name, where all could read it.
        if (IsNew && ownName != "" && name.Text == password.Text && name.Text != ownName)
        {
            name.Text = ownName;
            return "social_login_same_twice";
        }
        if (IsNew && again.Text != password.Text)
        {
            // Nobody can see which of the two is wrong.
            if (again.Text != "") password.Text = again.Text = "";
            return "social_login_mistyped";
        }
        var identity = new JsonObject
        {
            ["name"] = name.Text,
            ["password"] = password.Text,
            ["picture"] = picture,
            ["language"] = LocalizationManager.Instance.GetCurrentLocaleParent(),
            ["asked"] = asked,
        };
        var path = IsNew ? "social/identities" : "social/login";
        // Asked as the player who is signed in, if anybody is: his own name is free to him.
        var answer = await NetworkManager.Instance.AskUntilAnswered(
            () => Game.Cvk.ServiceClient.RequestJson(path, WebMethod.Post, identity), result => result.IsSuccessful);
        if (!answer.IsSuccessful) return Failed;
        if (answer.ResponseValue.ContainsKey("token"))
        {
            Hide(false, [answer.ResponseValue]);
            return null;
        }
        var error = Utils.GetStringOrDefault(answer.ResponseValue, "error");
        if (Utils.GetStringOrDefault(answer.ResponseValue, "name") is { Length: > 0 } known) name.Text = known;
        if (error is "hasAccount" or "nameTaken") taken = name.Text;
        // From there he is asked before the games here are gone.
        if (error == "hasAccount")
        {
            asked = name.Text;
            existing.IsSelected = true;
        }
        return error switch
        {
            "hasAccount" => "social_login_known",
            "noName" => "User_Name_Edit_Empty",
            "shortName" => "social_login_short_name",
            "badName" => "User_Name_Edit_Refused",
            // It may be his own, with another password.
            "nameTaken" when IsNew => "User_Name_Edit_Already_Taken",
            // He has disconnected, and somebody else is called that now.
            "nameTaken" => "social_login_taken",
            "shortPassword" when Utils.GetBoolOrDefault(answer.ResponseValue, "isEasy") => "social_login_easy_password",
            "shortPassword" => "social_login_short_password",
            "wrongPassword" when IsPasswordComposed => ComposedPassword,
            "wrongPassword" => WrongPassword,
            "tooManyTries" => "social_login_wait",
            _ => Failed,
        };
    }
}

/*
 * Offers connecting to the social network as a card in one of four types, each backed by an
 * experiment that supplies texts, picture and rewards. Offer creates the card, Build lays it out
 * for its list, and a click passes the card itself to AuthenticationUtil.Connect. Remember notes
 * the promised reward under the experiment's name, and Collect claims it under that same name,
 * then shows or grants it. When a promise is still open, GoOnCollecting makes a card again from
 * the noted name and runs Collect once more. A card holds nothing but its type and parameters.
 */
namespace Pictaro.Account;

/// <summary>
/// The declared order counts: OfferWithReward tries the types in it, and GoOnCollecting takes the
/// first whose experiment name matches.
/// </summary>
public enum FACEBOOK_CARD_TYPE { CAROUSEL, TURNS, FRIENDS, RECOMMENDED_FRIENDS }

/// <summary>
/// A card that offers to connect, in the shape of the list that it stands in. Connecting builds that list anew, so this
/// outlives the card.
/// </summary>
public sealed class FacebookMenuItem(FACEBOOK_CARD_TYPE facebookCardType, NewPXLoginCardPopupParams card)
{
    const string Failed = "Player_Action_Failed";

    public bool IsRewarded => !AuthenticationUtil.IsFacebookConnectFlagSet && card.rewards is { Count: > 0 };

    /// <summary>
    /// FRIENDS and RECOMMENDED_FRIENDS both fall to the last arm, so they share one experiment and
    /// one name.
    /// </summary>
    public static OVRAExperimentName ExperimentOf(FACEBOOK_CARD_TYPE type) => type switch
    {
        FACEBOOK_CARD_TYPE.CAROUSEL => OVRAExperimentName.NEW_PX_LOGIN_CARD_CAROUSEL,
        FACEBOOK_CARD_TYPE.TURNS => OVRAExperimentName.NEW_PX_LOGIN_CARD_TURNS,
        _ => OVRAExperimentName.NEW_PX_LOGIN_CARD_FRIENDS,
    };

    /// <summary>None while the player is connected, and where the experiment offers nothing.</summary>
    public static FacebookMenuItem? Offer(FACEBOOK_CARD_TYPE type)
    {
        FacebookMenuItem? offer = null;
        // The callback fills the local, which is returned straight afterwards, so a card counts
        // only if it is handed over before this call returns.
        AuthenticationUtil.AddFacebookLoginOnMenuItems(ExperimentOf(type), card => card.loginSurfacing,
            card => offer = new(type, card));
        return offer;
    }

    /// <summary>
    /// Select is lazy: types are asked one by one, and none after the first card with a reward.
    /// </summary>
    public static FacebookMenuItem? OfferWithReward() =>
        Enum.GetValues<FACEBOOK_CARD_TYPE>().Select(Offer).FirstOrDefault(offer => offer is { IsRewarded: true });

    /// <summary>Whoever was gone before the answer came gets at the next start what he has been promised.</summary>
    public static void GoOnCollecting()
    {
        if (!AuthenticationUtil.HasIdentity || PlayerManager.Instance.IsAccountSuspended
            || PlayerManager.FindOpenPromise() is not { } experiment) return;
        // The name alone can't tell the two friends types apart, so FRIENDS is found for both.
        // Claiming is unaffected, as it uses only the name.
        var type = Array.Find(Enum.GetValues<FACEBOOK_CARD_TYPE>(), type => NameOf(type) == experiment);
        OvraManager.Instance.UseResult(ExperimentOf(type), result =>
            new FacebookMenuItem(type, NewPXLoginCardPopupParams.ParseFromOVRA(result.Variables)).Collect()
                .LogIfAnyErrors(Log<FacebookMenuItem>.Instance, "on_fb_connect"));
    }

    public SceneObject Build(INode parent) => facebookCardType switch
    {
        FACEBOOK_CARD_TYPE.CAROUSEL => BuildWide(parent),
        FACEBOOK_CARD_TYPE.RECOMMENDED_FRIENDS => BuildSmall(parent),
        _ => BuildRow(parent),
    };

    public void OnFacebookConnectClick()
    {
        VFXManager.Instance.PlaySound("tap1");
        // Read before connecting, because IsRewarded depends on the connect flag, which may have
        // changed by the time the callback runs.
        var isRewarded = IsRewarded;
        AuthenticationUtil.Instance.Connect(TrackAuthenticationPromptSource.FriendsList, card: this, connected: () =>
        {
            var place = facebookCardType is FACEBOOK_CARD_TYPE.CAROUSEL or FACEBOOK_CARD_TYPE.TURNS
                ? "home_screen"
                : "friends_tab";
            // FRIENDS is not counted here, so "friends_tab" is only ever logged for
            // RECOMMENDED_FRIENDS.
            if (facebookCardType != FACEBOOK_CARD_TYPE.FRIENDS)
                CvTrackManager.Instance.LogCounter("fb_connect", 1, "connect", "", place);
            if (!isRewarded) GameStateManager.Home();
        });
    }

    SceneObject BuildWide(INode parent)
    {
        var block = parent.CardButton("ConnectCard", Tone.White, CarouselSnapMenu.WideCard, CarouselSnapMenu.CardHeight,
            Theme.LargeEdge, Theme.CardRadius, OnFacebookConnectClick);
        block.Text("Header", Text(card.headerId), TextSize.Head, align: Alignment.MiddleLeft).At(38, 30, 614, 64);
        block.Paragraph("Body", Text(card.bodyId), TextSize.Label, Theme.Soft, Alignment.UpperLeft)
            .At(38, 104, 380, 150);
        block.Button("Button", Text(card.ctaId), Tone.Jade, clicked: OnFacebookConnectClick).At(40, 262, 330, 124);
        AddPicture(block, 200).At(450, 100);
        ConfigureReward(block).At(410, 316, 260, 60);
        return block.Object;
    }

    SceneObject BuildRow(INode parent)
    {
        var block = parent.CardButton("ConnectCard", Tone.White, PlayerCard.Width, 216, radius: Theme.CardRadius,
            clicked: OnFacebookConnectClick);
        AddPicture(block, 120).At(20, 42);
        block.Text("Header", Text(card.headerId), TextSize.Head, align: Alignment.MiddleLeft).At(164, 28, 556, 60);
        block.Paragraph("Body", Text(card.bodyId), TextSize.Label, Theme.Soft, Alignment.UpperLeft)
            .At(164, 94, 556, 90);
        block.Button("Button", Text(card.ctaId), Tone.Jade, ButtonSize.Medium, clicked: OnFacebookConnectClick)
            .At(744, 20, 244);
        ConfigureReward(block).At(744, 138, 244, 52);
        return block.Object;
    }

    SceneObject BuildSmall(INode parent)
    {
        var block = parent.CardButton("ConnectCard", Tone.White, FriendsTabPage.CardWidth, FriendsTabPage.CardHeight,
            clicked: OnFacebookConnectClick);
        AddPicture(block, 120).At(61, 22);
        // This small card has neither body nor button, so the button's text serves as its header
        // and the whole card takes the click.
        block.Text("Header", Text(card.ctaId), TextSize.Head).At(10, 156, 222, 52);
        ConfigureReward(block).At(10, 208, 222, 48);
        return block.Object;
    }

    /// <summary>The experiment chooses between the link and the mascot.</summary>
    SceneObject AddPicture(INode parent, float size)
    {
        var place = parent.Group("Picture").Sized(size, size);
        var link = place.Panel("Link", Tone.Cobalt.Face);
        // The icon scales with the picture: 112 in the wide card's 200, 67.2 in the 120 of the
        // others.
        link.Icon("Icon", "icon-connect", 0.56f * size, Theme.White);
        LoginScreenVariant.EnableOrDisableScreenVariants(card.imageId,
            [new("link", link.Object), new("wave", place.Image("Mascot", "mascot-wave", size, size).Object)]);
        return place;
    }

    /// <summary>The first reward stands for all.</summary>
    Row ConfigureReward(INode parent)
    {
        var row = parent.Row("Reward", 8);
        // Null rewards give no pair, and an empty dictionary gives a default pair whose key is
        // null. Neither matches, and the empty row is still returned so that callers can place it.
        if (card.rewards?.FirstOrDefault() is not ({ } key, var amount)) return row;
        row.Image("Icon", null, 44, 44).Sprite = UIManager.Instance.GetSprite(RewardManager.GetValidSpriteKey(key));
        row.Text("Amount", T("Reward_Text", amount), bold: true);
        return row;
    }

    static string Text(string? key) => string.IsNullOrEmpty(key) ? "" : T(key);

    /// <summary>Before the player connects: he may be gone before the game hears that he has.</summary>
    public void Remember() => PlayerManager.Instance.OnConnectPromised(NameOf(facebookCardType));

    /// <summary>What the card has promised for connecting.</summary>
    public async Task Collect()
    {
        var result = await Claim();
        while (result.IsUnsettled)
        {
            // Declining leaves before OnConnectRewarded is called, so the promise is not reported
            // as fulfilled.
            if (!await GenericInfoPopup.Ask(T(Failed), T("Try_Again"))) return;
            result = await Claim();
        }
        // Whoever is suspended gets it when he may play again.
        if (!PlayerManager.Instance.IsAccountSuspended) PlayerManager.OnConnectRewarded();
        // The order of the cases matters: IsAccepted is looked at only when the result is neither
        // invalid nor landed.
        if (result.Type == SecureBlobUpdateType.INVALID)
            InvalidTxBlobUpdatePopup.Open();
        else if (result.HasLanded)
        {
            // Shows the card's own rewards and grants nothing, unlike the last branch, which
            // grants and shows those of the result.
            ShowRewards(card.rewards);
        }
        else if (!result.IsAccepted)
        {
            GameStateManager.Home();
        }
        else
        {
            RewardManager.Instance.GrantRewards(result.Rewards, () => ShowRewards(result.Rewards), "facebook_login");
        }
    }

    /// <summary>
    /// Must use the same name as Remember, or the claim would not match the promise.
    /// </summary>
    Task<ActionResult> Claim() => PopupManager.Instance.BehindSpinner(
        PlayerManager.Instance.SaveOnFacebookConnectParams(NameOf(facebookCardType)));

    static string NameOf(FACEBOOK_CARD_TYPE type) => OvraManager.GetExperimentName(ExperimentOf(type));

    static void ShowRewards(IReadOnlyDictionary<string, int>? rewards)
    {
        // These are text keys, passed on without being translated here.
        var texts = new Dictionary<string, string>
        {
            ["header"] = "Reward_Title",
            ["body"] = "Reward_Body",
            ["cta"] = "Reward_Cta",
        };
        RewardPopup.Open(rewards ?? new Dictionary<string, int>(), texts);
    }
}

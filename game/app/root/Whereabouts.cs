namespace Pictaro.App;

/// <summary>
/// One player may have the game open at several computers. He is where he has opened it last, or where he plays after
/// that one has fallen asleep, and that one alone has a line to the server. While it holds, the server tells when he
/// goes elsewhere. What he has done there while there was none, as when this computer slept, stands in his stored
/// record.
/// </summary>
static class Whereabouts
{
    /// <summary>Since when he is here, while the game starts again by itself: that is no coming.</summary>
    public static string Since { get; set; } = "";

    /// <summary>He has done more elsewhere, and was not told because of his drawing here.</summary>
    static bool isBehind;

    /// <summary>The player is elsewhere, as far as this game knows, and can go on here.</summary>
    public static bool IsAsking => PopupManager.Instance.IsPopUpActive(MultiDevicePlayPopup.Id);

    /// <summary>From the first line on: the player may start the game elsewhere while it still loads here.</summary>
    public static void Watch()
    {
        isBehind = false;
        Game.Cvk.Palvin.ErrorReceived += OnError;
        Game.Cvk.Palvin.SessionEstablished += OnLine;
        PeriodicUpdate.PerMinuteBeat.HeartBeat += ComeBack;
        PeriodicUpdate.PerSecondBeat.HeartBeat += Stay;
    }

    /// <summary>He comes back from elsewhere.</summary>
    public static void PlayHere()
    {
        Since = "";
        Bootstrap.Reload();
    }

    /// <summary>
    /// True when another copy has stored this record since. What is here is older then, and the game begins anew with
    /// that; somebody in the middle of a turn is asked. Nobody has to leave his drawing to be told: its saves fail, and
    /// ask here again, or he leaves it, and home begins anew.
    /// </summary>
    public static bool IsElsewhere<T>(OwnBlob<T> own, OwnBlob<T> stored) where T : BaseBlobData
    {
        if (!own.IsOvertakenBy(stored)) return false;
        isBehind = GameStateManager.Instance.HasDrawingToLose;
        if (!isBehind && !Renewal.StartAgainAtHome()) Ask();
        return true;
    }

    static void Ask() => PopupManager.Instance.Show(MultiDevicePlayPopup.Id);

    /// <summary>The server refuses as long as the game is open elsewhere.</summary>
    static void ComeBack()
    {
        var line = Game.Cvk.Palvin;
        if (IsAsking && !line.IsConnected) line.Reconnect();
    }

    /// <summary>The game may have come back by itself, and the other computer, opened later, may only sleep.</summary>
    static void Stay()
    {
        if (Engine.Untouched < 2) Game.Cvk.Palvin.ConfirmPlayer();
        if (isBehind && Game.Cvk.Palvin.IsAuthenticated) Renewal.StartAgainAtHome();
    }

    static void OnError(object? sender, PalvinErrorEventArgs error)
    {
        if (error.Code == ErrorCode.SessionConflictClosePriorSessions) Ask();
    }

    static void OnLine(object? sender, EventArgs e)
    {
        if (!GameManager.Instance.GameLoaded) return;
        SessionManager.Instance.AskForTime();
        Compare().LogIfAnyErrors(Log<PalvinClient>.Instance, "Whereabouts");
    }

    static async Task Compare()
    {
        var (player, events) = (PlayerManager.Instance.PlayerBlob, PlayerManager.Instance.EventsBlob);
        if (!await IsCurrent(player, async () => await BlobManager.LoadPlayerBlob(player.Owner, create: false))
            || !await IsCurrent(events, async () => await BlobManager.LoadEventListBlob(events.Owner, create: false)))
        {
            if (isBehind) await FollowRiddle(events);
            return;
        }
        // He may be elsewhere again by now, and the question is the way back.
        if (!Game.Cvk.Palvin.IsAuthenticated) return;
        PopupManager.Instance.CloseActivePopup(MultiDevicePlayPopup.Id);
        await Task.WhenAll(FollowWallet(), FriendManager.Instance.FollowBlockList(), FollowGames());
    }

    /// <summary>
    /// Home begins anew, but he may win the riddle here before. What he does with old records could not be stored, and
    /// he would pay again for help that he has bought elsewhere.
    /// </summary>
    static async Task FollowRiddle(EventsBlob events)
    {
        var version = events.Cas;
        var stored = await EventManager.LoadStored();
        if (stored.HasError || events.Cas != version || !EventManager.Follow(stored)) return;
        await Task.WhenAll(FollowWallet(), NetworkManager.Instance.AskUntilAnswered(
            PlayerManager.Instance.LoadPlayerBlob, record => !record.HasError));
    }

    /// <summary>False also when the server does not say.</summary>
    static async Task<bool> IsCurrent<T>(OwnBlob<T> own, Func<Task<OwnBlob<T>>> load) where T : BaseBlobData
    {
        var version = own.Cas;
        var stored = await NetworkManager.Instance.AskUntilAnswered(load, record => !record.HasError);
        // A save that has landed meanwhile has met nobody else's.
        return !stored.HasError && (own.Cas != version || !IsElsewhere(own, stored));
    }

    /// <summary>Elsewhere he may only have been in the shop: no game tells of that.</summary>
    static Task FollowWallet() => NetworkManager.Instance.AskUntilAnswered(
        PlayerManager.Instance.LoadSecurePlayerBlob, wallet => !wallet.HasError);

    /// <summary>
    /// The game elsewhere may have come back by itself meanwhile, and taken from the inbox what others have begun or ended.
    /// </summary>
    static async Task FollowGames()
    {
        var list = GameListManager.Instance;
        var version = list.GameListBlob.Cas;
        await NetworkManager.Instance.AskUntilAnswered(list.LoadBlob, stored => !stored.HasError);
        if (list.GameListBlob.Cas != version) GameManager.RefreshGames(false);
    }
}

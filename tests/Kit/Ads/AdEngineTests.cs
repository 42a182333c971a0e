/*
 * Drives the ad manager on a headless host, with `HouseNetwork` serving the ads, and also feeds
 * callback texts straight into the native receiver. Event handlers set up in the constructor write
 * each event as a line into `heard`, and the tests compare those lines. Answers that wait for the
 * host's next step are collected with `Heard`, which steps first; events raised inside the call
 * are read from `heard` directly. The network and the memory settings are static.
 */
using Corvane.Ads;
using Vaelo;

namespace Kit.Tests.Ads;

/// <summary>
/// The manager against the house network, and against callback texts that no good network would send.
/// </summary>
public sealed class AdEngineTests : IDisposable
{
    const string Slot = "slot";

    readonly HeadlessHost host = new();
    readonly List<string> heard = [];
    readonly CVADEManager ads;

    public AdEngineTests()
    {
        NativeInterface.Network = new HouseNetwork();
        ads = CVADEManager.Provide();
        ads.OnSDKInitialized += (sdk, message) => heard.Add($"{sdk} {message} {ads.IsInitialized}");
        ads.OnRewardedAdFailedToLoad += (_, _) => heard.Add("no fill");
        ads.OnRewardedAdFailedToDisplay += (_, _) => heard.Add("not shown");
        ads.OnRewardedAdFailedMemoryThreshold += (_, e) => heard.Add($"memory {e.Stage} {e.SurfaceName}");
        ads.OnRewardedAdDismissedWithResult += (_, e) => heard.Add($"closed {e.DidReceiveCredit} {e.SurfaceName}");
        ads.OnCreditValidationSuccess += e => heard.Add($"valid {e.SlotName} {e.SurfaceName}");
        ads.OnCreditValidationFailure += e => heard.Add($"invalid [{e.ErrorCode}] {e.ErrorMessage}");
    }

    static NativeMessageReceiver Receiver => NativeInterface.Receiver!;

    public void Dispose()
    {
        // The flag is static and one test turns it on; left on, it could make loads fail in later
        // tests.
        AdsRunner.MemoryThresholdEnabled = false;
        host.Dispose();
    }

    [Fact]
    public void Every_start_is_answered_once_and_later_and_ends_the_slots_before_it()
    {
        ads.InitializeSDKWithCvadeContext(0, null);
        ads.InitializeSDKWithCvadeContext(5, "", null);
        // Two starts without a step between them give one answer, that for client id 0. The text
        // is compared to the letter, odd spelling included.
        Assert.Equal(["unknown Empty appID and inot valid clientId: 0 False"], Heard());

        Start();
        ads.ShowBannerAd(Slot);
        Assert.NotNull(Scene.Current.Find("BannerAd"));
        ads.InitializeSDKWithCvadeContext(3, null);
        // Read without a step, to show that the answer doesn't come from inside the call. The
        // banner of the earlier start is gone once it has arrived.
        Assert.Empty(heard);
        Assert.Equal(["gam ok True"], Heard());
        Assert.False(ads.IsBannerAdExists(Slot));
        Assert.Null(Scene.Current.Find("BannerAd"));
    }

    /// <summary>
    /// The reward needs about five seconds on screen. The ten seconds while minimised don't count,
    /// or 4.9 would already pay. The surface "a:b" comes back as "a_b", as a colon separates the
    /// fields of callback texts.
    /// </summary>
    [Theory]
    [InlineData(4.9, "closed False a_b")]
    [InlineData(5.1, "closed True a_b, valid slot a_b")]
    public void A_rewarded_ad_pays_only_when_it_has_had_its_time_in_sight(double seconds, string expected)
    {
        Start();
        ads.PrecacheRewardedAd(Slot);
        Engine.Post(() => ads.ShowRewardedAd(Slot, "a:b"));
        host.SetMinimised(true);
        host.Advance(10);
        host.SetMinimised(false);
        host.Advance(seconds);
        host.Press(Key.Escape);
        host.Advance(1);
        Assert.Equal(expected, string.Join(", ", Heard()));
        Assert.Null(Scene.Current.Find("FullScreenAd"));

        // A loaded ad is good for one showing; without another precache the next one fails.
        ads.ShowRewardedAd(Slot);
        Assert.Equal(["not shown"], Heard());
    }

    [Fact]
    public void Loads_wait_for_a_paused_session_and_fail_without_fill_or_memory()
    {
        Start();
        ads.Pause();
        ads.PrecacheRewardedAd(Slot + HouseNetwork.NoFill);
        Assert.Empty(Heard());
        ads.Resume();
        Assert.Equal(["no fill"], Heard());
        AdsRunner.MemoryThresholdEnabled = true;
        // No machine has this much memory free, so the load is certain to fall below the
        // threshold.
        AdsRunner.MemoryThreshold = long.MaxValue;
        ads.PrecacheRewardedAd(Slot);
        Assert.Equal(["memory load "], Heard());
    }

    /// <summary>
    /// The fields are the slot's number, the credit, the surface and one more. Only "1" means
    /// credit, so "true" gives False, and missing fields read as False or empty. A number of no
    /// living slot, or no number at all, is ignored.
    /// </summary>
    [Theory]
    [InlineData("#:1:home:abc", "closed True home")]
    [InlineData("#:true:home:abc", "closed False home")]
    [InlineData("#:1", "closed True ")]
    [InlineData("#", "closed False ")]
    [InlineData("0:1:home:abc", null)]
    [InlineData("x:1:home:abc", null)]
    [InlineData("", null)]
    public void A_dismissal_reaches_the_living_slot_that_it_names(string text, string? expected)
    {
        Start();
        // The network numbers its objects as it makes them.
        var hash = NativeInterface.Network.CreateOVRAContext().GetHashCode() + 1;
        // The slot must be the next object the network makes after the context above, or the
        // predicted number is wrong.
        ads.CreateRewardedAd(Slot);
        text = text.Replace("#", $"{hash}");
        Receiver.OnRewardedAdDismissed(text);
        ads.DestroyRewardedAd(Slot);
        // The same text after the slot is destroyed must stay silent; a second line would make
        // `SingleOrDefault` throw.
        Receiver.OnRewardedAdDismissed(text);
        Assert.Equal(expected, Heard().SingleOrDefault());
    }

    /// <summary>
    /// An answer is heard only if its id matches the announced credit "i", and only the first time.
    /// A success without a reward turns into a failure, and the error code sent with a failure
    /// doesn't show in the event.
    /// </summary>
    [Theory]
    [InlineData(true, """{"impressionId":"i","reward":{"type":"t"}}""", "valid s f")]
    [InlineData(true, """{"impressionId":"i"}""", "invalid [] Validation Error")]
    [InlineData(false, """{"impressionId":"i","errorCode":"40963"}""", "invalid [] Validation Error")]
    [InlineData(true, """{"impressionId":"other","reward":{}}""", null)]
    [InlineData(true, """{"impressionId":7""", null)]
    [InlineData(false, "[]", null)]
    [InlineData(false, "", null)]
    public void The_answer_to_a_validation_is_heard_once(bool isSuccess, string answer, string? expected)
    {
        Start();
        Receiver.OnCreditAvailable("rubbish");
        Receiver.OnCreditAvailable("""{"impressionId":"i","slotName":"s","surfaceName":"f"}""");
        Action<string> send = isSuccess ? Receiver.OnValidationSuccess : Receiver.OnValidationFailure;
        send(answer);
        send(answer);
        Assert.Equal(expected, heard.SingleOrDefault());
    }

    [Fact]
    public void The_last_field_of_a_session_message_keeps_its_colons()
    {
        Start();
        ads.OnDidTrackImpression += (json, source) => heard.Add($"{source} {json}");
        ads.OnMakeTrackCall += call => heard.Add(call.ToString());
        Receiver.OnDidTrackImpression("""gam:{"a":1}""");
        // Eight fields, of which only the second, the seventh and the last are filled: realm k,
        // value 7, and "m:n", which isn't split further.
        Receiver.OnMakeTrackCall(":k:::::7:m:n");
        Assert.Equal(
            ["""gam {"a":1}""", "counter: realm:k sector: class: family: variety: value:7 milestone:m:n"], heard);
    }

    /// <summary>
    /// The size is 320x50, or 728x90 where that fits, times a scale that goes up in steps: 480
    /// gives 3 and so 960x150, 160 gives 1, 161 already 1.5, 264 gives 2. X centres it: (1080 -
    /// 960) / 2 = 60. Y counts from the top, while the safe area counts from the bottom: safe
    /// bottom is 1920 - 30 - 150 = 1740. Middle ignores the safe area: (1920 - 150) / 2 = 885.
    /// </summary>
    [Theory]
    [InlineData(1080, 1920, 480, BannerPosition.Bottom, false, "60 1770 960 150")]
    [InlineData(1080, 1920, 480, BannerPosition.Middle, true, "60 885 960 150")]
    [InlineData(1080, 1920, 480, BannerPosition.Bottom, true, "60 1740 960 150")]
    [InlineData(1080, 1920, 480, BannerPosition.Top, true, "60 100 960 150")]
    [InlineData(540, 960, 160, BannerPosition.Top, false, "110 0 320 50")]
    [InlineData(540, 960, 161, BannerPosition.Top, false, "30 0 480 75")]
    [InlineData(1536, 2048, 264, BannerPosition.Top, false, "40 0 1456 180")]
    public void A_banner_fits_its_screen(
        int width, int height, int density, BannerPosition position, bool safe, string expected)
    {
        // A notch of 100 above, a bar of 30 below.
        var frame = new BannerRectangle(screen: () => new(width, height, density, new(0, 30, width, height - 130)));
        frame.CalculateDimensions(position, safe);
        Assert.Equal(expected, $"{frame.X} {frame.Y} {frame.Width} {frame.Height}");
    }

    void Start()
    {
        ads.InitializeSDKWithCvadeContext(3, "app", null);
        // Takes the answer to the start out of the list, so that tests see only what they cause
        // themselves.
        Heard();
    }

    string[] Heard()
    {
        host.Step();
        // Copied before clearing, since `heard` is the one list the handlers go on writing to.
        string[] taken = [.. heard];
        heard.Clear();
        return taken;
    }
}

using Corvane.Ui;

namespace Corvane.Ads;

/// <summary>A house ad over the whole window: a drawing comes into being while the mascot gives a tip.</summary>
public sealed class FullScreenAdView : Component
{
    public const int Seconds = 5;

    ProgressBar bar = null!;
    TextGraphic status = null!;
    CvImage mascot = null!;

    public Action? Clicked { get; set; }

    /// <summary>Told once, also when the ad goes down with its scene.</summary>
    public Action? Closed { get; set; }

    /// <summary>The countdown has run out.</summary>
    public bool IsWatched { get; private set; }

    event Action? Ended;

    public static FullScreenAdView Open(HouseAd ad, bool isRewarded)
    {
        var page = new SceneObject("FullScreenAd").Fill();
        page.Add<DrawOrder>().Order = HouseAd.DrawOrder;
        var view = page.Add<FullScreenAdView>();
        var backdrop = page.Backdrop("Backdrop", ad.Tone, 1760);
        backdrop.Object.Add<CvButton>().OnPointerUpEvent.AddListener(view.Cheer);
        backdrop.Panel("Paper", Theme.White, Theme.CardRadius).At(90, 250, 900, 800)
            .Group("Drawing").Add<GrowingDrawing>().Begin(ad.Drawing, Seconds - 1);
        view.mascot = backdrop.Mascot("Mascot", "point", 480, 260, 1846);
        backdrop.Image("Wordmark", "wordmark", 520, 520).At(490, 1330);
        page.Speech("Speech", ad.Text).Sized(900, null).Pin(Alignment.LowerCenter, 0, -570);

        var title = HouseAd.Translate("HouseAd_Title");
        view.status =
            page.Text("Status", title, TextSize.Head, ad.Tone.Text, Alignment.MiddleLeft).At(90, 48, 760, 100);
        view.bar = page.ProgressBar("Countdown", 0, Tone.Jade, large: true).At(90, 170, 900);
        view.bar.Object.Active = isRewarded;
        page.IconButton("Close", "icon-close", clicked: view.Close).At(878, 36);
        Engine.Post(view.TakeKeys);
        return view;
    }

    /// <summary>False when the ad was closed before its time. Time in which nobody can see it does not count.</summary>
    public Task<bool> CountDown(Func<bool> isPaused)
    {
        var watched = new TaskCompletionSource<bool>();
        Ended += () => watched.TrySetResult(false);
        Run(Count());
        return watched.Task;

        IEnumerator<object?> Count()
        {
            for (var left = (float)Seconds; left > 0; left -= Engine.IsPaused || isPaused() ? 0 : Engine.DeltaTime)
            {
                status.Text = HouseAd.Translate("HouseAd_Reward_In", (int)MathF.Ceiling(left));
                bar.Value = 1 - left / Seconds;
                yield return null;
            }
            IsWatched = true;
            status.Text = HouseAd.Translate("HouseAd_Reward_Earned");
            bar.Value = 1;
            watched.TrySetResult(true);
            // Should the reward take longer, the game can say why.
            yield return new WaitSeconds(1);
            Close();
        }
    }

    public void Close()
    {
        var closed = Closed;
        Remove();
        closed?.Invoke();
    }

    /// <summary>Takes the ad away without a word.</summary>
    public void Remove()
    {
        Closed = null;
        Object.Destroy();
        Ended?.Invoke();
    }

    protected override void Destroyed() => Close();

    void Cheer()
    {
        mascot.Sprite = Assets.Sprite("mascot-cheer");
        Clicked?.Invoke();
    }

    /// <summary>What is posted runs before every update, so nothing under the ad gets to see a key.</summary>
    void TakeKeys()
    {
        if (!IsAlive) return;
        if (Keys.BackPressed) Close();
        Keys.UseAll();
        Engine.Post(TakeKeys);
    }
}

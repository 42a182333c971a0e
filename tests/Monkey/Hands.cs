using System.Numerics;
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Screens;
using Vaelo;

namespace Monkey;

/// <summary>Sees what is on the screen, and touches only what a pointer can reach.</summary>
sealed class Hands(HeadlessHost host, Random random)
{
    /// <summary>Long frames: most of a game is waiting.</summary>
    const double Frame = 0.2;

    /// <summary>They would end the program, or the player.</summary>
    static readonly string[] Spared = ["ExitGamePopup", "LogoutPopUp"];

    static readonly string[] Films = ["Film", "NewWordsAd", "OpenAd", "SkipAd", "Watch"];

    double deadline;

    public Random Random => random;

    /// <summary>Not while the back end's clock stands still: no film would come to its end there, and be paid.</summary>
    public bool MayWatchFilms { get; set; }

    public List<string> Steps { get; } = [];

    /// <summary>The templates of the screens and popups that have been shown.</summary>
    public HashSet<string> Seen { get; } = [];

    /// <summary>After each frame of it.</summary>
    public event Action? Waited;
    public event Action<SceneObject>? Clicking;

    public bool HasTime => Engine.RealTime < deadline;

    /// <summary>The popup on top.</summary>
    public static SceneObject? TopPopup =>
        UICanvasRoot.Instance.PopupContainer.Children.LastOrDefault(popup => popup.Active && popup.Name != "FTUELayer");

    public static bool IsHome => GameStateManager.Instance.Current<GameStateHome>() && Shown("StartGameButton") != null
        && TopPopup == null && Shown("FTUELayer") == null;

    public static SceneObject? Shown(string path) =>
        Scene.Current.Find(path) is { ActiveInTree: true } found ? found : null;

    public static bool IsView(SceneObject o) => o.Get<Screen>() != null || o.Get<Popup>() != null;

    public static string PathOf(SceneObject o) => o.Parent == null ? "" : $"{PathOf(o.Parent)}/{o.Name}";

    public void Allow(double seconds) => deadline = Engine.RealTime + seconds;

    public void Wait(double seconds = Frame)
    {
        for (; seconds > 0; seconds -= Frame)
        {
            host.Step(Frame);
            Waited?.Invoke();
        }
        var root = UICanvasRoot.Instance;
        // Coins and stars fly among them, and the quest's page lies within the home screen.
        var views = root.uiRoot.Children.Concat(root.PopupContainer.Children).Where(IsView)
            .Append(Shown("QuestEventScreen"));
        foreach (var view in views)
            if (view is { Active: true } && Seen.Add(view.Name))
                Note("sees " + view.Name);
    }

    /// <summary>Puts the window away, as a computer does that falls asleep.</summary>
    public void Rest()
    {
        host.SetMinimised(true);
        Wait(1);
    }

    /// <summary>After a rest.</summary>
    public void Sleep(int seconds)
    {
        Note($"sleeps {seconds} s");
        host.Step(seconds);
        host.SetMinimised(false);
    }

    public List<SceneObject> Buttons() =>
    [
        .. from button in CanvasRoot.Root.GetAllBelow<CvSelectable>()
           where button.IsRunning && button.IsInteractable() && Reaches(button.Object)
           where !Spared.Any(PathOf(button.Object).Contains) || button.Object.Name == "Stay"
           where MayWatchFilms || !Films.Contains(button.Object.Name)
           select button.Object,
    ];

    /// <summary>False when it is not there, or covered.</summary>
    public bool Click(SceneObject? target)
    {
        if (target == null || !Reaches(target)) return false;
        Note("clicks " + PathOf(target));
        Clicking?.Invoke(target);
        host.Click(target);
        return true;
    }

    public bool ClickOneOf(IReadOnlyList<SceneObject> targets) =>
        targets.Count > 0 && Click(targets[random.Next(targets.Count)]);

    public void ClickAnywhere()
    {
        var place = Place();
        Note($"clicks at {place}");
        host.Click(place.X, place.Y);
    }

    public void DragAnywhere() => Drag(Place(), Place());

    public void Drag(params Vector2[] way)
    {
        Note($"drags from {way[0]}");
        host.Drag(0.15, way);
    }

    public void Back()
    {
        Note("presses back");
        host.Press(Key.Escape);
    }

    public void Type(string text)
    {
        Note("types " + text);
        host.Type(text);
    }

    /// <summary>In place of what is there.</summary>
    public void Fill(string field, string text)
    {
        if (!Click(Shown(field))) return;
        host.Press(Key.A, control: true);
        Type(text);
    }

    bool Reaches(SceneObject target)
    {
        var (x, y) = HeadlessHost.Centre(target);
        for (var hit = host.Under(x, y); hit != null; hit = hit.Parent)
            if (hit == target)
                return true;
        return false;
    }

    Vector2 Place() => new(random.Next((int)CanvasRoot.Width), random.Next((int)CanvasRoot.Height));

    /// <summary>By a way that a player has as well, but a long one.</summary>
    public void VisitProfile(long player)
    {
        Note($"looks at the profile of {player}");
        Engine.Post(() => GameStateManager.GoToProfileOf(player));
    }

    /// <summary>One line for what is done again and again.</summary>
    void Note(string step)
    {
        if (Steps.Count > 0 && Steps[^1].EndsWith(step, StringComparison.Ordinal)) Steps.RemoveAt(Steps.Count - 1);
        Steps.Add($"{Engine.UtcNow:dd HH:mm:ss.f} {Path.GetFileName(Engine.DataFolder)} {step}");
    }
}

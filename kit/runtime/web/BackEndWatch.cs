namespace Corvane.Runtime;

/// <summary>
/// Being online means that the back end answers: it may run on this machine, where the state of the network says
/// nothing. Feeds <see cref="Engine.Internet"/>.
/// </summary>
public static class BackEndWatch
{
    const double SecondsBetweenQuestions = 3;

    /// <summary>For whoever has not touched the window for some minutes. He hears of an outage when he is back.</summary>
    const double SecondsWithoutPlayer = 60;

    /// <summary>A computer that wakes has to find its network first, and nobody is told of that.</summary>
    const double SecondsToWake = 5;

    static string address = "";
    static WebCall? question;
    static double lastAsked;
    static double wokenAt;
    static int unanswered;

    static BackEndWatch() => Engine.Woken += () => wokenAt = Engine.RealTime;

    /// <summary>A single question may get lost on a long way, and the player has nothing from knowing.</summary>
    static bool Answers => unanswered < 2;

    /// <summary>
    /// Simulates an outage: the game counts as offline, and its web requests fail as they do without a network.
    /// </summary>
    public static bool IsCutOff { get; set; }

    /// <summary>To be called when the back end has been found.</summary>
    public static void Start(Uri backEnd)
    {
        address = backEnd.AbsoluteUri;
        unanswered = 0;
        (lastAsked, wokenAt) = (Engine.RealTime, double.NegativeInfinity);
        Engine.ReachabilitySource = Look;
    }

    // Read in every frame, so it must not wait for the answer.
    static Reachability Look()
    {
        if (question is { IsDone: true })
        {
            unanswered = question.ResponseCode > 0 ? 0 : unanswered + 1;
            question.Dispose();
            question = null;
        }
        // A window that is put away has nobody to tell of an outage; it only waits for the end of one.
        var matters = !Engine.IsPaused || !Answers;
        // Whoever has just woken his computer has touched nothing yet, and may read that there is no connection.
        var pause = Engine.Untouched < 300 || !Answers ? SecondsBetweenQuestions : SecondsWithoutPlayer;
        var now = Engine.RealTime;
        var isDue = unanswered == 1 || lastAsked < wokenAt || now - lastAsked >= pause;
        if (question is null && matters && isDue && now - wokenAt >= SecondsToWake)
        {
            lastAsked = now;
            question = new(address) { Timeout = 5 };
            question.Send();
        }
        return Answers && !IsCutOff ? Reachability.LocalNetwork : Reachability.None;
    }
}

namespace Corvane.Runtime;

/// <summary>
/// Being online means that the back end answers: it may run on this machine, where the state of the network says
/// nothing. Feeds <see cref="Engine.Internet"/>.
/// </summary>
public static class BackEndWatch
{
    const double SecondsBetweenQuestions = 3;

    static string address = "";
    static WebCall? question;
    static double lastAsked;
    static bool answers;

    /// <summary>
    /// Simulates an outage: the game counts as offline, and its web requests fail as they do without a network.
    /// </summary>
    public static bool IsCutOff { get; set; }

    /// <summary>To be called when the back end has been found.</summary>
    public static void Start(Uri backEnd)
    {
        address = backEnd.AbsoluteUri;
        answers = true;
        lastAsked = Engine.RealTimeExact;
        Engine.ReachabilitySource = Look;
    }

    // Read in every frame, so it must not wait for the answer.
    static Reachability Look()
    {
        if (question is { IsDone: true })
        {
            answers = question.ResponseCode > 0;
            question.Dispose();
            question = null;
        }
        // A window that is put away has nobody to tell of an outage; it only waits for the end of one.
        var matters = !Engine.IsPaused || !answers;
        if (question is null && matters && Engine.RealTimeExact - lastAsked >= SecondsBetweenQuestions)
        {
            lastAsked = Engine.RealTimeExact;
            question = new(address) { Timeout = 5 };
            question.Send();
        }
        return answers && !IsCutOff ? Reachability.LocalNetwork : Reachability.None;
    }
}

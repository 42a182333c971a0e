using System.Net;
using System.Runtime.CompilerServices;

static class OwnMachine
{
    /// <summary>
    /// Tests begin at nine in the morning, whenever they run. Shortly before midnight those that let some minutes pass
    /// would meet a game that starts again for the new day.
    /// </summary>
    [ModuleInitializer]
    internal static void GoWhereItIsMorning()
    {
        var west = (DateTime.UtcNow.Hour + 3) % 24 - 12;
        Environment.SetEnvironmentVariable("TZ", $"Etc/GMT{west:+0;-0}");
    }

    /// <summary>Tests talk to this machine alone, whatever stands between it and the network.</summary>
    [ModuleInitializer]
    internal static void ForgetProxies() => HttpClient.DefaultProxy = new WebProxy();

    /// <summary>On a port that it holds at once: one that was only found free may be gone a moment later.</summary>
    public static HttpListener Listen()
    {
        while (true)
        {
            var listener = new HttpListener();
            listener.Prefixes.Add($"http://127.0.0.1:{Random.Shared.Next(10_000, 32_000)}/");
            try
            {
                listener.Start();
                return listener;
            }
            catch (HttpListenerException)
            {
                // Taken; another port will do.
            }
        }
    }
}

namespace Pictaro.App;

/// <summary>When the program dies, a file in the player's folder says how, who played and what was done last.</summary>
public static class CrashReporterWrapper
{
    const int KeptBreadcrumbs = 50;

    static readonly Queue<string> breadcrumbs = new();
    static string user = "", context = "";
    static bool started;

    public static void Init()
    {
        if (started) return;
        started = true;
        AppDomain.CurrentDomain.UnhandledException += (_, e) => Write(e.ExceptionObject);
    }

    public static bool IsEnabled() => true;

    public static void SetUser(string userId) => user = userId;

    /// <summary>Where in the game it happens.</summary>
    public static void SetContext(string where) => context = where;

    public static void LeaveBreadcrumb(string title, string breadcrumb)
    {
        breadcrumbs.Enqueue($"{Engine.MachineTime:u} {title}: {breadcrumb}");
        if (breadcrumbs.Count > KeptBreadcrumbs) breadcrumbs.Dequeue();
    }

    static void Write(object crash) => File.WriteAllText(
        Path.Combine(Engine.DataFolder, FormattableString.Invariant($"crash-{DateTime.UtcNow:yyyyMMdd-HHmmss}.txt")),
        $"{GameConstants.ProductName} {GameConstants.Version}\nPlayer: {user}\nContext: {context}\n"
        + $"{string.Join('\n', breadcrumbs)}\n\n{crash}\n");
}

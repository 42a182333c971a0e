namespace Pictaro.Backend.Web;

/// <summary>Ends a call with an error that the caller is told: the category and message travel as headers.</summary>
class Refusal(int status, string category, string message) : Exception(message)
{
    public int Status => status;
    public string Category => category;

    public static Refusal NotFound(string message) => new(404, "service.notFound", message);
    public static Refusal BadRequest(string message) => new(400, "service.badRequest", message);

    /// <summary>Nothing was changed, so the same call may come again.</summary>
    public static Refusal DiskFull() => new(503, "service.diskFull", "The disk of the back end is full.");

    /// <summary>As good as for <see cref="DiskFull"/>: the game comes again by itself.</summary>
    public static Refusal Busy(string message) => new(503, "service.busy", message);

    public static Refusal Suspended() => new(403, "service.suspended", "The account is suspended.");

    public static Refusal Denied(string message) => new(403, "service.accessDenied", message);
}

/// <summary>A change that has taken too long while everybody waits.</summary>
sealed class CutOff() : Refusal(503, "service.busy", "This is too much at once.");

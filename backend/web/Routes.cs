using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http;
using Microsoft.Data.Sqlite;

namespace Pictaro.Backend.Web;

/// <summary>Who may make a call. Whoever may not finds that there is none.</summary>
enum Audience
{
    /// <summary>Games, also on other computers when they know the word.</summary>
    Players,

    /// <summary>Whoever sits at this computer.</summary>
    Home,

    /// <summary>Whoever has the data: its key is in the address that he is told.</summary>
    Host,

    /// <summary>Browsers anywhere.</summary>
    Everybody,
}

/// <summary>Binds paths to calls and turns whatever goes wrong in one into its answer.</summary>
/// <param name="word">By which games on other computers get in, see <see cref="ServerKey"/>.</param>
sealed class Routes(WebApplication app, ServerContext server, string? word, Audience audience = Audience.Players)
{
    public Routes For(Audience others) => new(app, server, word, others);

    public void Get(string path, Func<Call, Task> handler) => Map("GET", path, handler);
    public void Post(string path, Func<Call, Task> handler) => Map("POST", path, handler);
    public void Put(string path, Func<Call, Task> handler) => Map("PUT", path, handler);
    public void Delete(string path, Func<Call, Task> handler) => Map("DELETE", path, handler);

    void Map(string method, string path, Func<Call, Task> handler) =>
        app.MapMethods(path, [method], (RequestDelegate)(http => Run(http, handler)));

    public void OtherwiseUnknown() =>
        app.MapFallback("{**path}", (RequestDelegate)(http => Run(http, Miss)));

    /// <summary>
    /// Whoever opens the address in a browser that a game is to be started with, or a part of it, reads how that is done.
    /// </summary>
    Task Miss(Call call) =>
        call.IsFromBrowser ? server.Pages.Show(call, "invite") : throw Refusal.NotFound("There is no such call.");

    bool IsFor(Call call) => call.IsFromHome || audience switch
    {
        Audience.Everybody => true,
        Audience.Players => call.Http.Request.Headers[Server.IdentityHeader] == word,
        _ => false,
    };

    async Task Run(HttpContext http, Func<Call, Task> handler)
    {
        using var call = new Call(http, server);
        try
        {
            if (!IsFor(call))
                handler = Miss;
            else if (audience == Audience.Host && !Secrets.Same(call.Query("key"), server.HostKey))
                throw Refusal.Denied("This page opens by the address that the server prints when it starts.");
            // Others first send what they have to say.
            if (HttpMethods.IsGet(http.Request.Method))
                await call.WaitToWork();
            await handler(call);
        }
        catch (Refusal refusal)
        {
            server.Journal.Write(
                $"{http.Request.Method} {http.Request.Path}: {refusal.Status} {refusal.Category}, {refusal.Message}");
            await call.Refuse(refusal);
        }
        catch (Exception gone) when (http.RequestAborted.IsCancellationRequested || gone is ConnectionResetException)
        {
            // The caller has left; whatever was decided for it stands.
        }
        catch (BadHttpRequestException bad)
        {
            await call.Refuse(new Refusal(bad.StatusCode, "service.badRequest", bad.Message));
        }
        catch (SqliteException error) when (IsDiskFull(error))
        {
            server.Journal.Write($"{http.Request.Method} {http.Request.Path}: {error.Message}");
            await call.Refuse(Refusal.DiskFull());
        }
        catch (Exception error) when (!http.Response.HasStarted)
        {
            server.Journal.Write($"{http.Request.Method} {http.Request.Path} failed: {error}");
            await call.Refuse(new Refusal(500, "service.internalError", "The back end failed at this call."));
        }
    }

    /// <summary>Where the user's share of the disk is used up, SQLite only says that it can't write.</summary>
    static bool IsDiskFull(SqliteException error) => error.SqliteExtendedErrorCode
        is SQLitePCL.raw.SQLITE_FULL or SQLitePCL.raw.SQLITE_IOERR_WRITE or SQLitePCL.raw.SQLITE_IOERR_FSYNC;
}

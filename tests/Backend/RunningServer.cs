using System.IO.Compression;
using System.Net;
using System.Net.Http.Headers;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

using Pictaro.Backend;

namespace Backend.Tests;

/// <summary>A real server on free ports, with data of its own, shared by the tests of a class.</summary>
public class RunningServer : IAsyncLifetime
{
    /// <summary>The change that lets the quest come round every week, as it is shipped.</summary>
    public static readonly (string Variable, object Value) Quest = ("repeatEvery", 604800);

    readonly string folder = Directory.CreateTempSubdirectory("pictaro-backend-").FullName;
    readonly HttpClient http = new();
    Server? server;

    /// <summary>For <see cref="Edit"/>: the art book opens at its level only for a test that asks for it.</summary>
    public static (string, object) ArtBook => ("startTimestamp", 0);

    public Server Server => server ?? throw new InvalidOperationException("The server has not been started.");

    public static string RealContent { get; } = FindContent(AppContext.BaseDirectory);

    /// <summary>The game's own content, unless a test brings another.</summary>
    protected virtual string ContentFolder => RealContent;

    protected virtual bool HasShippedExperiments => ContentFolder == RealContent;

    /// <summary>Any free one at 0.</summary>
    public virtual int Port => 0;

    /// <summary>Also open to other computers, of which 127.0.0.2 is one to the server.</summary>
    protected virtual IPEndPoint? Door => null;

    /// <summary>Stands before that door.</summary>
    protected virtual Uri? Proxy => null;

    static string FindContent(string folder) =>
        Directory.Exists(Path.Combine(folder, "content", "data"))
            ? Path.Combine(folder, "content")
            : FindContent(Path.GetDirectoryName(folder)!);

    public string EditedExperiments => Path.Combine(folder, "experiments.json");

    /// <summary>What the operator has been told since a test has emptied it.</summary>
    public List<string> Complaints { get; } = [];

    public async ValueTask InitializeAsync()
    {
        Edit();
        await Start();
    }

    /// <param name="meanwhile">Done while nobody answers.</param>
    public async Task Restart(Action? meanwhile = null)
    {
        await Server.DisposeAsync();
        meanwhile?.Invoke();
        await Start();
    }

    async Task Start() =>
        server = await Server.StartAsync(new ServerSettings
        {
            Port = Port,
            Door = Door,
            Proxy = Proxy,
            DataFolder = folder,
            ContentFolder = ContentFolder,
            ExperimentsFile = HasShippedExperiments ? EditedExperiments : null,
            MovableClock = true,
            Complain = Complaints.Add,
        });

    /// <summary>
    /// The shipped experiments with these variables changed, as one would by hand. Games start by themselves, a quest
    /// is on, and players are new enough for the tutorials and asked for the terms, only for a test that asks for it.
    /// </summary>
    public void Edit(params (string Variable, object Value)[] changes)
    {
        var text = File.ReadAllText(Path.Combine(RealContent, "experiments.json"));
        (string, object)[] quiet = [("dx_autostart_onoff", false), ("turns_autostart_onoff", false),
            ("ftueStartTimestamp", long.MaxValue)];
        quiet = [.. quiet, ("startTimestamp", int.MaxValue), (Quest.Variable, 0), ("tosppVersion", 0)];
        // Whoever changes the price of a bomb breaks nothing.
        quiet = [.. quiet, ("starting_coin_price", 20), ("lower_cap", 20)];
        foreach (var (variable, value) in quiet.Concat(changes))
        {
            Assert.Contains($"\"{variable}\":", text);
            text = Regex.Replace(text, $"\"{variable}\": (\\{{\\}}|[^,}}\n]+)", $"\"{variable}\": \"{value}\"");
        }
        File.WriteAllText(EditedExperiments, text);
    }

    /// <summary>The shipped experiments with another variant of this one.</summary>
    public void EditVariant(string experiment, string variant)
    {
        Edit();
        var text = File.ReadAllText(EditedExperiments);
        File.WriteAllText(
            EditedExperiments, Regex.Replace(text, $"(?<=\"{experiment}\".*\"variant\": \")\\w+", variant));
    }

    /// <summary>On top of what was edited last.</summary>
    public void SwitchOn(string experiment) => File.WriteAllText(EditedExperiments,
        File.ReadAllText(EditedExperiments)
            .Replace($"\"{experiment}\": {{\"on\": false", $"\"{experiment}\": {{\"on\": true"));

    public void SwitchAllOff() =>
        File.WriteAllText(
            EditedExperiments, File.ReadAllText(EditedExperiments).Replace("\"on\": true", "\"on\": false"));

    /// <summary>These experiments, and all others off.</summary>
    protected static string Only(string experiments)
    {
        var all = JsonNode.Parse(File.ReadAllText(Path.Combine(RealContent, "experiments.json")),
            documentOptions: new() { CommentHandling = JsonCommentHandling.Skip })!.AsObject();
        foreach (var (_, experiment) in all)
            experiment!["on"] = false;
        foreach (var (name, experiment) in JsonNode.Parse(experiments)!.AsObject())
            all[name] = experiment!.DeepClone();
        return all.ToJsonString();
    }

    public string DataFile => Path.Combine(folder, "backend.db");

    /// <summary>Reaches into a data file, past its server.</summary>
    public static object? Sql(string file, string statement)
    {
        using var connection = new Microsoft.Data.Sqlite.SqliteConnection($"Data Source={file};Pooling=False");
        connection.Open();
        using var command = connection.CreateCommand();
        command.CommandText = statement;
        return command.ExecuteScalar();
    }

    /// <summary>Nothing can be stored any more, until it is emptied. The highest of all numbers has no next.</summary>
    public void FillDisk() => Sql(DataFile, """
        CREATE TABLE IF NOT EXISTS disk (number INTEGER PRIMARY KEY AUTOINCREMENT);
        INSERT OR IGNORE INTO disk VALUES (9223372036854775807);
        CREATE TRIGGER full BEFORE INSERT ON records BEGIN INSERT INTO disk VALUES (NULL); END
        """);

    public void EmptyDisk() => Sql(DataFile, "DROP TRIGGER IF EXISTS full");

    public async Task<Player> SignUp()
    {
        var answer = await Send("POST", "cvis/v2/app/5002714/account/create", "{}");
        return new Player(this, answer.Json["data"]!);
    }

    /// <summary>By its clock.</summary>
    public async Task<long> Now() => long.Parse((await Send("GET", "")).Headers["X-Timestamp"]);

    /// <summary>Moves the server's clock on.</summary>
    public Task Pass(int seconds) => Send("POST", $"clock/advance/{seconds}");

    public Task SetBack(int seconds) => Send("POST", $"clock/back/{seconds}");

    /// <summary>To an hour after the next quest has begun. No session lasts that long.</summary>
    public async Task PassToNextWeek()
    {
        const int week = 604800, firstMonday = 4 * 86400;
        var now = await Now();
        await Pass((int)(week - (now - firstMonday) % week + 3600));
    }

    public async Task<Answer> Send(string method, string path, string? body = null, string? token = null)
    {
        // Joined as text: a path that begins with "px-lambda:" would be taken for an address of its own.
        using var request = new HttpRequestMessage(new HttpMethod(method), Server.Address + path);
        if (token is not null)
            request.Headers.TryAddWithoutValidation("Authorization", "token " + token);
        if (body is not null)
            request.Content = new StringContent(body, Encoding.UTF8, new MediaTypeHeaderValue("application/json"));
        using var response = await http.SendAsync(request);
        var headers = response.Headers.ToDictionary(header => header.Key, header => string.Join(',', header.Value),
            StringComparer.OrdinalIgnoreCase);
        return new Answer((int)response.StatusCode, await response.Content.ReadAsStringAsync(), headers);
    }

    /// <summary>As whoever has the data: on his pages, by the key that he is told.</summary>
    public Task<Answer> SendAsHost(string method, string path) => Send(method, path + Server.Reports.Query);

    public virtual async ValueTask DisposeAsync()
    {
        GC.SuppressFinalize(this);
        http.Dispose();
        await Server.DisposeAsync();
        Directory.Delete(folder, recursive: true);
    }
}

/// <summary>An answer as the game reads it: marked ones are base64 of their JSON.</summary>
public sealed record Answer(int Status, string Text, Dictionary<string, string> Headers)
{
    public string Decoded =>
        Headers.GetValueOrDefault("base64encoded") == "true"
            ? Encoding.UTF8.GetString(Convert.FromBase64String(Text))
            : Text;

    public JsonNode Json => JsonNode.Parse(Decoded) ?? throw new JsonException("The answer is empty.");
}

public sealed class Player(RunningServer server, JsonNode account)
{
    public long Id { get; } = long.Parse(account["game_account"]!["player_id"]!.GetValue<string>());
    public string Token { get; } = account["cvis_token"]!["token"]!.GetValue<string>();
    public JsonNode Install { get; } = account["install_credentials"]!;

    public Task<Answer> Send(string method, string path, string? body = null) => server.Send(method, path, body, Token);

    /// <summary>Gives the status.</summary>
    public async Task<int> SendPacked(string method, string path, string body)
    {
        using var packed = new MemoryStream();
        using (var zip = new GZipStream(packed, CompressionLevel.Fastest))
            zip.Write(Encoding.UTF8.GetBytes(body));
        using var request = new HttpRequestMessage(new(method), server.Server.Address + path);
        request.Content = new ByteArrayContent(packed.ToArray());
        request.Content.Headers.ContentEncoding.Add("gzip");
        request.Headers.Authorization = new("token", Token);
        using var http = new HttpClient();
        using var answer = await http.SendAsync(request);
        return (int)answer.StatusCode;
    }

    public async Task<Player> SignedInAgain()
    {
        var credentials = $$"""{"install_credentials":{{Install.ToJsonString()}}}""";
        var account = (await server.Send("POST", "cvis/v2/app/5002714/account/recover_with_credentials", credentials)).Json["data"]!;
        account["install_credentials"] ??= Install.DeepClone();
        return new(server, account);
    }

    /// <summary>Calls one of the game's server functions.</summary>
    public Task<Answer> Call(string method, string function, string? body = null) =>
        Send(method, "px-lambda:release-1/" + function, body);

    public Task<Answer> Act(string action, params object[] parameters) => Call("PUT", action,
        parameters.Length == 0 ? "{}" : $$$"""{"payload":{"value":"{{{Base64(string.Join(',', parameters))}}}"}}""");

    public Task<Answer> Save(string suffix, string record, object? cas = null, int ttl = 0) =>
        Call("PUT", "blob/" + suffix,
            $$$"""{"payload":{"ttl":{{{ttl}}},"value":"{{{Base64(record)}}}","cas":"{{{cas}}}"}}""");

    /// <summary>What others have left for him, with the version that he has seen by that.</summary>
    public async Task<(string[] Commands, long Cas)> Inbox()
    {
        var data = (await Call("GET", "blob/inboxBlob")).Entry("inbox", Id)["data"];
        var pieces = (data?["blob"]?.GetValue<string>() ?? "").Split("LA==", StringSplitOptions.RemoveEmptyEntries);
        return ([.. pieces.Select(piece => Encoding.UTF8.GetString(Convert.FromBase64String(piece)))],
            data?["cas"]?.GetValue<long>() ?? 0);
    }

    public async Task<JsonNode> Wallet() =>
        JsonNode.Parse(Convert.FromBase64String((await Call("GET", "blob/securePlayerBlob")).Entry("secure_data", Id)["data"]!["blob"]!.GetValue<string>()))!;

    public static string Base64(string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(text));
}

public static class Reading
{
    /// <summary>One record's part of a storage answer.</summary>
    public static JsonNode Entry(this Answer answer, string name, long owner)
    {
        var json = answer.Json;
        if (json["rewards"] is not null)
            json = json["data"]!;
        return json["data"]![name]![owner.ToString()]!;
    }

    public static long Cas(this Answer answer, string name, long owner) =>
        answer.Entry(name, owner)["data"]!["cas"]!.GetValue<long>();
}

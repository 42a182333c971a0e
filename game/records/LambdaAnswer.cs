namespace Pictaro.Records;

/// <summary>
/// What came back from one of the game's server functions: a JSON object, the word that an action was refused or
/// repeated, or nothing.
/// </summary>
sealed class LambdaAnswer
{
    const string Invalid = "[Error]: Invalid blob update requested";
    const string Duplicate = "[Error]: Duplicate update requested";

    LambdaAnswer(int status, string text)
    {
        Status = status;
        Text = text;
        Json = Corvane.Runtime.Json.Deserialize(text) as JsonObject;
        if (Json?.ContainsKey("rewards") != true) return;
        var rewards = Json["rewards"] as JsonObject ?? [];
        Rewards = rewards.Keys.ToDictionary(name => name, name => Utils.GetIntOrDefault(rewards, name));
        Json = Json.GetValueOrDefault("data") as JsonObject;
    }

    /// <summary>0 when there was no answer.</summary>
    public int Status { get; }
    public string Text { get; }
    public JsonObject? Json { get; }

    /// <summary>What an action has won, by currency; absent when it never wins anything.</summary>
    public Dictionary<string, int>? Rewards { get; }

    /// <summary>Otherwise nobody knows whether the request was carried out, and it may be repeated.</summary>
    public bool HasArrived => IsArrival(Status);

    /// <summary>It has arrived, and was not damaged on its way.</summary>
    public bool IsReadable => Json != null || IsInvalid || IsDuplicate;

    static bool IsArrival(int status) => status is not (0 or 100 or 408 or >= 500);

    /// <summary>What the server has to say against a request that it refuses.</summary>
    public string? ErrorMessage =>
        Json?.GetValueOrDefault("error_data") is JsonObject error
            && Utils.GetStringOrDefault(error, "message") is { Length: > 0 } message ? message : null;

    /// <summary>An action costs something else than the player has read.</summary>
    public int? NewPrice => Status == 402 && Json != null ? Utils.GetIntOrDefault(Json, "price") : null;

    public bool IsInvalid => Status == 422 && Text.Contains(Invalid, StringComparison.Ordinal);

    /// <summary>Only plain text says so; an object is an ordinary answer.</summary>
    public bool IsDuplicate => Status == 202 && Json == null && Text.Contains(Duplicate, StringComparison.Ordinal);

    /// <summary>Why there is nothing to read; none when there is.</summary>
    public string? Failure => Status switch
    {
        0 => "[Error]: No Response",
        100 => "[Error]: Continue with request or ignore if it is already finished",
        408 => "Possible timeout occurred",
        422 when IsInvalid => Invalid,
        202 when IsDuplicate => Duplicate,
        >= 500 => "The server has failed",
        _ => null,
    };

    public static LambdaAnswer Read(IWebResponse? response)
    {
        if (response == null || !IsArrival(response.Status)) return new(response?.Status ?? 0, "");
        return new(response.Status, ReadBody(response));
    }

    /// <summary>
    /// Marked answers are base64, perhaps between quotes. So is the word of a conflict, which bears no mark.
    /// </summary>
    static string ReadBody(IWebResponse response)
    {
        var text = response.Text ?? "";
        var isMarked = string.Equals(response.GetHeader("base64encoded"), "true", StringComparison.OrdinalIgnoreCase);
        return isMarked || response.Status == 409 && !text.StartsWith('{')
            ? Decode(text.Trim('"'))
            : Utils.CleanJsonResponseString(text);
    }

    static string Decode(string text)
    {
        try
        {
            return RecordText.Decode(text);
        }
        catch (FormatException e)
        {
            Log<LambdaService>.Error("JSON parsing issue in response with exception : " + e.Message);
            return "";
        }
    }
}

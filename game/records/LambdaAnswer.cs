namespace Pictaro.Records;

/// <summary>What came back from one of the game's server functions: a JSON object, the word that an action was refused or repeated, or nothing.</summary>
sealed class LambdaAnswer
{
    const string Invalid = "[Error]: Invalid blob update requested";
    const string Duplicate = "[Error]: Duplicate update requested";

    public LambdaAnswer(ServiceClientResult<string> result)
    {
        Status = result.Response?.Status ?? 0;
        if (Status is 0 or 100 or 408) return;
        Text = DecodeBody(result.Response!);
        Json = Corvane.Runtime.Json.Deserialize(Text) as JsonObject;
    }

    /// <summary>0 when there was no answer.</summary>
    public int Status { get; }
    public string Text { get; } = "";
    public JsonObject? Json { get; }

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
        _ => null,
    };

    /// <summary>Marked answers are base64, perhaps between quotes.</summary>
    static string DecodeBody(IWebResponse response)
    {
        var text = response.Text ?? "";
        if (!string.Equals(response.GetHeader("base64encoded"), "true", StringComparison.OrdinalIgnoreCase)) return Utils.CleanJsonResponseString(text);
        try
        {
            return RecordText.Decode(text.Trim('"'));
        }
        catch (FormatException e)
        {
            Log<LambdaService>.Error("JSON parsing issue in response with exception : " + e.Message);
            return "";
        }
    }
}

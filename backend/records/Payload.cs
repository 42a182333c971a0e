namespace Pictaro.Backend.Records;

/// <summary>What the game wraps its requests in, and the texts that it saves with them: JSON inside base64.</summary>
static class Payload
{
    public static async Task<JsonElement> Of(Call call) => In(await call.Json());

    /// <summary>With a record as its value, which may be a drawing.</summary>
    public static async Task<JsonElement> WithRecord(Call call) => In(await call.Json(Call.LargestRecord));

    static JsonElement In(JsonElement body) =>
        body.Member("payload") ?? throw Refusal.BadRequest("The body has no payload.");

    public static string Value(JsonElement payload) =>
        payload.Text("value") ?? throw Refusal.BadRequest("The payload has no value.");

    /// <summary>A value that is plain text inside its base64.</summary>
    public static string Decode(JsonElement payload)
    {
        try
        {
            return Encoding.UTF8.GetString(Convert.FromBase64String(Value(payload)));
        }
        catch (FormatException)
        {
            throw Refusal.BadRequest("The value is not base64.");
        }
    }

    public static JsonElement? TryRead(string value)
    {
        try
        {
            return JsonText.TryParse(Convert.FromBase64String(value));
        }
        catch (FormatException)
        {
            return null;
        }
    }

    public static string Write(string json) => Convert.ToBase64String(Encoding.UTF8.GetBytes(json));
}

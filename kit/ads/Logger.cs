namespace Corvane.Ads;

/// <summary>The log of the ad client. Its warnings are silent unless it is enabled.</summary>
public static class Logger
{
    public static bool Enabled { get; set => NativeInterface.Network.LoggingEnabled = field = value; }

    public static bool MemoryLogEnabled { set => NativeInterface.Network.MemoryLoggingEnabled = value; }

    public static void LogWarning(string message)
    {
        if (Enabled) Engine.Log(LogKind.Warning, message);
    }

    internal static void Info(string message) => Engine.Log(LogKind.Info, message);

    internal static void Error(string message) => Engine.Log(LogKind.Error, message);
}

static class Utils
{
    public static string? EmptyStringToNull(string? text) => text == "" ? null : text;

    /// <summary>A record whose members are named as the keys are. Throws when the text is no such record.</summary>
    public static T? FromJson<T>(string? json) where T : class =>
        string.IsNullOrEmpty(json) ? null : System.Text.Json.JsonSerializer.Deserialize<T>(json);

    public static string ToJson<T>(T record) => System.Text.Json.JsonSerializer.Serialize(record);
}

namespace Corvane.Core;

/// <summary>The guard of constructors: an object that lacks something logs it and stays unwired.</summary>
public static class Given
{
    public static bool All(params ReadOnlySpan<(object? Value, string Name)> arguments) =>
        Check("{0}", null, arguments);

    /// <summary>Also says who has missed them.</summary>
    public static bool To(string method, params ReadOnlySpan<(object? Value, string Name)> arguments) =>
        Check("Object:\"{0}\" in method:\"{1}\"", method, arguments);

    static bool Check(string message, string? method, ReadOnlySpan<(object? Value, string Name)> arguments)
    {
        var checks = new MultiPreconditions();
        foreach (var (value, name) in arguments)
        {
            if (value is string text) checks.NotNullOrEmpty(text, message, name, method);
            else checks.NotNull(value, message, name, method);
        }
        return checks.IsSuccessful;
    }
}

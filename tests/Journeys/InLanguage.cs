namespace Journeys.Tests;

/// <summary>A game that is started meanwhile speaks this language, or the first of several that it knows.</summary>
sealed class InLanguage : IDisposable
{
    const string Variable = "LANGUAGE";

    readonly string? before = Environment.GetEnvironmentVariable(Variable);

    public InLanguage(string listed) => Environment.SetEnvironmentVariable(Variable, listed);

    public void Dispose() => Environment.SetEnvironmentVariable(Variable, before);
}

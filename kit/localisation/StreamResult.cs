namespace Corvane.Localisation;

/// <summary>The outcome of opening a file: its stream, or why there is none.</summary>
public sealed class StreamResult : Result<LoadError>
{
    public Stream? Stream { get; }

    public StreamResult(Stream stream) => Stream = stream;

    public StreamResult(LoadError error, string message, Exception? exception = null)
        : base(new ErrorInfo<LoadError>(error, message, null, exception)) { }
}

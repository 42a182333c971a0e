namespace Corvane.Core;

/// <summary>A stream in memory that tells when it is flushed, and hands itself over before it is closed.</summary>
public sealed class OnDisposeStream(Action<OnDisposeStream> actionDispose, Action actionFlush) : MemoryStream
{
    bool disposed;

    public override void Flush()
    {
        actionFlush();
        base.Flush();
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        try
        {
            if (disposing) actionDispose(this);
        }
        finally
        {
            base.Dispose(disposing);
        }
    }
}

using System.Runtime.InteropServices;

namespace Vaelo;

/// <summary>
/// Whoever ends the program from outside loses nothing either: with Ctrl+C, by closing its terminal, by logging out.
/// </summary>
public sealed class EndRequests : IDisposable
{
    readonly Action end;
    readonly PosixSignalRegistration[] registrations;

    /// <param name="end">Has the program end in order. Called from any thread.</param>
    public EndRequests(Action end)
    {
        this.end = end;
        registrations = [Heed(PosixSignal.SIGINT), Heed(PosixSignal.SIGTERM), Heed(PosixSignal.SIGHUP)];
    }

    public void Dispose() => Array.ForEach(registrations, registration => registration.Dispose());

    PosixSignalRegistration Heed(PosixSignal signal) => PosixSignalRegistration.Create(signal, End);

    void End(PosixSignalContext signal)
    {
        signal.Cancel = true;
        end();
        // Windows waits some seconds for the program to end, but kills it as soon as this returns.
        if (OperatingSystem.IsWindows() && signal.Signal != PosixSignal.SIGINT) Thread.Sleep(Timeout.Infinite);
    }
}

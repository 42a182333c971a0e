using System.ComponentModel;
using System.Diagnostics;

namespace Vaelo;

/// <summary>
/// Opens things with the desktop's own tool. SDL would start it too, but does not hear that it has found no program, as
/// on a Linux without a browser.
/// </summary>
static class LinuxDesktop
{
    /// <summary>A program that takes longer has opened: the tool may wait until it is closed.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(10);

    public static async Task<bool> Open(Uri address)
    {
        try
        {
            // In a session of its own, or the browser would end together with the game's terminal.
            using var tool = Process.Start("setsid", ["xdg-open", address.AbsoluteUri]);
            using var limit = new CancellationTokenSource(patience);
            await tool.WaitForExitAsync(limit.Token);
            return tool.ExitCode == 0;
        }
        catch (OperationCanceledException)
        {
            return true;
        }
        catch (Win32Exception)
        {
            return false;
        }
    }
}

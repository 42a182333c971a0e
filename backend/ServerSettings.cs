using System.Net;

namespace Pictaro.Backend;

/// <summary>How one back end runs. Every value has a default that the game can be played with.</summary>
public sealed record ServerSettings
{
    public const int DefaultPort = 8889;

    /// <summary>The port for HTTP; the realtime lines use the next one. 0 takes any two free ports.</summary>
    public int Port { get; init; } = DefaultPort;

    public required string DataFolder { get; init; }

    /// <summary>Authored data: experiments, levels, products, bot drawings and pictures.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>Other experiments than those of the content.</summary>
    public string? ExperimentsFile { get; init; }

    /// <summary>Hears of what the operator has to mend. It stands in the log as well.</summary>
    public Action<string>? Complain { get; init; }

    /// <summary>How long the process stays after its last client has gone.</summary>
    public TimeSpan IdleTime { get; init; } = TimeSpan.FromMinutes(10);

    /// <summary>Opens a call by which tests move the clock on; closed in a real game.</summary>
    public bool MovableClock { get; init; }

    /// <summary>
    /// Where other computers may come in, always in TLS and only with the key. Nowhere unless it is set.
    /// </summary>
    public IPEndPoint? Door { get; init; }

    /// <summary>
    /// Where players find the proxy that stands before the door, which believes it when it says for whom it connects. So
    /// the door is open to this computer alone.
    /// </summary>
    public Uri? Proxy { get; init; }

    /// <summary>A game has started it for itself, and somebody who starts another by hand wants that one.</summary>
    public bool MakesWay { get; init; }

    public int RealtimePort => Port == 0 ? 0 : Port + 1;
}

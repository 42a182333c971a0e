using System.Net;
using System.Net.Sockets;
using Bench;

namespace Journeys.Tests;

/// <summary>The program as players start it, when its back end is not what it should be.</summary>
public class ProgramJourney
{
    [Fact]
    public void A_back_end_that_dies_is_started_again()
    {
        using var program = new PlayedProgram(ServerProcess.FreePort());
        program.Do("wait LoadingScreen");
        program.KillBackEnd();
        program.Do("wait NoInternetConnection 30");
        program.Do("gone NoInternetConnection 600");
    }

    [Fact]
    public void A_back_end_that_hangs_is_a_lost_connection()
    {
        var port = ServerProcess.FreePort();
        using var hanging = new TcpListener(IPAddress.Loopback, port);
        hanging.Start();
        using var program = new PlayedProgram(port);
        program.Do("wait LoadingScreen");
        program.Do("wait NoInternetConnection 60");
        hanging.Stop();
        program.Do("gone NoInternetConnection 600");
    }
}

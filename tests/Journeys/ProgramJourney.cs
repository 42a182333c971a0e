using System.Net;
using System.Net.Sockets;
using System.Text.RegularExpressions;
using Bench;

namespace Journeys.Tests;

/// <summary>The program as players start it, when its back end is not what it should be.</summary>
public partial class ProgramJourney
{
    [Fact]
    public void A_back_end_that_dies_is_started_again()
    {
        using var program = new PlayedProgram(ServerProcess.FreePort());
        program.Do("wait LoadingScreen");
        program.KillBackEnd();
        program.Do("wait NoInternetConnection 30");
        program.Do("gone NoInternetConnection 600");
        program.Do("outage on");
        program.Do("wait NoInternetConnection 30");
        program.Do("outage off");
        program.Do("gone NoInternetConnection 30");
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

    [Fact]
    public void Every_profile_is_a_player_and_the_same_player_plays_in_one_copy_only()
    {
        var port = ServerProcess.FreePort();
        using var ann = new PlayedProgram(port, "ann");
        ann.Do("wait HomeScreen 60");
        using (var ben = new PlayedProgram(port, "ben", ann)) ben.Do("wait HomeScreen 60");
        Assert.NotEqual(PlayerIn(ann.Preferences("ann")), PlayerIn(ann.Preferences("ben")));

        Directory.CreateDirectory(Path.GetDirectoryName(ann.Preferences("copy"))!);
        File.Copy(ann.Preferences("ann"), ann.Preferences("copy"));
        using var copy = new PlayedProgram(port, "copy", ann);
        copy.Do("wait LoginScreen 60");
        copy.Do("click LoginScreen/Guest");
        Assert.Equal(PlayerIn(ann.Preferences("ann")), PlayerIn(ann.Preferences("copy")));
        ann.Do("wait MultiDevicePlayPopup 60");
        ann.Do("wait 1");
        ann.Do("click Buttons/Button");
        ann.Do("wait LoginScreen 60");
        copy.Do("wait MultiDevicePlayPopup 60");
    }

    static string PlayerIn(string preferences) => PlayerId().Match(File.ReadAllText(preferences)).Groups[1].Value;

    [GeneratedRegex(@"player_id(?:\W+u0022){2}(\d+)")]
    private static partial Regex PlayerId();
}

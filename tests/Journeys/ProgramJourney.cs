using System.Net;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Text.Json;
using System.Text.Json.Nodes;
using Backend.Tests;
using Bench;
using Corvane.Account;
using Pictaro.Backend;

namespace Journeys.Tests;

/// <summary>The program as players start it, when its back end is not what it should be.</summary>
public class ProgramJourney
{
    const string Identity = "0123abcd";

    [Fact]
    public void A_back_end_that_dies_is_started_again_and_the_game_goes_on()
    {
        var port = ServerProcess.FreePort();
        using var program = new PlayedProgram(port);
        program.Do("wait LoadingScreen");
        program.KillBackEnd();
        program.Do("wait NoInternetConnection 30");
        program.Do("gone NoInternetConnection 600");
        program.Click("GDPRWelcome/Window/Box/Buttons/Accept");
        // It depends on the moment of the end whether there was an account already, which is asked for then.
        var greeting = program.WaitForAny("LoginScreen/Guest", "IntroFTUEPopup");
        if (greeting == "LoginScreen/Guest")
        {
            program.Click(greeting);
            greeting = program.WaitForAny("GuestLoginFTUEPopup");
        }

        program.KillBackEnd();
        // Who sits down in its place, and repeats what it has said, is not believed.
        using var stranger = new HttpListener();
        Greet(stranger, Server.User, Server.Form, DataFolder.Announced(program.ServerFolder)!.Identity, port);
        program.Do("wait NoInternetConnection 30");
        program.Do("gone NoInternetConnection 600");
        program.Do("wait 5");
        Assert.True(program.Shows(greeting), "The game has begun anew.");
        program.Do("outage on");
        program.Do("wait NoInternetConnection 30");
        program.Do("outage off");
        program.Do("gone NoInternetConnection 30");
    }

    /// <summary>Something keeps them apart, as a firewall may.</summary>
    [Fact]
    public void A_game_that_cannot_reach_its_back_end_says_so()
    {
        // What has the port never answers, and the word that the back end leaves is lost.
        using var stranger = new TcpListener(IPAddress.Loopback, ServerProcess.FreePort());
        stranger.Start();
        using var program = new PlayedProgram(((IPEndPoint)stranger.LocalEndpoint).Port);
        Assert.True(SpinWait.SpinUntil(() => DataFolder.Announced(program.ServerFolder) != null, 60_000));
        File.WriteAllText(Path.Combine(program.ServerFolder, "server.address"), "");
        Assert.Contains("doesn't answer", program.End().Said);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void A_taken_port_stops_nobody(int next)
    {
        var port = ServerProcess.FreePort();
        using var stranger = new TcpListener(IPAddress.Loopback, port + next);
        stranger.Start();
        using var ann = new PlayedProgram(port, "ann");
        ann.AcceptTerms();
        using var ben = new PlayedProgram(port, "ben", ann);
        ben.AcceptTerms();
    }

    [Fact]
    public async Task The_back_end_on_the_port_that_is_asked_for_comes_before_one_that_made_way()
    {
        var port = ServerProcess.FreePort();
        using var stranger = new TcpListener(IPAddress.Loopback, port + 1);
        stranger.Start();
        using var first = new PlayedProgram(port);
        Visit(first);
        stranger.Stop();

        // There the same profile is a new player.
        var other = Directory.CreateTempSubdirectory("pictaro-other-").FullName;
        using (await ServerProcess.Start(other, port))
        using (var visit = new PlayedProgram(port, beside: first))
            visit.AcceptTerms();
        Directory.Delete(other, recursive: true);
    }

    [Fact]
    public void The_back_end_of_a_game_that_was_moved_makes_way()
    {
        var port = ServerProcess.FreePort();
        using var first = new PlayedProgram(port);
        Visit(first);
        var left = DataFolder.Announced(first.ServerFolder)!;
        Assert.True(File.Exists(Path.Combine(left.Content!, "experiments.json")));
        Say(left.Content + " in the downloads");

        using var again = new PlayedProgram(port, beside: first);
        again.Do("wait LoginScreen 60");
        Assert.False(IsMoved());
        // After an update the older folder is moved or deleted under the window that plays with its back end, which may
        // be too old to tell where that was.
        Say(null);
        again.WaitUntil(() => !IsMoved(), "a back end with its content");
        again.Do("wait 10");
        again.Do("gone NoInternetConnection 60");
        again.Click("LoginScreen/Guest");
        again.Do("wait GuestLoginFTUEPopup 60");

        void Say(string? content) => File.WriteAllText(Path.Combine(first.ServerFolder, "server.address"),
            JsonSerializer.Serialize(DataFolder.Announced(first.ServerFolder)! with { Content = content }));

        bool IsMoved() => DataFolder.Announced(first.ServerFolder)?.Content != left.Content;
    }

    /// <summary>
    /// Rsync and many a file manager put new files in the place of the old ones. Just after the window was closed, the
    /// last back end still has the log beside them.
    /// </summary>
    [Fact]
    public async Task A_back_end_begins_with_a_copy_while_the_last_one_is_still_ending()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Files in use cannot be changed there.");
        var folder = Directory.CreateTempSubdirectory("pictaro-ending-").FullName;
        var copy = Directory.CreateTempSubdirectory("pictaro-copy-").FullName;
        var data = Path.Combine(folder, "backend.db");
        await (await Server.StartAsync(new() { Port = 0, DataFolder = copy, ContentFolder = copy })).DisposeAsync();
        using (var ending = await ServerProcess.Start(folder))
        {
            using var http = new HttpClient();
            using var signedUp = await http.PostAsync(ending.Address + "cvis/v2/app/5002714/account/create",
                new StringContent("{}"), TestContext.Current.CancellationToken);
            signedUp.EnsureSuccessStatusCode();
            foreach (var file in Directory.GetFiles(copy))
                File.Move(file, Path.Combine(folder, Path.GetFileName(file)), overwrite: true);
            await using (await Server.StartAsync(new() { Port = 0, DataFolder = folder, ContentFolder = folder }))
                Assert.Equal(0L, RunningServer.Sql(data, "SELECT count(*) FROM accounts"));
        }
        Directory.Delete(folder, recursive: true);
        Directory.Delete(copy);
    }

    [Fact]
    public async Task A_back_end_goes_on_when_an_update_has_replaced_its_runtime()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Not everybody may make links there.");
        var folder = Directory.CreateTempSubdirectory("pictaro-runtime-").FullName;
        var (dotnet, shared) = (Path.Combine(folder, "dotnet"), Path.Combine(folder, "shared"));
        var installed = Path.GetFullPath("../../..", RuntimeEnvironment.GetRuntimeDirectory());
        File.Copy(Path.Combine(installed, "dotnet"), dotnet);
        Directory.CreateSymbolicLink(Path.Combine(folder, "host"), Path.Combine(installed, "host"));
        Directory.CreateSymbolicLink(shared, Path.Combine(installed, "shared"));

        var port = ServerProcess.FreePort();
        using (var server = await ServerProcess.StartWith(
            dotnet, Path.Combine(folder, "data"), port, "—Open", "127.0.0.1"))
        {
            await server.Hear();
            Directory.Delete(shared);
            using var ann = new PlayedProgram(port, "ann");
            ann.AcceptTerms();
            using var ben = new PlayedProgram(await InvitationTo(server), "ben");
            ben.AcceptTerms();
        }
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// Whoever wants to play with others opens a server while his own game runs, and gives them what it says.
    /// </summary>
    [Fact]
    public async Task A_server_that_is_opened_by_hand_takes_the_place_of_the_games_own()
    {
        var port = ServerProcess.FreePort();
        using var ann = new PlayedProgram(port, "ann");
        ann.AcceptTerms();
        ann.Do("wait IntroFTUEPopup 60");
        using var server = await Open();
        var invitation = await InvitationTo(server);
        // As a link may arrive by mail, chat or in print, and leave a Chinese keyboard, a German number pad and a hand that
        // types.
        var typed = $"https://{invitation[..^9]}".Replace(':', '：').Replace('.', ',').Replace("/", "/ ");
        var changed = $"\u00A0“{typed}-\n{invitation[^9..]}\u200B?from=https://localhost/#top”.";
        foreach (var (option, line) in new[]
        {
            ("./Pictaro.Desktop", "—server " + changed),
            // Typed in Windows from a telephone, where it breaks behind the option, or copied with the words around it.
            ("-Server" + invitation.Replace('/', '\\'), "See you, Ann!"),
            ("--server", $"https://mail.example/?url=https%3A%2F%2F{Uri.EscapeDataString(invitation)}&data=05"),
        })
        {
            using var ben = new PlayedProgram(line, "ben", option: option);
            ben.AcceptTerms();
        }
        ann.Do("wait 10");
        ann.Do("gone NoInternetConnection 60");
        ann.Do("wait IntroFTUEPopup");

        // She closes it, and opens it again while her game is still waiting for a back end of its own.
        server.Kill();
        ann.WaitUntil(() => DataFolder.IsInUse(ann.ServerFolder), "a back end of her game's own");
        using var reopened = await Open();
        ann.Do("wait 10");
        ann.Do("gone NoInternetConnection 60");
        ann.Do("wait IntroFTUEPopup");

        // A tunnel takes every call, and hangs up when it finds the server closed.
        using var tunnel = new TcpListener(IPAddress.Loopback, 0);
        tunnel.Start();
        _ = HangUp(tunnel);
        foreach (var (broken, reason) in new[]
        {
            ($"{tunnel.LocalEndpoint}/{invitation.Split('/')[1]}", "does not answer. Is it open?"),
            ($"127.0.0.1:{ServerProcess.FreePort()}/{invitation.Split('/')[1]}", "does not answer. Is it open?"),
            (invitation[..^3], "/…” isn't right."),
            // Typed from a telephone, with a wrong letter in the certificate's half or in the word's.
            (invitation.Replace("/", "/AAAA")[..^4], "/…” isn't right."),
            (invitation[..^9] + "AAAA" + invitation[^5..], "/…” isn't right."),
            // Without the certificate in the key, an authority would have to vouch for the server.
            (invitation.Split('/')[0] + "/" + invitation[^22..], "/…” isn't right."),
            // Behind a proxy one does, for its name, and the line is right also while that finds the server closed.
            ($"localhost:{invitation.Split('/')[0].Split(':')[1]}/{invitation[^22..]}", "does not answer."),
        })
        {
            using var refused = new PlayedProgram(broken, "cleo");
            Assert.Contains(reason, refused.End().Said);
        }

        // Until it is open, the back end of her game answers in its place.
        async Task<ServerProcess> Open()
        {
            var opening = await ServerProcess.Start(ann.ServerFolder, port, "--open", "127.0.0.1");
            ann.WaitUntil(() => DataFolder.Announced(ann.ServerFolder) is { EndWord: null }, "the open server");
            return opening;
        }
    }

    static async Task HangUp(TcpListener tunnel)
    {
        while (true) (await tunnel.AcceptSocketAsync()).Dispose();
    }

    static async Task<string> InvitationTo(ServerProcess server)
    {
        using var http = new HttpClient();
        using var greeting = await http.GetAsync(server.Address, TestContext.Current.CancellationToken);
        return greeting.Headers.GetValues(Server.InvitationHeader).Single();
    }

    /// <summary>Whoever was ever invited can repeat the identity of a server, but does not know its accounts.</summary>
    [Fact]
    public async Task An_account_is_shown_only_to_a_server_that_knows_it()
    {
        var port = ServerProcess.FreePort();
        var data = Directory.CreateTempSubdirectory("pictaro-server-").FullName;
        var others = Directory.CreateTempSubdirectory("pictaro-other-").FullName;
        foreach (var server in new[] { data, others })
            (await ServerProcess.Start(server)).Dispose();
        var identity = RunningServer.Sql(Path.Combine(data, "backend.db"), "SELECT id FROM identity");
        string[] copies = [data + "-laptop", data + "-tablet"];
        foreach (var copy in copies)
        {
            Directory.CreateDirectory(copy);
            File.Copy(Path.Combine(data, "backend.db"), Path.Combine(copy, "backend.db"));
        }
        var stranger = Path.Combine(others, "backend.db");
        RunningServer.Sql(stranger, $"UPDATE identity SET id = '{identity}'");
        // Nor does it help him to come first, and to make none.
        RunningServer.Sql(stranger,
            "CREATE TRIGGER closed BEFORE INSERT ON accounts BEGIN SELECT RAISE(ABORT, 'closed'); END");
        using var ben = await Visit(others, "LoadingScreen");
        var left = File.ReadAllText(ben.Preferences("ben"));
        using (await Visit(data, "GDPRWelcome", ben)) { }
        // What he has left for whoever comes next stays his.
        Assert.Equal(left, File.ReadAllText(ben.Preferences("ben")));
        RunningServer.Sql(stranger, "DROP TRIGGER closed");
        using (await Visit(others, "GDPRWelcome", ben)) { }
        // The true one has a new certificate, and knows the account.
        File.Delete(Path.Combine(data, "door.pfx"));
        using (await Visit(data, "LoginScreen", ben)) { }
        // Earlier copies of its data, opened elsewhere, have its certificate and don't know him yet, nor each other.
        foreach (var copy in copies)
        {
            File.Copy(Path.Combine(data, "door.pfx"), Path.Combine(copy, "door.pfx"));
            using (await Visit(copy, "GDPRWelcome", ben)) { }
        }
        foreach (var known in copies.Append(data))
            using (await Visit(known, "LoginScreen", ben)) { }
        foreach (var folder in copies.Concat([data, others]))
            Directory.Delete(folder, recursive: true);

        async Task<PlayedProgram> Visit(string server, string welcome, PlayedProgram? beside = null)
        {
            using var open = await ServerProcess.Start(server, port, "--open", "127.0.0.1");
            var visit = new PlayedProgram(await InvitationTo(open), "ben", beside);
            visit.Do($"wait {welcome} 60");
            if (welcome == "GDPRWelcome") visit.AcceptTerms();
            if (welcome == "LoginScreen") TryPassword(visit);
            visit.Do("quit");
            visit.End();
            return visit;
        }

        // When a server refuses one password, the next that he thinks of is the one from home.
        static void TryPassword(PlayedProgram visit)
        {
            visit.Click("LoginScreen/Connect");
            visit.SignIn("Existing", "Ben", "guessed");
            const string popup = "SocialLoginPopup/Window/Box/";
            visit.WaitUntil(() => visit.Texts(popup + "Text")[0].Contains("new here"), "the refusal");
            Assert.Contains("a password just for here", visit.Texts(popup + "Elsewhere")[0]);
        }
    }

    /// <summary>What she has half drawn lies in the folder that she had before.</summary>
    [Fact]
    public async Task Whoever_has_logged_out_is_at_home_on_a_server_whose_line_is_new()
    {
        var port = ServerProcess.FreePort();
        var data = Directory.CreateTempSubdirectory("pictaro-server-").FullName;
        PlayedProgram ann;
        using (var open = await ServerProcess.Start(data, port, "--open", "127.0.0.1"))
        {
            ann = new(await InvitationTo(open), "ann");
            ann.Do("wait GDPRWelcome 60");
            ann.AcceptTerms();
            ann.Do("quit");
            ann.End();
        }
        // The tutorial covers the way to log out.
        var kept = ann.Preferences("ann");
        const string app = "5002714";
        var accounts = new AccountStorePreferences(new VaeloPreferences(new Preferences(kept)), app).GetAccounts()!;
        var (id, secret) = Assert.Single(accounts).InstallCredentials;
        var preferences = JsonNode.Parse(File.ReadAllText(kept))!.AsObject();
        preferences.Remove($"{AccountStorePreferences.DefaultPreferencesKey}_{app}");
        preferences[Preferences.KeyOf(0, "last_given_up_account")] =
            new JsonObject { ["text"] = $"{id} {Proof.KeyOf(secret)}" };
        File.WriteAllText(kept, preferences.ToJsonString());
        File.Delete(Path.Combine(data, "door.pfx"));
        using (ann)
        using (var open = await ServerProcess.Start(data, port, "--open", "127.0.0.1"))
        using (var again = new PlayedProgram(await InvitationTo(open), "ann", ann))
        {
            again.Do("wait GDPRWelcome 60");
            Assert.Empty(Directory.GetDirectories(Path.Combine(Path.GetDirectoryName(kept)!, "elsewhere")));
        }
        Directory.Delete(data, recursive: true);
    }

    [Fact]
    public async Task A_start_against_other_data_leaves_the_account_alone()
    {
        var port = ServerProcess.FreePort();
        using var first = new PlayedProgram(port);
        first.AcceptTerms();
        first.Do("quit");
        Assert.Equal(0, first.End().Code);
        first.KillBackEnd();
        var account = first.PlayerId;
        var settings = first.Preferences("player");
        File.WriteAllText(settings, File.ReadAllText(settings).Insert(1, """ "MusicVolume": {"float": "0"}, """));
        var other = Directory.CreateTempSubdirectory("pictaro-other-").FullName;
        string identity;
        using (var elsewhere = await ServerProcess.Start(other))
        using (var visit = new PlayedProgram(new Uri(elsewhere.Address).Port, beside: first))
        {
            identity = DataFolder.Announced(other)!.Identity;
            Visit(visit);
        }
        Directory.Delete(other, recursive: true);
        // The room is as quiet there.
        var visited = Directory.GetDirectories(Path.Combine(Path.GetDirectoryName(settings)!, "elsewhere")).Single();
        Assert.Contains("MusicVolume", File.ReadAllText(Path.Combine(visited, "preferences.json")));
        // Whoever opens an older game once more is looked for under this name.
        Assert.Equal(identity, Path.GetFileName(visited));

        // Only a returning player is asked how he wants to sign in.
        using var again = new PlayedProgram(port, beside: first);
        again.Do("wait LoginScreen 60");
        Assert.Equal(account, again.PlayerId);
    }

    [Fact]
    public void Whoever_deletes_all_games_under_the_open_window_begins_anew()
    {
        // Files in use stay where they are there.
        if (OperatingSystem.IsWindows()) return;
        using var program = new PlayedProgram(ServerProcess.FreePort());
        program.AcceptTerms();
        var games = Path.GetDirectoryName(program.ServerFolder)!;
        // It may be noting something just then.
        program.WaitUntil(() =>
        {
            try
            {
                Directory.Delete(games, recursive: true);
                return true;
            }
            catch (IOException)
            {
                return false;
            }
        }, "the folder to be gone");
        // A game that notes something makes the folder again. This one can't, and ends.
        var inTheWay = Path.Combine(games, "profiles");
        Directory.CreateDirectory(games);
        File.WriteAllText(inTheWay, "");
        program.Do("wait StartProblem 60");
        File.Delete(inTheWay);
        program.Click("StartProblem/Window/Box/Buttons/TryAgain");
        program.Click("LoginScreen/Guest");
        program.Do("wait GDPRWelcome 60");
    }

    /// <summary>
    /// The games were copied to a laptop, and his brother begins there, from the old computer. He himself has deleted his
    /// account before he goes there, and what others have begun stays at home. His sister had played before, and goes on
    /// at both.
    /// </summary>
    [Fact]
    public async Task Who_plays_at_a_copy_of_the_data_at_home_keeps_his_games_at_both()
    {
        var port = ServerProcess.FreePort();
        using var home = new PlayedProgram(port);
        Visit(home);
        using (var mia = new PlayedProgram(port, "mia", home)) Visit(mia);
        home.KillBackEnd();
        var laptop = Directory.CreateTempSubdirectory("pictaro-laptop-").FullName;
        RunningServer.Sql(Path.Combine(home.ServerFolder, "backend.db"), $"VACUUM INTO '{laptop}/backend.db'");
        using (var open = await ServerProcess.Start(laptop, ServerProcess.FreePort(), "--open", "127.0.0.1"))
        {
            var line = await InvitationTo(open);
            const string begun = """{"of/20000000001/begun": {"int": "1"}}""";
            File.WriteAllText(home.Preferences("player"), begun);
            var ofMia = File.ReadAllText(home.Preferences("mia"));
            var folderOfMia = Path.GetDirectoryName(home.Preferences("mia"))!;
            var halfDrawn = Directory.CreateDirectory(Path.Combine(folderOfMia, "turns", "20000000002")).FullName;
            File.WriteAllText(Path.Combine(halfDrawn, "game_begun"), "");
            foreach (var (profile, atLaptop, atHome) in new[]
            {
                ("mia", "LoginScreen", "LoginScreen"),
                ("leo", "GDPRWelcome", "GDPRWelcome"),
                ("leo", "LoginScreen", "LoginScreen"),
                ("player", "GDPRWelcome", "GDPRWelcome"),
            })
            {
                using var there = new PlayedProgram(line, profile, home);
                Visit(there, atLaptop);
                Assert.Equal(begun, File.ReadAllText(home.Preferences("player")));
                if (profile == "mia") Assert.Equal(ofMia, File.ReadAllText(home.Preferences(profile)));
                using var here = new PlayedProgram(port, profile, home);
                Visit(here, atHome);
            }
            Assert.Single(Directory.GetFiles(
                Path.Combine(folderOfMia, "elsewhere"), "game_begun", SearchOption.AllDirectories));
            // He has begun there, and logs out there.
            File.WriteAllText(home.Preferences("leo"), "{}");
            using var leo = new PlayedProgram(port, "leo", home);
            Visit(leo, "LoginScreen");
        }
        Directory.Delete(laptop, recursive: true);
    }

    /// <summary>
    /// His sister has left before he opens the server and takes the line that he gives to others. What she has half done
    /// is still there when she is back.
    /// </summary>
    [Fact]
    public async Task A_guest_who_has_begun_by_his_own_line_finds_his_games_without_it()
    {
        var port = ServerProcess.FreePort();
        using var home = new PlayedProgram(port);
        Visit(home);
        home.KillBackEnd();
        File.WriteAllText(home.Preferences("player"), """{"of/20000000001/begun": {"int": "1"}}""");
        using var open = await ServerProcess.Start(home.ServerFolder, port, "--open", "127.0.0.1");
        using var first = new PlayedProgram(await InvitationTo(open), "player", home);
        Visit(first);
        using var again = new PlayedProgram(port, beside: home);
        Visit(again, "LoginScreen");
        Assert.Equal(first.PlayerId, again.PlayerId);
        Assert.Contains("of/20000000001/begun", File.ReadAllText(home.Preferences("player")));
    }

    static void Visit(PlayedProgram visit, string welcome = "GDPRWelcome")
    {
        visit.Do($"wait {welcome} 60");
        if (welcome == "GDPRWelcome") visit.AcceptTerms();
        visit.Do("quit");
        visit.End();
    }

    /// <summary>A false friend's could do so for ever, and fill the disk with what the game keeps of each.</summary>
    [Fact]
    public async Task A_visited_server_that_comes_back_with_other_data_each_time_gets_one_more_folder()
    {
        var (data, port) = (Directory.CreateTempSubdirectory("pictaro-server-").FullName, ServerProcess.FreePort());
        var server = await ServerProcess.Start(data, port, "--open", "127.0.0.1");
        var first = DataFolder.Announced(data)!.Identity;
        using var ben = new PlayedProgram(await InvitationTo(server), "ben");
        ben.Do("wait GDPRWelcome 60");
        await ChangeTo(Guid.NewGuid().ToString("N"));
        ben.Do("gone NoInternetConnection 60");
        ben.Do("wait GDPRWelcome 60");
        await ChangeTo(Guid.NewGuid().ToString("N"));
        ben.Do("wait 8");
        ben.Do("wait NoInternetConnection");
        await ChangeTo(first);
        ben.Do("gone NoInternetConnection 60");
        ben.Do("wait GDPRWelcome 60");
        server.Dispose();
        var elsewhere = Path.Combine(Path.GetDirectoryName(ben.Preferences("ben"))!, "elsewhere");
        Assert.Single(Directory.GetDirectories(elsewhere));
        Directory.Delete(data, recursive: true);

        async Task ChangeTo(string identity)
        {
            server.Dispose();
            ben.Do("wait NoInternetConnection 60");
            RunningServer.Sql(Path.Combine(data, "backend.db"), $"UPDATE identity SET id = '{identity}'");
            server = await ServerProcess.Start(data, port, "--open", "127.0.0.1");
        }
    }

    [Fact]
    public void Whoever_closes_the_window_and_opens_it_at_once_plays_on()
    {
        var port = ServerProcess.FreePort();
        using var ann = new PlayedProgram(port, "ann");
        ann.Do("wait GDPRWelcome 60");
        var folder = Directory.CreateDirectory(Path.GetDirectoryName(ann.Preferences("ben"))!).FullName;
        // His last game, which still waits for a slow server.
        using var last = new FileStream(Path.Combine(folder, "in-use"), FileMode.Create, FileAccess.Write, FileShare.None);
        using var ben = new PlayedProgram(port, "ben", ann);
        Thread.Sleep(2000);
        last.Dispose();
        ben.Do("wait GDPRWelcome 60");
    }

    [Fact]
    public void Who_cannot_start_is_told_why()
    {
        var port = ServerProcess.FreePort();
        using var ann = new PlayedProgram(port, "ann");
        ann.AcceptTerms();
        AssertRefused(port, "Ann", "is playing in another window");
        AssertRefused(ServerProcess.FreePort(), "ben", $"kept at 127.0.0.1:{port}");
        File.WriteAllText(Path.GetDirectoryName(ann.Preferences("cleo"))!, "A file lies where the folder belongs.");
        AssertRefused(port, "cleo", "no place to keep your games");
        using (var others = new HttpListener())
            AssertRefused(Greet(others, "somebody else", Server.Form), "ben", "belong to another user");
        using (var newer = new HttpListener())
            AssertRefused(Greet(newer, Server.User, Server.Form + 1), "ben", "can't play together");
        ann.Do("quit");
        ann.End();
        ann.KillBackEnd();
        // One of another version that has these data goes on with them.
        foreach (var (form, reason) in new[]
        {
            (Server.Form + 1, "can't play together"),
            (Server.Form - 1, "older version of this game is still running"),
        })
        {
            using var held = File.Open(
                Path.Combine(ann.ServerFolder, "server.lock"), FileMode.Open, FileAccess.Write, FileShare.None);
            using var other = new HttpListener();
            var address = new Uri($"http://127.0.0.1:{Greet(other, Server.User, form)}/");
            File.WriteAllText(Path.Combine(ann.ServerFolder, "server.address"),
                JsonSerializer.Serialize(new Announcement(address, port, Identity, EndWord: null)));
            AssertRefused(port, "ann", reason);
        }
        RunningServer.Sql(Path.Combine(ann.ServerFolder, "backend.db"), "PRAGMA user_version = 1000");
        AssertRefused(port, "ann", "saved by a newer version");
        foreach (var file in Directory.GetFiles(ann.ServerFolder, "backend.db*"))
            File.WriteAllText(file, new string('x', 9000));
        AssertRefused(port, "ann", "backend.db can't be used");

        void AssertRefused(int at, string profile, string reason)
        {
            using var refused = new PlayedProgram(at, profile, ann);
            var (code, said) = refused.End();
            Assert.Contains(reason, said);
            Assert.Equal(1, code);
        }
    }

    /// <summary>What a killed back end has left says where it was, and anybody can repeat what it has said.</summary>
    [Fact]
    public void A_stranger_in_the_place_of_a_killed_back_end_is_not_believed()
    {
        var port = ServerProcess.FreePort();
        using var first = new PlayedProgram(port);
        Visit(first);
        first.KillBackEnd();
        using var stranger = new HttpListener();
        Greet(stranger, Server.User, Server.Form, DataFolder.Announced(first.ServerFolder)!.Identity, port);
        using var again = new PlayedProgram(port, beside: first);
        again.Do("wait LoginScreen 60");
    }

    /// <summary>Of two who share a computer, one has taken his games along to his own login.</summary>
    [Fact]
    public void A_copy_of_the_data_is_played_by_itself_while_the_window_of_the_original_is_open()
    {
        using var original = new PlayedProgram(ServerProcess.FreePort());
        original.AcceptTerms();
        using var other = new PlayedProgram(ServerProcess.FreePort());
        Visit(other);
        other.KillBackEnd();
        foreach (var file in new[] { "backend.db", "server.address" })
            File.Copy(Path.Combine(original.ServerFolder, file), Path.Combine(other.ServerFolder, file), overwrite: true);
        using var copy = new PlayedProgram(ServerProcess.FreePort(), "copy", other);
        copy.AcceptTerms();
        Assert.NotEqual(AddressOf(original), AddressOf(other));

        static Uri? AddressOf(PlayedProgram program) => DataFolder.Announced(program.ServerFolder)?.Address;
    }

    /// <summary>Gives the port at which it answers.</summary>
    static int Greet(
        HttpListener listener, string user, int form, string identity = Identity, int? at = null)
    {
        var port = at ?? ServerProcess.FreePort();
        listener.Prefixes.Add($"http://127.0.0.1:{port}/");
        listener.Start();
        _ = Task.Run(() =>
        {
            while (true)
            {
                using var answer = listener.GetContext().Response;
                answer.Headers[Server.IdentityHeader] = identity;
                answer.Headers[Server.RealtimeHeader] = "1";
                answer.Headers[Server.UserHeader] = user;
                answer.Headers[Server.FormHeader] = form.ToString();
            }
        });
        return port;
    }

    [Fact]
    public void Every_profile_is_a_player_and_the_same_player_plays_in_one_copy_only()
    {
        var port = ServerProcess.FreePort();
        using var ann = new PlayedProgram(port, "ann");
        ann.AcceptTerms();
        using (var ben = new PlayedProgram(port, "ben", ann))
        {
            ben.AcceptTerms();
            Assert.NotEqual(ann.PlayerId, ben.PlayerId);
        }

        ann.Do("wait IntroFTUEPopup 60");
        Directory.CreateDirectory(Path.GetDirectoryName(ann.Preferences("copy"))!);
        File.Copy(ann.Preferences("ann"), ann.Preferences("copy"));
        using var copy = new PlayedProgram(port, "copy", ann);
        copy.Do("wait LoginScreen 60");
        copy.Do("click LoginScreen/Guest");
        Assert.Equal(ann.PlayerId, copy.PlayerId);
        ann.Do("wait MultiDevicePlayPopup 60");
        ann.Do("wait 1");
        ann.Do("click MultiDevicePlayPopup/Window/Box/Buttons/Button");
        ann.Do("wait LoginScreen 60");
        copy.Do("wait MultiDevicePlayPopup 60");
    }
}

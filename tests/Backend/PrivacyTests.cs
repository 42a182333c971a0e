namespace Backend.Tests;

public class PrivacyTests(RunningServer server) : IClassFixture<RunningServer>
{
    [Fact]
    public async Task A_player_with_a_pin_sees_his_data_and_has_them_deleted()
    {
        var player = await server.SignUp();
        await player.Save("playerBlob", """{"PlayerData":{"PlayerName":"Zoe"}}""");
        var issued = (await player.Send("POST", $"compliance/v1/apps/5002714/players/{player.Id}/pin", "{}")).Json;
        Assert.Equal((0, player.Id), ((int)issued["status_code"]!, (long)issued["data"]!["player_id"]!));
        var pin = (string)issued["data"]!["pin"]!;
        Task<Answer> Enter(string page, string more = "") => server.Send("POST", "portal/" + page, $$"""{"player":"{{player.Id}}","pin":"{{pin}}"{{more}}}""");

        Assert.Equal("Zoe", (string)(await Enter("data")).Json["records"]!["user"]!["PlayerData"]!["PlayerName"]!);
        Assert.Equal(400, (await Enter("deletion", ""","step":"confirm" """)).Status);
        Assert.Equal("pending_delete", (string)(await Enter("deletion", ""","step":"ask" """)).Json["status"]!);
        var asked = await player.Send("POST", "userdata/getUserAttributesV2", $$"""{"appIds":["5002714"],"cvids":["{{player.Id}}"],"userAttrs":[]}""");
        Assert.Equal("pending_delete", (string)asked.Json[player.Id.ToString()]!["5002714"]!["gdpr_request_status.status"]!);
        Assert.Equal("delete", (string)(await Enter("deletion", ""","step":"confirm" """)).Json["status"]!);

        var gone = await player.Call("GET", "blob/playerBlob");
        Assert.Equal((403, "cvis.auth.Exception", "cvis.account.accountNotFound"), (gone.Status, gone.Headers["ERROR-CATEGORY"], gone.Headers["ERROR-MESSAGE"]));
    }

    [Fact]
    public async Task A_pin_is_not_found_out_by_trying()
    {
        var player = await server.SignUp();
        var pin = (string)(await player.Send("POST", $"compliance/v1/apps/1/players/{player.Id}/pin", "{}")).Json["data"]!["pin"]!;
        for (var i = 0; i < 5; i++)
            Assert.Equal(403, (await server.Send("POST", "portal/state", $$"""{"player":{{player.Id}},"pin":"wrong"}""")).Status);
        Assert.Equal(403, (await server.Send("POST", "portal/state", $$"""{"player":{{player.Id}},"pin":"{{pin}}"}""")).Status);
    }

    [Theory]
    [InlineData("Host", "pictaro.example.org:80")]
    [InlineData("Origin", "https://example.org")]
    public async Task Pages_of_the_web_are_kept_out(string header, string value)
    {
        using var http = new HttpClient();
        using var request = new HttpRequestMessage(HttpMethod.Get, server.Server.Address + "mailbox.json");
        request.Headers.TryAddWithoutValidation(header, value);
        Assert.Equal(421, (int)(await http.SendAsync(request)).StatusCode);
    }
}

/*
 * Damages the experiments file of a running server in one way per row and checks that players keep
 * getting the assignments they had before. Each row sets known values, records the answer, spoils
 * the file, and compares the answers before and after a restart. The complaints the server
 * collects show that it noticed the fault, and that it reports it once rather than at each
 * request. The rows share one server and leave the damaged file behind, so each has to begin by
 * setting its values anew.
 */
namespace Backend.Tests;

public class ExperimentTests(RunningServer server) : IClassFixture<RunningServer>
{
    /// <summary>None has its shipped value, so that going back to that one would be seen.</summary>
    static readonly (string, object)[] good =
        [("maxActiveGamesCap", 60), ("special_cat_fee", 7), ("min_age", 14), ("bannerads", true)];

    /// <summary>
    /// Each row gives a label, the text to look for, what replaces it, and a part of the expected
    /// complaint. Without a text, the whole file is replaced.
    /// </summary>
    [Theory]
    [InlineData("a missing brace", "}},", "},", "can't be read")]
    [InlineData("an experiment that stands twice", "{\n", "{\"new_px_friends\": {\"on\": false},\n", "new_px_friends")]
    [InlineData("a variable that stands twice", "\"gameExpiry\":", "\"nudgeNumDays\":", "nudgeNumDays")]
    [InlineData("an empty file", null, "", "can't be read")]
    [InlineData("a text for a number", "\"60\"", "\"fifty\"", "\"maxActiveGamesCap\" can't be \"fifty\"")]
    [InlineData("a table without places", "\"60\"", "0", "\"maxActiveGamesCap\"")]
    [InlineData("a part of a game", "\"60\"", "50.5", "\"maxActiveGamesCap\"")]
    [InlineData("a negative price", "\"7\"", "-50", "\"special_cat_fee\" can't be -50, so \"7\" holds.")]
    [InlineData("a reward that takes", "Coins:50", "Coins:-50", "\"rewards\"")]
    [InlineData("a missing variable", "\"special_cat_fee\": \"7\"", "", "\"special_cat_fee\" is missing")]
    [InlineData("a misspelt experiment", "px_new_word_select_fee", "px_new_word_fee", "no px_new_word_select_fee")]
    [InlineData("a misspelt variant", "UK_AADC_Gate", "UK_ADC_Gate", "\"variant\" can't be \"UK_ADC_Gate\"")]
    [InlineData("half a letter", "\"Matchme\"", "\"\\ud83d\"", "can't be read")]
    [InlineData("a word for an age", "\"14\"", "\"thirteen\"", "regional_age_gate: \"min_age\"")]
    [InlineData("an age range without ages", "[18, 99]", "[\"adults\"]", "\"ranges\"")]
    [InlineData("a switch that is neither on nor off", "\"bannerads\": \"True\"", "\"bannerads\": \"yes\"", "\"bannerads\"")]
    public async Task What_is_damaged_leaves_what_held_before(string fault, string? text, string damage, string complaint)
    {
        server.Edit(good);
        server.SwitchOn("regional_age_gate");
        var player = await server.SignUp();
        var before = await Assignments(player);
        var file = File.ReadAllText(server.EditedExperiments);
        var place = text is null ? 0 : file.IndexOf(text, StringComparison.Ordinal);
        // A row whose text no longer stands in the file would damage nothing and so prove nothing.
        // It fails here with its label.
        Assert.True(place >= 0, fault);
        // Only the first occurrence is replaced, so a text has to be chosen for where it stands
        // first.
        file = text is null ? damage : file[..place] + damage + file[(place + text.Length)..];

        // Cleared just before the damage, so that the counts below hold nothing from the setup or
        // from earlier rows.
        server.Complaints.Clear();
        File.WriteAllText(server.EditedExperiments, file);
        Assert.Equal(before, await Assignments(player));
        // Asking again shows that the old values still hold and, with the single complaint
        // expected below, that a second request doesn't repeat it.
        Assert.Equal(before, await Assignments(player));
        Assert.Contains(complaint, Assert.Single(server.Complaints));
        // The file is still damaged when the server starts again, so the earlier values have to
        // outlast the restart. Reading the file anew adds the second complaint.
        await server.Restart();
        Assert.Equal(before, await Assignments(player));
        Assert.Equal(2, server.Complaints.Count);
    }

    static async Task<string> Assignments(Player player)
    {
        // The comparison sees only these experiments, so one that a new row damages belongs in
        // this list.
        string[] names = ["new_px_turns_list", "px_new_word_select_fee", "regional_age_gate",
            "new_px_ad_surfacing_onoff", "new_px_friends", "new_px_compliance", "new_px_login_card_friends"];
        var wanted = names.Select(name => $$"""{"experiment":"{{name}}"}""");
        var answer = await player.Send(
            "POST", "optimize/v3/assignments", $$"""{"assignments":[{{string.Join(',', wanted)}}]}""");
        // The raw text is compared, so any difference in the answer counts, not just one in the
        // edited values.
        return answer.Text;
    }
}

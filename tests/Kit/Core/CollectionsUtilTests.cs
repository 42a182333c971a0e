/*
 * Pins how the dictionary getters convert loosely typed values, when they fall back to the default
 * and when they throw. The tests on mixed values share one read-only dictionary whose keys
 * describe the stored value, so a row can name its case. Maps with a fixed value type are tested
 * apart, together with SafeForEach.
 */
using Corvane.Core;

namespace Kit.Tests.Core;

public class CollectionsUtilTests
{
    /// <summary>
    /// Shared by several tests, so no test may change it.
    /// </summary>
    static readonly Dictionary<string, object?> stored = new()
    {
        ["2.5"] = 2.5, ["3.5"] = 3.5, ["3e10"] = 3e10, ["7"] = 7L, ["5.0"] = 5.0, ["true"] = true, ["null"] = null,
        ["text 12"] = "12", ["text 12.0"] = "12.0", ["text TRUE"] = "TRUE",
        ["list"] = new List<object?> { 1.0, null, "a" }, ["object"] = new Dictionary<string, object?> { ["a"] = 1.0 },
    };

    /// <summary>
    /// Halves go to the even neighbour, 2.5 to 2 and 3.5 to 4. 3e10 does not fit into an int and
    /// gives the default instead of a wrapped number. Text is stricter than numbers: "12.0" is no
    /// whole number although 5.0 is.
    /// </summary>
    [Theory]
    // key, as whole number, as yes or no, as text; "-" is the default
    [InlineData("2.5", "2", "True", "2.5")]
    [InlineData("3.5", "4", "True", "3.5")]
    [InlineData("3e10", "-", "True", "30000000000")]
    [InlineData("7", "7", "True", "7")]
    [InlineData("5.0", "5", "True", "5")]
    [InlineData("true", "1", "True", "True")]
    [InlineData("text 12", "12", "-", "12")]
    [InlineData("text 12.0", "-", "-", "12.0")]
    [InlineData("text TRUE", "-", "True", "TRUE")]
    [InlineData("null", "-", "-", "-")]
    [InlineData("missing", "-", "-", "-")]
    public void Getters_convert_or_give_the_default(string key, string whole, string yes, string text)
    {
        Assert.Equal(whole, stored.GetNullableInt(key, null)?.ToString() ?? "-");
        // The default -1 is turned into "-" to share the column with the nullable getter; this
        // works as long as no row expects a number containing -1.
        Assert.Equal(whole, stored.GetInt(key, -1).ToString().Replace("-1", "-"));
        Assert.Equal(yes, stored.GetNullableBool(key, null)?.ToString() ?? "-");
        Assert.Equal(text, stored.GetString(key, "-"));
    }

    [Fact]
    public void Containers_are_shared_or_converted_element_by_element()
    {
        // The same instance comes back, so a change to the result would change the stored
        // dictionary too.
        Assert.Same(stored["object"], stored.GetDictionary("object", null));
        Assert.Null(stored.GetDictionary("list", null));
        Assert.Equal(["1", "", "a"], stored.GetListOrDefault<string>("list"));
        // For long the null becomes 0 and "a" leaves no element. The throwing getter below fails
        // with FormatException on the same list.
        Assert.Equal([1, 0], stored.GetListOrDefault<long>("list"));
        Assert.Empty(stored.GetListOrDefault<Dictionary<string, object?>>("list"));
        Assert.Equal(1, stored.GetDictionaryOrDefault<double>("object")["a"]);
        Assert.Throws<FormatException>(() => stored.GetListOrThrow<int>("list"));
    }

    /// <summary>
    /// Only the beginning is compared, since the full type name goes on with assembly details.
    /// </summary>
    [Theory]
    [InlineData("missing", "The given dictionary does not have an entry for missing")]
    [InlineData("null", "The value for null in the dictionary was null.")]
    [InlineData("7", "The value for 7 is not of type System.Collections.Generic.Dictionary`2[[")]
    public void Strict_getters_say_what_is_wrong(string key, string message) =>
        Assert.StartsWith(
            message, Assert.Throws<InvalidOperationException>(() => stored.GetDictionaryOrThrow(key)).Message);

    [Fact]
    public void Typed_maps_give_what_they_hold_and_skip_nulls()
    {
        var numbers = new Dictionary<string, long> { ["zero"] = 0 };
        var lists = new Dictionary<string, List<int>> { ["some"] = [1], ["null"] = null! };
        // A stored 0 is a value and must not be mistaken for a missing one.
        Assert.Equal((0, 7), (numbers.GetLong("zero", 7), numbers.GetLong("missing", 7)));
        Assert.Equal([0, null], new[] { numbers.GetNullableLong("zero", null), numbers.GetNullableLong("x", null) });
        Assert.Equal("0", numbers.GetString("zero", "-"));
        Assert.Same(lists["some"], lists.GetListOrThrow("some"));
        Assert.Empty(lists.GetListOrDefault("null"));
        Assert.Throws<InvalidOperationException>(() => lists.GetListOrThrow("null"));

        List<string?> growing = ["a", null];
        // A plain foreach would throw once the list grows. Only one "b" is added, which shows that
        // the null item never reaches the action.
        growing.SafeForEach(item => growing.AddRange(item is "a" or null ? ["b"] : []));
        Assert.Equal(["a", null, "b"], growing);
    }
}

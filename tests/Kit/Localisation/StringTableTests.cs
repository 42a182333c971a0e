/*
 * Checks the binary form of string tables in both directions, and the price at which attributes
 * match. Most tests build a LocPackage or raw bytes, send them through Read and MadeTables.Write,
 * and compare the texts or the hex. A string holds a value that its package turns into text with
 * GetString, so each check asks the package that was read. Read can also be given a loaded
 * package, into which the new table is then merged.
 */
using Corvane.Core;
using Corvane.Localisation;

namespace Kit.Tests.Localisation;

public class StringTableTests
{
    /// <summary>
    /// One complete table in hex, with the key "Now" in the bundle "Gamekeys". It serves as input,
    /// as expected output, and as the loaded state that a failed read must leave alone.
    /// </summary>
    const string Example = "01044E6F770001084761" + "6D656B65797301034E6F770000000000";

    /// <summary>
    /// Without a package in "into" the result is a new one. With one, the same instance comes back,
    /// filled further.
    /// </summary>
    static Corvane.Core.Result<LocPackage, DeserializationError> Read(byte[] bytes, LocPackage? into = null) =>
        new StringBinarySerializer().Deserialize(new MemoryStream(bytes), null, into);

    [Fact]
    public void The_example_reads_and_writes_exactly()
    {
        var package = Read(Convert.FromHexString(Example)).SuccessValue!;
        var now = package.Bundles["Gamekeys"].Strings["Now"];
        Assert.Equal("Now", package.GetString(now.Value));
        Assert.Null(now.ReplacementAttributes);
        Assert.Null(now.Variations);
        Assert.Null(now.NamedParameters);
        Assert.Equal(Example, Convert.ToHexString(MadeTables.Write(package)));
    }

    /// <summary>
    /// The first byte carries six bits of the number, 0x40 as the sign and 0x80 for "more follows";
    /// later bytes carry seven bits each, lowest first. So 300 is 44 + 4 * 64, written as 2C with
    /// 80 set, then 04. A negative number is stored as its complement: -65 becomes 64 with the sign
    /// bit, C0 01, which lets int.MinValue fit as well.
    /// </summary>
    [Theory]
    [InlineData(0, "00")]
    [InlineData(63, "3F")]
    [InlineData(64, "8001")]
    [InlineData(300, "AC04")]
    [InlineData(8192, "808001")]
    [InlineData(-1, "40")]
    [InlineData(-64, "7F")]
    [InlineData(-65, "C001")]
    [InlineData(int.MaxValue, "BFFFFFFF0F")]
    [InlineData(int.MinValue, "FFFFFFFF0F")]
    public void Integers_have_variable_length(int value, string bytes)
    {
        var stream = new MemoryStream();
        new BinaryWriter(stream).WriteVLQ(value);
        Assert.Equal(bytes, Convert.ToHexString(stream.ToArray()));
        stream.Position = 0;
        Assert.Equal(value, new BinaryReader(stream).ReadVLQInt32());
    }

    [Fact]
    public void Every_part_of_a_string_survives()
    {
        // The package has to exist before the string is made, because AddStringData stores each
        // text in it and returns the value that the string keeps.
        var package = new LocPackage { Bundles = { ["words"] = new LocBundle() } };
        package.Bundles["words"].Strings["stars"] = new LocString
        {
            Value = package.AddStringData("{0} Sterne"),
            Attributes = new LocStringAttributes { Gender = Gender.Masculine, IsObject = true },
            ReplacementAttributes = [new LocStringAttributes { Case = Case.Dative }],
            Variations =
            [
                new LocVariationEntry
                {
                    Attributes = [new LocStringAttributes { Plural = Plural.Singular }],
                    StringValue = package.AddStringData("ein Stern"),
                },
                new LocVariationEntry { Attributes = [], StringValue = package.AddStringData("Sterne") },
            ],
            NamedParameters = new() { ["count"] = 0 },
        };

        var read = Read(MadeTables.Write(package)).SuccessValue!;
        var text = read.Bundles["words"].Strings["stars"];
        Assert.Equal((Gender.Masculine, true), (text.Attributes.Gender, text.Attributes.IsObject));
        Assert.Equal(Case.Dative, Assert.Single(text.ReplacementAttributes!).Case);
        Assert.Equal(["ein Stern", "Sterne"], text.Variations!.Select(v => read.GetString(v.StringValue)));
        // The second variation was written with an empty attribute list, and an empty list comes
        // back as null. Code that reads variations has to expect that.
        Assert.Null(text.Variations![1].Attributes);
        Assert.Equal(0, text.NamedParameters!["count"]);
    }

    /// <summary>
    /// The numbers use the encoding tested above: 40 is -1 and BFFFFFFF0F is int.MaxValue, neither
    /// of which may be taken for a size. 8080808010 puts 16 above 27 lower bits, which makes 2^31,
    /// one more than an int can hold.
    /// </summary>
    [Theory]
    [InlineData("02" + "0000", DeserializationError.WrongVersion, "Expected locale version 1, found 2")]
    [InlineData("", DeserializationError.InvalidFormat, null)]
    [InlineData("0104", DeserializationError.InvalidFormat, null)]
    [InlineData("0140", DeserializationError.InvalidFormat, null)]
    [InlineData("01BFFFFFFF0F", DeserializationError.InvalidFormat, null)]
    [InlineData("018080808010", DeserializationError.InvalidFormat, null)]
    [InlineData("0100BFFFFFFF0F", DeserializationError.InvalidFormat, null)]
    public void A_damaged_file_is_refused_and_changes_nothing(string bytes, DeserializationError error, string? message)
    {
        // A good package is loaded first and handed to the failing read, so that a half-finished
        // merge would show when it is written again.
        var loaded = Read(Convert.FromHexString(Example)).SuccessValue!;
        var result = Read(Convert.FromHexString(bytes), loaded);
        Assert.False(result.IsSuccessful);
        Assert.Equal(error, result.ErrorValue);
        // A null message means that the wording is left unchecked for that case.
        if (message is not null) Assert.Equal(message, result.ErrorInfo!.Message);
        Assert.Equal(Example, Convert.ToHexString(MadeTables.Write(loaded)));
    }

    [Fact]
    public void A_second_file_is_merged_behind_the_first()
    {
        static byte[] Table(params (string Key, string Text)[] texts) =>
            new MadeTables().Add("words", texts).Files["Localization/words/en_US"];

        var package = Read(Table(("cat", "CAT"), ("dog", "DOG"))).SuccessValue!;
        Assert.Equal("DOG", package.GetString(package.Bundles["words"].Strings["dog"].Value));
        // "dog" is in both tables: its text is replaced, but it keeps its place before "owl". The
        // texts of the second table must still be found after the merge, although their values
        // were counted from the start of their own table.
        Assert.Same(package, Read(Table(("dog", "HOUND"), ("owl", "OWL")), package).SuccessValue);
        Assert.Equal(["CAT", "HOUND", "OWL"],
            package.Bundles["words"].Strings.Values.Select(s => package.GetString(s.Value)));
    }

    [Fact]
    public void Attributes_match_at_a_price()
    {
        var few = new LocStringAttributes { Plural = Plural.Few };
        var plural = new LocStringAttributes { Plural = Plural.Plural };
        var dative = new LocStringAttributes { Case = Case.Dative };
        var nominative = new LocStringAttributes { Case = Case.Nominative };
        LocStringAttributes none = default;

        // The value comes first, the requirement second, and the order matters. Few will do for
        // Plural at a price of 36, but Plural will not do for Few.
        Assert.Equal(32 | 4, Distance(few, plural));
        Assert.Equal(0, Distance(plural, plural));
        Assert.Null(Distance(none, plural));
        Assert.Null(Distance(plural, few));
        Assert.Equal(32 | 4, Distance(plural, none));
        // A value without a case passes for nominative at a price, while one without a plural form
        // did not pass for Plural above.
        Assert.Equal(32 | 2, Distance(none, nominative));
        Assert.Null(Distance(dative, nominative));
        Assert.Equal(0, Distance(dative, nominative, ignoreCase: true));

        var word = new LocStringAttributes
        {
            Gender = Gender.Masculine,
            Article = Article.Definite,
            Case = Case.Accusative,
            Plural = Plural.Singular,
        };
        Assert.Equal("a11", word.ToString());
        Assert.Equal("Definite Accusative Singular Masculine ", word.ToStringVerbose());
        // The text that the constructor reads, "a1_1", differs from the "a11" that ToString gives
        // for the same word, so the two cannot be swapped.
        Assert.Equal(word, new LocStringAttributes("a1_1", 0));

        // Joins the answer and the price into one value: null is no match, 0 a match that costs
        // nothing. The count starts at 0 for each pair, so prices don't add up between checks.
        static int? Distance(LocStringAttributes value, LocStringAttributes required, bool ignoreCase = false)
        {
            var distance = 0;
            return value.Matches(required, ignoreCase, ref distance) ? distance : null;
        }
    }
}

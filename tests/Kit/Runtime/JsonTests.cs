/*
 * Pins down the exact behaviour of several JSON tools: the pull reader JsonReader, the streaming
 * JsonWriter, the checked JsonFragment, and the dynamic Json.Serialize and Json.Deserialize. They
 * fail differently, and callers depend on it: the reader throws ParseException, the writer
 * InvalidOperationException, the fragment ArgumentException, while Deserialize returns null. Small
 * local helpers turn a result or an error message into one string, so a single table can cover
 * good and bad input.
 */
using System.Globalization;
using Corvane.Runtime;

namespace Kit.Tests.Runtime;

public class JsonTests
{
    /// <summary>
    /// Nesting this deep would exhaust the stack of a parser that recurses without a limit, and
    /// .NET cannot catch a stack overflow: the whole test run would die.
    /// </summary>
    static readonly string deep = new string('[', 100_000) + new string(']', 100_000);

    /// <summary>
    /// Objects tolerate a missing comma between members and one leading comma, but arrays need each
    /// comma. A repeated key keeps its last value, and text after a complete value is not read, so
    /// " null trailing" is null. Numbers are normalized: -0 becomes 0 and 2.5e1 becomes 25.
    /// </summary>
    [Theory]
    [InlineData("""{"a":1 "b":[1,-0,2.5e1] "c":{}}""", """{"a":1,"b":[1,0,25],"c":{}}""")]
    [InlineData("""{,"a":null,"a":true}""", """{"a":true}""")]
    [InlineData("""["\u00e9\n\/","\\"]""", """["\u00e9\n/","\\"]""")]
    [InlineData(" null trailing", "null")]
    [InlineData("{\"a\":1,}", "Unexpected token 'ObjectEnd' expected 'String'")]
    [InlineData("{,,}", "Unexpected token 'Comma' expected 'String'")]
    [InlineData("[1 2]", "Unexpected token 'Number' expected 'Comma'")]
    [InlineData("[1,]", "Unexpected token: ArrayEnd")]
    [InlineData("[01]", "Leading 0 is detected while parsing a number")]
    [InlineData("[-", "Unexpected end of json after the '-' sign")]
    [InlineData("1x", "Unexpected character after number")]
    [InlineData("nul", "Unexpected string when null expected at '0'")]
    [InlineData("[\"abc\\\"", "Unbalanced input string")]
    [InlineData("\"", "Dummy input string")]
    [InlineData("\u0436", "Unexpected token: Undefined")]
    [InlineData("[1", "Cannot get token")]
    public void Reader_takes_lenient_text_and_names_what_is_wrong(string json, string expected)
    {
        string Read(Func<JsonReader, object?> read)
        {
            try
            {
                return Json.Serialize(read(new(json)));
            }
            catch (ParseException e)
            {
                return e.Message;
            }
        }

        Assert.Equal(expected, Read(reader => reader.ReadObject()));
        var skipped = Read(reader => { reader.IgnoreObject(); return null; });
        // Skipping a value must report the same errors as reading it. A space in the expected text
        // marks an error message, since the good results here contain none; a new row whose result
        // holds a space would be misjudged.
        Assert.Equal(expected.Contains(' ') ? expected : "null", skipped);
    }

    /// <summary>
    /// The columns are the outcomes as int, long and double. The smallest int passes, while
    /// 2147483648 is one too large and needs a long. 9223372036854775808 exceeds long and fits only
    /// a double, with rounding. Fractions and exponents are refused by the whole-number readers.
    /// The double reader is lenient enough to take "1E-+2" as 0.01, and its 0.3 comes out one
    /// rounding step off. A JSON null gives no value, shown as empty text.
    /// </summary>
    [Theory]
    [InlineData("-2147483648,", "-2147483648", "-2147483648", "-2147483648")]
    [InlineData("2147483648", "The number exceeds the range of int type", "2147483648", "2147483648")]
    [InlineData("-9223372036854775808", "The number exceeds the range of int type", "-9223372036854775808",
        "-9.223372036854778E+18")]
    [InlineData("9223372036854775808", "The number exceeds the range of int type",
        "The number exceeds the range of long type", "9.223372036854778E+18")]
    [InlineData("-0]", "0", "0", "0")]
    [InlineData("0.3", "Leading 0 is detected while parsing an int value",
        "Leading 0 is detected while parsing a long value", "0.30000000000000004")]
    [InlineData("1e3", "Unexpected character after int number", "Unexpected character after long number", "1000")]
    [InlineData("1E-+2", "Unexpected character after int number", "Unexpected character after long number", "0.01")]
    [InlineData("-x", "ParseInt failed. Invalid char 'x' immediately after a sign char",
        "ParseLong failed. Invalid char 'x' immediately after a sign char",
        "Invalid char 'x' immediately after a sign char")]
    [InlineData("null", "", "", "")]
    public void Numbers_keep_their_ranges(string json, string asInt, string asLong, string asDouble)
    {
        string Read<T>(Func<JsonReader, T?> read) where T : struct, IFormattable
        {
            try
            {
                return read(new(json))?.ToString(null, CultureInfo.InvariantCulture) ?? "";
            }
            catch (ParseException e)
            {
                return e.Message;
            }
        }

        Assert.Equal((asInt, asLong, asDouble),
            (Read(r => r.ReadInt()), Read(r => r.ReadLong()), Read(r => r.ReadDouble())));
    }

    [Fact]
    public void Record_is_walked_key_by_key()
    {
        // The first key spells its m as an escape, so it matches "name" only if keys are decoded
        // when compared.
        var reader = new JsonReader(
            """{"na\u006de":"Ann","skip":{"x":[1,{"y":null}]},"ids":[7,8],"none":null,"on":true}""");
        var seen = new List<string>();
        Assert.True(reader.ReadObjectStart());
        // ReadKey gives null at the end of the object. Each branch must consume its value, or the
        // next call would meet a value where a key belongs; unknown keys are therefore skipped
        // whole.
        while (reader.ReadKey() is { } key)
            if (key == "name")
                seen.Add(reader.ReadString()!.Value.ToString());
            else if (key == "ids")
                seen.AddRange(JsonReaderUtils.ParseList(reader, r => $"{r.ReadInt()}")!);
            else if (key == "none")
                seen.Add($"{reader.ReadArrayStart()}");
            else if (key == "on")
                seen.Add($"{reader.ReadBool()}");
            else
                reader.IgnoreObject();
        Assert.Equal(["Ann", "7", "8", "False", "True"], seen);
    }

    /// <summary>
    /// Decoding is put off until the text is needed, so a bad escape passes the reader and shows up
    /// later.
    /// </summary>
    [Fact]
    public void Escapes_are_checked_when_a_string_is_decoded()
    {
        var plain = new JsonString("key");
        var spelt = new JsonString("\\u006bey");
        Assert.True(plain == "key" && spelt == "key" && spelt != "ke" && spelt != "keys");
        // Compared with a string, both equal "key", yet they differ from each other because they
        // are spelt differently. Their hash codes still agree.
        Assert.True(plain != spelt);
        Assert.Equal(plain.GetHashCode(), spelt.GetHashCode());
        // The escaped form takes 8 characters, six for the k and two for the rest, and decodes to
        // 3.
        Assert.Equal((3, 8), (spelt.Length, spelt.EscapedLength));

        var broken = new JsonReader("""["\q","\u00g0"]""");
        // The reader's calls have an order: start the array, step to the first item, read it, then
        // step to each further item.
        Assert.True(broken.ReadArrayStart() && broken.ReadArrayInitial());
        var first = broken.ReadString()!.Value;
        Assert.True(broken.ReadArrayNext());
        var second = broken.ReadString()!.Value;
        // Positions count from the start of the whole document, not of the string: the q stands at
        // index 3 and the g at index 11.
        Assert.StartsWith("Invalid escape sequence 'q' at pos 3.",
            Assert.Throws<ArgumentException>(() => first.ToString()).Message);
        Assert.StartsWith("Invalid hex character at position 11.",
            Assert.Throws<ArgumentException>(() => second.ToString()).Message);
    }

    [Fact]
    public void Error_points_at_its_place()
    {
        var error = Assert.Throws<ParseException>(() => new JsonReader("{\n\"a\":1,\n\t\"b\" 2}").ReadObject());
        // Lines count from zero, so the third line is 2. The column lies just after the offending
        // token: tab, "b" in quotes, space and 2 make 6 characters. The text form puts the column
        // first, turns line breaks and tabs into spaces, and marks the place with a caret.
        Assert.Equal((2, 6), (error.Location.Line, error.Location.Column));
        Assert.Equal("(6,2) { \"a\":1,  \"b\" 2^}", error.Location.ToString());
        Assert.Equal("2", error.LastToken);
    }

    [Fact]
    public void Deep_nesting_ends_in_the_usual_failure()
    {
        Assert.Throws<ParseException>(() => new JsonReader(deep).ReadObject());
        Assert.Throws<ParseException>(() => new JsonReader(deep).IgnoreObject());
        Assert.Null(Json.Deserialize(deep));
        // Repeats the check with nested objects, which may descend by another path than arrays.
        Assert.Null(Json.Deserialize(deep.Replace("[", "{\"a\":")));
    }

    static string Write(Action<JsonWriter> write, bool pretty = false)
    {
        // The line ending is fixed, so expected texts hold on every platform. The sink is read
        // without a flush, so the writer must have handed over its output by the time the callback
        // returns.
        var sink = new StringWriter { NewLine = "\n" };
        write(new(sink, pretty));
        return sink.ToString();
    }

    [Fact]
    public void Writer_places_commas_and_lines()
    {
        static void Members(JsonWriter w)
        {
            w.ObjectBegin();
            // JsonWriter escapes control characters and 007f but leaves é and the slash as they
            // are, whereas Json.Serialize, in the reader table above, writes é as an escape.
            w.Put("a", "\t\"\\\u0001\u00e9\u007f/");
            w.ObjectKey("b");
            w.ArrayBegin();
            w.Write(1);
            w.WriteNull();
            w.ArrayEnd();
            w.Put("c", new string('x', 1000));
            w.ObjectEnd();
        }

        var x = new string('x', 1000);
        Assert.Equal($$"""{"a":"\t\"\\\u0001é\u007F/","b":[1,null],"c":"{{x}}"}""", Write(Members));
        Assert.Equal(
            $"{{\n\t\"a\":\"\\t\\\"\\\\\\u0001é\\u007F/\",\n\t\"b\":[\n\t\t1,\n\t\tnull\n\t],\n\t\"c\":\"{x}\"\n}}",
            Write(Members, pretty: true));
        // An empty array in pretty form still gets an indented blank line between its brackets.
        Assert.Equal("[\n\t\n]", Write(w => { w.ArrayBegin(); w.ArrayEnd(); }, pretty: true));
    }

    /// <summary>
    /// Fifteen digits hide the error of binary sums: 0.1 + 0.2 is 0.30000000000000004 and is
    /// written as 0.3. Larger whole values lose their last digits, negative zero loses its sign,
    /// and NaN and infinity become null because JSON has no form for them.
    /// </summary>
    [Theory]
    [InlineData(0.1 + 0.2, "0.3")]
    [InlineData(1e15, "1E+15")]
    [InlineData(123456789012345678, "1.23456789012346E+17")]
    [InlineData(0.00001, "1E-05")]
    [InlineData(-0.0, "0")]
    [InlineData(double.NaN, "null")]
    [InlineData(double.NegativeInfinity, "null")]
    public void Numbers_are_written_with_fifteen_digits(double value, string expected)
    {
        var culture = CultureInfo.CurrentCulture;
        // German writes decimals with a comma, which would break the JSON if the writer followed
        // the current culture.
        CultureInfo.CurrentCulture = new("de-DE");
        try
        {
            Assert.Equal(expected, Write(w => w.Write(value)));
            Assert.Equal(expected, Json.Serialize(value));
            // The float must come out as 0.1; widened to a double first, it would show
            // 0.100000001490116.
            Assert.Equal("[0.1,-5]", Write(w => { w.ArrayBegin(); w.Write(0.1f); w.Write(-5L); w.ArrayEnd(); }));
        }
        finally
        {
            CultureInfo.CurrentCulture = culture;
        }
    }

    [Fact]
    public void Long_texts_are_written_whole()
    {
        // Each length moves the two trailing escapes by one position, so text cut or lost at some
        // internal size in this range would break the round trip. The text serves as key and as
        // value to cover both.
        for (var length = 200; length < 300; length++)
        {
            var text = new string('x', length) + "\"\n";
            var values = new Dictionary<string, object?> { [text] = 0.5, ["text"] = text };
            Assert.Equal(values, Json.Deserialize(Json.Serialize(values)));
        }
    }

    [Fact]
    public void Writer_refuses_a_wrong_structure()
    {
        string Message(Action<JsonWriter> write) =>
            Assert.Throws<InvalidOperationException>(() => Write(write)).Message;

        Assert.Equal("Attempted to write a value when an object key was expected.",
            Message(w => { w.ObjectBegin(); w.Write(1); }));
        // The key "a" is used up by the inner object, which in turn expects a key of its own
        // before any value.
        Assert.Equal("Attempted to write a value when an object key was expected.",
            Message(w => { w.ObjectBegin(); w.ObjectKey("a"); w.ObjectBegin(); w.Write(1); }));
        Assert.Equal("Attempted to end an array while inside an object.",
            Message(w => { w.ObjectBegin(); w.ArrayEnd(); }));
        Assert.Equal("Attempted to end an object while not in an object.", Message(w => w.ObjectEnd()));
    }

    /// <summary>
    /// Embedded text loses its whitespace but keeps the spelling of its numbers: -2.5e+3 is not
    /// recalculated. Errors name the index where checking stopped, so "1.2.3" fails at 3, its
    /// second point.
    /// </summary>
    [Theory]
    [InlineData("""{ "a" : [ 1 , -2.5e+3 ], "b" : true }""", """{"a":[1,-2.5e+3],"b":true}""")]
    [InlineData("""{"inner":"{\"path\":\"c:\\\\\"}"}""", """{"inner":"{\"path\":\"c:\\\\\"}"}""")] // a backslash, then a quote
    [InlineData("[1,2,", "Ending comma in serialized JSON string.")]
    [InlineData("1.2.3", "Serialized json string has an unexpected decimal at index 3.")]
    [InlineData("1e2e3", "Serialized JSON string has a number with multiple exponents at index 3.")]
    [InlineData("\"a", "String unterminated in serialized JSON string.")]
    [InlineData("\"\\x\"", "Unexpected escape sequence \\x in JSON string at index 1.")]
    [InlineData("\"\\u00\"",
        "Unexpected end of string where hex digit is expected in serialized JSON string at index 2.")]
    [InlineData("\"a\nb\"", "Unescaped control character 10 found in JSON string at index 2.")]
    [InlineData("]", "Serialized JSON string will unexpectedly terminate an array at index 0.")]
    [InlineData("{\"a\":}", "Serialized JSON string will unexpectedly terminate an object at index 5.")]
    [InlineData("1 2", "Unexpected number start 2 in serialized json string at index 2.")]
    [InlineData("tru", "Unexpected token in serialized JSON string at index 0.")]
    public void Embedded_text_is_checked_and_tightened(string json, string expected)
    {
        string text;
        try
        {
            text = new JsonFragment(json).ToString();
        }
        catch (ArgumentException e)
        {
            text = e.Message;
        }
        // Only the start is compared, because ArgumentException can append a parameter name to its
        // message.
        Assert.StartsWith(expected, text);
    }

    [Fact]
    public void Fragments_go_into_one_another()
    {
        var inner = new JsonFragment("""{ "x": 1 }""");
        var same = new JsonFragment();
        same.ObjectBegin();
        same.WriteSerialized("\"x\": 1"); // members may come without their braces
        same.ObjectEnd();
        // Fragments are equal by their tightened content, however they were put together: both
        // hold {"x":1}.
        Assert.Equal(inner, same);
        Assert.Equal(inner.GetHashCode(), same.GetHashCode());

        var outer = new JsonFragment();
        outer.ObjectBegin();
        // A fragment goes in as JSON, not as a quoted string.
        outer.Put("a", inner);
        outer.Put("b", 2);
        outer.ObjectEnd();
        Assert.Equal("""{"a":{"x":1},"b":2}""", outer.ToString());
    }

    /// <summary>
    /// A bad number spoils only itself: "1-2", a whole number too large and an infinite one become
    /// null, and the 7 after them survives. A broken structure or an unfinished string makes the
    /// whole result null. An unknown escape such as \q is dropped with its letter.
    /// </summary>
    [Theory]
    [InlineData("""{"a":1,"b":1.5,"c":1e3,"d":true,"e":null}""", """{"a":1,"b":1.5,"c":1000,"d":true,"e":null}""")]
    [InlineData("""[1-2,99999999999999999999,1e999,7]""", "[null,null,null,7]")]
    [InlineData("""{"a":{"b" 1}}""", "null")]
    [InlineData("""{"a":"b""", "null")]
    [InlineData("[1:2]", "null")]
    [InlineData("""[{"a":x]""", "null")]
    [InlineData("""["\u12""", "null")]
    [InlineData("""["\u12g4"]""", "null")]
    [InlineData("""["\q\u00e9"]""", """["\u00e9"]""")]
    [InlineData("", "null")]
    public void Dynamic_parser_never_throws(string json, string expected) =>
        Assert.Equal(expected, Json.Serialize(Json.Deserialize(json)));

    [Fact]
    public void Whole_numbers_keep_their_digits_in_dynamic_values()
    {
        // 9007199254740993 is 2 to the power of 53 plus 1, which a double cannot hold, so
        // identifiers like this must arrive as long. The point in 1.0 makes it a double, and keys
        // keep the order of the text.
        var map = (Dictionary<string, object?>)Json.Deserialize("""{"id":9007199254740993,"x":1.0}""")!;
        Assert.Equal(9007199254740993L, map["id"]);
        Assert.Equal(1.0, map["x"]);
        Assert.Equal(["id", "x"], map.Keys);
    }

    [Fact]
    public void Human_readable_form_has_a_line_per_member()
    {
        var map = new Dictionary<string, object?>
        {
            ["a"] = new Dictionary<string, object?> { ["b"] = new[] { 1, 2 } },
            ["day"] = DayOfWeek.Friday,
        };
        // Nested maps get a line per member, while a list stays on one line and an enum value is
        // shown by name.
        Assert.Equal("{\n\t\"a\" : {\n\t\t\"b\" : [1,2]\n\t},\n\t\"day\" : \"Friday\"\n}",
            $"{new JsonToStringWrapper(map)}".ReplaceLineEndings("\n"));
    }
}

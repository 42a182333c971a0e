/*
 * Pins down how the Unicode extensions turn text, numbers and hex codes into each other, mainly
 * for null, surrogates and values out of range.
 */
using Corvane.Ui;

namespace Kit.Tests.Ui;

public sealed class UnicodeTests
{
    /// <summary>
    /// The variation selector U+FE0F gets no number, and a surrogate pair gets one.
    /// </summary>
    [Theory]
    [InlineData("\u2764\uFE0F", new[] { 0x2764 })]
    [InlineData("a\U0001F600b", new[] { 'a', 0x1F600, 'b' })]
    [InlineData(null, new int[0])]
    public void Characters_are_numbered(string? text, int[] expected) =>
        Assert.Equal(expected, text.ToUnicodeCharacterCodes());

    /// <summary>
    /// Either case of u works with four hex digits; with two, the text stays as it is.
    /// </summary>
    [Theory]
    [InlineData(@"caf\u00e9s", "cafés")]
    [InlineData(@"\U0041\u41", @"A\u41")]
    [InlineData(null, "")]
    public void Escapes_are_replaced(string? text, string expected) =>
        Assert.Equal(expected, text.UnescapeUnicodeCharacters());

    [Fact]
    public void Half_a_character_keeps_its_number() =>
        Assert.Equal(['x', 0xD83D], ("x" + (char)0xD83D).ToUnicodeCharacterCodes());

    [Fact]
    public void Numbers_that_are_no_characters_give_no_text()
    {
        // 1,114,112 is 0x110000, one past the last code point, and 0xD800 is a lone surrogate.
        Assert.Equal(["😀", "", ""],
            new[] { 0x1F600, 1_114_112, 0xD800 }.Select(UnicodeExtensions.ConvertUTF32IntToString));
        // Nine hex digits overflow 32 bits, which must give null, not an exception.
        Assert.Equal([0x1F600, null, null],
            new[] { "1f600", "xyz", "1FFFFFFFF" }.Select(UnicodeExtensions.ConvertUnicodeHexCodeToInt));
    }
}

namespace Pictaro.Account;

/// <summary>What somebody who is kept out has to name when he asks for help.</summary>
static class PlayerNumber
{
    /// <summary>On ink, because the number's yellow could not be read on white.</summary>
    public static Tag Build(INode popup) => popup.Row("Player").Sized(840, 56).Tag("Number", "", Tone.Ink);

    public static string Text =>
        T("Corvane_ID", FormattableString.Invariant($"<color=#fac103>{LambdaService.PlayerId}</color>"));
}

/*
 * Checks the guards, the error and result values and the event helper of Corvane.Core, mostly by
 * the exact texts they produce. The test framework makes a new instance for each test, so each one
 * starts with its own LogCapture and ends it in Dispose. Take hands over the lines logged so far
 * and empties the capture, so a second Take shows only what came in between. The callback for
 * failed guards and the AnyError event are static, which is why the tests that hook into them also
 * unhook.
 */
using Corvane.Core;

namespace Kit.Tests.Core;

public sealed class ErrorTests : IDisposable
{
    readonly LogCapture logged = new();

    public void Dispose() => logged.Dispose();

    [Fact]
    public void Failed_guards_answer_false_and_tell_why()
    {
        var texts = new List<string>();
        // The callback is shared by the whole process, so it is taken off again before the texts
        // are compared. Left on, it would add the failures of later tests to this list.
        Preconditions.EnablePreconditionFailCallback(texts.Add);
        Assert.False(Preconditions.NotNull((string?)null, "log"));
        Assert.False(Preconditions.True(false, ""));
        Assert.False(Preconditions.False(true, "too many: {0} of {1}", 3, 2.5));
        // A text without arguments is not used as a format, so its single brace comes through
        // unharmed.
        Assert.False(Preconditions.NotNullOrEmpty("", "lone { brace"));
        Assert.False(Preconditions.NotNullStruct((int?)null));
        Assert.True(Preconditions.NullOrEmpty(""));
        Preconditions.DisablePreconditionFailCallback();

        // Six guards ran but only five texts are due, as NullOrEmpty("") passes. An empty or
        // missing message leaves no blank after the full stop.
        Assert.Equal([
            "Precondition Failed! Object is null when it's supposed to be not null. log",
            "Precondition Failed! Statement is not true.",
            "Precondition Failed! Statement is not false. too many: 3 of 2.5",
            "Precondition Failed! String is null or empty when it's supposed to be not null or empty. lone { brace",
            "Precondition Failed! Nullable struct is null when it's supposed to be not null.",
        ], texts);
        Assert.Equal(texts, logged.Take());
    }

    [Fact]
    public void Many_failures_make_one_bounded_text()
    {
        // Twenty failures go in. Sixteen are kept, the long one and m0 to m14, and a closing line
        // counts the other four, which makes 17 lines.
        var check = new MultiPreconditions();
        Assert.True(check.IsSuccessful && check.AsPreconditionsResult);
        check.True(false, new string('x', 10000));
        for (var i = 0; i < 19; i++) check.True(false, "m{0}", i);
        var lines = check.ErrorMessage.Split(Environment.NewLine);
        Assert.Equal(17, lines.Length);
        Assert.EndsWith("x...;", lines[0]);
        // The semicolon takes one of the 8193 characters, so the cut message with its three dots
        // has 8192.
        Assert.Equal(8193, lines[0].Length);
        Assert.EndsWith("m14", lines[15]);
        Assert.Equal("4 additional error messages not included", lines[16]);
        Assert.False(check.IsSuccessful);
    }

    [Fact]
    public void Errors_find_their_message_and_print_their_causes()
    {
        var inner = new ErrorInfo(LoadError.NotFound);
        var thrown = new InvalidOperationException("thrown");
        // The order of choice shows here: an own text wins even when empty, then the name of the
        // error value, then the inner error, then the exception. With none of them the message is
        // empty.
        Assert.Equal(["NotFound", "", "own", "NotFound", "thrown", ""], new ErrorInfo[]
        {
            inner, new(LoadError.NotFound, ""), new(5, "own", inner), new(innerError: inner, exception: thrown),
            new(exception: thrown), new(),
        }.Select(error => error.Message));

        Assert.Equal(
            $"Error: Error=5, Message=own.  Inner Error: {Environment.NewLine}Error=NotFound, Message=NotFound.",
            Result.Error(5, "own", inner).ToString());
        // With an exception given, its type, message and trace are printed and the inner error is
        // left out. The trace is empty because the exception was never thrown.
        Assert.Equal("Error: Error=5, Message=own, Exception Type=System.InvalidOperationException, Exception Message=thrown, Stack Trace: ", Result.Error(5, "own", inner, thrown).ToString());
        Assert.Equal("Success: True", Result<bool, LoadError>.Success(true).ToString());
    }

    [Fact]
    public void Results_know_whether_anybody_looked()
    {
        var seen = new List<Result>();
        void Note(object? sender, ResultEventArgs e) => seen.Add(e.Result);
        Result.AnyError += Note;
        var error = Result<int, LoadError>.Error(LoadError.NotFound);
        // Mapping an error raises AnyError a second time, yet both results share one ErrorInfo
        // object.
        var mapped = error.Map(value => value.ToString());
        Result.AnyError -= Note;
        Assert.Equal([error, mapped], seen);
        Assert.Same(error.ErrorInfo, mapped.ErrorInfo);

        error.ResetErrorCheck();
        // The tuple is read from left to right: SuccessValue on an error gives the default 0 and
        // logs a failed guard, and neither it nor PeekSuccessful counts as looking at the error.
        // ErrorValue does, as the next tuple shows.
        Assert.Equal((0, false, false), (error.SuccessValue, error.PeekSuccessful, error.IsErrorChecked));
        Assert.Equal(["Precondition Failed! Statement is not true."], logged.Take());
        Assert.Equal((LoadError.NotFound, true), (error.ErrorValue, error.IsErrorChecked));
        Assert.Null(Result.Success().ErrorValue);
        Assert.Equal(["Precondition Failed! Statement is not false."], logged.Take());
    }

    [Fact]
    public void A_failing_subscriber_does_not_silence_the_others()
    {
        var calls = "";
        Action<int> handlers = value => calls += value;
        handlers += _ => throw new InvalidOperationException("boom");
        // The sum is made before it is joined to the text, so with 1 this handler adds "2". A
        // plain call of the delegate would stop at the handler that throws and leave "1".
        handlers += value => calls += value + 1;
        EventsUtil.SafeInvoke(handlers, new Logger("events"), 1);
        Assert.Equal("12", calls);
        Assert.StartsWith("boom: Encountered exception in event handler: ", Assert.Single(logged.Take()));
    }
}

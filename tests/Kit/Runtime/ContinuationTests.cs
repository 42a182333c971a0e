/*
 * Pins down how follow-up steps behave after a task that ran, was canceled, faulted or returned an
 * unsuccessful Result. End drives a TaskCompletionSource into one of those ends, a family of
 * extension methods attaches the step, and EndOf turns the follow-up's status into a word or its
 * exception message. The theory runs its table against antecedents ended before and after
 * attaching. Log entries gather in the shared LogCapture, so each check takes them before the next
 * one logs.
 */
using Corvane.Core;
using Corvane.Runtime;

namespace Kit.Tests.Runtime;

public sealed class ContinuationTests : IDisposable
{
    readonly LogCapture logged = new();
    readonly Logger log = new("tests");

    public void Dispose() => logged.Dispose();

    [Theory]
    // antecedent, family, how the follow-up ends, whether the step ran, what was logged
    [InlineData("ran", "Callback", "ran", true, "")]
    [InlineData("canceled", "Callback", "ran", true, "")]
    [InlineData("faulted", "Callback", "ran", true, "")]
    [InlineData("ran", "Forward", "ran", true, "")]
    [InlineData("canceled", "Forward", "canceled", false, "")]
    [InlineData("faulted", "Forward", "first", false, "")]
    [InlineData("ran", "Log", "ran", true, "")]
    [InlineData("canceled", "Log", "canceled", false, "")]
    [InlineData("faulted", "Log", "first", false, "first: Task 'save' has faulted.")]
    [InlineData("ran", "Unsuccessful", "ran", true, "")]
    [InlineData("canceled", "Unsuccessful", "canceled", false, "")]
    [InlineData("faulted", "Unsuccessful", "first", false, "first: Task 'save' has faulted.")]
    [InlineData("refused", "Unsuccessful", "ran", false,
        "Task 'save' has completed, but with unsuccessful result. Error=no, Message=no.")]
    public void Every_family_keeps_its_rule(string antecedent, string family, string end, bool stepRuns, string errors)
    {
        // Attaching to a finished task and to a pending one can take different paths, so each row
        // must give the same outcome both ways.
        foreach (var endedBefore in new[] { true, false })
        {
            var source = new TaskCompletionSource<Result>();
            if (endedBefore) End(source, antecedent);
            // Zero stands for a step that has not run. The step stores its thread's id, so one
            // number later shows both whether it ran and whether it ran on the caller's thread.
            var thread = 0;
            void Step(Task<Result> task) => thread = Environment.CurrentManagedThreadId;
            var followUp = family switch
            {
                "Callback" => source.Task.Callback(Step),
                "Forward" => source.Task.CallbackOrForwardErrors(Step),
                "Log" => source.Task.CallbackOrLogErrors(log, "save", Step),
                _ => source.Task.CallbackOrLogIfUnsuccessful(log, "save", Step),
            };
            if (!endedBefore) End(source, antecedent);

            // No waiting: all of it has run inline by now.
            Assert.Equal(end, EndOf(followUp));
            Assert.Equal(stepRuns ? Environment.CurrentManagedThreadId : 0, thread);
            // The same text is expected in both rounds, which holds because taking the entries
            // also empties the capture.
            Assert.Equal(errors, string.Join("|", logged.Take()));
        }
    }

    [Fact]
    public async Task Steps_may_return_values_and_tasks_and_end_a_given_source()
    {
        var ran = Task.FromResult(5);
        Assert.Equal(6, await ran.Callback(task => task.Result + 1));
        Assert.Equal("5", await ran.CallbackOrForwardErrors(task => Task.FromResult(task.Result.ToString())));

        var inner = new TaskCompletionSource();
        // The cast makes the antecedent a plain Task, so the step gets no typed result. The
        // follow-up stays open until the task returned by the step ends, not merely until the step
        // returns.
        var outer = ((Task)ran).CallbackOrLogErrors(log, "load", _ => inner.Task);
        Assert.False(outer.IsCompleted);
        // Two exceptions go in and one must come out: the follow-up carries "first" alone. A
        // failure inside the returned task is passed on without a log entry.
        inner.SetException([new InvalidOperationException("first"), new InvalidOperationException("second")]);
        Assert.Equal("first", EndOf(outer));
        Assert.Empty(logged.Take());

        // Here the step itself throws, which is logged under the task's name as well as ending the
        // follow-up.
        Assert.Equal("thrown",
            EndOf(ran.CallbackOrLogErrors(log, "load", _ => throw new InvalidOperationException("thrown"))));
        Assert.Equal(["thrown: Callback for task 'load' has faulted."], logged.Take());

        var target = new TaskCompletionSource<bool>();
        // With a given source, the step has to complete it on success; the antecedent ran, so
        // there is no error to forward.
        _ = ran.CallbackOrForwardErrors(target, _ => target.SetResult(false));
        Assert.False(await target.Task);

        // Copying a result needs a source task that has already ended; a pending one is refused
        // with an exception rather than awaited.
        Assert.Equal("The source task was not completed",
            Assert.Throws<InvalidOperationException>(
                () => new TaskCompletionSource<bool>().MarshalResults(new TaskCompletionSource().Task)).Message);
    }

    static void End(TaskCompletionSource<Result> source, string how)
    {
        switch (how)
        {
            case "ran": source.SetResult(Result.Success()); break;
            case "refused": source.SetResult(Result.Error("no")); break;
            case "canceled": source.SetCanceled(); break;
            case "faulted":
                source.SetException([new InvalidOperationException("first"), new InvalidOperationException("second")]);
                break;
        }
    }

    /// <summary>
    /// Assert.Single makes a follow-up with several inner exceptions fail here, so a returned
    /// message also proves that there was just one.
    /// </summary>
    static string EndOf(Task task) => task.Status switch
    {
        TaskStatus.RanToCompletion => "ran",
        TaskStatus.Canceled => "canceled",
        TaskStatus.Faulted => Assert.Single(task.Exception!.InnerExceptions).Message,
        _ => "open",
    };
}

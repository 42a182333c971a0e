/*
 * Raises events whose calls are wired by member name and checks what reaches a target. Wire packs
 * calls into the group that an event keeps. Constant makes a call with a stored argument, Dynamic
 * one that passes on the value the event is raised with; both aim at the same Target, whose log
 * and members show what arrived and in which order.
 */
using System.Reflection;
using Corvane.Ui;
using Vaelo;

namespace Kit.Tests.Ui;

public sealed class QuickEventTests
{
    /// <summary>
    /// xUnit creates the class anew for each test, so the log starts empty.
    /// </summary>
    readonly Target target = new();

    [Fact]
    public void Listeners_come_first_then_wired_calls_in_their_order()
    {
        var raised = new QuickIntEvent();
        raised.AddListener(n => target.Log.Add("listener " + n));
        // Among wired calls the dynamic one runs before the constant ones, though it stands
        // second: "take 3" comes before "take 5". A bool for an int, a string for an object
        // parameter and an unknown member are passed over without stopping the calls after them.
        raised.PersistentCalls = Wire(
            Constant(nameof(Target.Take), MemberTypes.Method,
                new() { SupportedType = QuickSupportedTypes.Int, IntArgument = 5 }),
            Dynamic(nameof(Target.Take), MemberTypes.Method),
            Constant(nameof(Target.Take), MemberTypes.Method,
                new() { SupportedType = QuickSupportedTypes.Bool, BoolArgument = true }),
            Constant(nameof(Target.TakeAny), MemberTypes.Method,
                new() { SupportedType = QuickSupportedTypes.String, StringArgument = "five" }),
            Constant("Nothing", MemberTypes.Method, new()),
            Constant(nameof(Target.Ping), MemberTypes.Method, new()));
        raised.Invoke(3);
        Assert.Equal(["listener 3", "take 3", "take 5", "ping"], target.Log);
        // There are six calls, so 7 is past the end and is taken as the last one. With no calls at
        // all the name is null.
        Assert.Equal(nameof(Target.Ping), raised.GetPersistentMemberName(7));
        Assert.Null(new QuickEvent().GetPersistentMemberName(0));
    }

    [Fact]
    public void Fields_and_properties_are_set()
    {
        var raised = new QuickFloatEvent { PersistentCalls = Wire(Dynamic(nameof(Target.Field), MemberTypes.Field),
            Dynamic(nameof(Target.Property), MemberTypes.Property)) };
        raised.Invoke(0.5f);
        Assert.Equal((0.5f, 0.5f), (target.Field, target.Property));
    }

    [Fact]
    public void A_call_can_be_switched_off_and_on()
    {
        var raised =
            new QuickEvent { PersistentCalls = Wire(Constant(nameof(Target.Ping), MemberTypes.Method, new())) };
        raised.SetPersistentListenerState(0, false);
        raised.Invoke();
        // Index 9 stands for the last call, here the only one, so it is switched on again and the
        // single "ping" comes from the second Invoke.
        raised.SetPersistentListenerState(9, true);
        raised.Invoke();
        Assert.Equal(["ping"], target.Log);
    }

    [Fact]
    public void Nothing_is_called_on_what_was_destroyed_or_with_two_arguments()
    {
        using var host = new HeadlessHost();
        var o = new SceneObject("gone");
        var call = Constant(nameof(SceneObject.Name), MemberTypes.Property,
            new() { SupportedType = QuickSupportedTypes.String, StringArgument = "renamed" });
        // Replaces the target that Constant has filled in, so the call would rename the scene
        // object.
        call.Target = o;
        var raised = new QuickEvent { PersistentCalls = Wire(call) };
        o.Destroy();
        raised.Invoke();
        Assert.Equal("gone", o.Name);

        // Take accepts one int, and an event with two values finds no match for it, so the log
        // stays empty.
        new QuickEvent<int, int> { PersistentCalls = Wire(Dynamic(nameof(Target.Take), MemberTypes.Method)) }.Invoke(1,
            2);
        Assert.Empty(target.Log);
    }

    static QuickPersistentCallGroup Wire(params List<QuickPersistentCall> calls) => new() { Calls = calls };

    QuickPersistentCall Constant(string member, MemberTypes kind, QuickArgumentCache argument) =>
        new() { Target = target, MemberName = member, MemberType = kind, Argument = argument };

    QuickPersistentCall Dynamic(string member, MemberTypes kind) =>
        new() { Target = target, MemberName = member, MemberType = kind, IsDynamic = true };

    sealed class Target
    {
        public readonly List<string> Log = [];
        /// <summary>
        /// Starts at -1, so that a field that was never set cannot pass for one that was.
        /// </summary>
        public float Field = -1;
        public float Property { get; set; }
        public void Take(int number) => Log.Add("take " + number);
        public void TakeAny(object? value) => Log.Add($"take any {value}");
        public void Ping() => Log.Add("ping");
    }
}

/*
 * Tests the container behind Cvk: build order, decorators, disposal, cycles and the rules between
 * packages. Small services write their name into a shared list when they are made and "~" plus the
 * name when disposed, so one comparison shows the whole order. Two nested packages do the same in
 * Init. The last tests use reflection to hold the kit's own package declarations against each
 * other.
 */
using Corvane.Core;

namespace Kit.Tests.Core;

public sealed class CvkTests
{
    static readonly List<string> events = [];

    /// <summary>
    /// The list is static because the nested classes write to it. xUnit makes a new instance for
    /// each test and runs the tests of a class one after another, so clearing here is enough.
    /// </summary>
    public CvkTests() => events.Clear();

    [Fact]
    public void Builds_in_order_of_registration_and_tears_down_newest_first()
    {
        using var logged = new LogCapture();
        var builder = NewBuilder();
        builder.SetFactory(_ => new First("replaced"));
        builder.SetFactory(init => new Second(init.Get<Third>()));
        builder.SetFactory(_ => new Third());
        // Replaces the factory of First but keeps its place in the order, so "first" is still
        // built before the others and "replaced" never appears.
        builder.SetFactory(_ => new First("first"));
        builder.AddDecorator<First>((init, first) =>
        {
            init.OnDispose<First>(() => events.Add("undo decorator"));
            return new First(first.Name + "+");
        });
        builder.AddDecorator<First>((_, first) => new First(first.Name + "-"));
        builder.OnDispose<First>(() => throw new InvalidOperationException("late"));
        var cvk = builder.Build(true);

        // Decorators run right after the factory, in the order they were added. Third comes before
        // Second, although registered later, because the factory of Second asks for it.
        Assert.Equal(["first", "first+", "first+-", "third", "second"], events);
        Assert.Equal("first+-", cvk.Get<First>().Name);
        Assert.Equal("app", cvk.Get<CvkSettings>().AppId);

        events.Clear();
        cvk.Dispose();
        cvk.Dispose();
        // Only the outermost First is disposed, not the two instances it replaced. The action that
        // throws is logged without stopping the rest, and the second Dispose adds nothing.
        Assert.Equal(["~second", "~third", "undo decorator", "~first+-"], events);
        Assert.Equal(["late: Exception thrown during registered disposal action First of First: late"], logged.Take());
        Assert.Equal("Attempting to get First which has not been registered with set or set factory",
            Assert.Throws<InvalidOperationException>(() => cvk.Get<First>()).Message);
    }

    [Fact]
    public void Names_the_cycle()
    {
        var builder = NewBuilder();
        // Building starts with First, whose factory asks for Second, whose factory asks for First
        // again before either object exists.
        builder.SetFactory(init => new First(init.Get<Second>().ToString()!));
        builder.SetFactory(init => { init.Get<First>(); return new Second(new Third()); });
        Assert.Equal("Cycle detected when executing factory for First\nSecond -> First -> First",
            Assert.Throws<InvalidOperationException>(() => builder.Build(false)).Message);
    }

    [Fact]
    public void Packages_register_after_what_they_build_on_and_check_their_partners()
    {
        var builder = NewBuilder();
        // Registered in the wrong order on purpose: EnginePackage names BasePackage as its base
        // type argument, so its Init has to wait. It therefore sets the string last and wins.
        builder.Register<EnginePackage>().Register<BasePackage>();
        Assert.Equal(["base", "engine"], events);
        Assert.Equal("from the engine", builder.Build(false).Get<string>());

        // Only Build(true) checks the partners; the same builder has just passed with false.
        var text = Assert.Throws<InvalidOperationException>(() => builder.Build(true)).Message;
        Assert.Equal("The class EnginePackage requires Bridge if basepackage is registered. Please either register the package Far.Away "
            + "containing Bridge or remove the package Some.Where containing basepackage", text);
    }

    [Fact]
    public void Statistics_name_every_package_of_the_kit()
    {
        var info = CvkReleaseInfo.GetInfo();
        // The expected count comes from the assembly, so a package that is added but not listed
        // fails here.
        Assert.Equal(typeof(Cvk).Assembly.GetTypes().Count(type => type.Name == "PackageInfo"), info.Packages.Count);
        Assert.Equal("1-1--1", info.VersionStatString);
        Assert.StartsWith("AA-3.4.7;AB-2.2.11;", info.PackageStatString);
    }

    [Fact]
    public void Unions_name_declarations_that_exist()
    {
        // A misspelt name would silently switch its check off. The two foreign packages are not part of the kit.
        var declarations = typeof(Cvk).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Cvk.Dependency)));
        // Compared without regard to case, as the check itself does: "basepackage" above matches
        // BasePackage.
        var names = declarations
            .SelectMany(type => type.GetCustomAttributes(false).OfType<Cvk.DependencyUnionExpectedAttribute>())
            .SelectMany(union => new[] { union.IfPresentDependencyClassName, union.ThenRequiredDependencyClassName })
            .Where(name => !name.Contains("Graph") && !name.Contains("Braze"));
        Assert.Empty(names.Except(declarations.Select(type => type.Name), StringComparer.OrdinalIgnoreCase));
    }

    static Cvk.Builder NewBuilder() => new(new CvkSettings("app", "1.0"));

    class Service(string name) : IDisposable
    {
        /// <summary>
        /// The initializer records the name while the object is being made, so the list shows when
        /// a factory really ran.
        /// </summary>
        public string Name { get; } = Note(name);
        public void Dispose() => events.Add("~" + Name);

        static string Note(string name)
        {
            events.Add(name);
            return name;
        }
    }

    sealed class First(string name) : Service(name);
    sealed class Second(Third third) : Service("second") { public Third Third => third; }
    sealed class Third() : Service("third");

    public sealed class BasePackage : Cvk.Dependency
    {
        public override void Init(Cvk.Builder builder)
        {
            events.Add("base");
            builder.Set("from the base");
        }
    }

    /// <summary>
    /// The part after the last dot is the class and the part before it the package, as the message
    /// in the test shows. Bridge is never registered, which makes the check fail.
    /// </summary>
    [Cvk.DependencyUnionExpected("Some.Where.basepackage", "Far.Away.Bridge", true)]
    public sealed class EnginePackage : Cvk.Dependency<BasePackage>
    {
        public override void Init(Cvk.Builder builder)
        {
            events.Add("engine");
            builder.Set("from the engine");
        }
    }
}

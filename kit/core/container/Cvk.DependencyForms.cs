/*
 * Lets a package name what it builds on as type arguments instead of writing the list itself. Each
 * form derives from the one with one argument fewer and appends its own last argument to the
 * base's list, so the list keeps the order of the arguments. Builder.Register goes through it in
 * that order and initialises each entry not yet registered before it calls the package's own Init.
 */
namespace Corvane.Core;

public sealed partial class Cvk
{
    // One form per number of declarations that a package builds on; each adds one to the form before it.
    public abstract class Dependency<T1> : Dependency
    {
        /// <summary>
        /// The plain base gives an empty list, so Dependency&lt;A&gt; yields just A. The argument
        /// has no constraint: a type that is no Dependency compiles and fails only at the cast in
        /// Builder.Register.
        /// </summary>
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T1)];
    }

    /// <summary>
    /// Dependency&lt;A, B&gt; is also a Dependency&lt;A&gt;: the base yields A, and the override
    /// makes it A, B.
    /// </summary>
    public abstract class Dependency<T1, T2> : Dependency<T1>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T2)];
    }

    public abstract class Dependency<T1, T2, T3> : Dependency<T1, T2>
    {
        /// <summary>
        /// Dropping the base list here would lose T1 and T2 for this form and for all the longer
        /// ones built on it.
        /// </summary>
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T3)];
    }

    public abstract class Dependency<T1, T2, T3, T4> : Dependency<T1, T2, T3>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T4)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5> : Dependency<T1, T2, T3, T4>
    {
        /// <summary>
        /// Naming a type twice does no harm, as Register returns at once for a type it already
        /// knows.
        /// </summary>
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T5)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6> : Dependency<T1, T2, T3, T4, T5>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T6)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7> : Dependency<T1, T2, T3, T4, T5, T6>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T7)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8> : Dependency<T1, T2, T3, T4, T5, T6, T7>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T8)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9> : Dependency<T1, T2, T3, T4, T5, T6, T7, T8>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T9)];
    }

    /// <summary>
    /// The arguments must go to the base in the same order. Swapping two of them would still
    /// compile but would change the order in which packages are initialised, and with it which of
    /// them sets a shared service last.
    /// </summary>
    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T10)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T11)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T12)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T13)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T14)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14, T15>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T15)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14, T15, T16>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14, T15>
    {
        /// <summary>
        /// The list is put together anew at each read: here sixteen levels each make one, with 1 to
        /// 16 entries. Register reads it once per package.
        /// </summary>
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T16)];
    }

    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14, T15, T16, T17>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14, T15, T16>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T17)];
    }

    /// <summary>
    /// The longest form. A package that needs more can derive from it and override Dependencies in
    /// the same way, spreading the base list first.
    /// </summary>
    public abstract class Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14, T15, T16, T17, T18>
        : Dependency<T1, T2, T3, T4, T5, T6, T7, T8, T9, T10, T11, T12, T13, T14, T15, T16, T17>
    {
        public override IReadOnlyList<Type> Dependencies => [.. base.Dependencies, typeof(T18)];
    }
}

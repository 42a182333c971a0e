namespace Corvane.Core;

public sealed partial class Cvk
{
    /// <summary>Declares a package: what it builds on, and the services it registers.</summary>
    public abstract class Dependency
    {
        public virtual IReadOnlyList<Type> Dependencies => [];
        public abstract void Init(Builder builder);
    }

    /// <summary>
    /// States that a package goes with a third one when another is present. Takes full class names; only the last part
    /// is compared.
    /// </summary>
    [AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
    public sealed class DependencyUnionExpectedAttribute(string ifPresent, string thenRequired, bool required)
        : Attribute
    {
        public string IfPresentPackageName => Split(ifPresent).Package;
        public string IfPresentDependencyClassName => Split(ifPresent).Class;
        public string ThenRequiredPackageName => Split(thenRequired).Package;
        public string ThenRequiredDependencyClassName => Split(thenRequired).Class;
        public bool IsRequired => required;

        static (string Package, string Class) Split(string name)
        {
            var dot = name.LastIndexOf('.');
            return (name[..Math.Max(dot, 0)], name[(dot + 1)..]);
        }
    }
}

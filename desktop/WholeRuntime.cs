using System.Reflection;
using System.Runtime.InteropServices;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>
/// An update of the system may put a newer .NET in the place of the one that runs. What the back end has not loaded by
/// then is gone, and every call that needs it would fail.
/// </summary>
static class WholeRuntime
{
    /// <summary>Loads whatever the back end can come to need.</summary>
    public static void Load()
    {
        var known = new HashSet<string?>();
        LoadNeedsOf(typeof(Server).Assembly);
        foreach (var library in Directory.GetFiles(RuntimeEnvironment.GetRuntimeDirectory(), "*System*.Native.*"))
            NativeLibrary.TryLoad(library, out _);

        void LoadNeedsOf(Assembly assembly)
        {
            foreach (var need in assembly.GetReferencedAssemblies().Where(need => known.Add(need.Name)))
                try
                {
                    LoadNeedsOf(Assembly.Load(need));
                }
                catch (IOException)
                {
                    // Some name what only other systems have.
                }
        }
    }
}

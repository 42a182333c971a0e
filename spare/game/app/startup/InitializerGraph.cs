/*
 * Collects routines, classes and bundle names as nodes of a graph whose edges point at what must
 * be done first. The Add methods fill it, TopologicalSort then checks it and gives a full order,
 * and CanRun tells the runner whether a node's turn has come. The nodes are kept in a list beside
 * the graph, because the graph itself knows only the ends of edges. Nodes are compared by
 * equality, so a delegate made anew for the same method and target is the same node.
 */
namespace Pictaro.App;

/// <summary>A part of the start that may take several frames.</summary>
public delegate IEnumerator<object?> InitializerRoutine();

/// <summary>
/// Which initializers wait for which. A node is a routine, the class that provides it, or the name of a bundle; a class
/// is ready when all its routines are.
/// </summary>
public sealed class InitializerGraph
{
    readonly Digraph graph = new();
    readonly List<object> nodes = [];
    readonly List<Type> typesProvided = [], typesRequired = [];

    /// <summary>Each dependency is a class or another routine.</summary>
    public void AddInitializer(InitializerRoutine initializer, params object[] dependencies)
    {
        var provider = ProviderOf(initializer);
        Note(initializer);
        Note(provider);
        // The class waits for its routine, which is how a class becomes ready only after all its
        // routines.
        graph.AddEdge(provider, initializer);
        if (!typesProvided.Contains(provider)) typesProvided.Add(provider);
        foreach (var dependency in dependencies)
        {
            var type = dependency switch
            {
                Type known => known,
                InitializerRoutine other => ProviderOf(other),
                _ => throw new ArgumentException("Each dependency must be either a Type or a StartupCoroutine."),
            };
            if (!typesRequired.Contains(type)) typesRequired.Add(type);
            // A dependency on a routine also brings in its class, so one waits for both. For a
            // class the two are the same, and Distinct leaves one.
            foreach (var needed in new[] { type, dependency }.Distinct())
            {
                Note(needed);
                // The class gets the edge as well as the routine, so whoever waits for the class
                // also waits for this.
                graph.AddEdge(provider, needed);
                graph.AddEdge(initializer, needed);
            }
        }
    }

    public void AddBundleName(string bundleName, params string[] dependencies)
    {
        Note(bundleName);
        foreach (var dependency in dependencies)
        {
            Note(dependency);
            graph.AddEdge(bundleName, dependency);
        }
    }

    /// <summary>
    /// Adds no nodes: both ends must also be entered by the other Add methods, since the sort
    /// orders only noted nodes. A null at either end makes the call do nothing.
    /// </summary>
    public void AddEdge(object? node, object? dependency)
    {
        if (node != null && dependency != null) graph.AddEdge(node, dependency);
    }

    /// <summary>
    /// All nodes in the order in which they can run, or null, with the reason in the log, when there is none.
    /// </summary>
    public List<object>? TopologicalSort()
    {
        // Must come before the ordering: nodes in a cycle never become ready, and the loop below
        // would just end with a shorter list. A component of one node is the normal case.
        var cycles = graph.GetStronglyConnectedComponents().Where(part => part.Count > 1).ToArray();
        if (cycles.Length > 0)
        {
            Log<InitializerGraph>.Error("FATAL ERROR: Initializer Graph is cyclic!");
            foreach (var cycle in cycles) Log<InitializerGraph>.Error("Cycle in: " + string.Join(", ", cycle));
            return null;
        }
        // Catches a class that is waited for but has no routine; it has no edges of its own and
        // would otherwise pass as ready. Bundle names are not checked.
        var missing = typesRequired.Except(typesProvided).ToArray();
        if (missing.Length > 0)
        {
            Log<InitializerGraph>.Error(
                "FATAL ERROR: Initializer Graph relies on types which have not provided initializers:");
            foreach (var type in missing) Log<InitializerGraph>.Error("Type: " + type.FullName);
            return null;
        }
        var order = new List<object>();
        // Starts with nodes that wait for nothing. If A.Init needs class B, provided by B.Load,
        // the order becomes B.Load, B, A.Init, A.
        var ready = new Queue<object>(nodes.Where(node => graph.SuccessorsOf(node).Count == 0));
        while (ready.TryDequeue(out var next))
        {
            order.Add(next);
            foreach (var node in nodes)
                if (!order.Contains(node) && !ready.Contains(node) && graph.SuccessorsOf(node).All(order.Contains))
                    ready.Enqueue(node);
        }
        return order;
    }

    /// <summary>
    /// A node that waits for nothing can run at once, as All holds for an empty list. The caller
    /// must add finished nodes to completed itself.
    /// </summary>
    public bool CanRun(ICollection<object> completed, object next) =>
        completed.Contains(next) || graph.SuccessorsOf(next).All(completed.Contains);

    /// <summary>
    /// Null for a bundle name, which is neither routine nor class.
    /// </summary>
    public static string? NodeName(object node) =>
        node is InitializerRoutine routine
            ? $"{ProviderOf(routine).FullName}.{routine.Method.Name}"
            : (node as Type)?.FullName;

    /// <summary>
    /// The class that declares the method, not that of the target: an inherited routine counts for
    /// its base class.
    /// </summary>
    static Type ProviderOf(InitializerRoutine routine) => routine.Method.DeclaringType!;

    void Note(object node)
    {
        if (!nodes.Contains(node)) nodes.Add(node);
    }

    /// <summary>Edges lead from a node to what it waits for.</summary>
    public sealed class Digraph
    {
        readonly Dictionary<object, List<object>> successors = [];

        public void AddEdge(object vertex, object successor)
        {
            if (!successors.TryGetValue(vertex, out var known)) successors[vertex] = known = [];
            known.Add(successor);
        }

        /// <summary>
        /// An unknown vertex gives an empty list and is not added, so the search can call this
        /// while it enumerates the keys.
        /// </summary>
        public IReadOnlyList<object> SuccessorsOf(object vertex) => successors.GetValueOrDefault(vertex) ?? [];

        /// <summary>
        /// Nodes that wait for each other, by Tarjan's algorithm; alone when they wait for nobody who waits for them.
        /// </summary>
        public List<HashSet<object>> GetStronglyConnectedComponents()
        {
            var (found, stack) = (new List<HashSet<object>>(), new Stack<object>());
            var (index, low) = (new Dictionary<object, int>(), new Dictionary<object, int>());
            foreach (var vertex in successors.Keys)
                if (!index.ContainsKey(vertex)) Visit(vertex);
            return found;

            void Visit(object vertex)
            {
                // Count is read before the vertex is entered, so the numbers run 0, 1, 2 in order
                // of discovery.
                index[vertex] = low[vertex] = index.Count;
                stack.Push(vertex);
                foreach (var next in SuccessorsOf(vertex))
                    if (!index.TryGetValue(next, out var known))
                    {
                        Visit(next);
                        low[vertex] = Math.Min(low[vertex], low[next]);
                    }
                    else if (stack.Contains(next))
                    {
                        // Only vertices still on the stack count; one that has left it belongs to
                        // a component already closed.
                        low[vertex] = Math.Min(low[vertex], known);
                    }
                // A vertex that reaches nothing older closes a component: all above it on the
                // stack, and itself. When A and B wait for each other, A gets 0 and B 1; B's low
                // falls to 0, so B returns and A takes both off.
                if (low[vertex] != index[vertex]) return;
                var part = new HashSet<object>();
                do part.Add(stack.Peek());
                while (!stack.Pop().Equals(vertex));
                found.Add(part);
            }
        }
    }
}

/*
 * Defines the delegates that events call, and a holder that keeps one callable for each kind of
 * argument. SetDelegate casts an untyped delegate once and stores it in the slot of its kind;
 * Invoke later takes a boxed argument, unpacks it for that kind and calls the slot. Both must be
 * given the same kind, or Invoke looks into another slot.
 */
namespace Corvane.Ui;

public delegate void QuickAction();

/// <summary>
/// Contravariant, which works for reference types only: a QuickAction&lt;object&gt; also passes as
/// a QuickAction&lt;string&gt;, but not as a QuickAction&lt;int&gt;.
/// </summary>
public delegate void QuickAction<in T>(T argument);

public delegate void QuickAction<in T, in U>(T first, U second);

public delegate void QuickAction<in T, in U, in V>(T first, U second, V third);

public delegate void QuickAction<in T, in U, in V, in W>(T first, U second, V third, W fourth);

/// <summary>The kinds of argument that a wired call can carry.</summary>
public enum QuickSupportedTypes
{
    /// <summary>
    /// A new kind needs a slot and a case in both SetDelegate and Invoke. Without them it falls to
    /// the default there, where the cast to the plain QuickAction fails for a callable with an
    /// argument.
    /// </summary>
    Void, String, Int, Float, Bool, Color, Vector2, Vector3, Object, GameObject, Transform,
}

/// <summary>The callable of a wired call with a constant: one slot for each kind of argument.</summary>
public sealed class QuickActionGroup
{
    public QuickAction? QuickDelegate { get; private set; }
    public QuickAction<string?>? QuickStringDelegate { get; private set; }
    public QuickAction<int>? QuickIntDelegate { get; private set; }
    public QuickAction<float>? QuickFloatDelegate { get; private set; }
    public QuickAction<bool>? QuickBoolDelegate { get; private set; }
    public QuickAction<Color>? QuickColorDelegate { get; private set; }
    public QuickAction<Vector2>? QuickVector2Delegate { get; private set; }
    public QuickAction<Vector3>? QuickVector3Delegate { get; private set; }
    public QuickAction<object?>? QuickObjectDelegate { get; private set; }
    /// <summary>
    /// The kind GameObject stands for a SceneObject, and Transform for a Box.
    /// </summary>
    public QuickAction<SceneObject?>? QuickGameObjectDelegate { get; private set; }
    public QuickAction<Box?>? QuickTransformDelegate { get; private set; }

    /// <summary>Stores the callable in the slot of its kind; one of another signature is a cast error.</summary>
    public void SetDelegate(Delegate callable, QuickSupportedTypes kind)
    {
        // A second callable of the same kind replaces the first, and the other slots keep theirs.
        switch (kind)
        {
            case QuickSupportedTypes.String: QuickStringDelegate = (QuickAction<string?>)callable; break;
            case QuickSupportedTypes.Int: QuickIntDelegate = (QuickAction<int>)callable; break;
            case QuickSupportedTypes.Float: QuickFloatDelegate = (QuickAction<float>)callable; break;
            case QuickSupportedTypes.Bool: QuickBoolDelegate = (QuickAction<bool>)callable; break;
            case QuickSupportedTypes.Color: QuickColorDelegate = (QuickAction<Color>)callable; break;
            case QuickSupportedTypes.Vector2: QuickVector2Delegate = (QuickAction<Vector2>)callable; break;
            case QuickSupportedTypes.Vector3: QuickVector3Delegate = (QuickAction<Vector3>)callable; break;
            case QuickSupportedTypes.Object: QuickObjectDelegate = (QuickAction<object?>)callable; break;
            case QuickSupportedTypes.GameObject: QuickGameObjectDelegate = (QuickAction<SceneObject?>)callable; break;
            case QuickSupportedTypes.Transform: QuickTransformDelegate = (QuickAction<Box?>)callable; break;
            // Takes Void, and also any value outside the enum.
            default: QuickDelegate = (QuickAction)callable; break;
        }
    }

    /// <summary>
    /// Calls the slot of the kind. A reference of another type arrives as missing, a value of another type is a cast
    /// error.
    /// </summary>
    public void Invoke(object? argument, QuickSupportedTypes kind)
    {
        // The argument is unpacked only if the slot is filled, so with an empty slot even a wrong
        // one does nothing.
        switch (kind)
        {
            case QuickSupportedTypes.String: QuickStringDelegate?.Invoke(argument as string); break;
            case QuickSupportedTypes.Int: QuickIntDelegate?.Invoke((int)argument!); break;
            // Unboxing needs the exact type: a boxed int 3 is a cast error here, though an int
            // converts to float elsewhere. Null fails too, for this and the other value types.
            case QuickSupportedTypes.Float: QuickFloatDelegate?.Invoke((float)argument!); break;
            case QuickSupportedTypes.Bool: QuickBoolDelegate?.Invoke((bool)argument!); break;
            case QuickSupportedTypes.Color: QuickColorDelegate?.Invoke((Color)argument!); break;
            case QuickSupportedTypes.Vector2: QuickVector2Delegate?.Invoke((Vector2)argument!); break;
            case QuickSupportedTypes.Vector3: QuickVector3Delegate?.Invoke((Vector3)argument!); break;
            // Passed on unchanged, so this slot sees the argument whatever its type, null
            // included.
            case QuickSupportedTypes.Object: QuickObjectDelegate?.Invoke(argument); break;
            case QuickSupportedTypes.GameObject: QuickGameObjectDelegate?.Invoke(argument as SceneObject); break;
            case QuickSupportedTypes.Transform: QuickTransformDelegate?.Invoke(argument as Box); break;
            // The argument is dropped, since this callable takes none.
            default: QuickDelegate?.Invoke(); break;
        }
    }
}

/*
 * Setters that compare by value first, then write and return true only on a difference, so a
 * caller can skip its follow-up work on false.
 */
namespace Corvane.Ui;

/// <summary>Stores a value and tells whether that changed anything.</summary>
public static class SetPropertyUtility
{
    public static bool SetColor(ref Color current, Color value) => SetStruct(ref current, value);

    public static bool SetClass<T>(ref T current, T value) where T : class?
    {
        // The static Equals accepts null on either side; null over null is no change.
        if (Equals(current, value)) return false;
        current = value;
        return true;
    }

    public static bool SetStruct<T>(ref T current, T value) where T : struct
    {
        if (EqualityComparer<T>.Default.Equals(current, value)) return false;
        current = value;
        return true;
    }
}

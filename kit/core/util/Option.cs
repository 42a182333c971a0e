// Not in use: the program never comes here.
using System.Collections;
using System.Globalization;

namespace Corvane.Core;

/// <summary>
/// Lets code ask whether an option is empty without knowing its value type.
/// </summary>
public interface IOption
{
    bool IsEmpty { get; }
}

/// <summary>
/// A value that may be absent. Options compare by their values alone, so the empty one equals one that holds the
/// default.
/// </summary>
public readonly struct Option<T> : IOption, IEnumerable<T>, IEquatable<Option<T>>
{
    /// <summary>
    /// The only way to set IsSet; a default struct is therefore the empty option.
    /// </summary>
    Option(T value) => (IsSet, Value) = (true, value);

    /// <summary>
    /// Accepts null and still counts as set, whereas Create turns null into the empty option.
    /// </summary>
    public static Option<T> Some(T value) => new(value);
    public static Option<T> None => default;
    /// <summary>Empty when the value is missing.</summary>
    public static Option<T> Create(T? value) => value == null ? default : new(value);
    public static IEqualityComparer<Option<T>> ValueComparer { get; } = EqualityComparer<Option<T>>.Default;

    public bool IsSet { get; }
    /// <summary>
    /// Does not throw when empty but gives the type's default, so check IsSet where that could pass
    /// for a real value.
    /// </summary>
    public T Value { get; }
    public bool IsEmpty => !IsSet;
    public T? ValueOrDefault => Value;

    public T ValueOrElse(T fallback) => IsSet ? Value : fallback;
    public bool Exists(Func<T, bool> predicate) => IsSet && predicate(Value);
    public bool Contains(Func<T, bool> predicate) => Exists(predicate);
    /// <summary>
    /// Unlike Equals this asks for a set value: an empty Option&lt;int&gt; does not contain 0,
    /// though it equals Some(0).
    /// </summary>
    public bool Contains(T expectedValue) => IsSet && object.Equals(Value, expectedValue);
    public Option<T> Filter(Func<T, bool> predicate) => Exists(predicate) ? this : default;
    /// <summary>
    /// A mapper that returns null gives a set option holding null; FlatMap lets the mapper choose
    /// the empty one.
    /// </summary>
    public Option<TOut> Map<TOut>(Func<T, TOut> mapper) => IsSet ? Option<TOut>.Some(mapper(Value)) : default;
    public Option<TOut> FlatMap<TOut>(Func<T, Option<TOut>> mapper) => IsSet ? mapper(Value) : default;
    public Option<TOut> FlatLookup<TOut>(IDictionary<T, TOut>? dictionary) =>
        IsSet && dictionary != null && dictionary.TryGetValue(Value, out var found)
            ? Option<TOut>.Some(found)
            : default;

    public IEnumerator<T> GetEnumerator()
    {
        if (IsSet) yield return Value;
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public bool Equals(Option<T> other) => EqualityComparer<T>.Default.Equals(Value, other.Value);
    public override bool Equals(object? obj) => obj is Option<T> other && Equals(other);
    /// <summary>
    /// Leaves out IsSet just as Equals does, since equal options must share a hash.
    /// </summary>
    public override int GetHashCode() => Value == null ? 0 : EqualityComparer<T>.Default.GetHashCode(Value);
    /// <summary>
    /// The left side must be an option too: 5 == Option&lt;int&gt;.Some(5) is false.
    /// </summary>
    public static bool operator ==(object? left, Option<T> right) => right.Equals(left);
    public static bool operator !=(object? left, Option<T> right) => !right.Equals(left);
    public override string ToString() => IsSet ? string.Create(CultureInfo.InvariantCulture, $"Some({Value})") : "None";
}

public static class OptionExtensions
{
    public static IEnumerable<T> Flatten<T>(this IEnumerable<Option<T>> options) =>
        options.Where(option => option.IsSet).Select(option => option.Value);

    /// <summary>
    /// Pairs with an empty option vanish along with their key.
    /// </summary>
    public static IEnumerable<KeyValuePair<TKey, T>> FlattenValues<TKey, T>(
        this IEnumerable<KeyValuePair<TKey, Option<T>>> data) =>
        data.Where(pair => pair.Value.IsSet).Select(pair => KeyValuePair.Create(pair.Key, pair.Value.Value));

    /// <summary>Empty also when the first element is missing itself.</summary>
    public static Option<T> FirstOption<T>(this IEnumerable<T>? collection)
    {
        // Returns in the first round, so no more than one element is read; a null collection
        // counts as empty.
        foreach (var first in collection ?? []) return Option<T>.Create(first);
        return default;
    }
}

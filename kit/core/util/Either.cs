/*
 * Holds a value of one of two types, with a flag that says which. Match, equality and the text go
 * by that flag and do not test for null, so either side may hold null. Callers reach the value
 * through Match, which runs just one of its two functions.
 */
using System.Globalization;

namespace Corvane.Core;

public interface IEither<out TLeft, out TRight>
{
    T Match<T>(Func<TLeft, T> funcLeft, Func<TRight, T> funcRight);
    void Match(Action<TLeft> actionLeft, Action<TRight> actionRight);
}

/// <summary>One of two alternatives.</summary>
public sealed class Either<TLeft, TRight> : IEither<TLeft, TRight>, IEquatable<Either<TLeft, TRight>>
{
    readonly TLeft? left;
    readonly TRight? right;
    readonly bool isLeft;

    public Either(TLeft left) => (this.left, isLeft) = (left, true);
    /// <summary>
    /// The flag keeps its default, false, which marks the right side.
    /// </summary>
    public Either(TRight right) => this.right = right;

    /// <summary>
    /// The factories pick their constructor here, so they tell the sides apart even when both types
    /// are the same.
    /// </summary>
    public static Either<TLeft, TRight> Left(TLeft left) => new(left);
    public static Either<TLeft, TRight> Right(TRight right) => new(right);
    public static implicit operator Either<TLeft, TRight>(TLeft left) => new(left);
    public static implicit operator Either<TLeft, TRight>(TRight right) => new(right);

    public T Match<T>(Func<TLeft, T> funcLeft, Func<TRight, T> funcRight) =>
        isLeft ? funcLeft(left!) : funcRight(right!);

    public void Match(Action<TLeft> actionLeft, Action<TRight> actionRight)
    {
        if (isLeft) actionLeft(left!);
        else actionRight(right!);
    }

    /// <summary>
    /// The unused side holds its default in both objects and so never decides; Left(1) and Right(1)
    /// differ by the flag.
    /// </summary>
    public bool Equals(Either<TLeft, TRight>? other) =>
        other != null && isLeft == other.isLeft
        && EqualityComparer<TLeft>.Default.Equals(left, other.left)
        && EqualityComparer<TRight>.Default.Equals(right, other.right);
    public override bool Equals(object? obj) => Equals(obj as Either<TLeft, TRight>);
    public override int GetHashCode() => (isLeft ? left?.GetHashCode() : right?.GetHashCode()) ?? 0;
    public override string ToString() =>
        isLeft
            ? string.Create(CultureInfo.InvariantCulture, $"Either(Left({left}))")
            : string.Create(CultureInfo.InvariantCulture, $"Either(Right({right}))");
}

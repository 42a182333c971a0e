/*
 * Decides which kind of logger Log<T> gets. LoggerFactory holds the current factory, creates the
 * default one on first read and lets a program install another; a factory need only implement
 * ForName, as ForType reduces a type to its name.
 */
namespace Corvane.Core;

public abstract class LoggerFactoryBase : IDisposable
{
    public abstract LoggerBase ForName(string name);
    /// <summary>
    /// FullName is null for an open type parameter, for which the short name stands in.
    /// </summary>
    public LoggerBase ForType(Type t) => ForName(t.FullName ?? t.Name);
    public LoggerBase ForType<T>() => ForType(typeof(T));

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) { }
}

public sealed class LoggerFactoryCvLogger : LoggerFactoryBase
{
    public override LoggerBase ForName(string name) => new Logger(name);
}

/// <summary>
/// Makes the loggers of <see cref="Log{T}"/>. Classes that have logged already keep theirs when it is replaced.
/// </summary>
public static class LoggerFactory
{
    static LoggerFactoryBase? instance;

    public static LoggerFactoryBase Instance
    {
        get => instance ??= new LoggerFactoryCvLogger();
        set
        {
            // Both factories get the notice, so it shows wherever either of them writes. A factory
            // set before the first read replaces nothing and causes no notice.
            if (instance != null)
            {
                const string replaced = "Attempting to set new LoggerFactory.Instance while one already exists";
                instance.ForType(typeof(LoggerFactory)).Error(replaced);
                value.ForType(typeof(LoggerFactory)).Error(replaced);
            }
            instance = value;
        }
    }

    public static void Dispose()
    {
        instance?.Dispose();
        // The next read of Instance makes a default factory again.
        instance = null;
    }
}

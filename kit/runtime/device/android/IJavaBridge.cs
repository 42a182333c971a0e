namespace Corvane.Runtime;

/// <summary>The way to a phone's Java side. Whoever gets an object from it releases it.</summary>
public interface IJavaBridge
{
    /// <summary>The activity that hosts the game.</summary>
    IJavaObject GetActivity();

    /// <summary>For its static methods.</summary>
    IJavaObject GetClass(string name);

    IJavaObject New(string className);
}

/// <summary>An object or class over there. What is thrown there is thrown here.</summary>
public interface IJavaObject : IDisposable
{
    T Call<T>(string method, params object[] args);
    T Get<T>(string field);
}

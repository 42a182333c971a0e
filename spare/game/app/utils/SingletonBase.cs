namespace Pictaro.App;

/// <summary>A plain object of which there is one, made when it is first asked for.</summary>
public abstract class SingletonBase<T> where T : class
{
    static readonly Lazy<T> sInstance = new(() => (T)Activator.CreateInstance(typeof(T), nonPublic: true)!);

    public static T Instance => sInstance.Value;
}

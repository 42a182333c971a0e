using static Corvane.Runtime.DeviceInfoConstants;

namespace Corvane.Runtime;

// The calls themselves, and the facts that come from other classes than the kit's own.
public sealed partial class DeviceInfoVaeloAndroid
{
    internal const string JavaPackage = "com.corvane.core.platform.";
    internal const string KeyPrefix = "Corvane_Core_Platform_";
    const string DeviceInfoJavaClassName = JavaPackage + "DeviceInfo";

    static readonly Dictionary<Type, string> resultNames = new()
    {
        [typeof(bool)] = "boolResult",
        [typeof(double)] = "doubleResult",
        [typeof(string)] = "stringResult",
    };

    volatile bool isAdTrackingEnabled;
    volatile string? googleAdvertisingId;

    public override void Initialize() => AndroidGoogleDataFetcher.RequestAdvertisingId(java, (id, isLimited) =>
    {
        googleAdvertisingId = id;
        isAdTrackingEnabled = !isLimited;
    });

    public override TriState IsAdTrackingEnabled => ToTriState(!IsAmazon && isAdTrackingEnabled);
    public override string GoogleAdvertisingId =>
        !IsAmazon && googleAdvertisingId is { Length: > 0 } id ? id : UnknownValue;

    /// <summary>Blocks until the services have answered.</summary>
    public override string GoogleAppSetId
    {
        get
        {
            if (IsAmazon || !IsGooglePlayServicesAvailable())
                return UnknownValue;
            using var activity = java.GetActivity();
            using var context = activity.Call<IJavaObject>("getApplicationContext");
            using var appSet = java.GetClass("com.google.android.gms.appset.AppSet");
            using var client = appSet.Call<IJavaObject>("getClient", context);
            using var task = client.Call<IJavaObject>("getAppSetIdInfo");
            using var tasks = java.GetClass("com.google.android.gms.tasks.Tasks");
            using var answer = tasks.Call<IJavaObject>("await", task);
            return answer.Call<string>("getId");
        }
    }

    public bool IsGooglePlayServicesAvailable()
    {
        using var availability = java.GetClass("com.google.android.gms.common.GoogleApiAvailability");
        using var instance = availability.Call<IJavaObject>("getInstance");
        using var activity = java.GetActivity();
        return instance.Call<int>("isGooglePlayServicesAvailable", activity) == 0;
    }

    /// <summary>The engine's folder may lie on a card that cannot be written.</summary>
    public override string PersistentDataPath
    {
        get
        {
            var folder = base.PersistentDataPath;
            return !IsWritable(folder) && AskForFilesFolder() is { Length: > 0 } own && IsWritable(own) ? own : folder;
        }
    }

    public static bool IsWritable(string directory)
    {
        try
        {
            var probe = Path.Combine(directory, "write-test.tmp");
            new FileSystem().File.WriteAllText(probe, "test");
            File.Delete(probe);
            return true;
        }
        catch (Exception)
        {
            return false;
        }
    }

    string? AskForFilesFolder()
    {
        try
        {
            using var activity = java.GetActivity();
            using var folder = activity.Call<IJavaObject>("getFilesDir");
            return folder.Call<string>("getAbsolutePath");
        }
        catch (Exception)
        {
            return null;
        }
    }

    /// <summary>After a failure that Java has caught itself, the answer is its default.</summary>
    T Read<T>(string key)
    {
        using var device = java.New(DeviceInfoJavaClassName);
        using var result = device.Call<IJavaObject>(KeyPrefix + key);
        if (result.Get<string?>("exceptionString") is { Length: > 0 } failure)
            Log<DeviceInfoVaeloAndroid>.Error("Exception in Java method {0}\n{1}", KeyPrefix + key, failure);
        return result.Get<T>(resultNames[typeof(T)]);
    }

    string ReadPlain(string key)
    {
        using var device = java.New(DeviceInfoJavaClassName);
        return device.Call<string>(KeyPrefix + key);
    }
}

/*
 * Defines a store of small settings and a version of it that lives in memory. PreferencesBase
 * builds doubles on floats and booleans on integers, so a store has to supply only four types.
 * InMemoryPreferences overrides those shortcuts and keeps each value in its own type, with all
 * reads going through Get and all writes through Set. Writes and deletions raise the changed flag,
 * and Save lowers it.
 */
namespace Corvane.Core;

/// <summary>Small typed settings under text keys.</summary>
public interface IPreferences
{
    int GetInt(string key, int defaultVal = 0);
    long GetLong(string key, long defaultVal = 0);
    float GetFloat(string key, float defaultVal = 0);
    string GetString(string key, string defaultVal = "");
    void SetInt(string key, int val);
    void SetLong(string key, long val);
    void SetFloat(string key, float val);
    void SetString(string key, string val);
    bool HasKey(string key);
    void DeleteKey(string key);
    void DeleteAll();
    void Save();
}

public abstract class PreferencesBase : IPreferences
{
    /// <summary>Something was written since the last save.</summary>
    public abstract bool IsChanged { get; }

    public abstract int GetInt(string key, int defaultVal = 0);
    public abstract long GetLong(string key, long defaultVal = 0);
    public abstract float GetFloat(string key, float defaultVal = 0);
    /// <summary>
    /// The detour through float costs precision: 0.1 comes back as about 0.100000001. A store that
    /// overrides this must override SetDouble as well, or the two will disagree on the stored type.
    /// </summary>
    public virtual double GetDouble(string key, double defaultVal = 0) => GetFloat(key, (float)defaultVal);
    public abstract string GetString(string key, string defaultVal = "");
    /// <summary>
    /// The default travels as 1 or 0, and any stored number other than 0 reads as true.
    /// </summary>
    public virtual bool GetBool(string key, bool defaultVal) => GetInt(key, defaultVal ? 1 : 0) != 0;

    public abstract void SetInt(string key, int val);
    public abstract void SetLong(string key, long val);
    public abstract void SetFloat(string key, float val);
    public virtual void SetDouble(string key, double val) => SetFloat(key, (float)val);
    public abstract void SetString(string key, string val);
    public virtual void SetBool(string key, bool val) => SetInt(key, val ? 1 : 0);

    public abstract bool HasKey(string key);
    public abstract void DeleteKey(string key);
    public abstract void DeleteAll();
    public abstract void Save();
}

/// <summary>Forgets everything when the process ends. A value is found only by its own type.</summary>
public sealed class InMemoryPreferences : PreferencesBase
{
    /// <summary>
    /// One dictionary for all types, so writing a key again replaces its value even if the type
    /// differs.
    /// </summary>
    readonly Dictionary<string, object> values = [];
    bool isChanged;

    public override bool IsChanged => isChanged;

    public override int GetInt(string key, int defaultVal = 0) => Get(key, defaultVal);
    public override long GetLong(string key, long defaultVal = 0) => Get(key, defaultVal);
    public override float GetFloat(string key, float defaultVal = 0) => Get(key, defaultVal);
    public override double GetDouble(string key, double defaultVal = 0) => Get(key, defaultVal);
    public override string GetString(string key, string defaultVal = "") => Get(key, defaultVal);
    public override bool GetBool(string key, bool defaultVal) => Get(key, defaultVal);

    public override void SetInt(string key, int val) => Set(key, val);
    public override void SetLong(string key, long val) => Set(key, val);
    public override void SetFloat(string key, float val) => Set(key, val);
    public override void SetDouble(string key, double val) => Set(key, val);
    public override void SetString(string key, string val) => Set(key, val);
    public override void SetBool(string key, bool val) => Set(key, val);

    /// <summary>
    /// Ignores the type: after SetInt this is true, yet GetLong for the same key still gives its
    /// default.
    /// </summary>
    public override bool HasKey(string key) => values.ContainsKey(key);

    public override void DeleteKey(string key)
    {
        values.Remove(key);
        // Raised even if the key was not there.
        isChanged = true;
    }

    public override void DeleteAll()
    {
        values.Clear();
        isChanged = true;
    }

    /// <summary>
    /// Nothing is written anywhere; only the flag is reset.
    /// </summary>
    public override void Save() => isChanged = false;

    /// <summary>
    /// A boxed value matches only its exact type, with no widening: after SetInt("a", 5),
    /// GetLong("a", 7) gives 7.
    /// </summary>
    T Get<T>(string key, T defaultVal) =>
        values.TryGetValue(key, out var value) && value is T found ? found : defaultVal;

    void Set(string key, object val)
    {
        values[key] = val;
        isChanged = true;
    }
}

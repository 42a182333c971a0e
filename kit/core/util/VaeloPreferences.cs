/*
 * Reads and writes typed settings through one store, giving the caller's default for a null or
 * empty key. Reads test the key with IsKey; keyed writes go through Change, which makes the same
 * test, runs the write and marks the settings as changed until Save. Longs and doubles pass
 * through GetString and SetString as culture-independent text.
 */
using System.Globalization;

namespace Corvane.Core;

/// <summary>
/// Settings kept in the engine's store, which knows whole numbers, floats and texts; the longer numbers are texts
/// there.
/// </summary>
/// <param name="file">Other than the running game's own.</param>
public sealed class VaeloPreferences(Preferences? file = null) : PreferencesBase
{
    bool isChanged;

    /// <summary>
    /// Evaluated on each use, so without a file the settings follow whatever Engine.Prefs is at
    /// that moment.
    /// </summary>
    Preferences Stored => file ?? Engine.Prefs;

    public override bool IsChanged => isChanged;

    public override int GetInt(string key, int defaultVal = 0) =>
        IsKey(key) ? Stored.GetInt(key, defaultVal) : defaultVal;
    public override float GetFloat(string key, float defaultVal = 0) =>
        IsKey(key) ? Stored.GetFloat(key, defaultVal) : defaultVal;
    public override string GetString(string key, string defaultVal = "") =>
        IsKey(key) ? Stored.GetString(key, defaultVal) : defaultVal;

    public override long GetLong(string key, long defaultVal = 0)
    {
        // The default goes in as text, so a refused key parses straight back to defaultVal.
        var text = GetString(key, ConvertInvariant.ToString(defaultVal));
        try
        {
            return ConvertInvariant.ToInt64(text);
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            Log<VaeloPreferences>.Error("{0}: {1}. Stack trace: {2}", e.GetType().Name, e.Message, e.StackTrace);
            return defaultVal;
        }
    }

    /// <summary>
    /// Text that does not parse gives defaultVal without a log entry, unlike in GetLong.
    /// </summary>
    public override double GetDouble(string key, double defaultVal = 0) =>
        StringUtil.TryParseInvariant(GetString(key), out double value) ? value : defaultVal;

    public override void SetInt(string key, int val) => Change(key, () => Stored.SetInt(key, val));
    public override void SetLong(string key, long val) => SetString(key, ConvertInvariant.ToString(val));
    public override void SetFloat(string key, float val) => Change(key, () => Stored.SetFloat(key, val));
    public override void SetDouble(string key, double val) =>
        SetString(key, val.ToString("R", CultureInfo.InvariantCulture));
    public override void SetString(string key, string val) => Change(key, () => Stored.SetString(key, val));

    public override bool HasKey(string key) => IsKey(key) && Stored.Has(key);
    public override void DeleteKey(string key) => Change(key, () => Stored.Delete(key));

    public override void DeleteAll()
    {
        Stored.DeleteAll();
        isChanged = true;
    }

    public override void Save()
    {
        Stored.Save();
        // Cleared only once the store's Save has returned; if that throws, IsChanged stays true.
        isChanged = false;
    }

    static bool IsKey(string key) => Preconditions.NotNullOrEmpty(key);

    /// <summary>
    /// A refused key drops the write and leaves the flag alone. An accepted one sets the flag even
    /// when the value stays the same.
    /// </summary>
    void Change(string key, Action change)
    {
        if (!IsKey(key)) return;
        change();
        isChanged = true;
    }
}

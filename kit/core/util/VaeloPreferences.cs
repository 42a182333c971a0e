using System.Globalization;

namespace Corvane.Core;

/// <summary>
/// Settings kept in the engine's store, which knows whole numbers, floats and texts; the longer numbers are texts
/// there.
/// </summary>
public sealed class VaeloPreferences : PreferencesBase
{
    bool isChanged;

    public override bool IsChanged => isChanged;

    public override int GetInt(string key, int defaultVal = 0) =>
        IsKey(key) ? Engine.Prefs.GetInt(key, defaultVal) : defaultVal;
    public override float GetFloat(string key, float defaultVal = 0) =>
        IsKey(key) ? Engine.Prefs.GetFloat(key, defaultVal) : defaultVal;
    public override string GetString(string key, string defaultVal = "") =>
        IsKey(key) ? Engine.Prefs.GetString(key, defaultVal) : defaultVal;

    public override long GetLong(string key, long defaultVal = 0)
    {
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

    public override double GetDouble(string key, double defaultVal = 0) =>
        StringUtil.TryParseInvariant(GetString(key), out double value) ? value : defaultVal;

    public override void SetInt(string key, int val) => Change(key, () => Engine.Prefs.SetInt(key, val));
    public override void SetLong(string key, long val) => SetString(key, ConvertInvariant.ToString(val));
    public override void SetFloat(string key, float val) => Change(key, () => Engine.Prefs.SetFloat(key, val));
    public override void SetDouble(string key, double val) =>
        SetString(key, val.ToString("R", CultureInfo.InvariantCulture));
    public override void SetString(string key, string val) => Change(key, () => Engine.Prefs.SetString(key, val));

    public override bool HasKey(string key) => IsKey(key) && Engine.Prefs.Has(key);
    public override void DeleteKey(string key) => Change(key, () => Engine.Prefs.Delete(key));

    public override void DeleteAll()
    {
        Engine.Prefs.DeleteAll();
        isChanged = true;
    }

    public override void Save()
    {
        Engine.Prefs.Save();
        isChanged = false;
    }

    static bool IsKey(string key) => Preconditions.NotNullOrEmpty(key);

    void Change(string key, Action change)
    {
        if (!IsKey(key)) return;
        change();
        isChanged = true;
    }
}

/*
 * Wraps another device and answers through a cache. A property gives Get a way to read the fact, a
 * test for a bad answer, a fallback and a Keep rule. Get looks in the cache under the property's
 * own name, and only on a miss does it ask BaseInstance, test the answer, log and replace a bad
 * one, and store the result if the rule allows. The constructor can fill part of the cache at once
 * by reading a few properties on the constructing thread. CPULoadPercentage is asynchronous and
 * therefore goes round Get and the cache.
 */
using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using static Corvane.Runtime.DeviceInfoConstants;

namespace Corvane.Runtime;

/// <summary>
/// The facts as everybody reads them: nothing throws and nothing is missing. What cannot change is asked once; what a
/// device fails to answer is logged and replaced.
/// </summary>
public sealed class DeviceInfoCacheDecorator : DeviceInfoBase
{
    /// <summary>
    /// Tells Get when a result may be stored. A result that is not stored makes the next reading
    /// ask the device again, and log again if it fails again.
    /// </summary>
    enum Keep
    {
        /// <summary>
        /// For facts that may change while the program runs: Get finds no entry for them and asks
        /// the device at each reading.
        /// </summary>
        Nothing,

        /// <summary>An answer stays; a missing one is asked for again.</summary>
        Answer,

        /// <summary>The same, and a zero counts as missing.</summary>
        NonZero,

        /// <summary>An answer stays, and so does what replaces a failure.</summary>
        AnswerOrFailure,

        /// <summary>What replaces a missing answer stays as well.</summary>
        Always,
    }

    /// <summary>
    /// Keyed by property name, with values boxed as the type of that property. Nothing here removes
    /// an entry, so what is kept lasts as long as this object.
    /// </summary>
    readonly ConcurrentDictionary<string, object> cache = [];

    public DeviceInfoCacheDecorator(DeviceInfoBase wrappedInstance, bool prePopulateCache = false)
    {
        // Must be set before the cache is filled, because Get reads through it.
        BaseInstance = wrappedInstance;
        if (prePopulateCache)
            InitCachedValues();
    }

    public DeviceInfoBase BaseInstance { get; }

    /// <summary>Asks now for what other threads will read later, where the device must not be asked.</summary>
    public void InitCachedValues()
    {
        // Path and identifier are settled by this call, even when the device fails. The screen
        // facts are kept only if above zero, so a screen that answers 0 now is asked again by a
        // later reader, on that reader's thread.
        CachePersistDataPath();
        CacheDeviceUniqueIdentifier();
        CacheScreenWidth();
        CacheScreenHeight();
        CacheScreenDPI();
    }

    /// <summary>
    /// Reading the property is what fills the cache, so these methods need no code of their own for
    /// storing.
    /// </summary>
    public string CachePersistDataPath() => PersistentDataPath;
    public string CacheDeviceUniqueIdentifier() => DeviceUniqueIdentifier;
    public int CacheScreenWidth() => ScreenWidth;
    public int CacheScreenHeight() => ScreenHeight;
    public double CacheScreenDPI() => ScreenDpi;

    /// <summary>
    /// Only null or an exception is replaced here, and the replacement then stays: the device is
    /// not asked a second time.
    /// </summary>
    public override string PersistentDataPath => Get(device => device.PersistentDataPath, Missing, "", Keep.Always);

    /// <summary>
    /// An empty text passes as an answer for this group and is kept. After null or an exception the
    /// caller gets UnknownValue, but the next reading tries the device again.
    /// </summary>
    public override string CarrierName => Get(device => device.CarrierName, Missing, UnknownValue, Keep.Answer);
    public override string OperatingSystem => Get(device => device.OperatingSystem, Missing, UnknownValue, Keep.Answer);
    public override string Manufacturer => Get(device => device.Manufacturer, Missing, UnknownValue, Keep.Answer);
    public override string DeviceModel => Get(device => device.DeviceModel, Missing, UnknownValue, Keep.Answer);
    public override string AndroidId => Get(device => device.AndroidId, Missing, UnknownValue, Keep.Answer);

    /// <summary>
    /// Here an empty text is a failure too, and the first outcome is final: if the device fails
    /// once, UnknownValue is returned from then on.
    /// </summary>
    public override string DeviceUniqueIdentifier =>
        Get(device => device.DeviceUniqueIdentifier, Empty, UnknownValue, Keep.Always);
    public override string UserAgent => Get(device => device.UserAgent, Empty, UnknownValue, Keep.Always);
    public override string CPUManufacturerName =>
        Get(device => device.CPUManufacturerName, Empty, UnknownValue, Keep.Always);
    public override string CPUArchitectureName =>
        Get(device => device.CPUArchitectureName, Empty, UnknownValue, Keep.Always);
    public override string CPUProcessorName => Get(device => device.CPUProcessorName, Empty, UnknownValue, Keep.Always);
    public override string GPUManufacturer => Get(device => device.GPUManufacturer, Empty, UnknownValue, Keep.Always);
    public override string GPUName => Get(device => device.GPUName, Empty, UnknownValue, Keep.Always);
    public override string GPUDriverVersion => Get(device => device.GPUDriverVersion, Empty, UnknownValue, Keep.Always);
    public override string GPUDriverList => Get(device => device.GPUDriverList, Empty, UnknownValue, Keep.Always);
    public override string GraphicsApiName => Get(device => device.GraphicsApiName, Empty, UnknownValue, Keep.Always);
    public override string GraphicsApiVersion =>
        Get(device => device.GraphicsApiVersion, Empty, UnknownValue, Keep.Always);
    public override string GraphicsApiFeatureLevel =>
        Get(device => device.GraphicsApiFeatureLevel, Empty, UnknownValue, Keep.Always);

    /// <summary>
    /// Connection and language settings can change during a run, so they are read afresh.
    /// </summary>
    public override string ConnectionType => Get(device => device.ConnectionType, Empty, UnknownValue);
    public override string LocaleCode => Get(device => device.LocaleCode, Empty, UnknownValue);
    public override string PreferredLanguage => Get(device => device.PreferredLanguage, Empty, UnknownValue);
    public override string TimeZone => Get(device => device.TimeZone, Empty, UnknownValue);

    public override string DeviceName => Get(device => device.DeviceName, Missing, UnknownValue);
    public override string GoogleAdvertisingId => Get(device => device.GoogleAdvertisingId, Missing, UnknownValue);
    public override string GoogleAppSetId => Get(device => device.GoogleAppSetId, Missing, UnknownValue);
    /// <summary>
    /// Stricter than the names above: a text of nothing but white space is replaced as well.
    /// </summary>
    public override string AudioPrimaryInputDevice =>
        Get(device => device.AudioPrimaryInputDevice, Blank, UnknownValue);
    public override string AudioPrimaryOutputDevice =>
        Get(device => device.AudioPrimaryOutputDevice, Blank, UnknownValue);
    public override string AudioPrimaryOutputChannels =>
        Get(device => device.AudioPrimaryOutputChannels, Blank, UnknownValue);

    /// <summary>
    /// Any finds no fault with an answer, so Unknown is put in only when the device throws.
    /// </summary>
    public override TriState AreRemoteNotificationsEnabled =>
        Get(device => device.AreRemoteNotificationsEnabled, Any, TriState.Unknown);
    public override TriState AreNotificationsDisplayed =>
        Get(device => device.AreNotificationsDisplayed, Any, TriState.Unknown);
    public override TriState IsAdTrackingEnabled => Get(device => device.IsAdTrackingEnabled, Any, TriState.Unknown);

    /// <summary>
    /// NoValue is logged and handed out as Unknown, but not stored, so a device that learns the
    /// fact later is still heard.
    /// </summary>
    public override FormFactor FormFactor =>
        Get(device => device.FormFactor, Without(FormFactor.NoValue), FormFactor.Unknown, Keep.Answer);
    public override ClientId ClientId =>
        Get(device => device.ClientId, Without(ClientId.NoValue), ClientId.Unknown, Keep.Answer);
    public override Platform Platform =>
        Get(device => device.Platform, Without(Platform.NoValue), Platform.Unknown, Keep.Answer);
    public override GPUArchitecture GPUArchitecture =>
        Get(device => device.GPUArchitecture, Without(GPUArchitecture.NoValue), GPUArchitecture.Unknown, Keep.Answer);
    public override GPUMemoryType GPUMemoryType =>
        Get(device => device.GPUMemoryType, Without(GPUMemoryType.NoValue), GPUMemoryType.Unknown, Keep.Answer);
    public override PowerMode DevicePowerMode =>
        Get(device => device.DevicePowerMode, Without(PowerMode.NoValue), PowerMode.Unknown);
    public override BatteryChargingStatus DeviceBatteryChargingStatus =>
        Get(device => device.DeviceBatteryChargingStatus, Without(BatteryChargingStatus.NoValue),
            BatteryChargingStatus.Unknown);
    public override ThermalState ThermalState =>
        Get(device => device.ThermalState, Without(ThermalState.NoValue), ThermalState.Unknown);

    /// <summary>
    /// A 0 is returned without a log entry and asked for again; -1 is logged, returned as 0 and
    /// asked for again; 2400 is kept.
    /// </summary>
    public override int CPUMaxClockSpeedInMhz => Get(device => device.CPUMaxClockSpeedInMhz, Negative, 0, Keep.NonZero);
    public override int CPUNumberOfPhysicalCores =>
        Get(device => device.CPUNumberOfPhysicalCores, Negative, 0, Keep.NonZero);
    public override int CPUNumberOfLogicalCores =>
        Get(device => device.CPUNumberOfLogicalCores, Negative, 0, Keep.NonZero);
    /// <summary>
    /// Unlike the clock speed, a 0 is a final answer here.
    /// </summary>
    public override int GPUMemorySize => Get(device => device.GPUMemorySize, Negative, 0, Keep.Answer);
    /// <summary>
    /// Looks into the cache itself, so the key has to match the one that Get takes from the calling
    /// member.
    /// </summary>
    public override double DeviceMemoryMB => cache.TryGetValue(nameof(DeviceMemoryMB), out var kept)
        ? (float)(double)kept
        : Get(device => device.DeviceMemoryMB, Negative, 0, Keep.Answer);
    public override int ScreenWidth => Get(device => device.ScreenWidth, Negative, 0, Keep.NonZero);
    public override int ScreenHeight => Get(device => device.ScreenHeight, Negative, 0, Keep.NonZero);
    public override double ScreenDpi => Get(device => device.ScreenDpi, Negative, 0, Keep.NonZero);
    public override double CurrentMemoryMB => Get(device => device.CurrentMemoryMB, Negative, 0);
    public override int DeviceBatteryLevelPercentage => Get(device => device.DeviceBatteryLevelPercentage, Negative, 0);
    public override int DisplayCount => Get(device => device.DisplayCount, Negative, 0);
    public override float MainDisplayDpi => Get(device => device.MainDisplayDpi, Negative, 0);
    public override int MainDisplayRefreshRate => Get(device => device.MainDisplayRefreshRate, Negative, 0);
    /// <summary>
    /// Negative values pass unchanged: the -1 by which DeviceInfoDesktop says that free memory is
    /// unknown reaches the caller, whereas CurrentMemoryMB would turn it into 0.
    /// </summary>
    public override double RemainingMemoryMB => Get(device => device.RemainingMemoryMB, Any, 0);
    /// <summary>
    /// Frost is a valid reading, so only exactly -1000 counts as no answer and becomes 0; -5 is
    /// returned as it is.
    /// </summary>
    public override float TemperatureInCelsius => Get(device => device.TemperatureInCelsius, Without(-1000f), 0);

    /// <summary>
    /// Null is allowed and not logged, but the Answer rule does not store it, so it is asked for
    /// again.
    /// </summary>
    public override Version? OperatingSystemVersion =>
        Get(device => device.OperatingSystemVersion, Any, null, Keep.Answer);
    public override Size VirtualScreenSize => Get(device => device.VirtualScreenSize, Any, default);
    public override Size MainDisplaySize => Get(device => device.MainDisplaySize, Any, default);
    public override Size MainDisplayPhysicalSize => Get(device => device.MainDisplayPhysicalSize, Any, default);
    public override Rect MainDisplayNotchFrame => Get(device => device.MainDisplayNotchFrame, Any, default);
    public override MemoryUtilizationInfo MemoryUtilizationInfo =>
        Get(device => device.MemoryUtilizationInfo, Missing, new());
    /// <summary>
    /// An exception settles the matter with an empty array that is kept, while a null is replaced
    /// only for this call and asked for again.
    /// </summary>
    public override PhysicalMemoryInfo[] PhysicalMemoryInfos =>
        Get(device => device.PhysicalMemoryInfos, Missing, [], Keep.AnswerOrFailure);
    public override DeviceControllerInfo[] DeviceControllerInfos =>
        Get(device => device.DeviceControllerInfos, Missing, []);
    /// <summary>
    /// The copy gives each caller a list of its own instead of the one the device holds.
    /// </summary>
    public override IReadOnlyList<string> AudioDevices => Get(device => device.AudioDevices, Missing, []).ToList();
    public override IReadOnlyList<DeviceStorageInfo> DeviceStorageInfos =>
        Get(device => device.DeviceStorageInfos, Missing, []).ToList();

    public override async Task<int> CPULoadPercentage()
    {
        try
        {
            // Awaited inside the try so that a failure of the task is caught too, not only one
            // thrown by the call. Returning the task directly would let it escape.
            return await BaseInstance.CPULoadPercentage().ConfigureAwait(false);
        }
        catch (Exception e)
        {
            Report(nameof(CPULoadPercentage), "failed", e);
            return -1;
        }
    }

    // What is wrong with an answer, in the words of the log

    static string? Any<T>(T value) => null;
    static string? Missing(object? value) => value is null ? "returned null" : null;
    static string? Empty(string? value) => string.IsNullOrEmpty(value) ? "returned null or empty value" : null;
    static string? Blank(string? value) => string.IsNullOrWhiteSpace(value) ? "returned null" : null;
    /// <summary>
    /// Zero passes, and so does NaN, since comparing it with zero is false.
    /// </summary>
    static string? Negative<T>(T value) where T : INumber<T> => value < T.Zero ? "returned negative value" : null;
    /// <summary>
    /// Builds a test for one particular value, the one by which the device says that it has nothing
    /// to tell.
    /// </summary>
    static Func<T, string?> Without<T>(T none) =>
        value => EqualityComparer<T>.Default.Equals(value, none) ? "returned no value" : null;

    /// <summary>
    /// The compiler fills in the name of the calling property for fact, which serves as cache key
    /// and as text for the log. No lock is held, so two threads that miss at the same time may both
    /// ask the device, and the later one to finish overwrites the entry.
    /// </summary>
    T Get<T>(Func<DeviceInfoBase, T> read, Func<T, string?> findProblem, T fallback, Keep keep = Keep.Nothing,
        [CallerMemberName] string fact = "")
    {
        if (cache.TryGetValue(fact, out var kept))
            return (T)kept;
        T answer;
        string? problem;
        Exception? error = null;
        try
        {
            answer = read(BaseInstance);
            // Inside the try as well, so a test that throws is treated like a failed read.
            problem = findProblem(answer);
        }
        catch (Exception e)
        {
            answer = fallback;
            problem = "failed";
            error = e;
        }
        if (problem is not null)
        {
            Report(fact, problem, error);
            answer = fallback;
        }
        // Judged after the replacement, so it is problem and error that tell a real answer from a
        // fallback. With a width of -1, problem is set and answer is already 0: NonZero stores
        // nothing, whereas Always would store the 0.
        var isKept = keep switch
        {
            Keep.Always => true,
            Keep.Answer => problem is null && answer is not null,
            Keep.AnswerOrFailure => problem is null || error is not null,
            Keep.NonZero => problem is null && !EqualityComparer<T>.Default.Equals(answer, default),
            _ => false,
        };
        if (isKept)
            cache[fact] = answer!;
        return answer;
    }

    /// <summary>
    /// The wrapped device's class fills the placeholder, which gives for example
    /// "Corvane.Runtime.DeviceInfoDesktop.ScreenWidth returned negative value."
    /// </summary>
    void Report(string fact, string problem, Exception? error) =>
        Log<DeviceInfoCacheDecorator>.Error(error, "{0}." + fact + " " + problem + ".",
            BaseInstance.GetType().FullName);
}

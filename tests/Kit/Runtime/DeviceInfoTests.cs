/*
 * Checks how facts about a device are read, repaired, cached and shared. ToldDevice feeds one
 * prepared answer through the cache decorator, Laptop does so for the desktop implementation
 * through Machine.Hardware, and DesktopJavaBridge for the phone implementation. Facts are mostly
 * read by name through reflection on DeviceInfoBase, so table rows must spell its property names
 * exactly. DeviceInfo.Instance and Machine.Hardware are static, so tests that change them put them
 * back or reset them.
 */
using System.Runtime.CompilerServices;
using Corvane.Core;
using Corvane.Runtime;
using Vaelo;

namespace Kit.Tests.Runtime;

public sealed class DeviceInfoTests
{
    /// <summary>A device that answers one fact as it is told, and counts how often it is asked for it.</summary>
    sealed class ToldDevice(string fact, object? answer) : DeviceInfoBase
    {
        /// <summary>
        /// Counts requests for the chosen fact alone, so whatever else the decorator reads does not
        /// disturb the expected numbers.
        /// </summary>
        public int Asked;

        /// <summary>
        /// The compiler fills in the name of the calling property or method, which is why the
        /// overrides pass nothing and why a fact in a table must match a member's name.
        /// </summary>
        T Answer<T>([CallerMemberName] string asked = "")
        {
            if (asked != fact)
                return default!;
            // Counted before answering, so a request that ends in an exception is included.
            Asked++;
            // An exception given as the answer is thrown. Other answers are unboxed, so their type
            // must fit exactly: -1.0 for a double and -1000f for a float, while an int would fail
            // the cast.
            return answer is Exception e ? throw e : (T)answer!;
        }

        public override string PersistentDataPath => Answer<string>();
        public override string CarrierName => Answer<string>();
        public override string UserAgent => Answer<string>();
        public override string TimeZone => Answer<string>();
        public override string AudioPrimaryInputDevice => Answer<string>();
        public override TriState IsAdTrackingEnabled => Answer<TriState>();
        public override FormFactor FormFactor => Answer<FormFactor>();
        public override PowerMode DevicePowerMode => Answer<PowerMode>();
        public override int CPUNumberOfLogicalCores => Answer<int>();
        public override double RemainingMemoryMB => Answer<double>();
        public override float TemperatureInCelsius => Answer<float>();
        public override PhysicalMemoryInfo[] PhysicalMemoryInfos => Answer<PhysicalMemoryInfo[]>();
        public override Task<int> CPULoadPercentage() => Answer<Task<int>>();
    }

    /// <summary>
    /// A count of 1 means the first reading was kept, 2 that the device was asked again. What is
    /// kept differs by fact: an empty CarrierName is an answer and stays, but null becomes
    /// "Unknown" and is retried, while UserAgent keeps its "Unknown" even after an exception.
    /// FormFactor.NoValue is retried, yet a plain Unknown from the device is final.
    /// RemainingMemoryMB passes -1 through unchanged and is asked each time.
    /// </summary>
    public static TheoryData<string, object?, object?, int> Answers => new()
    {
        // fact, answer of the device, what everybody reads, how often two readers ask the device
        { "PersistentDataPath", null, "", 1 },
        { "CarrierName", null, "Unknown", 2 },
        { "CarrierName", "", "", 1 },
        { "CarrierName", new IOException(), "Unknown", 2 },
        { "UserAgent", "", "Unknown", 1 },
        { "UserAgent", new IOException(), "Unknown", 1 },
        { "TimeZone", "", "Unknown", 2 },
        { "TimeZone", "UTC", "UTC", 2 },
        { "AudioPrimaryInputDevice", " ", "Unknown", 2 },
        { "IsAdTrackingEnabled", new IOException(), TriState.Unknown, 2 },
        { "FormFactor", FormFactor.NoValue, FormFactor.Unknown, 2 },
        { "FormFactor", FormFactor.Unknown, FormFactor.Unknown, 1 },
        { "DevicePowerMode", PowerMode.NoValue, PowerMode.Unknown, 2 },
        { "CPUNumberOfLogicalCores", -1, 0, 2 },
        { "CPUNumberOfLogicalCores", 0, 0, 2 },
        { "CPUNumberOfLogicalCores", 8, 8, 1 },
        { "RemainingMemoryMB", -1.0, -1.0, 2 },
        { "TemperatureInCelsius", -1000f, 0f, 2 },
        { "PhysicalMemoryInfos", null, Array.Empty<PhysicalMemoryInfo>(), 2 },
        { "PhysicalMemoryInfos", new IOException(), Array.Empty<PhysicalMemoryInfo>(), 1 },
    };

    [Theory, MemberData(nameof(Answers))]
    public void Missing_answers_are_replaced_and_fixed_ones_asked_once(string fact, object? answer,
        object? expected, int asked)
    {
        var device = new ToldDevice(fact, answer);
        var cached = new DeviceInfoCacheDecorator(device);
        var property = typeof(DeviceInfoBase).GetProperty(fact)!;
        // Reading twice shows that the replacement is the same on both reads, and gives the count
        // below its meaning.
        Assert.Equal((expected, expected), (property.GetValue(cached), property.GetValue(cached)));
        Assert.Equal(asked, device.Asked);
    }

    /// <summary>
    /// Lists the virtual members, property getters included, that the given type still inherits
    /// from DeviceInfoBase instead of overriding. A new virtual fact therefore fails here until
    /// both types handle it; Initialize is exempt. The lookup goes by name, so overloads of a fact
    /// would make it throw.
    /// </summary>
    [Theory]
    [InlineData(typeof(DeviceInfoWrapper))]
    [InlineData(typeof(DeviceInfoCacheDecorator))]
    public void No_fact_of_the_device_behind_is_forgotten(Type type) => Assert.Empty(typeof(DeviceInfoBase).GetMethods()
        .Where(fact => fact.IsVirtual && fact.DeclaringType == typeof(DeviceInfoBase)
            && type.GetMethod(fact.Name)!.DeclaringType == typeof(DeviceInfoBase))
        .Select(fact => fact.Name).Except([nameof(DeviceInfoBase.Initialize)]));

    [Fact]
    public async Task Load_that_cannot_be_measured_is_minus_one()
    {
        // Three ways to fail: throwing before a task exists, returning a faulted task, and
        // answering -1 outright. The caller sees -1 in each case and no exception.
        foreach (var answer in new object[] { new IOException(), Task.FromException<int>(new IOException()), Task.FromResult(-1) })
            Assert.Equal(-1,
                await new DeviceInfoCacheDecorator(new ToldDevice("CPULoadPercentage", answer)).CPULoadPercentage());
    }

    [Fact]
    public void Installation_keeps_its_identifier_and_everybody_shares_one_device()
    {
        using var host = new HeadlessHost();
        var builder = new Cvk.Builder(new("game", "1.0"));
        builder.Register<CvkDependencyCorePlatform>();
        // Clears the shared instance, so the identifier below is read before this container
        // exists.
        DeviceInfo.Reset();
        // Keeps the identifier as text rather than the device, so it can be compared after the
        // container has set up its own device.
        var early = DeviceInfo.Instance.DeviceUniqueIdentifier;
        using var container = builder.Build(true);
        var device = container.Get<DeviceInfoBase>();
        Assert.Same(device, DeviceInfo.Instance);
        Assert.Same(device, DeviceInformation.Get(container).BaseInstance);
        Assert.Equal(early, device.DeviceUniqueIdentifier);
        Assert.True(Guid.TryParse(early, out _));
        Assert.Equal(Engine.DataFolder, device.PersistentDataPath);
        Assert.Equal((FormFactor.Desktop, (1080, 1920)),
            (device.FormFactor, (device.ScreenWidth, device.ScreenHeight)));

        // Whatever the machine: no fact may throw or be missing.
        foreach (var property in typeof(DeviceInfoBase).GetProperties())
            Assert.NotNull(property.GetValue(device));
        Assert.True(device.RemainingMemoryMB < device.DeviceMemoryMB);
        Assert.Equal((0, default), (device.DisplayCount, device.MainDisplaySize)); // there is no window
        // A class name that cannot be found leads to the default device instead of an exception.
        Assert.IsType<DeviceInfoDefault>(new DeviceInfoBuilder("No.Such.Class").Build());
        // The instance is static and belongs to a container about to be disposed, so it must not
        // reach the next test.
        DeviceInfo.Reset();
    }

    /// <summary>
    /// Hardware with fixed answers, so the facts derived from it do not depend on the machine. The
    /// version text is the part that varies.
    /// </summary>
    sealed class Laptop(string version) : Hardware
    {
        public override GraphicsCard Graphics =>
            GraphicsCard.None with { Api = GraphicsApi.OpenGLES3, Version = version };
        public override (float, BatteryStatus) Battery => (0.5f, BatteryStatus.Full);
        /// <summary>
        /// A width of 2000 and a height of 1000 at a density of 100 give the physical size of 20 by
        /// 10 expected below.
        /// </summary>
        public override DisplayFacts MainDisplay => new(2000, 1000, 100, 60);
        public override bool HasMouse => false;
        public override bool HasTouch => true;
        public override IReadOnlyList<string> JoystickNames => ["Pad"];
    }

    /// <summary>
    /// The version is the first dotted number, and the feature level is the text inside square
    /// brackets. In the second row the stray closing bracket before the opening one must not upset
    /// the search, so the level is "level 11.1". An opening bracket without its partner gives
    /// "Unknown".
    /// </summary>
    [Theory]
    [InlineData("OpenGL ES 3.2 build", "3.2", "Unknown")]
    [InlineData("Driver ] 11.0 [level 11.1]", "11.0", "level 11.1")]
    [InlineData("no number [", "Unknown", "Unknown")]
    public void The_engines_answers_become_facts(string text, string version, string level)
    {
        // The hardware is static, so the former value is kept to be put back.
        var before = Machine.Hardware;
        Machine.Hardware = new Laptop(text);
        var device = new DeviceInfoDesktop();
        // The facts are gathered while the laptop is still in place, since the device may ask the
        // hardware at each read. A charge of 0.5 becomes 50, and a full battery counts as
        // charging.
        object[] facts =
        [
            device.GraphicsApiName, device.GraphicsApiVersion, device.GraphicsApiFeatureLevel,
            device.DeviceBatteryLevelPercentage, device.DeviceBatteryChargingStatus, device.MainDisplayPhysicalSize,
            .. device.DeviceControllerInfos.Select(one => $"{one.DeviceControllerType} {one.DeviceControllerName}"),
        ];
        // Restored ahead of the assertion, so a mismatch does not leave the laptop behind for
        // other tests.
        Machine.Hardware = before;
        Assert.Equal(
            [
                "open_gl", version, level, 50, BatteryChargingStatus.Charging, new Size(20, 10),
                "Touch Unknown", "GameController Pad",
            ],
            facts);
    }

    /// <summary>
    /// Rows show how loosely typed answers are read. "AMAZON Inc" still counts as Amazon, where the
    /// Google identifier is "Unknown". Sizes need a colon, so "1080x2400" gives an empty size.
    /// Versions accept commas, making "8,1,0" 8.1.0, but "10 / API-29" gives null. In the storage
    /// list, a size may be text, 1 counts as true, and a missing name becomes "Unknown"; an object
    /// in place of a list gives an empty array.
    /// </summary>
    public static TheoryData<string, object?, string, object?> JavaAnswers => new()
    {
        // method, its answer, fact, what is read
        { "Manufacturer", "AMAZON Inc", "ClientId", ClientId.Kindle },
        { "Manufacturer", "Amazon", "GoogleAdvertisingId", "Unknown" },
        { "Manufacturer", "other", "GoogleAdvertisingId", "ad-id" },
        { "Manufacturer", "other", "IsAdTrackingEnabled", TriState.True },
        { "IsTablet", true, "ClientId", ClientId.AndroidTablet },
        { "AreNotificationsDisplayed", "true", "AreNotificationsDisplayed", TriState.True },
        { "AreNotificationsDisplayed", "yes", "AreNotificationsDisplayed", TriState.Unknown },
        { "ThermalState", 3.9, "ThermalState", ThermalState.AndroidSevere },
        { "ThermalState", 7, "ThermalState", ThermalState.Other },
        { "ChargingMode", 0, "DeviceBatteryChargingStatus", BatteryChargingStatus.Discharging },
        { "MainDisplaySize", "1080:2400", "VirtualScreenSize", new Size(1080, 2400) },
        { "MainDisplaySize", "1080x2400", "MainDisplaySize", new Size() },
        { "MainDisplayNotchFrame", "1:2:3:4.5", "MainDisplayNotchFrame", new Rect(1, 2, 3, 4.5f) },
        { "OperatingSystem", "Android OS 12", "OperatingSystemVersion", new Version(12, 0) },
        { "OperatingSystem", "Android OS 8,1,0", "OperatingSystemVersion", new Version(8, 1, 0) },
        { "OperatingSystem", "Android OS 10 / API-29", "OperatingSystemVersion", null },
        { "ScreenDpi", new IOException(), "ScreenDpi", 0.0 },
        { "isGooglePlayServicesAvailable", 0, "GoogleAppSetId", "set-id" },
        { "GetDeviceStorageInfos", "{}", "DeviceStorageInfos", Array.Empty<DeviceStorageInfo>() },
        {
            "GetDeviceStorageInfos", """[{"TotalSizeInBytes":"5000","IsExternal":1}]""",
            "DeviceStorageInfos", new DeviceStorageInfo[] { new("Unknown", "5000", true) }
        },
    };

    [Theory, MemberData(nameof(JavaAnswers))]
    public void The_phones_answers_become_facts(string method, object? answer, string fact, object? expected)
    {
        var java = new DesktopJavaBridge { AdvertisingId = "ad-id" };
        java.Answers["getId"] = () => "set-id";
        // The answer is wrapped in a function, so an exception row throws when the phone asks and
        // not during setup. Answers are in place before the phone is created and initialized, as
        // either step may already ask.
        java.Answers[method] = () => answer is Exception e ? throw e : answer;
        var phone = new DeviceInfoVaeloAndroid(java);
        phone.Initialize();
        // The property comes from the base type, but the call is virtual, so the phone's own
        // override answers.
        Assert.Equal(expected, typeof(DeviceInfoBase).GetProperty(fact)!.GetValue(phone));
    }

    [Fact]
    public void The_desktop_answers_every_question_of_the_phone()
    {
        using var host = new HeadlessHost();
        using var logged = new LogCapture();
        var phone = new DeviceInfoBuilder(typeof(DeviceInfoVaeloAndroid).FullName).Build();
        // The values are dropped on purpose: the loop is there to show that no property throws and
        // that nothing is logged beyond the one entry checked below.
        foreach (var property in typeof(DeviceInfoBase).GetProperties())
            property.GetValue(phone);
        // The desktop's version text is not in the form the phone parser reads, so exactly this
        // complaint is expected.
        Assert.StartsWith("Failed to parse Android version: ", Assert.Single(logged.Take()));
    }
}

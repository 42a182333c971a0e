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
        public int Asked;

        T Answer<T>([CallerMemberName] string asked = "")
        {
            if (asked != fact)
                return default!;
            Asked++;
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
        public override IReadOnlyList<string> AudioDevices => Answer<IReadOnlyList<string>>();
        public override Task<int> CPULoadPercentage() => Answer<Task<int>>();
    }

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
        { "AudioDevices", null, Array.Empty<string>(), 2 },
    };

    [Theory, MemberData(nameof(Answers))]
    public void MissingAnswersAreReplacedAndFixedOnesAskedOnce(string fact, object? answer, object? expected, int asked)
    {
        var device = new ToldDevice(fact, answer);
        var cached = new DeviceInfoCacheDecorator(device);
        var property = typeof(DeviceInfoBase).GetProperty(fact)!;
        Assert.Equal((expected, expected), (property.GetValue(cached), property.GetValue(cached)));
        Assert.Equal(asked, device.Asked);
    }

    [Theory]
    [InlineData(typeof(DeviceInfoWrapper))]
    [InlineData(typeof(DeviceInfoCacheDecorator))]
    public void NoFactOfTheDeviceBehindIsForgotten(Type type) => Assert.Empty(typeof(DeviceInfoBase).GetMethods()
        .Where(fact => fact.IsVirtual && fact.DeclaringType == typeof(DeviceInfoBase) && type.GetMethod(fact.Name)!.DeclaringType == typeof(DeviceInfoBase))
        .Select(fact => fact.Name));

    [Fact]
    public async Task LoadThatCannotBeMeasuredIsMinusOne()
    {
        foreach (var answer in new object[] { new IOException(), Task.FromException<int>(new IOException()), Task.FromResult(-1) })
            Assert.Equal(-1, await new DeviceInfoCacheDecorator(new ToldDevice("CPULoadPercentage", answer)).CPULoadPercentage());
    }

    [Fact]
    public void InstallationKeepsItsIdentifierAndEverybodySharesOneDevice()
    {
        using var host = new HeadlessHost();
        var builder = new Cvk.Builder(new("game", "1.0"));
        builder.Register<CvkDependencyCorePlatform>();
        DeviceInfo.Reset();
        var early = DeviceInfo.Instance.DeviceUniqueIdentifier;
        using var container = builder.Build(true);
        var device = container.Get<DeviceInfoBase>();
        Assert.Same(device, DeviceInfo.Instance);
        Assert.Same(device, DeviceInformation.Get(container).BaseInstance);
        Assert.Equal(early, device.DeviceUniqueIdentifier);
        Assert.True(Guid.TryParse(early, out _));
        Assert.Equal(Engine.DataFolder, device.PersistentDataPath);
        Assert.Equal((FormFactor.Desktop, (1080, 1920)), (device.FormFactor, (device.ScreenWidth, device.ScreenHeight)));

        // Whatever the machine: no fact may throw or be missing.
        foreach (var property in typeof(DeviceInfoBase).GetProperties())
            Assert.NotNull(property.GetValue(device));
        DeviceInfo.Reset();
    }
}

using System.Reflection;
using System.Text.Json;

namespace Corvane.RemoteLog;

/// <summary>A measurement for the remote log.</summary>
public interface IPerformanceMetric
{
    string Metric { get; }
    JsonObject ToJson();
}

/// <summary>
/// Sends each property of its heirs under its name in camel case, those of a base class first. What is not set is sent
/// as null. Numbers are the caller's to write out.
/// </summary>
public abstract class PerformanceMetric(string name) : IPerformanceMetric
{
    public string Metric => name;

    public JsonObject ToJson() => PropertiesOf(GetType()).ToDictionary(
        property => JsonNamingPolicy.CamelCase.ConvertName(property.Name), property => property.GetValue(this));

    static IEnumerable<PropertyInfo> PropertiesOf(Type type) => type == typeof(PerformanceMetric)
        ? []
        : PropertiesOf(type.BaseType!).Concat(type
            .GetProperties(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)
            .OrderBy(property => property.MetadataToken));
}

public abstract class PerformanceMetricWithDeviceInfo(string name) : PerformanceMetric(name)
{
    public string? BuildId { get; set; }
    public string? DeviceManufacturer { get; set; }
    public string? DeviceMemoryMB { get; set; }
    public string? DeviceModel { get; set; }
    public string? DeviceSKU { get; set; }
    public string? DeviceType { get; set; }
    public string? NetworkCarrier { get; set; }
    public string? ErrorCount { get; set; }
    public string? WarningCount { get; set; }
    public string? SessionId { get; set; }
}

public abstract class PerformanceMetricWithLoadTime(string name) : PerformanceMetricWithDeviceInfo(name)
{
    public string? LoadTierId { get; set; }
    public string? LoadDataType { get; set; }
    public string? LoadTimeMS { get; set; }
    public string? SkillLevel { get; set; }
}

public abstract class PerformanceMetricWithLoginFunnel(string name) : PerformanceMetric(name)
{
    public string? Category { get; set; }
    public string? LoginType { get; set; }
    public string? Context { get; set; }
    public string? FunnelStep { get; set; }
}

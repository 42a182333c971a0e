namespace Corvane.Services;

public enum CorvaneServicesEnvironment { Production, Staging, Internal }

/// <summary>What all service clients go by.</summary>
public sealed class ServicesSettings
{
    public const uint DefaultMinimumCompressionLength = 512;

    /// <summary>
    /// Where the services are in each environment, ending in "/". Filled by the program before the game starts.
    /// </summary>
    public static Dictionary<CorvaneServicesEnvironment, string> CorvaneServicesUrls { get; } = [];

    /// <summary>The time-out is in seconds. When one value will not do, none is taken.</summary>
    public ServicesSettings(
        string appId, string serviceUrl, float serviceTimeout, uint? minimumCompressionLength,
        CorvaneServicesEnvironment environment)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(appId, "corvaneAppId");
        checks.NotNull(serviceUrl, "serviceUrl");
        checks.True(serviceTimeout >= 0, "serviceTimeout >= 0f");
        if (!checks.IsSuccessful) return;
        CorvaneAppId = appId;
        CorvaneServiceUrl = serviceUrl;
        ServiceTimeoutTimeSpan = TimeSpan.FromSeconds(serviceTimeout);
        MinimumCompressionLength = minimumCompressionLength;
        CorvaneServicesEnvironment = environment;
    }

    ServicesSettings(Builder builder)
    {
        CorvaneAppId = builder.CorvaneAppId ?? "";
        CorvaneServiceUrl = builder.CorvaneServiceUrl ?? "";
        ServiceTimeoutTimeSpan = builder.ServiceTimeoutTimeSpan;
        ThreadDispatcher = builder.ThreadDispatcher;
        MinimumCompressionLength = builder.MinimumCompressionLength;
        CorvaneServicesEnvironment = builder.CorvaneServicesEnvironment;
        AllowNullHttpResponses = builder.AllowNullHttpResponses;
    }

    public string CorvaneAppId { get; } = "";

    /// <summary>The paths of all requests are appended to it.</summary>
    public string CorvaneServiceUrl { get; } = "";

    /// <summary>How long a request may take; without a positive time it may take for ever.</summary>
    public TimeSpan ServiceTimeoutTimeSpan { get; }
    public float ServiceTimeout => (float)ServiceTimeoutTimeSpan.TotalSeconds;

    /// <summary>Measures the time-out.</summary>
    public ThreadDispatcherBase? ThreadDispatcher { get; }

    /// <summary>From how many bytes on a body is compressed; never when absent.</summary>
    public uint? MinimumCompressionLength { get; set; } = DefaultMinimumCompressionLength;
    public CorvaneServicesEnvironment CorvaneServicesEnvironment { get; set; }

    /// <summary>A success may come without any text.</summary>
    public bool AllowNullHttpResponses { get; }

    public sealed class Builder
    {
        public Builder() { }

        public Builder(ServicesSettings settings)
        {
            CorvaneAppId = settings.CorvaneAppId;
            CorvaneServiceUrl = settings.CorvaneServiceUrl;
            ServiceTimeoutTimeSpan = settings.ServiceTimeoutTimeSpan;
            ThreadDispatcher = settings.ThreadDispatcher;
            MinimumCompressionLength = settings.MinimumCompressionLength;
            CorvaneServicesEnvironment = settings.CorvaneServicesEnvironment;
        }

        public string? CorvaneAppId { get; set; }

        /// <summary>That of the environment when left empty.</summary>
        public string? CorvaneServiceUrl { get; set; }

        /// <summary>Restricts nothing: an address that is given is always taken.</summary>
        public bool AllowCustomServiceUrl { get; set; }
        public TimeSpan ServiceTimeoutTimeSpan { get; set; } = TimeSpan.FromSeconds(10);
        public ThreadDispatcherBase? ThreadDispatcher { get; set; }
        public uint? MinimumCompressionLength { get; set; } = DefaultMinimumCompressionLength;
        public CorvaneServicesEnvironment CorvaneServicesEnvironment { get; set; }
        public bool AllowNullHttpResponses { get; set; }

        public ServicesSettings Build()
        {
            Preconditions.NotNull(CorvaneAppId, "ServicesSettings.CorvaneAppId");
            Preconditions.True(ServiceTimeoutTimeSpan >= TimeSpan.Zero, "ServiceTimeoutTimeSpan is negative.");
            if (string.IsNullOrEmpty(CorvaneServiceUrl))
                CorvaneServiceUrl = CorvaneServicesUrls.GetValueOrDefault(CorvaneServicesEnvironment);
            return new(this);
        }
    }
}

namespace Corvane.RemoteLog;

public sealed class PerformanceMetricComplete() : PerformanceMetricWithLoadTime("complete");
public sealed class PerformanceMetricFirstClick() : PerformanceMetricWithLoadTime("first_click");
public sealed class PerformanceMetricLobby() : PerformanceMetricWithLoadTime("lobby");

namespace Corvane.Core;

public sealed class UploadResult
{
    public bool IsOk { get; set; }
    public string? Message { get; set; }
}

/// <summary>Sends measurements, each as the text of one event.</summary>
public interface ISplunkKpiDataUploader
{
    UploadResult Upload(List<string> splunkEventList);
}

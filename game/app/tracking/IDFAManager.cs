namespace Pictaro.App;

/// <summary>Where a system's answer arrives whether advertisers may follow the player.</summary>
public sealed class IDFAManager : Component
{
    public const string ObjectName = "IDFAGameObject";
    const int Denied = 2, Authorized = 3;

    public static IDFAManager Instance => Scene.Current.Find(ObjectName)!.Get<IDFAManager>()!;

    /// <summary>A desktop has no such question.</summary>
    public void ShowIDFASystemPromptIfApplicable() { }

    public void AppTrackingTransparencyCallback(string status)
    {
        if (StringUtil.ParseInt(status, 0) is not ((Denied or Authorized) and var answer)) return;
        var click = answer == Denied ? "click_no" : "click_yes";
        CvTrackManager.Instance.LogCounter("idfa", 1, "systemprompt", clazz: click);
        CvTrackManager.Instance.LogIosAppTrackingTransparencyConsent();
    }
}

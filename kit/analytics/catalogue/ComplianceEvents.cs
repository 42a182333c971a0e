namespace Corvane.Tracking;

public sealed class CvTrackTermsOfService()
    : CvTrackEvent<CvTrackCount>(new("count.terms_of_service", "1.0.0") { Counter = "TOS" })
{
    public enum EAction { [Wire("view")] View, [Wire("accept")] Accept }

    public EAction Action { set => Carrier.Realm = value.ToWire(); }
    public long? PlayerId { set => Carrier.PlayerId = value; }
}

/*
 * Reports what happens at the age gate. The view and submit events share a base that builds both
 * the event name and Realm from one step word, while the profile and error events stand apart and
 * fill the slots in their own way. Setters write to Carrier at once. The same slot therefore
 * changes meaning between classes: Class is the input type for a step but MaxDob for a profile.
 */
namespace Corvane.Tracking;

/// <summary>What a player does at the age gate.</summary>
public abstract class CvTrackComplianceAgeGateStep : CvTrackRunCount
{
    /// <summary>
    /// The step "submit" gives the name "compliance_age_gate_submit" and the Realm "submit". No
    /// property of the steps writes Realm, so this value stays.
    /// </summary>
    private protected CvTrackComplianceAgeGateStep(string step) : base("compliance_age_gate_" + step) =>
        Carrier.Realm = step;

    public enum EInputType
    {
        [Wire("age")] Age,
        [Wire("birthdate")] Birthdate,
        [Wire("range")] Range,
        [Wire("binary")] Binary,
    }

    public enum EGateType { [Wire("hard")] Hard, [Wire("soft")] Soft }

    public EInputType InputType { set => Carrier.Class = value.ToWire(); }
    public long? ClientId { set => Carrier.ClientId = value; }
    public string? OvraVariant { set => Carrier.Family = value; }
    public EGateType GateType { set => Carrier.Sector = value.ToWire(); }
    public long? PlayerId { set => Carrier.PlayerId = value; }
}

public sealed class CvTrackComplianceAgeGateView() : CvTrackComplianceAgeGateStep("view");

public sealed class CvTrackComplianceAgeGateSubmit() : CvTrackComplianceAgeGateStep("submit")
{
    /// <summary>The members are named after the number that is sent.</summary>
    public enum EComplianceSuccess { ComplianceSuccess_1, ComplianceSuccess_0 }

    public EComplianceSuccess ComplianceSuccess
    {
        // The mapping is spelled out because the enum's own numbers run the other way:
        // ComplianceSuccess_1 is 0 and ComplianceSuccess_0 is 1, so a cast would send the
        // opposite. An undefined value sends 1.
        set => Carrier.Value = value == EComplianceSuccess.ComplianceSuccess_0 ? 0 : 1;
    }
}

public sealed class CvTrackComplianceAgeGateProfile() : CvTrackRunCount("compliance_age_gate_profile")
{
    public string? MaxDob { set => Carrier.Class = value; }
    public long? ClientId { set => Carrier.ClientId = value; }
    public string? MinDob { set => Carrier.Sector = value; }
    public long? PlayerId { set => Carrier.PlayerId = value; }

    /// <summary>The members are named after the number that is sent.</summary>
    public enum EComplianceSuccess { ComplianceSuccess_1, ComplianceSuccess_0 }

    public EComplianceSuccess ComplianceSuccess
    {
        // Maps as the submit event does, but its enum is a separate type, so values of the two
        // can't be exchanged.
        set => Carrier.Value = value == EComplianceSuccess.ComplianceSuccess_0 ? 0 : 1;
    }
}

public sealed class CvTrackComplianceAgeGateError()
    : CvTrackEvent<CvTrackCount>(new("count.compliance_age_gate_error", "1.0.0")
    {
        Counter = "compliance_age_gate_error",
    })
{
    public long? ClientId { set => Carrier.ClientId = value; }
    public string? Action { set => Carrier.Realm = value; }
    public long? PlayerId { set => Carrier.PlayerId = value; }
}

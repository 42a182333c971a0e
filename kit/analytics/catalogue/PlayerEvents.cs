namespace Corvane.Tracking;

public sealed class CvTrackPlayerDemographics()
    : CvTrackEvent<CvTrackDemographic>(new("demographic.player_demographics", "1.0.0"))
{
    public enum EGender { [Wire("other")] Other, [Wire("male")] Male, [Wire("female")] Female }
    public enum ESourceLocation { [Wire("internal")] Internal, [Wire("external")] External }

    public const EGender GenderMale = EGender.Male, GenderFemale = EGender.Female, GenderOther = EGender.Other;
    public const ESourceLocation SourceLocationInternal = ESourceLocation.Internal;
    public const ESourceLocation SourceLocationExternal = ESourceLocation.External;

    public long? Age { set => Carrier.Age = value; }
    public string? City { set => Carrier.City = value; }
    public string? Country { set => Carrier.Country = value; }
    public string? Email { set => Carrier.Email = value; }
    public string? FirstName { set => Carrier.FirstName = value; }
    public EGender Gender { set => Carrier.Gender = value.ToWire(); }
    public string? IP { set => Carrier.IP = value; }
    public string? LastName { set => Carrier.LastName = value; }
    public string? Phone { set => Carrier.Phone = value; }
    public long? PlayerId { set => Carrier.PlayerId = value; }
    public string? State { set => Carrier.State = value; }
    public string? ZipCode { set => Carrier.Zip = value; }

    /// <summary>The default date stands for none.</summary>
    public DateTime BirthDate
    {
        set => Carrier.BirthDate = value == default ? null : StringUtil.ToStringInvariant(value, "yyyy-MM-dd");
    }

    // Where the facts come from. The three travel as one text.
    public string? SourceAppId { private get; set { field = value; WriteChannel(); } }
    public string? SurfaceLocation { private get; set { field = value; WriteChannel(); } }
    public ESourceLocation SourceLocation { private get; set { field = value; WriteChannel(); } }

    void WriteChannel() => Carrier.Channel = string.IsNullOrEmpty(SourceAppId) || string.IsNullOrEmpty(SurfaceLocation)
        ? null
        : $"{SourceAppId}_{SurfaceLocation}_{SourceLocation.ToWire()}";
}

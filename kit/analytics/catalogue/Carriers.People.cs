namespace Corvane.Tracking;

public sealed class CvTrackDemographic(string eventName, string eventVersion) : CvTrackCarrier(eventName, eventVersion)
{
    public long? Age { set => Put("age", value); }
    public long? AgeMax { set => Put("ageMax", value); }
    public long? AgeMin { set => Put("ageMin", value); }
    public string? BirthDate { set => PutUnlessEmpty("birthDate", value); }
    public string? Channel { set => PutUnlessEmpty("channel", value); }
    public string? City { set => Put("city", value); }
    public long? ClientDeviceTs { set => Put("clientDeviceTs", value); }
    public string? Country { set => PutUnlessEmpty("country", value); }
    public string? Education { set => PutUnlessEmpty("education", value); }
    public string? Email { set => PutUnlessEmpty("email", value); }
    public string? EmailStatus { set => PutUnlessEmpty("emailStatus", value); }
    public string? FirstName { set => Put("firstName", value); }
    public string? Gender { set => PutUnlessEmpty("gender", value); }
    public string? IP { set => PutUnlessEmpty("ip", value); }
    public string? IpCountry { set => PutUnlessEmpty("ipCountry", value); }
    public string? LastName { set => Put("lastName", value); }
    public string? Locale { set => PutUnlessEmpty("locale", value); }
    public long? MaxAge { set => Put("max_age", value); }
    public long? MinAge { set => Put("min_age", value); }
    public string? Phone { set => PutUnlessEmpty("phone", value); }
    public string? PictureUrl { set => PutUnlessEmpty("pictureUrl", value); }
    public long? PlayerId { set => Put("playerId", value); }
    public string? State { set => PutUnlessEmpty("state", value); }
    public string? Timezone { set => PutUnlessEmpty("timezone", value); }
    public string? UserName { set => PutUnlessEmpty("userName", value); }
    public string? Zip { set => PutUnlessEmpty("zip", value); }
}

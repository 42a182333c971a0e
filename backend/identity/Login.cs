using System.Net.Mail;

namespace Pictaro.Backend.Identity;

/// <summary>
/// What somebody signs in with: an e-mail address with or without its code, a sign-on token, or the token of the social
/// network.
/// </summary>
sealed record Login(string Type, string Id, string Secret)
{
    public const string Unverified = "EMAIL_UNVERIFIED";
    public const string WithCode = "EMAIL_AUTHCODE";
    public const string SignOn = "SSO";
    public const string Social = "FB";

    public bool IsEmail => Type is Unverified or WithCode;

    public static Login? Read(JsonElement json, string member)
    {
        if (json.Member(member) is not { } found)
            return null;
        var login = new Login(found.Text("type") ?? "", found.Text("id")?.Trim() ?? "", found.Text("secret") ?? "");
        switch (login.Type)
        {
            case Unverified or WithCode when !IsAddress(login.Id):
                throw new IdentityRefusal(400, "cvis.userAccount.invalidEmailAddress", "This is no e-mail address.");
            case Unverified or WithCode or SignOn or Social:
                return login;
            case "AGC" or "GPG" or "GG" or "SIWA" or "LINE":
                throw NoSuchNetwork();
            default:
                throw new IdentityRefusal(400, "cvis.invalid.auth.type", "This way to sign in is not known here.");
        }
    }

    public static Login Require(JsonElement json) =>
        Read(json, "login") ?? throw new IdentityRefusal(400, "cvis.request.malformed", "No login was sent.");

    public static IdentityRefusal NoSuchNetwork() =>
        new(403, "cvis.auth.invalidExtToken", "This back end is connected to no such network.");

    static bool IsAddress(string text) =>
        text.Length <= 254 && !text.Any(char.IsControl) && MailAddress.TryCreate(text, out var address)
            && address.Address == text;
}

/// <summary>A refusal in the form that the identity calls answer with.</summary>
sealed class IdentityRefusal(int status, string category, string message, JsonNode? detail = null) : Exception(message)
{
    public int Status => status;
    public string Category => category;
    public JsonNode? Detail => detail;

    /// <summary>Asks for a mailed code before anything about the account is told or changed.</summary>
    public static IdentityRefusal Challenge(string address) => new(403, "cvis.auth.securityChallenge",
        "Prove that the address is yours.", new JsonObject
        {
            ["security_challenge_options"] = new JsonObject
            {
                ["email_authcode"] = new JsonObject { ["id"] = address, ["label"] = address },
            },
        });
}

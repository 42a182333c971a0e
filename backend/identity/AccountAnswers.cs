/*
 * Builds the JSON that answers identity calls. Created takes the answer of Updated and adds
 * install credentials to it. Updated notes the visit, looks up the person behind the account and
 * issues a game token; only an account with a person also gets the person's details and a sign-on
 * token.
 */
namespace Pictaro.Backend.Identity;

/// <summary>What the identity calls tell of an account, with the tokens that open it.</summary>
sealed class AccountAnswers(Sessions sessions, Clock clock)
{
    public JsonNode Created(Work work, long player, Install? install, string? verification)
    {
        // A new installation's secret has to go out in this answer, since the database keeps only
        // its hash.
        install ??= Accounts.AddInstall(work.Db, player);
        var answer = Updated(work, player, verification);
        answer["install_credentials"] = new JsonObject
        {
            ["id"] = install.Id.ToString(CultureInfo.InvariantCulture),
            ["secret"] = install.Secret,
        };
        return answer;
    }

    public JsonObject Updated(Work work, long player, string? verification)
    {
        Accounts.Seen(work.Db, player);
        var person = Accounts.PersonOf(work.Db, player);
        // A guest has no login methods. A person without an address can only have come by the
        // social network; otherwise it counts whether the address is verified.
        var methods = person is null
            ? ""
            : person.Email is null ? Login.Social : person.Verified ? Login.WithCode : Login.Unverified;
        var answer = new JsonObject
        {
            ["game_account"] = GameAccount(work.App, player),
            ["cvis_token"] = Token(sessions.Issue(work.Db, Sessions.GameToken, player, methods), withExpiry: true),
        };
        if (person is not null)
        {
            answer["user_account"] = UserAccount(person);
            // A held token is used again only if it belongs to this very person and has not
            // expired. It then keeps its own methods, and those worked out above go only into a
            // new one.
            answer["sso_token"] = Token(SignOn(work, person, methods), withExpiry: false);
        }
        if (verification is not null)
            answer["verification_method"] = verification;
        return answer;
    }

    /// <summary>
    /// The sign-on token that the caller holds, when it is good; it can't be told again from its hash.
    /// </summary>
    IssuedToken SignOn(Work work, Person person, string methods) =>
        work.Json.Text("sso_token") is { } held
            && Sessions.Find(work.Db, Sessions.SignOnToken, held) is var (owner, token)
            && owner == person.Id && token.Expires > clock.Now
            ? token
            : sessions.Issue(work.Db, Sessions.SignOnToken, person.Id, methods);

    static JsonObject Token(IssuedToken token, bool withExpiry)
    {
        var json = new JsonObject
        {
            ["token"] = token.Text,
            ["issued_at"] = token.Issued.ToString(CultureInfo.InvariantCulture),
        };
        if (withExpiry)
            json["expires_at"] = token.Expires.ToString(CultureInfo.InvariantCulture);
        // Empty methods, as a guest has, give an empty array and not one that holds an empty
        // string.
        json["auth_context"] = token.Methods == "" ? [] : new JsonArray(token.Methods);
        return json;
    }

    public static JsonObject GameAccount(int app, long player) => new()
    {
        ["app_id"] = app,
        ["player_id"] = player.ToString(CultureInfo.InvariantCulture),
        ["active"] = true,
        ["logins"] = new JsonArray(),
    };

    /// <summary>
    /// Members for the address and the social login are left out, not set to null, where the person
    /// has none.
    /// </summary>
    public static JsonObject UserAccount(Person person)
    {
        var json = new JsonObject { ["id"] = person.Id.ToString(CultureInfo.InvariantCulture), ["name"] = "" };
        if (person.Email is not null)
            json["email"] = new JsonObject
            {
                ["id"] = person.Email,
                ["verified"] = person.Verified,
                ["marketing_opt_in"] = person.Marketing,
            };
        // Tells only that a social identity is linked, not which one.
        if (person.Social is not null)
            json["facebook"] = new JsonObject { ["verified"] = true };
        return json;
    }
}

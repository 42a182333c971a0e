/*
 * Answers the HTTP calls that create, recover, link, renew and abandon game accounts. Map ties
 * each route to a method that takes a Work and returns the data of the answer; Answer reads the
 * request, runs that method inside one database change and wraps its result or refusal in the
 * common JSON form. Create and Attach look a login up with Find, then let Prove demand a code for
 * a known person or Welcome save an unknown one. The signed-in methods begin with OwnInstall,
 * which ties the sent credentials to the session. Changing an address takes UpdateEmail first and
 * ConfirmEmail second, joined by newAddresses.
 */
using System.Net;

namespace Pictaro.Backend.Identity;

/// <summary>What a call works with; everything it changes is changed together or not at all.</summary>
sealed record Work(Connection Db, JsonElement Json, int App, long Caller, Call Call)
{
    public IPAddress Computer => Call.Computer;
}

/// <summary>
/// Accounts, tokens and mailed codes. Every answer, also a refusal, has one form whose "http_code" says how it went.
/// Nothing about an account is told or changed before its address is proved by a code.
/// </summary>
sealed class IdentityCalls(ServerContext server)
{
    /// <summary>
    /// The address each person has asked to change to, by person id. It is held in memory only, so
    /// after a restart ConfirmEmail answers 410 until the change is asked for again.
    /// </summary>
    readonly Dictionary<long, string> newAddresses = [];

    readonly AccountAnswers answers = new(server.Sessions, server.Clock);

    Codes Codes => server.Codes;

    public void Map(Routes routes)
    {
        // Work run through Open sees a Caller of 0, so it has to learn whom it serves from the
        // login or the install credentials in the request.
        void Open(Action<string, Func<Call, Task>> method, string path, Func<Work, JsonNode?> work) =>
            method(path, call => Answer(call, work, signedIn: false));
        void SignedIn(Action<string, Func<Call, Task>> method, string path, Func<Work, JsonNode?> work) =>
            method(path, call => Answer(call, work, signedIn: true));

        const string app = "/cvis/v2/app/{app}";
        Open(routes.Post, app + "/account/create", Create);
        Open(routes.Post, app + "/account/recover", Recover);
        Open(routes.Post, app + "/account/recover_with_credentials", RecoverWithCredentials);
        Open(routes.Post, app + "/account/abandon", Abandon);
        Open(routes.Post, app + "/token/refresh/v2", Refresh);
        Open(routes.Put, app + "/account/info", Info);
        Open(routes.Put, app + "/user_account/exists",
            work => new JsonObject { ["user_account_exists"] = Find(work.Db, Login.Require(work.Json)) is not null });
        // Differs from user_account/exists for a person to whom no account is linked: that call
        // answers true, this one false.
        Open(routes.Put, app + "/account/game_account/exists", work => new JsonObject
        {
            ["game_account_exists"] = Find(work.Db, Login.Require(work.Json)) is { } person
                && Accounts.OfPerson(work.Db, person.Id) is not null,
        });
        SignedIn(routes.Put, app + "/account/attach", Attach);
        SignedIn(routes.Put, app + "/account/detach", Detach);
        SignedIn(routes.Put, app + "/user_account/email/update", UpdateEmail);
        SignedIn(routes.Post, app + "/user_account/email/confirm_update", ConfirmEmail);
        Open(routes.Post, "/cvis/v3/app/{app}/auth_code/request", RequestCode);

        string[] notForPlayers =
        [
            "/cvis/v1/token/impersonate", app + "/accounts", app + "/migrate", app + "/recoverAndMigrate",
            app + "/rollback",
        ];
        // These go through Open like the others, so that the refusal comes in the usual JSON form
        // and is written to the journal.
        foreach (var closed in notForPlayers)
            Open(routes.Post, closed,
                _ => throw new IdentityRefusal(403, "cvis.auth.accessDenied", "This is closed to players."));

        // Only the network that gave a code can say whose it is, and a token for an unchecked one would prove nothing.
        routes.Get("/issuetoken", call => Refuse(call, Login.NoSuchNetwork()));
    }

    /// <summary>
    /// Runs one call from request to answer. Everything that may refuse stands inside the try, so
    /// the session, the body and the work itself all end in the same form of answer.
    /// </summary>
    async Task Answer(Call call, Func<Work, JsonNode?> work, bool signedIn)
    {
        try
        {
            // NumberStyles.None takes bare digits only: "12" passes, while "+12", " 12" and
            // 2147483648, which overflows an int, are answered with 400. An empty id is let
            // through and leaves app at 0.
            if (!int.TryParse(call.Route("app"), NumberStyles.None, CultureInfo.InvariantCulture, out var app)
                && call.Route("app") != "")
                throw new IdentityRefusal(400, "cvis.request.invalidAppId", "This is no application id.");
            var caller = signedIn ? call.Caller.Player : 0;
            var json = await call.Json();
            // The answer is sent only after the change has been awaited, so success is not
            // reported for work that threw. Codes and newAddresses live in memory and are no part
            // of the database change.
            var data = await call.ChangeInAnyCase(db => work(new Work(db, json, app, caller, call)));
            await call.Answer(
                new JsonObject { ["success"] = true, ["http_code"] = 200, ["status_code"] = 0, ["data"] = data });
        }
        catch (IdentityRefusal refusal)
        {
            await Refuse(call, refusal);
        }
        catch (Refusal refusal)
        {
            // A bad session is told in the headers as well, where every call's answer is watched for it.
            call.Http.Response.Headers["ERROR-CATEGORY"] = refusal.Category;
            call.Http.Response.Headers["ERROR-MESSAGE"] = refusal.Message;
            // The body speaks in this protocol's categories, while the headers keep the refusal's
            // own. A Refusal with status 404, for example, is sent with status 404 but the
            // category "cvis.request.malformed"; only 503 keeps its category in both places.
            var category = refusal.Status switch
            {
                403 => "cvis.auth.invalidToken",
                503 => refusal.Category,
                _ => "cvis.request.malformed",
            };
            await Refuse(call, refusal.Status, category, refusal.Message, null);
        }
    }

    Task Refuse(Call call, IdentityRefusal refusal)
    {
        server.Journal.Write($"{call.Http.Request.Path}: {refusal.Category}");
        return Refuse(call, refusal.Status, refusal.Category, refusal.Message, refusal.Detail);
    }

    static Task Refuse(Call call, int status, string category, string message, JsonNode? detail)
    {
        // A JsonNode can have only one parent, so the detail is cloned before it is put into this
        // tree.
        var error = new JsonObject
        {
            ["code"] = status,
            ["category"] = category,
            ["message"] = message,
            ["detail"] = detail?.DeepClone(),
        };
        var answer = new JsonObject
        {
            ["success"] = false,
            ["http_code"] = status,
            ["status_code"] = status,
            ["error_data"] = error,
        };
        return call.Answer(answer, status);
    }

    /// <summary>
    /// Without a login the account is made for no person, and only the install credentials lead to
    /// it. With one, the person is found and proved, or newly welcomed, before the account is
    /// linked to him.
    /// </summary>
    JsonNode Create(Work work)
    {
        work.Call.Share?.TakePlayer(work.Db);
        if (Login.Read(work.Json, "login") is not { } login)
            return answers.Created(work, server.Accounts.Create(work.Db, null), null, null);
        var person = Find(work.Db, login);
        var askForCode = false;
        if (person is not null)
            person = Prove(work, login, person);
        else if (login.Type == Login.SignOn)
            throw new IdentityRefusal(403, "cvis.sso.invalid", "The sign-on token is not valid.");
        else
            (person, askForCode) = Welcome(work, login, null);
        // Asked only after Prove, so whoever names a known address without its code gets the
        // challenge and not this 409. A person who has no account passes and gets one.
        if (Accounts.OfPerson(work.Db, person.Id) is not null)
            throw new IdentityRefusal(409, "cvis.account.exists", "This login has an account already.");
        return answers.Created(work, server.Accounts.Create(work.Db, person.Id), null, askForCode ? "code" : null);
    }

    JsonNode Recover(Work work)
    {
        var login = Login.Require(work.Json);
        var person = Find(work.Db, login) ?? throw NoAccount();
        person = Prove(work, login, person);
        return answers.Created(work, Accounts.OfPerson(work.Db, person.Id) ?? throw NoAccount(), null, null);
    }

    JsonNode RecoverWithCredentials(Work work)
    {
        // Install credentials alone are enough unless the account has a verified address. Then the
        // answer is a challenge even if the request carries a proof, because this method does not
        // read one; Refresh and Prove do.
        var (player, install) = Hold(work);
        return Accounts.PersonOf(work.Db, player) is { Verified: true, Email: { } email }
            ? throw IdentityRefusal.Challenge(email)
            : answers.Created(work, player, install, null);
    }

    /// <summary>
    /// The installation gives the account up. When it was the last way to it, the player has left, unless a copy of its
    /// credentials is used again.
    /// </summary>
    JsonNode? Abandon(Work work)
    {
        // Looks the install up directly and not through Hold, which would take the account back at
        // the very moment it is given up.
        var (player, install) = Accounts.ByInstall(work.Db, work.Json);
        // Must come before CanBeReached, so that the question is about the ways that remain
        // without this install.
        Accounts.GiveUp(work.Db, install);
        if (!Accounts.CanBeReached(work.Db, player))
        {
            // Whoever has named himself there is somebody else.
            var himself = server.Documents.Find(player) is { IsNameless: false }
                ? null
                : work.Json.Number("next_player");
            // The next_player of the request counts only if the player's document is missing or
            // nameless; otherwise himself is null. That is settled before the document is
            // abandoned.
            server.Documents.Abandon(work.Db, player);
            server.Records.EndAbandoned(work.Db, player, server.HasOnlyLookedIn(work.Db, player), himself);
            Sessions.Revoke(work.Db, player);
            // Waits for the commit, so that nobody is signed out for a change that did not come
            // about.
            work.Db.AfterCommit(() => server.SignOut(player));
        }
        return null;
    }

    /// <summary>Whoever has given the account up and signs in all the same has it again.</summary>
    (long Player, Install Install) Hold(Work work)
    {
        // The documents are returned only if TakeBack says that the install had been given up; for
        // any other install this is a plain lookup.
        var held = Accounts.ByInstall(work.Db, work.Json);
        if (Accounts.TakeBack(work.Db, held.Install))
            server.Documents.Return(work.Db, held.Player);
        return held;
    }

    JsonNode Refresh(Work work)
    {
        var (player, _) = Hold(work);
        // The token may have expired long ago and been forgotten. One that is known must be this account's.
        if (work.Json.Text("token") is { Length: > 0 } token
            && Sessions.Find(work.Db, Sessions.GameToken, token) is var (owner, _) && owner != player)
            throw new IdentityRefusal(403, "cvis.token.invalid", "The token belongs to another account.");
        // The pattern does not match null, so a request without a proof skips this block and is
        // renewed by its install credentials alone.
        if (Proof(work.Json) is var (address, code))
        {
            Codes.Check(address, work.Computer, code);
            // A good code proves only its own address. Without this comparison, a code for one
            // address could verify the account of somebody with another.
            if (Accounts.PersonOf(work.Db, player) is not { } person
                || !address.Equals(person.Email, StringComparison.OrdinalIgnoreCase))
                throw new IdentityRefusal(403, "cvis.auth.codeInvalid", "The code is for another address.");
            Accounts.Verify(work.Db, person);
            Codes.Use(address);
        }
        return answers.Updated(work, player, null);
    }

    /// <summary>Serves also to try a typed code, so it leaves the code good and says nothing without one.</summary>
    JsonNode Info(Work work)
    {
        var login = Login.Require(work.Json);
        // An e-mail login needs its code here even if its type is EMAIL_UNVERIFIED: Check refuses
        // an empty secret, since a code has six digits. The other types are settled by their token
        // in Find.
        if (login.IsEmail)
            Codes.Check(login.Id, work.Computer, login.Secret);
        var person = Find(work.Db, login)
            ?? (login.IsEmail ? Accounts.PersonByTypedEmail(work.Db, login.Id) : null)
            ?? throw NoAccount();
        var player = Accounts.OfPerson(work.Db, person.Id) ?? throw NoAccount();
        return new JsonObject
        {
            ["game_account"] = AccountAnswers.GameAccount(work.App, player),
            ["user_account"] = AccountAnswers.UserAccount(person),
        };
    }

    JsonNode Attach(Work work)
    {
        // Cases are refused before anything is written. What gets through is a login nobody has,
        // which Welcome gives to the caller's person or a new one, or a proved login whose person
        // has no account, for a caller who has no person yet.
        var install = OwnInstall(work);
        var login = Login.Require(work.Json);
        var own = Accounts.PersonOf(work.Db, work.Caller);
        var person = Find(work.Db, login);
        if (person is null && login.Type == Login.SignOn)
            throw new IdentityRefusal(403, "cvis.sso.invalid", "The sign-on token is not valid.");
        // Attaching what is attached already succeeds without a code and without a change, so a
        // repeated request does no harm.
        if (own is not null && own.Id == person?.Id)
            return answers.Updated(work, work.Caller, null);
        if (own?.Social is not null && person is null && login.Type == Login.Social)
            throw new IdentityRefusal(409, "cvis.userAccount.facebookAlreadyAttached",
                "This account has another identity.");
        if (own?.Email is { } email && person is null && login.IsEmail
            && !login.Id.Equals(email, StringComparison.OrdinalIgnoreCase))
            throw new IdentityRefusal(409, "cvis.userAccount.emailAlreadyAttached",
                "This account has another e-mail address.");

        var askForCode = false;
        if (person is null)
            (person, askForCode) = Welcome(work, login, own);
        else
        {
            person = Prove(work, login, person);
            var taken = Accounts.OfPerson(work.Db, person.Id);
            // Names the account the login belongs to, or the person's id if he has no account.
            var detail =
                new JsonObject { ["game_account_id"] = (taken ?? person.Id).ToString(CultureInfo.InvariantCulture) };
            if (own is not null)
                throw new IdentityRefusal(409, "cvis.cvua.loginAttachedToDifferentUserAccount",
                    "The login belongs to somebody else.", detail);
            if (taken is not null)
                throw new IdentityRefusal(409, "cvis.account.extLoginAttachedToDifferentAccount",
                    "The login has another account.", detail);
        }
        // If the caller had a person already, Welcome has kept that id and this writes the same
        // value again.
        work.Db.Run("UPDATE accounts SET person = $1 WHERE player = $2", person.Id, work.Caller);
        // ForgetFormerPasswords runs only for a social login. If it returns true, the other
        // installs and sessions are ended, while the install and session of this request are
        // spared.
        if (login.Type == Login.Social && SocialNetwork.ForgetFormerPasswords(work.Db, work.Caller))
        {
            Accounts.EndOthers(work.Db, work.Caller, install);
            Sessions.RevokeOthers(work.Db, work.Call.Caller, person.Id);
            work.Db.AfterCommit(() => server.SignOut(work.Caller));
        }
        server.Documents.Introduce(work.Db, work.Caller);
        return answers.Updated(work, work.Caller, askForCode ? "code" : null);
    }

    /// <summary>From now on the login does not open the account any more.</summary>
    JsonNode Detach(Work work)
    {
        // Called for its check alone: it throws if the credentials are not the caller's.
        OwnInstall(work);
        if (Login.Require(work.Json).Type != Login.Social)
            throw new IdentityRefusal(400, "cvis.invalid.auth.type", "An account does not let go of such a login.");
        Accounts.LetGoOfSocial(work.Db, work.Caller);
        server.Documents.Introduce(work.Db, work.Caller);
        return answers.Updated(work, work.Caller, null);
    }

    /// <summary>Mails a code to the new address. The call has no data to answer with.</summary>
    JsonNode? UpdateEmail(Work work)
    {
        OwnInstall(work);
        var login = Login.Require(work.Json);
        var person = Accounts.PersonOf(work.Db, work.Caller)
            ?? throw new IdentityRefusal(404, "cvis.userAccount.emailNotFound", "This account has no e-mail address.");
        // Comes before the mail, so that no code goes out for an address that could not be taken
        // over.
        if (Accounts.PersonByEmail(work.Db, login.Id) is { } other && other.Id != person.Id)
            throw new IdentityRefusal(409, "cvis.cvua.exists", "The address belongs to another account.");
        Codes.Mail(login.Id, work.Computer, work.Json.Text("locale"));
        // Noted only once Mail has returned, since it throws when too many codes were asked for. A
        // later request replaces the address; the person's stored one stays until ConfirmEmail.
        newAddresses[person.Id] = login.Id;
        return null;
    }

    JsonNode ConfirmEmail(Work work)
    {
        OwnInstall(work);
        var login = Login.Require(work.Json);
        var person = Accounts.PersonOf(work.Db, work.Caller);
        if (person is null || !newAddresses.TryGetValue(person.Id, out var address)
            || !address.Equals(login.Id, StringComparison.OrdinalIgnoreCase))
            throw new IdentityRefusal(410, "cvis.userAccount.emailUpdateRequestExpired", "Ask for the change again.");
        Codes.Check(address, work.Computer, login.Secret);
        // Asked again, because somebody else may have taken the address since UpdateEmail looked.
        if (Accounts.PersonByEmail(work.Db, address) is { } other && other.Id != person.Id)
            throw new IdentityRefusal(409, "cvis.cvua.exists", "The address belongs to another account.");
        work.Db.Run("UPDATE people SET email = $1, verified = 1 WHERE id = $2", address, person.Id);
        // The entry in newAddresses stays, so the same request sent again within the code's last
        // minute passes once more.
        Codes.Use(address);
        return answers.Updated(work, work.Caller, null);
    }

    JsonNode RequestCode(Work work)
    {
        var login = Login.Require(work.Json);
        if (!login.IsEmail)
            throw new IdentityRefusal(400, "cvis.invalid.auth.type", "Codes are mailed to e-mail addresses only.");
        if (work.Json.Text("context") == "VERIFY" && Accounts.PersonByEmail(work.Db, login.Id) is { Verified: true })
            throw new IdentityRefusal(409, "cvis.userAccount.emailAlreadyVerified", "The address is verified already.");
        Codes.Mail(login.Id, work.Computer, work.Json.Text("locale"));
        return new JsonObject { ["method"] = "code" };
    }

    /// <summary>Whom a login names. A token names its holder and proves it at once.</summary>
    Person? Find(Connection db, Login login)
    {
        // Naming an address proves nothing, so callers that go on to act for the person must have
        // the code checked, by Prove or by Codes.Check.
        if (login.IsEmail)
            return Accounts.PersonByEmail(db, login.Id);
        if (login.Type == Login.Social)
            return Accounts.PersonBySocial(db, server.Social.Verify(db, login.Secret));
        // An expired sign-on token names nobody, just like an unknown one: Create and Attach then
        // answer 403, Recover and Info 404.
        return Sessions.Find(db, Sessions.SignOnToken, login.Secret) is var (owner, token)
            && token.Expires > server.Clock.Now
            ? Accounts.PersonById(db, owner)
            : null;
    }

    /// <summary>Demands the mailed code, typed with the login or as the answer to a challenge.</summary>
    Person Prove(Work work, Login login, Person person)
    {
        if (!login.IsEmail)
            return person;
        // A secret typed with the login goes first, and if it is wrong the challenge's answer is
        // not tried. That answer counts only for the same address, whatever its case; with
        // neither, the challenge is thrown.
        if (login.Secret.Length > 0)
            Codes.Check(login.Id, work.Computer, login.Secret);
        else if (Proof(work.Json) is var (address, code)
            && address.Equals(login.Id, StringComparison.OrdinalIgnoreCase))
            Codes.Check(address, work.Computer, code);
        else
            throw IdentityRefusal.Challenge(login.Id);
        // Cuts the code's life to 60 seconds at most: one with 400 seconds left keeps 60, one with
        // 20 left keeps 20.
        Codes.Use(login.Id);
        return person;
    }

    /// <summary>
    /// Gives a login that nobody has to this person, or to a new one. An address is verified when the code came along;
    /// otherwise a code is mailed that may be typed later.
    /// </summary>
    (Person Person, bool AskForCode) Welcome(Work work, Login login, Person? person)
    {
        // A new person has only an id at this point and is stored by Save below, so a refused code
        // or mail leaves no row behind.
        person ??= new Person(work.Db.Next("id"), null, false, false, null);
        if (login.Type == Login.Social)
        {
            // The caller is 0 when Create comes here, because its route is open, and the signed-in
            // player when Attach does.
            var identity = server.Social.Claim(work.Db, login.Secret, work.Caller);
            return (Accounts.Save(work.Db, person with { Social = identity }), false);
        }
        var proved = login.Type == Login.WithCode;
        if (proved)
        {
            Codes.Check(login.Id, work.Computer, login.Secret);
            Codes.Use(login.Id);
        }
        else
            Codes.Mail(login.Id, work.Computer, work.Json.Text("locale"));
        // With EMAIL_AUTHCODE the person is saved as verified and AskForCode is false. With
        // EMAIL_UNVERIFIED it is the other way round, and the caller puts "code" into the answer.
        return (Accounts.Save(work.Db, person with { Email = login.Id, Verified = proved }), !proved);
    }

    /// <summary>
    /// Null means that no proof of this type was sent. A missing id or secret becomes empty text,
    /// so an incomplete proof is still returned as one and not passed over.
    /// </summary>
    static (string Address, string Code)? Proof(JsonElement json) =>
        json.Member("security_challenge_login") is { } proof && proof.Text("type") == Login.WithCode
            ? (proof.Text("id") ?? "", proof.Text("secret") ?? "")
            : null;

    /// <summary>
    /// A session for one account together with the install credentials of another is refused, so a
    /// signed-in call needs both for the same player.
    /// </summary>
    static Install OwnInstall(Work work) =>
        Accounts.ByInstall(work.Db, work.Json) is var (player, install) && player == work.Caller
            ? install
            : throw new IdentityRefusal(403, "cvis.auth.invalidAccountCredentials",
                "The install credentials belong to another account.");

    static IdentityRefusal NoAccount() => new(404, "cvis.account.accountNotFound", "There is no such account.");
}

namespace Corvane.Account;

// None of these prints its secret or an address: errors carry them into the log.

/// <summary>A login with what proves it: a code, a token, or nothing yet.</summary>
public sealed record LoginCredentials(AuthenticationMethod Type, string? Identifier, string? Secret)
    : IIdentityRecord<LoginCredentials>
{
    public JsonObject ToJson() => new() { ["type"] = Type.ToServiceString(), ["id"] = Identifier, ["secret"] = Secret };

    public static LoginCredentials? Parse(JsonObject? json) => json is null
        ? null
        : new(IdentityServiceUtils.ToAuthenticationMethod(json.Text("type")) ?? default, json.Text("id"),
            json.Text("secret"));

    public override string ToString() => Type.ToString();
}

/// <summary>The proof that this installation holds an account. Whoever has it is the player.</summary>
public sealed record InstallCredentials(long Identifier, string Secret) : IIdentityRecord<InstallCredentials>
{
    public static readonly InstallCredentials None = new(0, "");

    public JsonObject ToJson() => new() { ["id"] = StringUtil.ToStringInvariant(Identifier), ["secret"] = Secret };

    public static InstallCredentials? Parse(JsonObject? json) =>
        json is null ? null : new(json.Id("id"), json.Text("secret") ?? "");

    public override string ToString() => "Installation " + StringUtil.ToStringInvariant(Identifier);
}

/// <summary>The answer to a security challenge.</summary>
public sealed record SecurityLoginCredentials(SecurityLoginType Type, string? Identifier, string? Secret)
    : IIdentityRecord<SecurityLoginCredentials>
{
    public JsonObject ToJson() => new() { ["type"] = Type.ToServiceString(), ["id"] = Identifier, ["secret"] = Secret };

    public static SecurityLoginCredentials? Parse(JsonObject? json) => json is null
        ? null
        : new(IdentityServiceUtils.ToSecurityLoginType(json.Text("type")) ?? default, json.Text("id"),
            json.Text("secret"));

    public override string ToString() => Type.ToString();
}

/// <summary>The ways in which a security challenge may be answered.</summary>
public sealed record SecurityChallengeInfo(
    SecurityChallengeInfo.Option? FacebookId, SecurityChallengeInfo.Option? EmailAuthId,
    SecurityChallengeInfo.Option? EmailPasswordId, SecurityChallengeInfo.Option? Captcha)
    : IIdentityRecord<SecurityChallengeInfo>
{
    public sealed record Option(string? Id, string? Label) : IIdentityRecord<Option>
    {
        public JsonObject ToJson() => new() { ["id"] = Id, ["label"] = Label };

        public static Option? Parse(JsonObject? json) => json is null ? null : new(json.Text("id"), json.Text("label"));

        public override string ToString() => "offered";
    }

    public JsonObject ToJson() => new JsonObject()
        .With("facebook", FacebookId?.ToJson())
        .With("email_authcode", EmailAuthId?.ToJson())
        .With("email_password", EmailPasswordId?.ToJson())
        .With("captcha", Captcha?.ToJson());

    public static SecurityChallengeInfo? Parse(JsonObject? json) => json is null ? null : new(
        Option.Parse(json.Object("facebook")), Option.Parse(json.Object("email_authcode")),
        Option.Parse(json.Object("email_password")), Option.Parse(json.Object("captcha")));

    /// <summary>Reads them out of an error's detail. An unreadable one offers nothing.</summary>
    public static SecurityChallengeInfo ParseUnwrapping(string? detail) =>
        Unwrap(Json.Deserialize(detail) as JsonObject);

    public static SecurityChallengeInfo ParseUnwrapping(JsonReader reader) => Unwrap(reader.ReadRecord());

    static SecurityChallengeInfo Unwrap(JsonObject? json) =>
        Parse(json.GetDictionaryOrDefault("security_challenge_options"))!;
}

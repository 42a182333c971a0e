namespace Corvane.Account;

// None of these prints its secret or an address: errors carry them into the log.

/// <summary>A login with what proves it: a code, a token, or nothing yet.</summary>
public sealed record LoginCredentials(AuthenticationMethod Type, string? Identifier, string? Secret)
{
    public JsonObject ToJson() => new() { ["type"] = Type.ToServiceString(), ["id"] = Identifier, ["secret"] = Secret };

    public override string ToString() => Type.ToString();
}

/// <summary>The proof that this installation holds an account. Whoever has it is the player.</summary>
public sealed record InstallCredentials(long Identifier, string Secret)
{
    public static readonly InstallCredentials None = new(0, "");

    public JsonObject ToJson() => new() { ["id"] = StringUtil.ToStringInvariant(Identifier), ["secret"] = Secret };

    public static InstallCredentials? Parse(JsonObject? json) => json is null ? null : new(json.Id("id"), json.Text("secret") ?? "");

    public override string ToString() => "Installation " + StringUtil.ToStringInvariant(Identifier);
}

/// <summary>The answer to a security challenge.</summary>
public sealed record SecurityLoginCredentials(SecurityLoginType Type, string? Identifier, string? Secret)
{
    public JsonObject ToJson() => new() { ["type"] = Type.ToServiceString(), ["id"] = Identifier, ["secret"] = Secret };

    public override string ToString() => Type.ToString();
}

/// <summary>The ways in which a security challenge may be answered.</summary>
public sealed record SecurityChallengeInfo(
    SecurityChallengeInfo.Option? FacebookId, SecurityChallengeInfo.Option? EmailAuthId,
    SecurityChallengeInfo.Option? EmailPasswordId, SecurityChallengeInfo.Option? Captcha)
{
    public sealed record Option(string? Id, string? Label)
    {
        public static Option? Parse(JsonObject? json) => json is null ? null : new(json.Text("id"), json.Text("label"));

        public override string ToString() => "offered";
    }

    /// <summary>Reads them out of an error's detail. An unreadable one offers nothing.</summary>
    public static SecurityChallengeInfo ParseUnwrapping(string? detail)
    {
        var options = (Json.Deserialize(detail) as JsonObject).GetDictionaryOrDefault("security_challenge_options");
        return new(Read("facebook"), Read("email_authcode"), Read("email_password"), Read("captcha"));

        Option? Read(string key) => Option.Parse(options.Object(key));
    }
}

/*
 * Checks how `IdentityService` reads the data part of an answer: numbers too long for a double,
 * and data that is no object at all. `Answered` wraps the given text in a successful reply and
 * runs one call of a new service against it.
 */
using Corvane.Account;
using Corvane.Core;
using Corvane.Runtime;
using Kit.Tests.Services;

namespace Kit.Tests.Account;

public sealed class IdentityAnswerTests : ServiceTest
{
    static readonly LoginCredentials login = new(AuthenticationMethod.CorvaneEmailUnverified, "zoe@example.org", null);

    [Fact]
    public void An_id_that_comes_as_a_number_keeps_every_digit()
    {
        var account = Answered("""{"cvid":9007199254740993,"other":1e300}""", Rollback);
        // The number is 2^53 + 1; read through a double it would end in 992.
        Assert.Equal(9007199254740993, account.SuccessValue!.Id.Value);
    }

    [Theory]
    [InlineData("null")]
    [InlineData("7")]
    public void What_is_no_object_gives_the_default_but_never_an_account(string data)
    {
        // Yes-or-no calls take unusable data as their default, but a call that owes an account
        // must fail.
        Assert.Null(UserAccount.Parse(new JsonReader(data)));
        var exists = Answered(data, service => service.UserAccountExists(login));
        Assert.True(exists is { IsSuccessful: true, SuccessValue: false });
        Assert.True(Answered(data, service => service.RequestAuthCode(login, null)).IsSuccessful);
        Assert.Equal("Failed to parse result.", Answered(data, Rollback).ErrorValue!.Message);
    }

    static Task<Result<Vovad5Account, IdentityServiceError>> Rollback(IdentityService service) =>
        service.RollbackCVISToVovad5("token", null);

    T Answered<T>(string data, Func<IdentityService, Task<T>> ask)
    {
        Reply = $$"""{"http_code":200,"data":{{data}}}""";
        return Wait(() => ask(new(Client, ServiceEnvironment.Production)));
    }
}

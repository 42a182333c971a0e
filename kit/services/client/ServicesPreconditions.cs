/*
 * Checks that a client is signed in the way an operation needs, and that the user id fits that
 * way. The methods of the first class each make one check and return its outcome. The extension
 * methods run the same checks and pass the outcome on to the caller's collection, as OVRAService
 * does before it builds a request.
 */
namespace Corvane.Services;

/// <summary>Whether the client may speak for whom an operation is about, before anything is sent.</summary>
public static class ServicesPreconditions
{
    public static PreconditionsResult HasUserAuth(ServiceClientBase? serviceClient) =>
        Preconditions.CheckForFailure(serviceClient?.HasUserAuth == true, "serviceClient has user auth.");

    public static PreconditionsResult HasInternalAuth(ServiceClientBase? serviceClient) =>
        Preconditions.CheckForFailure(serviceClient?.HasInternalAuth == true, "serviceClient has internal auth.");

    public static PreconditionsResult HasUserOrInternalAuth(ServiceClientBase? serviceClient)
    {
        var checks = new MultiPreconditions();
        // The flags are read only after this has passed, since they cannot be read from a null
        // client.
        if (checks.NotNull(serviceClient, "serviceClient"))
            checks.CheckForFailure(Preconditions.CheckForFailure(
                serviceClient!.HasUserAuth || serviceClient.HasInternalAuth,
                "serviceClient has user or internal auth."));
        return checks.AsPreconditionsResult;
    }

    /// <summary>A player speaks only for himself, the application only for a player who is named.</summary>
    public static PreconditionsResult HasUserOrInternalAuth<TId>(ServiceClientBase? serviceClient, TId? id)
        where TId : struct
    {
        var checks = new MultiPreconditions();
        if (!checks.CheckForFailure(HasUserOrInternalAuth(serviceClient))) return checks.AsPreconditionsResult;
        // User auth decides first, so a client with both kinds counts as a player and must give no
        // id. With an id of null the player passes and the application fails; with an id that is
        // set it is the other way round.
        if (serviceClient!.HasUserAuth) checks.NullStruct(id);
        else checks.NotNullStruct(id);
        return checks.AsPreconditionsResult;
    }
}

/// <summary>The same, as one check among others.</summary>
public static class ServicesMultiPreconditions
{
    /// <summary>
    /// Taken by ref because MultiPreconditions is a struct: the check has to work on the caller's
    /// own variable and not on a copy.
    /// </summary>
    public static PreconditionsResult HasUserAuth(this ref MultiPreconditions checks, ServiceClientBase? client) =>
        checks.CheckForFailure(ServicesPreconditions.HasUserAuth(client));

    public static PreconditionsResult HasInternalAuth(this ref MultiPreconditions checks, ServiceClientBase? client) =>
        checks.CheckForFailure(ServicesPreconditions.HasInternalAuth(client));

    public static PreconditionsResult HasUserOrInternalAuth(
        this ref MultiPreconditions checks, ServiceClientBase? client) =>
        checks.CheckForFailure(ServicesPreconditions.HasUserOrInternalAuth(client));

    public static PreconditionsResult HasUserOrInternalAuth<TId>(
        this ref MultiPreconditions checks, ServiceClientBase? client, TId? id) where TId : struct =>
        checks.CheckForFailure(ServicesPreconditions.HasUserOrInternalAuth(client, id));
}

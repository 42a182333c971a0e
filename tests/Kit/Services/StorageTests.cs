/*
 * Checks the storage service from both sides: the request that each call sends, and the result or
 * error it makes of an answer. A test sets Reply, often through Entry, makes the call, and
 * compares the text from Show with what it expects. Requests stay recorded on the server until
 * they are taken, so a test that checks them must take them after each call.
 */
using Corvane.Core;
using Corvane.Services;

namespace Kit.Tests.Services;

public sealed class StorageTests : ServiceTest
{
    /// <summary>
    /// The slash in the name is deliberate: paths must carry it escaped, as game%2F1, while JSON
    /// bodies and answers keep it plain.
    /// </summary>
    static readonly BlobId game = new(new Pid(7), "game/1");

    StorageService Storage => new(Client);

    /// <summary>
    /// Wraps one status entry under the blob name and player of game, so Entry("X") gives
    /// {"data":{"game/1":{"7":X}}}.
    /// </summary>
    static string Entry(string entry) => """{"data":{"game/1":{"7":""" + entry + "}}}";

    /// <summary>
    /// The failure arm must stay first, or a failed CasResult would be shown by its Cas instead of
    /// its error. A successful deletion matches none of the typed arms and becomes "ok".
    /// </summary>
    static string Show(Result<StorageError> result) => result switch
    {
        { IsSuccessful: false } => $"{result.ErrorInfo!.Error}: {result.ErrorInfo.Message}",
        CasResult cas => cas.Cas.ToString(),
        BlobDataResult data => data.Blob.ToString(),
        IncrementResult increment => $"{increment.NewValue}",
        AppendResult append => $"{append.NewLength}",
        _ => "ok",
    };

    [Fact]
    public void Calls_have_their_paths_and_bodies()
    {
        // One answer serves several kinds of call, as each result picks its own part: 17 from cas,
        // "text" from blob, 3 from appendBlobSize.
        Reply = Entry("""{"status_code":"1.0","data":{"cas":17,"blob":"text"},"appendBlobSize":3}""");
        Expect("17", Storage.CreateBlob(game, BlobType.Private, "new", 60), "POST privateBlob/game%2F1/user/7",
            """{"payload":{"ttl":60,"value":"new"}}""");
        Expect("BlobData { Blob = text, Cas = 17, IsBlobChanged = True }",
            Storage.GetBlob(game, BlobType.Regular, new Cas(5)), "GET blob/game%2F1/user/7?if-cas-differ=5", "");
        Expect("17", Storage.GetBlobCas(game, BlobType.Regular), "GET blob/game%2F1/user/7?cas-only=1", "");
        // With the last two arguments left out, the body has a ttl of 0 and create-on-null "true".
        // The next call passes 60 and false, and its fourth argument moves it to privateBlob.
        Expect("17", Storage.SaveBlob(game, "new", null, false), "PUT blob/game%2F1/user/7",
            """{"payload":{"create-on-null":"true","ttl":0,"value":"new","cas":""}}""");
        Expect("17", Storage.SaveBlob(game, "new", new Cas(5), true, 60, false), "PUT privateBlob/game%2F1/user/7",
            """{"payload":{"create-on-null":"false","ttl":60,"value":"new","cas":"5"}}""");
        Expect("ok", Storage.DeleteBlob(game, BlobType.Regular, new Cas(5)), "DELETE blob/game%2F1/user/7?cas=5", "");
        Expect("3", Storage.AppendToBlob(game, "more"), "PUT appendBlob/game%2F1/user/7",
            """{"payload":{"ttl":0,"value":"more"}}""");
        // An increment needs a number in blob, so the text answer used so far would not do here.
        Reply = Entry("""{"status_code":"1.0","data":{"blob":4}}""");
        Expect("4", Storage.IncrementBlob(game, 2, true), "PUT incBlob/game%2F1/user/7",
            """{"payload":{"create-on-null":"true","ttl":0,"return-blob":"true","value":2}}""");
    }

    void Expect<TResult>(string result, Task<TResult> task, string call, string body)
        where TResult : Result<StorageError>
    {
        // Waiting comes first: once the answer is back, the server has certainly recorded the
        // request that is taken next.
        Assert.Equal(result, Show(Wait(task)));
        var asked = TakeOne();
        Assert.Equal((call, body), ($"{asked.Method} {asked.Path.Replace("/storage/v1/app/5000/", "")}", asked.Body));
    }

    // What a read, a creation and a deletion make of the same entry.
    [Theory]
    [InlineData("""{"reason":"No data."}""", "DoesNotExist", "DoesNotExist", "DoesNotExist")]
    [InlineData("""{"reason":"Post save.Cannot create.Data present."}""", "CasMismatch", "CasMismatch", "CasMismatch")]
    [InlineData("""{"reason":"x","deleteWithCas":"Incorrect CAS"}""", "CasMismatch", "CasMismatch", "CasMismatch")]
    [InlineData("""{"reason":"Something new."}""", "Unknown", "AlreadyExists", "DoesNotExist")]
    public void Reasons_name_the_error(string error, string read, string created, string deleted)
    {
        // Also when the whole call was refused.
        Reply = new(404, Entry($$"""{"status_code":"0.0","error_data":{{error}}}"""));
        // The three calls read the same entry. A known reason gives the same error for each, but
        // "Something new." falls back by operation: Unknown for a read, AlreadyExists for a
        // creation, DoesNotExist for a deletion.
        Assert.Equal([read, created, deleted], [
            Wait(Storage.GetBlob(game, BlobType.Regular)).ErrorValue.ToString(),
            Wait(Storage.CreateBlob(game, BlobType.Regular, "")).ErrorValue.ToString(),
            Wait(Storage.DeleteBlob(game, BlobType.Regular)).ErrorValue.ToString()]);
    }

    [Fact]
    public void Unreadable_answers_are_internal_errors()
    {
        Reply = new(500, "<html>");
        Assert.Equal("InternalError: Response data was not JSON.", Show(Wait(Storage.GetBlob(game, BlobType.Regular))));
        // This status comes without data. A read that named no Cas cannot make a result of it and
        // fails.
        Reply = Entry("""{"status_code":"1.1"}""");
        Assert.Equal("InternalError: Could not deserialize standard storage response.",
            Show(Wait(Storage.GetBlob(game, BlobType.Regular))));
        // The same answer is a success once the read names a Cas: the blob counts as unchanged and
        // the result repeats the 5 that was passed in.
        Assert.Equal("BlobData { Blob = , Cas = 5, IsBlobChanged = False }",
            Show(Wait(Storage.GetBlob(game, BlobType.Regular, new Cas(5)))));
    }

    [Fact]
    public void One_of_many_may_fail_but_none_may_be_missing()
    {
        // It shares its blob name with game, so only the player tells the two entries apart.
        BlobId missing = new(new Pid(8), "game/1");
        Reply = """{"data":{"game/1":{"7":{"status_code":"1.0","data":{"cas":17,"blob":"text"}},"8":{"status_code":"0.0","error_data":{"reason":"No data."}}}}}""";
        var many = Wait(Storage.GetBlobs([game, missing], false));
        // The call as a whole succeeds, and each blob carries its own result, so the failure of
        // player 8 leaves the text of player 7 readable.
        Assert.Equal(("text", StorageError.DoesNotExist), (many.Blobs[game].Blob.Blob, many.Blobs[missing].ErrorValue));
        var asked = TakeOne();
        // The two lists run in parallel, which is why the name is repeated for each player.
        Assert.Equal(("/storage/v1/app/5000/blobs/users/get", """{"payload":{"ids":["7","8"],"blob-names":["game/1","game/1"]}}"""), (asked.Path, asked.Body));

        // The answer still holds players 7 and 8, but 7 and 9 are asked for. An absent entry fails
        // the whole call, unlike an entry that reports an error.
        Assert.Equal("InternalError: Could not read data from multi blob get operation.",
            Show(Wait(Storage.GetBlobs([game.UserId, new Pid(9)], "game/1", false))));
        // The body is as readable as before, so the status of 500 alone makes this call fail.
        Reply = new(500, Reply.Body);
        Assert.Equal("InternalError: Error communicating with service.",
            Show(Wait(Storage.GetBlobsCas([game], false))));
    }

    [Fact]
    public void Counters_grow_by_one_unless_told_otherwise()
    {
        Reply = """{"data":{"wins":{"7":{"status_code":"1.0","data":{"blob":4}}}}}""";
        Assert.Equal(4, Wait(Storage.IncrementBlobs([game.UserId], "wins")).Blobs[new(game.UserId, "wins")].NewValue);
        // No amounts were passed, so a 1 was filled in for the one player.
        Assert.Equal("""{"payload":{"ids":["7"],"values":[1],"return-blob":"true"}}""", TakeOne().Body);

        // Two amounts for one player do not pair up, and the call is refused.
        Assert.Equal(StorageError.InternalError,
            Wait(Storage.IncrementBlobs([game.UserId], "wins", [1, 2])).ErrorValue);
        Assert.Equal(StorageError.NegativeInitialValue, Wait(Storage.CreateIncrementBlob(game, -1)).ErrorValue);
        // The earlier request was already taken, so an empty list proves that neither refused call
        // reached the server.
        Assert.Empty(TakeAll());
    }
}

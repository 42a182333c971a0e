/*
 * Parses the service's answer to a sent batch and looks up what became of a single record or call.
 * Read fills two dictionaries, one of batches by uuid and one of records by uuid and index, and
 * the Find methods consult the batch first and then the record. Whatever is in neither dictionary
 * counts as a success.
 */
namespace Corvane.Tracking;

/// <summary>What the service had against the records that it was sent. What it does not mention is kept.</summary>
sealed class TrackAnswer
{
    sealed record Problem(int HttpCode, int ErrorCode, string ErrorMsg)
    {
        public static Problem Read(JsonObject entry) =>
            new(entry.GetInt("httpCode", 0), entry.GetInt("errorCode", 0), entry.GetString("errorMsg", "")!);
    }

    readonly Dictionary<string, Problem> batches = [];
    /// <summary>
    /// An index is unique only within its batch, so the uuid is part of the key.
    /// </summary>
    readonly Dictionary<(string Uuid, int Index), Problem> records = [];

    /// <summary>Throws when the text is no answer, or contradicts itself.</summary>
    public static TrackAnswer Read(string body, string operation)
    {
        var members = Json.Deserialize(body) as JsonObject
            ?? throw new FormatException($"Unable to parse {operation} response json. Null content");
        // The number itself is not used; reading it rejects an answer that lacks it.
        members.GetIntOrThrow("batches");
        var answer = new TrackAnswer();
        ReadEach(members, "batchResults", operation, batch =>
        {
            var uuid = batch.GetStringOrThrow("batchUuid");
            var problem = Problem.Read(batch);
            // Add throws on a uuid that occurs twice, and ReadEach turns that into a
            // FormatException.
            answer.batches.Add(uuid, problem);
            // Records are read only for a batch with exactly 200. A missing httpCode reads as 0,
            // so its records are skipped.
            if (problem.HttpCode != 200) return;
            ReadEach(batch, "records", operation + " batch",
                record => answer.records.Add((uuid, record.GetIntOrThrow("index")), Problem.Read(record)));
        });
        return answer;
    }

    static void ReadEach(JsonObject members, string key, string what, Action<JsonObject> read)
    {
        try
        {
            foreach (var entry in members.GetListOrDefault<JsonObject>(key)) read(entry);
        }
        catch (Exception e)
        {
            // Nested reads wrap twice: a bad record fails "records[]" first and then
            // "batchResults[]", with the inner message kept in the outer.
            throw new FormatException(
                $"Unable to parse {what} response json. Parsing '{key}[]' key failed. {e.Message}", e);
        }
    }

    public Result<TrackEventError> FindEventResult(TrackEventBase record)
    {
        // Only 400 and above fails the whole batch. With 302 no records were read either, so its
        // events count as successful.
        if (batches.GetValueOrDefault(record.BatchUuid) is { HttpCode: >= 400 } batch) return Fail(batch, false);
        // Being listed is what makes a record a failure, even with a code below 400; such a code
        // only marks it as already logged.
        return records.GetValueOrDefault((record.BatchUuid, record.BatchIndex)) is { } problem
            ? Fail(problem, problem.HttpCode < 400) : Result<TrackEventError>.Success();

        static Result<TrackEventError> Fail(Problem problem, bool hasBeenLogged) =>
            Result<TrackEventError>.Error(new TrackEventError(problem.ErrorCode, problem.ErrorMsg, hasBeenLogged));
    }

    /// <summary>Here a batch has only worked when the service says so with a plain 200.</summary>
    public Result<LogBatchCallError> FindCallResult(TrackCallBase call)
    {
        // Unlike for events, a batch with 302 or 0 fails each of its calls here.
        var problem = batches.GetValueOrDefault(call.BatchUuid) is { HttpCode: not 200 } batch
            ? batch : records.GetValueOrDefault((call.BatchUuid, call.BatchIndex));
        return problem is null ? Result<LogBatchCallError>.Success()
            : Result<LogBatchCallError>.Error((LogBatchCallError)problem.ErrorCode, problem.ErrorMsg);
    }
}

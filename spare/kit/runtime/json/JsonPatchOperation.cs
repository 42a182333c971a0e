/*
 * Converts between JSON Patch objects and one record type per operation. Reading goes through the
 * static Parse, which first gathers the members and then picks the record by the value of op.
 * Writing starts in the base ToJson, which opens the object, puts op and lets the WriteMembers
 * overrides add the rest. A new operation therefore needs both a record with its Operation name
 * and a case in the Parse switch.
 */
namespace Corvane.Runtime;

/// <summary>One operation of a JSON Patch document. It is only read and written here, not applied.</summary>
public abstract record JsonPatchOperation(string? Path)
{
    protected abstract string Operation { get; }

    /// <summary>
    /// Reads one object and returns null when the reader finds no object start. Members may come in
    /// any order, because the record is built only after the last key.
    /// </summary>
    public static JsonPatchOperation? Parse(JsonReader reader)
    {
        if (!reader.ReadObjectStart())
            return null;
        // Stays empty when there is no op member, which leads to the FormatException below.
        var operation = "";
        // A member that is absent leaves its local null, and the record is built with that null.
        string? path = null, from = null;
        JsonFragment? value = null;
        while (reader.ReadKey() is { } key)
            if (key == "op")
                operation = reader.ReadString()!.Value.ToString();
            else if (key == "path")
                path = reader.ReadString()!.Value.ToString();
            else if (key == "from")
                from = reader.ReadString()?.ToString();
            else if (key == "value")
                value = reader.ReadObject() is { } read ? new JsonFragment(Json.Serialize(read)) : null;
            else
                reader.IgnoreObject();
        // For example, op "move" with from "/a" and path "/b" gives JsonPatchOperationMove("/a",
        // "/b"). The match is case-sensitive, so "Move" throws.
        return operation switch
        {
            "add" => new JsonPatchOperationAdd(path, value),
            "remove" => new JsonPatchOperationRemove(path),
            "replace" => new JsonPatchOperationReplace(path, value),
            "copy" => new JsonPatchOperationCopy(from, path),
            "move" => new JsonPatchOperationMove(from, path),
            "test" => new JsonPatchOperationTest(path, value),
            _ => throw new FormatException($"Unexpected operation type: {operation}"),
        };
    }

    public JsonFragment ToJson()
    {
        var json = new JsonFragment();
        ToJson(json);
        return json;
    }

    /// <summary>
    /// Appends one complete object to json, so the list writer can call it between ArrayBegin and
    /// ArrayEnd.
    /// </summary>
    public void ToJson(JsonFragment json)
    {
        json.ObjectBegin();
        json.Put("op", Operation);
        WriteMembers(json);
        json.ObjectEnd();
    }

    /// <summary>
    /// Overrides call this base version to keep path in the output. They must not close the object,
    /// since ToJson does.
    /// </summary>
    protected virtual void WriteMembers(JsonFragment json) => json.Put("path", Path);
}

public abstract record JsonPatchOperationWithValue(string? Path, JsonFragment? Value) : JsonPatchOperation(Path)
{
    protected override void WriteMembers(JsonFragment json)
    {
        base.WriteMembers(json);
        // Writes an explicit null instead of leaving the member out, so a value that was read as
        // null still appears in the output.
        if (Value is null)
            json.PutNull("value");
        else
            json.Put("value", Value);
    }
}

/// <summary>
/// Puts from ahead of path, in the same order as the constructor parameters.
/// </summary>
public abstract record JsonPatchOperationWithSource(string? From, string? Path) : JsonPatchOperation(Path)
{
    protected override void WriteMembers(JsonFragment json)
    {
        json.Put("from", From);
        base.WriteMembers(json);
    }
}

public sealed record JsonPatchOperationAdd(string? Path, JsonFragment? Value) : JsonPatchOperationWithValue(Path, Value)
{
    protected override string Operation => "add";
}

public sealed record JsonPatchOperationRemove(string? Path) : JsonPatchOperation(Path)
{
    protected override string Operation => "remove";
}

public sealed record JsonPatchOperationReplace(string? Path, JsonFragment? Value)
    : JsonPatchOperationWithValue(Path, Value)
{
    protected override string Operation => "replace";
}

public sealed record JsonPatchOperationCopy(string? From, string? Path) : JsonPatchOperationWithSource(From, Path)
{
    protected override string Operation => "copy";
}

public sealed record JsonPatchOperationMove(string? From, string? Path) : JsonPatchOperationWithSource(From, Path)
{
    protected override string Operation => "move";
}

public sealed record JsonPatchOperationTest(string? Path, JsonFragment? Value)
    : JsonPatchOperationWithValue(Path, Value)
{
    protected override string Operation => "test";
}

public static class JsonPatchOperationUtil
{
    public static List<JsonPatchOperation?>? Parse(string jsonStr) =>
        JsonReaderUtils.ParseList(new JsonReader(jsonStr), JsonPatchOperation.Parse);

    public static JsonFragment ToJson(IEnumerable<JsonPatchOperation>? operations)
    {
        var json = new JsonFragment();
        ToJson(operations, json);
        return json;
    }

    public static void ToJson(IEnumerable<JsonPatchOperation>? operations, JsonFragment json)
    {
        // A null sequence becomes JSON null, while an empty one becomes an empty array.
        if (operations is null)
        {
            json.WriteNull();
            return;
        }
        json.ArrayBegin();
        foreach (var operation in operations)
            operation.ToJson(json);
        json.ArrayEnd();
    }
}

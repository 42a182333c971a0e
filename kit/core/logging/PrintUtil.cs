/*
 * Turns values into text for log messages. Logger sends each substitution through ConvertToString,
 * which passes collections to the methods below it, and these call it back for their elements, so
 * nested collections are printed too.
 */
using System.Collections;
using System.Text;

namespace Corvane.Core;

/// <summary>How values look in log lines.</summary>
public static class PrintUtil
{
    public const string NullResult = "(null)";
    public const string EmptyDictionary = "[  ]";
    public const string Exception = "(exceptionThrown)";

    public static string ConvertToString(object? obj)
    {
        try
        {
            // The order matters: a string is also a sequence of characters and a dictionary one of
            // entries, so both must come before IEnumerable.
            return obj switch
            {
                null => NullResult,
                string text => text,
                IDictionary dictionary => CollectionToStringNonGeneric(dictionary),
                IEnumerable collection => CollectionToStringNonGeneric(collection),
                _ => StringUtil.ToStringInvariant(obj),
            };
        }
        catch (Exception)
        {
            // This is the constant, not the type. A failing element replaces just itself; a
            // failing enumeration replaces the whole collection.
            return Exception;
        }
    }

    public static string CollectionToString<T>(IEnumerable<T>? collection) => CollectionToStringNonGeneric(collection);

    public static string CollectionToString<TKey, TValue>(IDictionary<TKey, TValue>? dictionary) =>
        dictionary == null ? NullResult : Entries(dictionary.Select(pair => ((object?)pair.Key, (object?)pair.Value)));

    public static string CollectionToStringNonGeneric(IEnumerable? collection)
    {
        if (collection == null) return NullResult;
        var text = new StringBuilder("[ ");
        // The values 1 and null give "[ { 1 } { (null) } ]", and no elements give "[ ]".
        foreach (var element in collection) text.Append("{ ").Append(ConvertToString(element)).Append(" } ");
        return text.Append(']').ToString();
    }

    public static string CollectionToStringNonGeneric(IDictionary? dictionary) =>
        dictionary == null
            ? NullResult
            : Entries(dictionary.Keys.Cast<object>().Select(key => ((object?)key, dictionary[key])));

    static string Entries(IEnumerable<(object? Key, object? Value)> entries)
    {
        // A single pair of key a and value 1 gives "[ { a=1 } ]".
        var text = string.Join(", ", entries.Select(entry => $"{{ {entry.Key}={ConvertToString(entry.Value)} }}"));
        return text == "" ? EmptyDictionary : $"[ {text} ]";
    }
}

/*
 * Writes a LocPackage to a binary stream and reads it back. The layout is a version, the length
 * and bytes of the text data, then the bundles with their keyed entries, with a count before each
 * list. Nothing in the stream marks a field, so the write methods and their read counterparts must
 * keep the same order. Reading builds a complete new package first and only then merges it into
 * the caller's. Damaged input comes back as an error result instead of an exception.
 */
using System.Text;

namespace Corvane.Localisation;

/// <summary>The sets of variations that an authoring tool may ask a serializer for.</summary>
public enum ExportVariant { Basic, Neutral, Gendered, Neuter, Common, Russian, Polish, Arabic, Hindi }

public interface IStringPackageSerializer
{
    void Serialize(LocPackage inputPackage, Locale? locale, Stream outputStream,
        ExportVariant variant = ExportVariant.Basic);

    /// <summary>Reads a package; when one is given, the file is merged into it and it is returned.</summary>
    Result<LocPackage, DeserializationError> Deserialize(Stream? inputStream, string? bundleName = null,
        LocPackage? locPackage = null, ExportVariant variant = ExportVariant.Basic);
}

/// <summary>The binary string tables that ship with the game: one file per table and locale.</summary>
public sealed class StringBinarySerializer : IStringPackageSerializer
{
    /// <summary>
    /// Stands first in the stream and must match exactly on reading, so a change to the layout
    /// needs a new number.
    /// </summary>
    const int Version = 1;

    public void Serialize(LocPackage inputPackage, Locale? locale, Stream outputStream,
        ExportVariant variant = ExportVariant.Basic)
    {
        // The stream belongs to the caller, so disposing the writer leaves it open.
        using var writer = new BinaryWriter(outputStream, Encoding.UTF8, leaveOpen: true);
        // Checked before the first write, so a package without texts leaves the stream untouched.
        var data = inputPackage.StringData
            ?? throw new ArgumentException("The package has no texts.", nameof(inputPackage));
        writer.WriteVLQ(Version);
        writer.WriteVLQ(data.Length);
        writer.Write(data);
        writer.WriteVLQ(inputPackage.Bundles.Count);
        foreach (var (name, bundle) in inputPackage.Bundles)
        {
            writer.Write(name);
            writer.WriteVLQ(bundle.Strings.Count);
            foreach (var (key, entry) in bundle.Strings)
            {
                writer.Write(key);
                WriteString(writer, entry);
            }
        }
        StorageProfiler.RegisterStorageOutputTransfer(outputStream);
    }

    /// <summary>
    /// ReadString takes these fields in the same order; a field added here must be added there too.
    /// </summary>
    static void WriteString(BinaryWriter writer, LocString entry)
    {
        writer.WriteVLQ(entry.Value);
        writer.WriteVLQ(entry.Attributes.Value);
        WriteAttributes(writer, entry.ReplacementAttributes);
        // Null and an empty array are both written as 0, and both come back as null.
        writer.WriteVLQ(entry.Variations?.Length ?? 0);
        foreach (var variation in entry.Variations ?? [])
        {
            WriteAttributes(writer, variation.Attributes);
            writer.WriteVLQ(variation.StringValue);
        }
        writer.WriteVLQ(entry.NamedParameters?.Count ?? 0);
        foreach (var (name, index) in entry.NamedParameters ?? [])
        {
            writer.Write(name);
            writer.WriteVLQ(index);
        }
    }

    static void WriteAttributes(BinaryWriter writer, LocStringAttributes[]? attributes)
    {
        writer.WriteVLQ(attributes?.Length ?? 0);
        foreach (var word in attributes ?? []) writer.WriteVLQ(word.Value);
    }

    public Result<LocPackage, DeserializationError> Deserialize(Stream? inputStream, string? bundleName = null,
        LocPackage? locPackage = null, ExportVariant variant = ExportVariant.Basic)
    {
        if (inputStream is null)
            return Result<LocPackage, DeserializationError>.Error(DeserializationError.InvalidFormat,
                "StringBinarySerializer.Deserialize: null inputStream");

        // Declared outside the try block because the merge follows it: a file that fails halfway
        // never touches the caller's package, and an exception from Merge is not taken for a
        // format error.
        LocPackage package;
        try
        {
            using var reader = new BinaryReader(inputStream, Encoding.UTF8, leaveOpen: true);
            var version = reader.ReadVLQInt32();
            StorageProfiler.RegisterStorageInputTransfer(inputStream);
            if (version != Version)
                return Result<LocPackage, DeserializationError>.Error(DeserializationError.WrongVersion,
                    FormattableString.Invariant($"Expected locale version {Version}, found {version}"));
            package = ReadPackage(reader);
        }
        catch (Exception e) when (e is IOException or FormatException or OverflowException or ArgumentException)
        {
            // Running out of bytes arrives here as well, since EndOfStreamException is an
            // IOException; exceptions of types outside the filter go on to the caller.
            return Result<LocPackage, DeserializationError>.Error(DeserializationError.InvalidFormat,
                e.Message, null, e);
        }

        if (locPackage is null) return Result<LocPackage, DeserializationError>.Success(package);
        locPackage.Merge(package);
        return Result<LocPackage, DeserializationError>.Success(locPackage);
    }

    static LocPackage ReadPackage(BinaryReader reader)
    {
        var size = ReadCount(reader);
        var package = new LocPackage { StringData = reader.ReadBytes(size) };
        // ReadBytes returns a shorter array at the end of the stream instead of throwing. This
        // catches a cut-off file even when the stream can't seek and the count was not checked
        // against its length.
        if (package.StringData.Length < size) throw new EndOfStreamException();

        var bundles = ReadCount(reader);
        package.Bundles.EnsureCapacity(bundles);
        for (; bundles > 0; bundles--)
        {
            // Assigning through the indexer lets a repeated bundle name replace the earlier
            // bundle, where Add would throw; keys below work alike.
            var bundle = package.Bundles[reader.ReadString()] = new LocBundle();
            var strings = ReadCount(reader);
            bundle.Strings.EnsureCapacity(strings);
            for (; strings > 0; strings--)
            {
                var key = reader.ReadString();
                bundle.Strings[key] = ReadString(reader);
            }
        }
        return package;
    }

    static LocString ReadString(BinaryReader reader)
    {
        var entry = new LocString
        {
            Value = reader.ReadVLQInt32(),
            Attributes = new LocStringAttributes(reader.ReadVLQInt32()),
            ReplacementAttributes = ReadAttributes(reader),
        };
        // A count of zero or less leaves Variations null, so no empty array is made for an entry
        // without them.
        if (ReadOptionalCount(reader) is > 0 and var variations)
        {
            entry.Variations = new LocVariationEntry[variations];
            // The ref variable is the array element itself, so the assignments land in the array
            // and not in a copy.
            foreach (ref var variation in entry.Variations.AsSpan())
            {
                variation.Attributes = ReadAttributes(reader);
                variation.StringValue = reader.ReadVLQInt32();
            }
        }
        if (ReadOptionalCount(reader) is > 0 and var parameters)
        {
            entry.NamedParameters = [];
            for (; parameters > 0; parameters--)
            {
                var name = reader.ReadString();
                entry.NamedParameters[name] = reader.ReadVLQInt32();
            }
        }
        return entry;
    }

    static LocStringAttributes[]? ReadAttributes(BinaryReader reader)
    {
        // Zero or a negative count means no attributes and gives null, matching what
        // WriteAttributes puts out for null.
        if (ReadOptionalCount(reader) is not (> 0 and var count)) return null;
        var attributes = new LocStringAttributes[count];
        foreach (ref var word in attributes.AsSpan()) word = new LocStringAttributes(reader.ReadVLQInt32());
        return attributes;
    }

    /// <summary>
    /// For lists that must have a real length: a negative one is refused here, while the optional
    /// lists take it as none.
    /// </summary>
    static int ReadCount(BinaryReader reader) =>
        ReadOptionalCount(reader) is >= 0 and var count ? count : throw new FormatException("A length is negative.");

    /// <summary>A count that the rest of the file can't hold is refused before room is made for it.</summary>
    static int ReadOptionalCount(BinaryReader reader)
    {
        var count = reader.ReadVLQInt32();
        var stream = reader.BaseStream;
        // An item takes at least one byte, so with 10 bytes left a count of 11 can't be true. A
        // stream that can't seek skips this test and fails later, when its bytes run out.
        if (stream.CanSeek && count > stream.Length - stream.Position) throw new EndOfStreamException();
        return count;
    }
}

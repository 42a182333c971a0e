using System.Text;

namespace Corvane.Runtime;

/// <summary>Writing JSON in one pass. Commas place themselves.</summary>
public interface IJsonWriter
{
    void WriteNull();
    void Write(bool b);
    void Write(int i);
    void Write(long l);
    void Write(float f);
    void Write(double d);
    void Write(string? str);

    /// <summary>Embeds JSON that was written elsewhere: a value, or whole members of the open object.</summary>
    void WriteSerialized(string str);
    void WriteSerialized(StringBuilder sb, bool validate);

    void PutNull(string key);
    void Put(string key, bool b);
    void Put(string key, int i);
    void Put(string key, long l);
    void Put(string key, float f);
    void Put(string key, double d);
    void Put(string key, string? str);
    void PutSerialized(string key, string str);

    /// <param name="length">Not used; for formats that announce it.</param>
    void ArrayBegin(int length = 0);
    void ArrayEnd();

    /// <param name="length">Not used; for formats that announce it.</param>
    void ObjectBegin(int length = 0);
    void ObjectEnd();
    void ObjectKey(string str);
}

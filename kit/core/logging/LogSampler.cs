using System.Security.Cryptography;
using System.Text;

namespace Corvane.Core;

/// <summary>Decides which log records are kept: each by itself, or all or none of a user.</summary>
public sealed class LogSampler(double sampleRate, bool sampleByUser)
{
    object? userId;
    bool isUserSampled;

    public bool IsSampled(object? userId)
    {
        if (!sampleByUser) return Random.Shared.NextDouble() <= sampleRate;
        if (userId != null && !userId.Equals(this.userId))
        {
            this.userId = userId;
            isUserSampled = Share(StringUtil.ToStringInvariant(userId)) <= sampleRate;
        }
        return isUserSampled;
    }

    // The platform's hash of a text differs from run to run; a user's answer must not.
    static double Share(string text) =>
        BitConverter.ToUInt32(SHA256.HashData(Encoding.UTF8.GetBytes(text))) / (double)uint.MaxValue;
}

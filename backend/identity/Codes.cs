using System.Net;

namespace Pictaro.Backend.Identity;

/// <summary>The codes that prove an e-mail address. One address has one good code at a time.</summary>
sealed class Codes(Mailbox mailbox, Pages pages, Clock clock)
{
    /// <summary>In seconds.</summary>
    public const int Life = 10 * 60;

    const int LifeAfterUse = 60;

    readonly Dictionary<string, Code> codes = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>For one address, from one computer: its owner at another is not shut out by them.</summary>
    readonly Pauses<(string Address, IPAddress Computer)> mails = new(clock, Life, times: 10);

    /// <summary>
    /// For a whole class. The host could find nobody's code any more if one computer asked for as many as it likes.
    /// </summary>
    readonly Pauses<IPAddress> mailsToAll = new(clock, Life, times: 300);

    /// <summary>Whoever has used them up gets no other code before they come back.</summary>
    readonly Pauses<(string Address, IPAddress Computer)> tries = new(clock, Life, times: 5);

    sealed record Code(string Text, long Expires);

    /// <param name="locale">The reader's, such as "de_DE".</param>
    public void Mail(string address, IPAddress computer, string? locale)
    {
        var asked = (address.ToUpperInvariant(), computer);
        if (tries.IsUsedUp(asked) || !mails.Begin(asked) || !mailsToAll.Begin(computer))
            throw new IdentityRefusal(429, "cvis.request.denied",
                "Too many codes were asked for. Try again in a few minutes.");
        var mail = pages.Read("code.txt", pages.FirstKnown([locale ?? ""])).Split('\n');
        mailbox.Send(address, mail[0], mail[1].Replace("{0}", Renew(address)));
    }

    /// <summary>Whoever has the last mail open can still type what it says.</summary>
    string Renew(string address)
    {
        lock (codes)
        {
            var now = clock.Now;
            foreach (var (other, old) in codes)
                if (old.Expires <= now)
                    codes.Remove(other);
            var isGood = codes.TryGetValue(address, out var last) && last.Expires > now + LifeAfterUse;
            codes[address] = new(isGood ? last!.Text : Secrets.NewCode(6), now + Life);
            return codes[address].Text;
        }
    }

    /// <summary>
    /// Throws unless the code is the good one. It stays good: the same code is shown again by the step it was typed
    /// for.
    /// </summary>
    public void Check(string address, IPAddress computer, string typed)
    {
        var attempt = (address.ToUpperInvariant(), computer);
        Code? code;
        lock (codes)
            code = codes.GetValueOrDefault(address);
        if (code is null || code.Expires <= clock.Now || !tries.Begin(attempt))
            throw new IdentityRefusal(400, "cvis.auth.malformed", "The code has expired.");
        if (!Secrets.Same(code.Text, typed.Trim()))
            throw new IdentityRefusal(403, "cvis.auth.codeInvalid", "The code is wrong.");
        tries.Forget(attempt);
    }

    /// <summary>
    /// A code that has served is good for a moment more, in case the answer was lost and the request comes again.
    /// </summary>
    public void Use(string address)
    {
        lock (codes)
            if (codes.TryGetValue(address, out var code))
                codes[address] = code with { Expires = Math.Min(code.Expires, clock.Now + LifeAfterUse) };
    }
}

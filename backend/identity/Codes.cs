namespace Pictaro.Backend.Identity;

/// <summary>The codes that prove an e-mail address. One address has one good code at a time.</summary>
sealed class Codes(Mailbox mailbox, Pages pages, Clock clock)
{
    /// <summary>In seconds.</summary>
    public const int Life = 10 * 60;

    const int LifeAfterUse = 60;
    const int MostTries = 5;
    const int MostMails = 10;

    readonly Dictionary<string, Code> codes = new(StringComparer.OrdinalIgnoreCase);

    sealed class Code
    {
        public required string Hash;
        public required long Expires;
        public required List<long> Mails;
        public int Tries;
    }

    /// <param name="locale">The reader's, such as "de_DE".</param>
    public void Mail(string address, string? locale)
    {
        var code = Secrets.NewCode(6);
        lock (codes)
        {
            var now = clock.Now;
            foreach (var (other, old) in codes)
                if (old.Mails[^1] <= now - Life)
                    codes.Remove(other);
            var mails = codes.GetValueOrDefault(address)?.Mails.FindAll(time => time > now - Life) ?? [];
            if (mails.Count >= MostMails)
                throw new IdentityRefusal(429, "cvis.request.denied",
                    "Too many codes were asked for. Try again in a few minutes.");
            codes[address] = new Code { Hash = Secrets.Hash(code), Expires = now + Life, Mails = [.. mails, now] };
        }
        var mail = pages.Read("code.txt", pages.FirstKnown([locale ?? ""])).Split('\n');
        mailbox.Send(address, mail[0], mail[1].Replace("{0}", code));
    }

    /// <summary>
    /// Throws unless the code is the good one. It stays good: the same code is shown again by the step it was typed
    /// for.
    /// </summary>
    public void Check(string address, string typed)
    {
        lock (codes)
        {
            if (!codes.TryGetValue(address, out var code) || code.Expires <= clock.Now || code.Tries >= MostTries)
                throw new IdentityRefusal(400, "cvis.auth.malformed", "The code has expired.");
            if (Secrets.Same(code.Hash, Secrets.Hash(typed.Trim())))
                return;
            code.Tries++;
            throw new IdentityRefusal(403, "cvis.auth.codeInvalid", "The code is wrong.");
        }
    }

    /// <summary>
    /// A code that has served is good for a moment more, in case the answer was lost and the request comes again.
    /// </summary>
    public void Use(string address)
    {
        lock (codes)
            if (codes.TryGetValue(address, out var code))
                code.Expires = Math.Min(code.Expires, clock.Now + LifeAfterUse);
    }
}

using System.Net;

namespace Pictaro.Backend.Identity;

sealed record Mail(DateTimeOffset At, string To, string Subject, string Text);

/// <summary>
/// Where mails end on a machine without a mail server: a local page shows them. They are kept in memory only,
/// because they hold codes. Of each kind an address has one, its newest, and no others push that out while its code is
/// good.
/// </summary>
sealed class Mailbox(Pages pages)
{
    const int Most = 100;

    readonly List<Mail> mails = [];

    public void Send(string to, string subject, string text)
    {
        var now = DateTimeOffset.Now;
        lock (mails)
        {
            mails.RemoveAll(mail =>
                mail.Subject == subject && mail.To.Equals(to, StringComparison.OrdinalIgnoreCase));
            mails.Add(new Mail(now, to, subject, text));
            var old = mails.FindIndex(mail => mail.At > now.AddSeconds(-Codes.Life));
            mails.RemoveRange(0, Math.Clamp(mails.Count - Most, 0, old));
        }
    }

    public List<Mail> NewestFirst()
    {
        lock (mails)
            return [.. mails.AsEnumerable().Reverse()];
    }

    public void Map(Routes routes)
    {
        routes.Get("/mailbox", Show);
        routes.Get("/mailbox.json", call => call.Answer(new JsonArray([.. NewestFirst().Select(mail => new JsonObject
        {
            ["to"] = mail.To,
            ["subject"] = mail.Subject,
            ["text"] = mail.Text,
        })])));
    }

    Task Show(Call call)
    {
        var language = pages.LanguageFor(call);
        var page = new StringBuilder(pages.Read("mailbox.html", language));
        foreach (var mail in NewestFirst())
            page.Append($"<article><small>{mail.At:HH:mm:ss} → {WebUtility.HtmlEncode(mail.To)}</small>")
                .Append($"<h2>{WebUtility.HtmlEncode(mail.Subject)}</h2>")
                .Append($"<p>{WebUtility.HtmlEncode(mail.Text)}</p></article>");
        return pages.Frame(call, page.ToString(), language);
    }
}

using System.Net;

namespace Pictaro.Backend.Identity;

sealed record Mail(DateTimeOffset At, string To, string Subject, string Text);

/// <summary>
/// Where mails end on a machine without a mail server: a local page shows them. They are kept in memory only,
/// because they hold codes.
/// </summary>
sealed class Mailbox(Pages pages)
{
    const int Most = 100;

    readonly Queue<Mail> mails = new();

    public void Send(string to, string subject, string text)
    {
        lock (mails)
        {
            mails.Enqueue(new Mail(DateTimeOffset.Now, to, subject, text));
            if (mails.Count > Most)
                mails.Dequeue();
        }
    }

    public List<Mail> NewestFirst()
    {
        lock (mails)
            return [.. mails.Reverse()];
    }

    public void Map(Routes routes)
    {
        routes.Get("/mailbox", call => pages.Frame(call, Page()));
        routes.Get("/mailbox.json", call => call.Answer(new JsonArray([.. NewestFirst().Select(mail => new JsonObject
        {
            ["to"] = mail.To,
            ["subject"] = mail.Subject,
            ["text"] = mail.Text,
        })])));
    }

    string Page()
    {
        var page = new StringBuilder("""<meta http-equiv="refresh" content="3"><h1>Mailbox</h1>""")
            .Append("<p>Mails that the game has sent from this computer.</p>");
        foreach (var mail in NewestFirst())
            page.Append($"<article><small>{mail.At:HH:mm:ss} to {WebUtility.HtmlEncode(mail.To)}</small>")
                .Append($"<h2>{WebUtility.HtmlEncode(mail.Subject)}</h2>")
                .Append($"<p>{WebUtility.HtmlEncode(mail.Text)}</p></article>");
        return page.ToString();
    }
}

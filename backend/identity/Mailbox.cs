using System.Net;

namespace Pictaro.Backend.Identity;

public sealed record Mail(DateTimeOffset At, string To, string Subject, string Text);

/// <summary>
/// Where mails end on a machine without a mail server: a local page shows them. They are kept in memory only,
/// because they hold codes.
/// </summary>
public sealed class Mailbox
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
        routes.Get("/mailbox", call => call.Answer(Page(), "text/html; charset=utf-8"));
        routes.Get("/mailbox.json", call => call.Answer(new JsonArray([.. NewestFirst().Select(mail => new JsonObject
        {
            ["to"] = mail.To,
            ["subject"] = mail.Subject,
            ["text"] = mail.Text,
        })])));
    }

    string Page()
    {
        var page = new StringBuilder("""
            <!doctype html><html lang="en"><meta charset="utf-8"><meta http-equiv="refresh" content="3"><title>Mailbox</title>
            <style>body{font:16px system-ui;max-width:40rem;margin:2rem auto;padding:0 1rem}article{border:1px solid #ccd;border-radius:12px;padding:1rem;margin:1rem 0}small{color:#667}</style>
            <h1>Mailbox</h1><p>Mails that the game has sent from this computer.</p>
            """);
        foreach (var mail in NewestFirst())
            page.Append($"<article><small>{mail.At:HH:mm:ss} to {WebUtility.HtmlEncode(mail.To)}</small><h2>{WebUtility.HtmlEncode(mail.Subject)}</h2><p>{WebUtility.HtmlEncode(mail.Text)}</p></article>");
        return page.Append("</html>").ToString();
    }
}

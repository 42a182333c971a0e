using System.Text.RegularExpressions;

namespace Pictaro.Social;

/// <summary>What the player sends to a friend: how to come here, and whom to look for.</summary>
public static partial class Invitation
{
    /// <summary>With the numbers that a name gets when somebody has it.</summary>
    const int LongestName = 32;

    /// <summary>False when nobody could come yet. Then the player hears what he has to do for that.</summary>
    public static async Task<bool> Copy()
    {
        if (AppSettings.Invitation == "")
        {
            CopyPopup.Open(T("Referral_Closed"), AppSettings.OpeningLine);
            return false;
        }
        await NameQuestion.Ask();
        var text = T("Referral_Text", PlainName(FriendManager.Instance.NameToSearch));
        SharePanel.ShareTextAndLink(T("Referral_Subject") + "\n" + text, GameConstants.InviteFriendsUrl);
        return true;
    }

    /// <summary>
    /// Some look for a friend by what he has sent: the link, or the line from his terminal. The game can't follow them,
    /// but the page at their address tells how. Whoever has it can join, so it is for no statistics.
    /// </summary>
    public static bool IsIn(string text) => Address().IsMatch(text);

    /// <summary>
    /// Friends do what they are sent, and paste it into a terminal. A player believes what the game says. A server
    /// elsewhere tells his name, and must not say more with it than a name. Without its signs it is found as well.
    /// </summary>
    public static string PlainName(string name) =>
        AppSettings.IsVisit ? string.Concat(NoneOfName().Replace(name, "").Take(LongestName)) : name;

    /// <summary>A link, also one that was cut off, or the key behind a server's address.</summary>
    [GeneratedRegex(@"://|/[\w-]{22}")]
    private static partial Regex Address();

    [GeneratedRegex(@"[^\w\p{M}\p{S}\p{Cs} '’-]|[|>`]")]
    private static partial Regex NoneOfName();
}

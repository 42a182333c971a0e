namespace Pictaro.Social;

/// <summary>What the player sends to a friend: how to come here, and whom to look for.</summary>
public static class Invitation
{
    /// <summary>False when nobody could come yet. Then the player hears what he has to do for that.</summary>
    public static async Task<bool> Copy()
    {
        if (AppSettings.Invitation == "")
        {
            CopyPopup.Open(T("Referral_Closed"), AppSettings.OpeningLine);
            return false;
        }
        await NameQuestion.Ask();
        var text = T("Referral_Text", AppSettings.Invitation, FriendManager.Instance.NameToSearch);
        SharePanel.ShareTextAndLink(T("Referral_Subject") + "\n" + text, GameConstants.InviteFriendsUrl);
        return true;
    }
}

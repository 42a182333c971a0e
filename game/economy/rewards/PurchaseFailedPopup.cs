/*
 * Tells the player that a purchase has failed, with default texts from Build and the title, text
 * and button label that Open passes in this order.
 */
namespace Pictaro.Economy;

public sealed class PurchaseFailedPopup : MessagePopup
{
    public const string Id = "purchaseFailed";

    public static void Open(string title, string text, string button, PopupClosed closed) =>
        PopupManager.Instance.Show(Id, [title, text, button], closed);

    public static SceneObject Build(SceneObject parent) => Build<PurchaseFailedPopup>(
        parent, Tone.Ink, T("Store_Purchase_Failed"), T("Purchase_Failed_Message"), T("Okay"));
}

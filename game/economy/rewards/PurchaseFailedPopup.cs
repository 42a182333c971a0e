namespace Pictaro.Economy;

public sealed class PurchaseFailedPopup : MessagePopup
{
    public static SceneObject Build(SceneObject parent) => Build<PurchaseFailedPopup>(
        parent, Tone.Ink, T("Store_Purchase_Failed"), T("Purchase_Failed_Message"), T("Okay"));
}

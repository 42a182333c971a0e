/*
 * Maps the names of purchase calls to handlers, which pass the player's action on to the
 * catalogue's store or art book.
 */
namespace Pictaro.Backend.Actions;

/// <summary>What is bought with coins.</summary>
static class StoreActions
{
    /// <summary>
    /// The kind given to Buy must equal the product's own, or Store.Find refuses the purchase with
    /// InvalidAction.
    /// </summary>
    public static readonly Dictionary<string, Action<PlayerAction>> All = new()
    {
        ["on_purchase/coins"] = action => action.Catalogue.Store.Buy(action, "coin"),
        ["on_purchase/bombs"] = action => action.Catalogue.Store.Buy(action, "bomb"),
        ["on_purchase/color_packs"] = action => action.Catalogue.Store.Buy(action, "colorpack"),
        ["on_artbook_category_purchased"] = action =>
            action.Catalogue.ArtBook.Buy(action.Record, action.Number(0), action.Number(1), action.Now),
        ["on_artbook_category_selected"] = action =>
            action.Catalogue.ArtBook.Select(action.Record, action.Number(0), action.Now),
    };
}

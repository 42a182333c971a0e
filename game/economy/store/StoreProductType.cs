/*
 * Tells products apart: ColorProduct and ComboProduct fix theirs, StoreProduct is given one.
 */
namespace Pictaro.Economy;

public enum StoreProductType { NONE, COIN, BOMB, COLORS, COMBO }

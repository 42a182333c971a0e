namespace Pictaro.Economy;

/// <summary>The places of the game at which an advertisement can be watched.</summary>
public enum AdSurfacingPoint
{
    NONE,
    DEBUG_MENU,
    POST_DRAWING,
    POST_GUESS,
    COIN_PACK,
    BOMB_PACK,
    COLOR_PACK_EXTENSION,
    REFRESH_WORDS,
    SPECIAL_CATEGORIES_INSIDE,
    SPECIAL_CATEGORIES_OUTSIDE,
    QUEST_EVENT_SKIP_TASK,
}

using static Pictaro.App.ManagerPlace;

namespace Pictaro.App;

/// <summary>
/// Every manager of the game, made from top to bottom. The number is its place when all are taken down, lowest first; without one it
/// is only let go of. A manager may use those above it in its constructor, and all others later.
/// </summary>
static class Managers
{
    /// <summary>These know nothing of the kit's packages, which do not exist yet.</summary>
    public static readonly ManagerPlace[] BeforePackages =
    [
        Plain(40, () => new UIManager()),
        Plain(38, () => new GameStateManager()),
        OnObject<VFXManager>(27, "VFXManager"),
        Plain(23, () => new CvTrackManager()),
        OnObject<UpdateManager>(21, "UpdateManager"),
        OnObject<DelayRoutineManager>(20, "DelayRoutineManager"),
        OnObject<PeriodicUpdate>(Never, "PeriodicUpdate"),
        Plain(19, () => new SessionManager()),
    ];

    public static readonly ManagerPlace[] WithPackages =
    [
        Plain(17, cvk => new OvraManager(cvk.Ovra)),
        Plain(7, _ => new NetworkManager()),
        Plain(45, cvk => new LocaleFormatter(cvk.Localization.Translator!, cvk.Localization.LocaleSelector!)),
    ];
}

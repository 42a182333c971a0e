using Corvane.CvTrack;
using Corvane.Tracking;

namespace Corvane.Analytics;

// What the player earns and spends.
public sealed partial class AnalyticsService
{
    /// <summary>The path says where it happened, as in "rewards/daily@calendar". What is spent is negative.</summary>
    public bool OnGameEconomyAction(string currency, string categoryAndFeaturePath, GameEconomy gameEconomy,
        double amount, double balanceAfter, double? paidAmountIfMixedSpend = null)
    {
        var isSound = IsRunning()
            & Preconditions.True(balanceAfter >= 0, "balanceAfter >= 0")
            & Preconditions.NotNullOrEmpty(currency, "Currency can't be null or empty.")
            & Preconditions.NotNullOrEmpty(categoryAndFeaturePath, "Category can't be null or empty.");
        if (!isSound) return false;
        var path = categoryAndFeaturePath.Trim();
        if (ReadPath(path) is not { } where || !HasRightPaidAmount(gameEconomy, paidAmountIfMixedSpend)) return false;

        return Try(nameof(OnGameEconomyAction), () =>
        {
            if (sampler.ShouldTrackGameEconomyAction(currency, path))
            {
                var paid = paidAmountIfMixedSpend ?? 0;
                LogEconomy(currency, where, gameEconomy, amount, balanceAfter, paid);
                LogEvent(Describe(currency, where, gameEconomy, (long)amount, (long)balanceAfter, (long)paid)
                    .ToTrackEvent());
            }
            hooks.RaiseGameEconomyAction(currency, path, gameEconomy, amount, balanceAfter, paidAmountIfMixedSpend);
        });
    }

    static Taxonomy? ReadPath(string path)
    {
        var pieces = path.Split('@');
        var where =
            ToTaxonomy(pieces[0].Split('/')) with { Variety = pieces is [_, var feature] ? "@" + feature : null };
        var isSound =
            Preconditions.False(path.StartsWith('@'), "Category should be set, even if there is an @feature name.")
            && Preconditions.True(pieces.Length <= 2, "Category can contain only at most one '@featureName'.")
            && Preconditions.NotNullOrEmpty(pieces[0], "Non empty category should be provided.")
            && Preconditions.False(pieces[0].Contains('\\'), @"Category should be using '/' and not '\'.")
            && Preconditions.NotNull(where.Realm, "Non empty top category should be provided.");
        return isSound ? where : null;
    }

    static bool HasRightPaidAmount(GameEconomy kind, double? paid) => kind switch
    {
        GameEconomy.Free or GameEconomy.Paid =>
            Preconditions.NullStruct(paid, "paidAmountIfMixed can only be set for GameEconomy.MixedSpend."),
        GameEconomy.MixedSpend =>
            Preconditions.NotNullStruct(paid, "paidAmountIfMixed should be set for GameEconomy.MixedSpend."),
        _ => true,
    };

    void LogEconomy(string currency, Taxonomy where, GameEconomy kind, double amount, double balance, double paid)
    {
        var direction = amount < 0 ? "_spend" : "_credit";
        var (flow, paidPart, freePart) = kind switch
        {
            GameEconomy.Free => ("free" + direction, 0, amount),
            GameEconomy.Paid => ("paid" + direction, amount, 0),
            GameEconomy.MixedSpend => ("mixed_spend", paid, amount - paid),
            _ => ("", 0.0, 0.0),
        };
        shared.TrackService
            .LogEconomy((int)amount, currency, where, currencyFlow: flow, amount2: paidPart, amount3: freePart,
                totalAmount: balance)
            .Watch("LogEconomy");
    }

    static CvTrackGameEconomyAction Describe(string currency, Taxonomy where, GameEconomy kind, long amount,
        long balance, long paid)
    {
        var (flow, paidBefore, paidAfter, freeBefore, freeAfter) = kind switch
        {
            GameEconomy.Free => ("free", 0, 0, balance - amount, balance),
            GameEconomy.Paid => ("paid", balance - amount, balance, 0, 0),
            GameEconomy.MixedSpend when paid > 0 => ("mixed", 0, 0, balance + amount - paid, balance),
            GameEconomy.MixedSpend => ("mixed", -paid, 0, balance - amount + paid, balance),
            _ => ("", 0L, 0L, 0L, 0L),
        };
        return new()
        {
            Currency = currency,
            Amount = amount,
            Action = where.Realm,
            SourceType = where.Sector,
            SourceId = where.Class,
            CurrencyFlow = flow,
            PaidStartingBalance = paidBefore,
            PaidEndingBalance = paidAfter,
            FreeStartingBalance = freeBefore,
            FreeEndingBalance = freeAfter,
            GameCurrencyCategory = kind.ToString(),
            PaidAmountIfMixedSpend = paid,
            TotalStartingBalance = paidBefore + freeBefore,
            TotalEndingBalance = paidAfter + freeAfter,
        };
    }
}

/*
 * Turns numbers, dates, times and spans of time into text for the current locale. Patterns come
 * from one package of the translator through getFormat, which yields null for a missing key so
 * that each caller can fall back to a built-in pattern. Dates and times have their brace tokens
 * rewritten into .NET patterns. Spans of time are split into units, each unit is worded by plural
 * form, and the joined result goes into a pattern for its direction.
 */
using System.Globalization;

namespace Corvane.Localisation;

/// <summary>Numbers, dates, times and spans of time as text, by patterns from the string tables.</summary>
public sealed class LocaleFormatter(TranslatorBase translator, LocaleSelectorBase localeSelector)
{
    public const string PackageName = "CvLocDateTimeFormats";
    public const string ShortNumber = "shortNumber", Date = "date", LongDate = "longDate", Time = "time";
    public const string Currency = "currency", Duriation = "duriation";
    public const string CurrentLocale = "current_locale", CurrencyDelim = "{n}";

    /// <summary>
    /// These values are bits to be combined with OR. ReltimeBlank is zero, so it stands for having
    /// no direction bit set.
    /// </summary>
    public const int ReltimeBlank = 0, ReltimeAgo = 1, ReltimeIn = 2, ReltimeDecimal = 4;
    public const int ReltimeSec = 8, ReltimeMin = 16, ReltimeHrs = 32, ReltimeDay = 64, ReltimeWks = 128,
        ReltimeMth = 256, ReltimeYrs = 512;
    /// <summary>
    /// ReltimeDefault keeps two units at most and rounds the last one. ReltimeMedium and
    /// ReltimeShort change only which string table keys are read.
    /// </summary>
    public const int ReltimeDefault = 1024, ReltimeMedium = 2048, ReltimeShort = 4096;

    const int allUnits = ReltimeSec | ReltimeMin | ReltimeHrs | ReltimeDay | ReltimeWks | ReltimeMth | ReltimeYrs;

    static readonly Dictionary<char, int> reltimeFlags = new()
    {
        ['-'] = ReltimeAgo, ['+'] = ReltimeIn, ['.'] = ReltimeDecimal,
        ['s'] = ReltimeSec, ['m'] = ReltimeMin, ['h'] = ReltimeHrs, ['d'] = ReltimeDay,
        ['w'] = ReltimeWks, ['M'] = ReltimeMth, ['y'] = ReltimeYrs,
        ['$'] = ReltimeDefault, ['#'] = ReltimeMedium, ['%'] = ReltimeShort,
    };

    /// <summary>
    /// SplitIntoUnits walks this list once and divides the remainder as it goes, so the order must
    /// stay longest first. A year counts as 365 days and a month as 30, so 364 days hold 12 months
    /// and 4 days. The last entry is also the fallback for spans that no unit fits.
    /// </summary>
    static readonly (int Flag, long Seconds, string Key)[] reltimeUnits =
    [
        (ReltimeYrs, 31536000, "YRS"), (ReltimeMth, 2592000, "MTH"), (ReltimeWks, 604800, "WKS"),
        (ReltimeDay, 86400, "DAY"),
        (ReltimeHrs, 3600, "HRS"), (ReltimeMin, 60, "MIN"), (ReltimeSec, 1, "SEC"),
    ];

    /// <summary>
    /// The braces belong to the token, so {m} does not match inside {mm}. The same token {mm} means
    /// the month here and the minutes in the time table.
    /// </summary>
    static readonly (string Token, string Pattern)[] dateFormats =
        [("{d}", "d"), ("{dd}", "dd"), ("{m}", "M"), ("{M}", "MMMM"), ("{mm}", "MM"), ("{yyyy}", "yyyy")];

    static readonly (string Token, string Pattern)[] timeFormats =
    [
        ("{g}", "h"), ("{G}", "H"), ("{h}", "hh"), ("{H}", "HH"), ("{i}", "mm"), ("{mm}", "mm"),
        ("{s}", "s"), ("{ss}", "ss"), ("{a}", "tt"), ("{A}", "tt"),
    ];

    /// <summary>Calendars that cultures look up by type; named here so that they are never trimmed away.</summary>
    public static readonly Calendar[] CodeStrippedCalendars = [new ThaiBuddhistCalendar(), new UmAlQuraCalendar(),
        new HijriCalendar()];

    /// <summary>
    /// Read from the selector at each use, so a change of locale takes effect without a new
    /// formatter.
    /// </summary>
    Locale Locale => localeSelector.CurrentLocale;

    public string formatNumber(double value, string type, bool currency = false)
    {
        // Entries read threshold|divisor|pattern, and the first whose threshold the value reaches
        // wins, so the table must list large thresholds first. With
        // "1000000|1000000|{n}M,1000|1000|{n}K", 1500 fails the first entry, and 1500 / 1000 is
        // cut to 1, giving "1K". A value below every threshold is written in full.
        if (type == ShortNumber)
            foreach (var entry in (getFormat(ShortNumber) ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries))
            {
                // Entries with fewer than three parts are skipped, but a threshold or divisor that
                // is not a number throws.
                if (entry.Split('|') is not [var threshold, var divisor, var pattern, ..]) continue;
                if (value < double.Parse(threshold, CultureInfo.InvariantCulture)) continue;
                return pattern.Replace(
                    "{n}", Number((int)(value / double.Parse(divisor, CultureInfo.InvariantCulture))));
            }
        return Number(value);
    }

    string Number(double value) => value.ToString("#,##0.###", Locale.Culture);

    public string formatDate(DateTime value, string type) =>
        FormatMoment(value, type, getFormat(type) ?? getFormat(Date) ?? "d", dateFormats);

    public string formatTime(DateTime value, string type) =>
        FormatMoment(value, type, getFormat(type) ?? getFormat(Time) ?? "t", timeFormats);

    string FormatMoment(DateTime value, string type, string format, (string Token, string Pattern)[] tokens)
    {
        // For example, "{dd}.{mm}.{yyyy}" becomes "dd.MM.yyyy" with the date tokens. Text outside
        // the tokens reaches .NET unchanged and is read as pattern characters there.
        var pattern = tokens.Aggregate(format, (text, t) => text.Replace(t.Token, t.Pattern));
        try
        {
            return value.ToString(pattern, Locale.Culture);
        }
        catch (Exception e) when (e is FormatException or ArgumentException)
        {
            throw new FormatException(FormattableString.Invariant(
                $"Error formatting {value:O} in {type} by {pattern} with culture {Locale.Code}: {e}"), e);
        }
    }

    /// <summary>A span of time such as "2 hours ago". The flags name its units, its direction and its style.</summary>
    public string formatRelativeTime(long seconds, string flags) =>
        formatRelativeTimeRaw(seconds, flags.Aggregate(0, (bits, flag) => bits | reltimeFlags.GetValueOrDefault(flag)));

    /// <summary>
    /// The direction comes from the flags and not from the sign of the seconds. Setting both
    /// direction bits, or neither, gives BLANK.
    /// </summary>
    public string formatRelativeTimeRaw(long seconds, int flags)
    {
        // Without any unit flag, all units but weeks are allowed, cut to the two largest that
        // apply.
        if ((flags & allUnits) == 0) flags |= (allUnits & ~ReltimeWks) | ReltimeDefault;

        var direction = (flags & (ReltimeIn | ReltimeAgo)) switch
        {
            ReltimeIn => "IN",
            ReltimeAgo => "AGO",
            _ => "BLANK",
        };
        // Medium wins over short, and without either the direction names the style, so hours ago
        // are looked up as RELTIME_AGO_HRS. The surrounding pattern below depends on the direction
        // in every style.
        var style = (flags & ReltimeMedium) != 0 ? "MEDIUM" : (flags & ReltimeShort) != 0 ? "SHORT" : direction;
        var units = SplitIntoUnits(seconds, flags)
            .Select(unit => FormatUnit(unit.Count, $"RELTIME_{style}_{unit.Key}"));
        var blank = Locale.Language switch { "he" => " ו-", "ja" or "ko" or "zh" => "", _ => " " };
        var time = string.Join(blank, units);
        return (getFormat("RELTIME_" + direction) ?? "{time}").Replace("{time}", time);
    }

    static List<(double Count, string Key)> SplitIntoUnits(long seconds, int flags)
    {
        var taken = new List<(double Count, string Key)>();
        long rest = seconds, length = 0, longer = long.MaxValue;
        foreach (var unit in reltimeUnits)
        {
            // Units that were not asked for, or that are longer than what is left, are passed
            // over, so zero counts do not appear between others.
            if ((flags & unit.Flag) == 0 || unit.Seconds > rest) continue;
            // Holds the length of the unit before the last one taken; it stays at the maximum
            // while there is only one, which rules out a carry.
            if (taken.Count > 0) longer = length;
            length = unit.Seconds;
            taken.Add((rest / length, unit.Key));
            rest %= length;
            if ((flags & ReltimeDefault) != 0 && taken.Count == 2) break;
        }

        if (taken.Count == 0)
        {
            // No requested unit fits, so the largest fitting unit is used whatever the flags say:
            // 30 seconds asked for in hours give 30 SEC. Zero seconds fall through to the last
            // entry and give 0 SEC.
            var unit = reltimeUnits.FirstOrDefault(u => u.Seconds <= seconds, reltimeUnits[^1]);
            return [(seconds / unit.Seconds, unit.Key)];
        }

        // Without either flag the remainder is dropped, so 90 seconds in minutes alone give 1.
        // With the decimal flag 5400 seconds in hours give 1.5. Math.Round sends exact halves to
        // the even neighbour, so 2.5 becomes 2.
        if (rest > 0 && (flags & (ReltimeDecimal | ReltimeDefault)) != 0)
        {
            var (whole, key) = taken[^1];
            // With ReltimeDefault, 7190 seconds split into 1 hour, 59 minutes and a rest of 50,
            // which rounds to 60 minutes. That fills the hour, so the split is run again on 7190 -
            // 50 + 60 = 7200 and gives 2 hours.
            var count = Math.Round(whole + (double)rest / length, (flags & ReltimeDecimal) != 0 ? 1 : 0);
            // 1 hour 59.7 minutes are 2 hours, not 1 hour 60 minutes.
            if (count * length >= longer)
                return SplitIntoUnits(seconds - rest + (long)((count - whole) * length), flags);
            taken[^1] = (count, key);
        }
        return taken;
    }

    string FormatUnit(double count, string formatKey)
    {
        // Hebrew two and Arabic one bypass the pluralizer and name their form directly.
        var plural = Locale.Language switch
        {
            "he" when count == 2 => "two",
            "ar" when count == 1 => "one",
            _ => LocaleEnums.StringValue(Locale.Pluralizer.ForDecimal((decimal)count)),
        };
        var forms = parseReltimeDefinition(getFormat(formatKey) ?? "");
        // A missing definition or plural form leaves the bare number.
        return forms.GetValueOrDefault(plural, "{n}").Replace("{n}", Number(count));
    }

    public string formatCurrency(double value, string currencyLocale, string type)
    {
        // Accepts only the marker "current_locale"; a real locale code throws as well, even that
        // of the current locale.
        if (currencyLocale != CurrentLocale)
            throw new NotImplementedException("Only the current locale's currency is known.");
        return (getFormat(Currency) ?? CurrencyDelim).Replace(CurrencyDelim, formatNumber(value, type, true));
    }

    public static string formatDuration(long value, bool reqHours, bool hasSeconds) =>
        value.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Existence is checked first so that a missing key becomes null, which the ?? fallbacks of the
    /// callers rely on.
    /// </summary>
    public string? getFormat(string key) =>
        translator.Exists(PackageName, key) ? translator.GetOriginalString(PackageName, key) : null;

    /// <summary>Reads "singular:{n} day|plural:{n} days".</summary>
    public static Dictionary<string, string> parseReltimeDefinition(string definition)
    {
        var forms = new Dictionary<string, string>();
        // Splitting at the first colon only lets the text contain colons. Entries without a colon
        // are ignored, and a repeated form keeps its last text.
        foreach (var entry in definition.Split('|', StringSplitOptions.RemoveEmptyEntries))
            if (entry.Split(':', 2) is [var plural, var text])
                forms[plural] = text;
        return forms;
    }
}

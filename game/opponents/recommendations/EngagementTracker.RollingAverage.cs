using System.Globalization;

namespace Pictaro.Opponents;

public sealed partial class EngagementTracker
{
    /// <summary>
    /// A value for each of the latest periods. The first one begins with the first use, at whatever hour.
    /// </summary>
    public sealed class RollingAverage(string name, TimeSpan period, int rollingAveragePeriods)
    {
        List<double> totalsHistory = [];

        double CurrentTotal
        {
            get => totalsHistory.LastOrDefault();
            set => totalsHistory = [.. totalsHistory.SkipLast(1), value];
        }

        public event Action<RollingAverage>? OnRollover;

        public string Name { get; } = name;

        /// <summary><see cref="Increment"/> passes over negative amounts.</summary>
        public bool StrictlyIncrementing { get; init; }

        /// <summary>It lasts for this run only.</summary>
        public bool DoNotSaveToBlob { get; init; }

        /// <summary>Oldest first. The last one is that of the present period: 0 until it has a sample.</summary>
        public IReadOnlyList<double> TotalsHistory => totalsHistory;

        /// <summary>When the present period ends, by the clock on the wall.</summary>
        public DateTime? NextRollover { get; private set; }

        /// <summary>Of the periods that are over. Fractions count neither here nor below.</summary>
        public double PreviousAverage => totalsHistory.SkipLast(1).Select(Math.Truncate).DefaultIfEmpty().Average();

        /// <summary>
        /// The mean of the periods in which the player was there. Clocks that were set back have left negative ones.
        /// </summary>
        public double NonZeroHistoryAverage() =>
            totalsHistory.Select(Math.Truncate).Where(total => total > 0).DefaultIfEmpty().Average();

        /// <summary>
        /// The value of today, in place of the one before: each sample is the rate or the mean of the whole day so far.
        /// </summary>
        public void UpdateTotalHistory(double currentValue)
        {
            AdjustForRollover();
            CurrentTotal = currentValue;
            Instance.SaveBlobData();
        }

        public void Increment(double amount)
        {
            if (amount >= 0 || !StrictlyIncrementing) UpdateCurrentTotal(amount, saveBlobData: true);
        }

        public void UpdateCurrentTotal(double currentValue, bool saveBlobData)
        {
            AdjustForRollover();
            CurrentTotal += currentValue;
            if (saveBlobData) Instance.SaveBlobData();
        }

        /// <summary>Ends the periods that are over. Those in which nothing happened stay 0.</summary>
        public void AdjustForRollover()
        {
            var now = PXTimeUtil.CurrentTime();
            var end = NextRollover ??= now + period;
            if (end >= now) return;
            var passed = (int)Math.Ceiling((now - end) / period);
            NextRollover = end + passed * period;
            var begun = Enumerable.Repeat(0.0, Math.Min(passed, rollingAveragePeriods));
            totalsHistory = [.. totalsHistory.Concat(begun).TakeLast(rollingAveragePeriods)];
            OnRollover?.Invoke(this);
        }

        /// <summary>"3:2,0,5:" and the ticks of the period's end; the same in every language.</summary>
        public string? GetBlobDataToSave()
        {
            if (DoNotSaveToBlob) return null;
            AdjustForRollover();
            var history = totalsHistory.Count == 0 ? "" : string.Join(',', totalsHistory.Select(Write)) + ":";
            return $"{Write(CurrentTotal)}:{history}{NextRollover!.Value.Ticks}";

            static string Write(double number) => number.ToString("G15", CultureInfo.InvariantCulture);
        }

        /// <summary>What cannot be read changes nothing.</summary>
        public void RestoreFromBlobData(string? data)
        {
            if (data?.Split(':') is not [var total, .. var history, var ticks]) return;
            double[] numbers = [Read(total), .. history.Take(1).SelectMany(values => values.Split(',')).Select(Read)];
            if (!numbers.All(double.IsFinite) || !long.TryParse(ticks, out var end) || end < 0
                || end > DateTime.MaxValue.Ticks) return;
            // Earlier versions repeated the day before until the present one had a sample.
            totalsHistory = numbers is [var current, .. var before, _] ? [.. before, current] : [];
            NextRollover = new(end);
            AdjustForRollover();

            static double Read(string text) =>
                double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number)
                    ? number
                    : double.NaN;
        }
    }
}

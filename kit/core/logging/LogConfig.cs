using System.Text.RegularExpressions;

namespace Corvane.Core;

public sealed partial class Config
{
    /// <summary>
    /// One rule: an enabling one switches its appenders on from a level upwards, a disabling one switches them off up
    /// to a level.
    /// </summary>
    public sealed class LogConfig
    {
        readonly HashSet<string> appenders;

        public bool Enable { get; }
        public LogLevel Level { get; }
        public Regex Pattern { get; }
        /// <summary>None or empty: the rule is for every player.</summary>
        public IReadOnlySet<string>? PlayerIds { get; }
        public HashSet<string> Appenders => [.. appenders];

        /// <summary>In safe mode bad arguments give a rule that matches nothing, instead of an exception.</summary>
        public LogConfig(bool enable, LogLevel level, string pattern, HashSet<string> appenders,
            HashSet<string>? playerIds, bool safeMode)
        {
            try
            {
                Pattern = new Regex(pattern);
                this.appenders = [.. appenders.Select(Normalise)];
                Enable = enable;
                Level = level;
                PlayerIds = playerIds;
            }
            catch (Exception e) when (safeMode)
            {
                Pattern = new Regex(@"[^\s\S]");
                this.appenders = [];
                PlayerIds = new HashSet<string>();
                Engine.Log(LogKind.Error,
                    "Error while creating LogConfig instance: " + e.Message + " Default empty log config was created.");
            }
        }

        internal bool AppliesTo(string name, LogLevel level, string? playerId) =>
            (PlayerIds is not { Count: > 0 } || playerId != null && PlayerIds.Contains(playerId))
            && Pattern.IsMatch(name)
            && (Enable ? level >= Level : level <= Level);

        internal bool Names(string appenderKey) => appenders.Contains(appenderKey);
    }
}

using System.Globalization;
using System.Text.RegularExpressions;
using Corvane.Runtime;
using Pictaro.Records;

namespace Monkey;

/// <summary>
/// The way to the back end. Each call takes its time there and back, so that what two players do meets half-way; a bad
/// line also loses answers.
/// </summary>
sealed partial class Line(Random random)
{
    /// <summary>Seconds of the game, in one direction. Most calls are much quicker.</summary>
    public const double Longest = 4;

    const int OtherPrice = 402;

    /// <summary>The version of the wallet after each action that the back end has accepted.</summary>
    readonly Dictionary<string, long> taken = [];

    public bool IsBad { get; set; }
    public bool IsSlow { get; set; }

    /// <summary>The back end has accepted the action of this id, whether the game has heard of it or not.</summary>
    public bool HasTaken(string actionId) => taken.ContainsKey(actionId);

    /// <summary>This wallet comes from after an accepted action, or from later.</summary>
    public bool IsIn(SecurePlayerBlob wallet, string actionId) => wallet.Cas?.ToLong() >= taken[actionId];

    /// <summary>Coins for all that the back end has sold.</summary>
    public long Spent { get; private set; }

    /// <summary>The last call that was refused because it costs something else than the player has read.</summary>
    public string? RefusedPrice { get; set; }

    /// <summary>To be repeated now and then: a game that starts anew has a new client.</summary>
    public void Watch() => ((VaeloWebClient)Game.Cvk.Net.WebClient).CreateVaeloWebRequestProxy = (url, method) =>
        new Call(VaeloWebRequestProxy.CreateProxy(url, method))
        {
            Answered = (id, price, answer) => Note(url, id, price, answer),
            There = Way(),
            Back = Way(),
            IsLost = IsBad && random.Next(3) == 0,
        };

    double Way() => IsSlow ? Longest * Math.Pow(random.NextDouble(), 4) : 0;

    void Note(string url, string actionId, long price, IVaeloWebRequestProxy answer)
    {
        if (answer.ResponseCode == 200 && taken.TryAdd(actionId, ReadVersion(answer.Text ?? ""))) Spent += price;
        if (answer.ResponseCode == OtherPrice) RefusedPrice = url;
    }

    static long ReadVersion(string answer) =>
        long.Parse(Version().Match(RecordText.Decode(answer)).Groups[1].Value, CultureInfo.InvariantCulture);

    [GeneratedRegex(@"""cas"":(\d+)")]
    private static partial Regex Version();

    sealed class Call(IVaeloWebRequestProxy call) : IVaeloWebRequestProxy
    {
        double began;
        bool hasArrived;
        string? actionId;
        long price;

        /// <summary>
        /// Gets the id, the price and the answer of each action, also when the game never hears of it.
        /// </summary>
        public required Action<string, long, IVaeloWebRequestProxy> Answered { get; init; }

        /// <summary>Seconds.</summary>
        public double There { get; init; }
        public double Back { get; init; }

        /// <summary>The back end has answered, but the game does not hear it.</summary>
        public bool IsLost { get; init; }

        // Looked at in each frame.
        public bool IsDone
        {
            get
            {
                var time = Engine.RealTime - began;
                if (!hasArrived && time >= There)
                {
                    hasArrived = true;
                    call.Send();
                }
                if (!hasArrived || !call.IsDone) return false;
                if (actionId != null) Answered(actionId, price, call);
                return time >= There + Back;
            }
        }

        public byte[]? Upload { set => call.Upload = value; }
        public int Timeout { get => call.Timeout; set => call.Timeout = value; }
        public bool IsTimedOut => hasArrived && call.IsTimedOut;
        public long ResponseCode => IsLost ? 0 : call.ResponseCode;
        public string? Error => IsLost ? "The network connection was lost." : call.Error;
        public byte[]? Data => IsLost ? null : call.Data;
        public string? Text => IsLost ? null : call.Text;
        public IReadOnlyDictionary<string, string>? ResponseHeaders => IsLost ? null : call.ResponseHeaders;
        public float UploadProgress => call.UploadProgress;
        public float DownloadProgress => call.DownloadProgress;
        public void Send() => began = Engine.RealTime;
        public void Dispose() => call.Dispose();

        public void SetRequestHeader(string name, string value)
        {
            if (name == "Action-Id") actionId = value;
            if (name == "Price") price = long.Parse(value, CultureInfo.InvariantCulture);
            call.SetRequestHeader(name, value);
        }
    }
}

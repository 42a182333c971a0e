using System.Collections;
using System.Text;

using Pictaro.Records;

namespace Game.Tests.Records;

public class RecordTests
{
    static string Stored(string json) => Convert.ToBase64String(Encoding.UTF8.GetBytes(json));
    static string Json(BaseBlobData data) => Encoding.UTF8.GetString(Convert.FromBase64String(data.ToStringData()));

    /// <summary>Gives every member that can be set a value of its own, so that one which is stored nowhere or in the wrong place shows.</summary>
    static void Fill(object target, ref int next)
    {
        foreach (var member in target.GetType().GetProperties())
        {
            var value = member.GetValue(target);
            next++;
            if (value is IList { IsFixedSize: true } parts) foreach (var part in parts) Fill(part, ref next);
            else if (value is List<string> texts) texts.AddRange([$"\"Zoë\\:{next}", "b"]);
            else if (value is List<long> ids) ids.AddRange([long.MaxValue - next, 2]);
            else if (value is Dictionary<string, bool> levels) levels["l" + next] = true;
            else if (value is Dictionary<int, string> options) options[next] = "1,2";
            else if (value is PlayerData or GameProgressData) Fill(value, ref next);
            else if (!member.CanWrite) continue;
            else if (member.PropertyType == typeof(string)) member.SetValue(target, $"\"ü\\ '\n{next}");
            else if (member.PropertyType == typeof(long)) member.SetValue(target, (1L << 60) + next);
            else if (member.PropertyType == typeof(int)) member.SetValue(target, next + 10);
            else if (member.PropertyType == typeof(bool)) member.SetValue(target, !(bool)value!);
            else if (member.PropertyType.IsEnum) member.SetValue(target, Enum.ToObject(member.PropertyType, 2));
        }
    }

    static string[] Values(object target) =>
    [
        .. target.GetType().GetProperties().OrderBy(member => member.Name).SelectMany(member => member.GetValue(target) switch
        {
            IDictionary map => map.Keys.Cast<object>().Select(key => $"{member.Name}[{key}] {map[key]}"),
            IList list => list.Cast<object>().SelectMany((part, i) => part is string or long ? [$"{member.Name}[{i}] {part}"] : Values(part)),
            PlayerData or GameProgressData => Values(member.GetValue(target)!),
            var value => [$"{member.Name} {value}"],
        }),
    ];

    public static TheoryData<BaseBlobData, BaseBlobData> Whole => new()
    {
        { new PlayerBlobData(), new PlayerBlobData() },
        { new GameData("game_a"), new GameData("game_b") },
    };

    [Theory, MemberData(nameof(Whole))]
    public void Every_member_comes_back_as_it_was(BaseBlobData written, BaseBlobData read)
    {
        var next = 0;
        Fill(written, ref next);
        read.MergeFrom(written.ToStringData());
        Assert.Equal(Values(written), Values(read));
    }
}

using System.Reflection;

namespace Pictaro.Desktop;

/// <summary>A player's own folder. Only one running game may have it, or two would overwrite each other's files.</summary>
sealed class Profile : IDisposable
{
    readonly FileStream used;

    Profile(string name, string folder, FileStream used)
    {
        this.used = used;
        Settings = new EngineSettings
        {
            ProductName = "Pictaro",
            WindowTitle = name == Arguments.UsualProfile ? null : $"Pictaro ({name})",
            AppVersion = Assembly.GetExecutingAssembly().GetName().Version!.ToString(3),
            DataFolder = folder,
        };
    }

    public EngineSettings Settings { get; }

    /// <summary>Null when the profile is being played already.</summary>
    public static Profile? Open(string name)
    {
        var data = Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create);
        var folder = Path.Combine(data, "Pictaro", "profiles", name);
        var used = Path.Combine(folder, "in-use");
        try
        {
            Directory.CreateDirectory(folder);
            return new(name, folder, new FileStream(used, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None));
        }
        catch (IOException) when (File.Exists(used))
        {
            Console.Error.WriteLine($"\"{name}\" is playing already. Another player: --profile NAME");
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"There is no place to keep the game's data: {problem.Message}");
        }
        return null;
    }

    public void Dispose() => used.Dispose();
}

using System.Reflection;

namespace Pictaro.Desktop;

/// <summary>A player's own folder. Only one running game may have it, or two would overwrite each other's files.</summary>
sealed class Profile : IDisposable
{
    readonly FileStream used;

    Profile(string folder, FileStream used)
    {
        this.used = used;
        Settings = new EngineSettings
        {
            ProductName = "Pictaro",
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
        Directory.CreateDirectory(folder);
        try
        {
            return new(folder, new FileStream(Path.Combine(folder, "in-use"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None));
        }
        catch (IOException)
        {
            Console.Error.WriteLine($"\"{name}\" is playing already. Another player: --profile NAME");
            return null;
        }
    }

    public void Dispose() => used.Dispose();
}

using System.Text.RegularExpressions;

namespace Corvane.Core;

public static class FileUtil
{
    /// <summary>Calls back for every file below the folder whose path matches; the paths have forward slashes.</summary>
    public static Result<string> RecurseFiles(string folderPath, Regex? pattern, Action<string> action)
    {
        try
        {
            foreach (var file in Directory.GetFiles(folderPath))
                if (pattern == null || pattern.IsMatch(file)) action(file.Replace('\\', '/'));
            foreach (var folder in Directory.GetDirectories(folderPath))
                if (RecurseFiles(folder, pattern, action) is { IsSuccessful: false } failed) return failed;
            return Result<string>.Success();
        }
        catch (Exception e)
        {
            return Result<string>.Error("Could not recurse files.", exception: e);
        }
    }
}

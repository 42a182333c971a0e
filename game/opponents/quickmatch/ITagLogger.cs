namespace Pictaro.Opponents;

/// <summary>Takes the lines that tell how a search for an opponent goes. The tag is the name of its source.</summary>
public interface ITagLogger
{
    void Log(string tag, string message);
}

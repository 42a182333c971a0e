namespace Vaelo;

/// <summary>
/// What the engine asks of the machine around the window. This one stands in for it where there is no window.
/// </summary>
class Platform
{
    public virtual string Clipboard { get; set; } = "";

    /// <summary>What would have been opened, last one last.</summary>
    public List<string> Opened { get; } = [];

    /// <summary>False when there is no program for it.</summary>
    public virtual Task<bool> Open(Uri address)
    {
        Opened.Add(address.AbsoluteUri);
        return Task.FromResult(true);
    }

    public virtual void ShowIcon(SKImage icon) { }

    public virtual void ExpectText(bool expected, Vector2 place, KeyboardHints hints) { }
}

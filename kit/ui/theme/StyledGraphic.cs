namespace Corvane.Ui;

/// <summary>A graphic whose settings repaint it when they change.</summary>
public abstract class StyledGraphic : Graphic
{
    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        Changed();
        Altered();
    }

    /// <summary>Runs after a setting has changed, for what depends on it besides the painting.</summary>
    protected virtual void Altered() { }
}

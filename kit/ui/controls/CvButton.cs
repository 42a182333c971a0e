namespace Corvane.Ui;

/// <summary>A control that is clicked.</summary>
public class CvButton : CvSelectable, IPointerSubmit
{
    /// <summary>Return shows the button pressed for a moment, but does not click it.</summary>
    public void OnPointerSubmit(PointerEvent e)
    {
        if (!IsRunning || !IsInteractable()) return;
        DoStateTransition(SelectionState.Pressed, false);
        Run(FinishSubmit());
    }

    IEnumerator<object?> FinishSubmit()
    {
        if (Transitions.Count == 0) yield return null;
        else
            for (var left = Transitions[0].Colors.FadeDuration; left > 0; left -= Engine.RealDeltaTime)
                yield return null;
        DoStateTransition(CurrentSelectionState, false);
    }
}

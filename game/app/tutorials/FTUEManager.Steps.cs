namespace Pictaro.App;

public sealed partial class FTUEManager
{
    FTUELayerScreen? visibleFtueLayer;
    Routine? step;
    CanvasGroup? frozen;

    /// <summary>Where the player was when the step was shown.</summary>
    (IGameState? Screen, Popup? Popup) shownAt;

    void StartStep(int index)
    {
        step?.Stop();
        Freeze(null);
        ftueStep = index;
        // One that is over at once may have begun the next, which must stay the one to stop.
        var started = DelayRoutineManager.Instance.StartRoutine(SetupScreenForStep(activeFTUEid!, index));
        if (started is { IsDone: false }) step = started;
    }

    /// <summary>Takes everything away that the tutorial has put on the screen, also a step that still waits.</summary>
    void EndStep()
    {
        step?.Stop();
        Freeze(null);
        RemoveLayer();
    }

    void RemoveLayer()
    {
        visibleFtueLayer.Alive()?.Leave();
        visibleFtueLayer = null;
    }

    IEnumerator<object?> SetupScreenForStep(string ftueId, int index)
    {
        var now = ftues[ftueId].Steps.ElementAtOrDefault(index);
        if (now == null)
        {
            AbortFTUE();
            yield break;
        }
        activeFTUEStep = now.Target ?? activeFTUEStep;
        if (now.Target == null) RemoveLayer();
        else visibleFtueLayer.Alive()?.SetToFullscreen();
        if (now.delay > 0)
        {
            var screen = Place.Screen;
            Freeze(now.canvasToFreeze);
            yield return new WaitSeconds(now.delay);
            Freeze(null);
            // What lies over it, such as a present, is answered first.
            bool IsCovered() =>
                index == 0 && screen == Place.Screen && Place.Popup is { } top
                && (now.Target == null || Find(now.Target) != null && top.Object.Find(now.Target) == null);
            while (IsCovered())
            {
                while (IsCovered()) yield return null;
                yield return new WaitSeconds(now.delay);
            }
            // Whoever has gone on before it began would find it on top of something else.
            if (index == 0 && screen != Place.Screen)
            {
                AbortFTUE();
                yield break;
            }
        }
        if (now.custom)
        {
            RemoveLayer();
            now.onShowCustomFTUEStep?.Invoke(index, now);
        }
        else if (!Show(now, $"{ftueId}_step{index}", () => Finish(ftueId, index)))
        {
            GiveUp(index);
        }
    }

    static (IGameState? Screen, Popup? Popup) Place =>
        (GameStateManager.Instance.CurrentState(), PopupManager.Instance.Top);

    /// <summary>False when nothing of the step can be shown.</summary>
    bool Show(FTUEFlowStep now, string textKey, Action finish)
    {
        var isShown = false;
        if (now.popupToShow is { } popup)
        {
            PopupManager.Instance.Show(popup, [activeFTUEid], (_, _) => finish());
            isShown = PopupManager.Instance.IsPopUpActive(popup);
        }
        var area = Find(now.areaToHighlight);
        var button = area == null ? Find(now.actionButton)?.Get<CvSelectable>() : null;
        if ((area ?? button?.Object) is not { } target) return isShown;
        visibleFtueLayer = visibleFtueLayer.Alive() ?? FTUELayerScreen.Build(UICanvasRoot.Instance.PopupContainer);
        visibleFtueLayer.Show(target, button, now, now.showMascot ? textKey : null, finish,
            lost: () => GiveUp(ftueStep));
        shownAt = Place;
        return true;
    }

    /// <summary>A late answer to an earlier step must not end the present one.</summary>
    void Finish(string ftueId, int index)
    {
        if (activeFTUEid != ftueId || ftueStep != index) return;
        // What is lit up can be used, and may have led on.
        var hasGoneOn = ftues[ftueId].Steps[index].areaToHighlight != null && shownAt != Place;
        if (hasGoneOn) Complete(ftueId);
        else MoveToNextStep();
    }

    /// <summary>
    /// What the step is about is not there. Whoever was quicker than the last one, or has gone another way, has no need
    /// to hear it all again.
    /// </summary>
    void GiveUp(int index)
    {
        var isLast = index > 0 && activeFTUEid is { } id && index == ftues[id].Steps.Count - 1;
        if (isLast) MoveToNextStep();
        else AbortFTUE();
    }

    /// <summary>What the player cannot see cannot be pointed at.</summary>
    static SceneObject? Find(string? path) =>
        path != null && Scene.Current.Find(path) is { ActiveInTree: true } found ? found : null;

    void Freeze(string? path)
    {
        if (frozen.Alive() is { } before) before.Interactable = before.BlocksPointer = true;
        frozen = path == null ? null : Scene.Current.Find(path)?.Get<CanvasGroup>();
        if (frozen != null) frozen.Interactable = frozen.BlocksPointer = false;
    }
}

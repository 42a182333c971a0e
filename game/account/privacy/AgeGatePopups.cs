/*
 * Holds the two sides of the age gate: one popup takes the answer, the other keeps a refused
 * player waiting. They share no fields; the selection, the ranges and the remaining cooldown come
 * from RegionalAgeGateManager, while the outcome is stored through PlayerManager. Continue stores
 * the outcome, then lets the manager decide what to show; the blocked popup's button leads back to
 * the question.
 */
namespace Pictaro.Account;

/// <summary>Asks for the player's age, as one of four ranges of which the last has no end.</summary>
public sealed class RegionalAgeGatePopup : Popup
{
    /// <summary>
    /// A button's position here is also the index of its range and the value kept in
    /// SelectedAgeRange, so both lists must keep the same order and length.
    /// </summary>
    readonly List<PushButton> ageRange = [];
    IReadOnlyList<AgeRange> ranges = Gate.AgeRanges;
    PushButton continueButton = null!;

    static RegionalAgeGateManager Gate => RegionalAgeGateManager.Instance;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("RegionalAgeGatePopup", Tone.Ink, T("regional_age_gate_title"), "think");
        var view = popup.Object.Add<RegionalAgeGatePopup>();
        view.canAndroidBackClose = false;
        popup.Paragraph("Text", T("regional_age_gate_text"));
        // Two columns 432 apart and two rows 156 apart: index 3 lands at 432, 156. The height is
        // two rows of 132 and a gap of 24, so more than four ranges would need a taller group.
        var grid = popup.Group("Ranges").Sized(840, 2 * 132 + 24);
        foreach (var i in Enumerable.Range(0, Gate.AgeRanges.Count))
            view.ageRange.Add(grid.Button("Range" + i, "", Tone.Pale, clicked: () => view.OnAgeRangeClicked(i))
                .At(i % 2 * 432, i / 2 * 156, 408));
        view.continueButton = popup.Button("Continue", T("Continue"),
            clicked: () => view.OnContinueClicked().LogIfAnyErrors(Log<RegionalAgeGatePopup>.Instance, "age_gate"));
        Links.AddLegal(popup);
        // Has to follow the creation of all buttons, because it labels the ranges and disables
        // Continue.
        view.UnselectAllAgeRange();
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData)
    {
        // The ranges are read again at each showing, but the buttons are made only once, in Build.
        ranges = Gate.AgeRanges;
        Gate.SelectedAgeRange = -1;
        UnselectAllAgeRange();
        CvTrackManager.Instance.LogCounter("compliance_age_gate_view", 1, "view", "soft", "range", "global");
    }

    void OnAgeRangeClicked(int place)
    {
        // Clears the earlier choice first, so that one range at most is highlighted. It also
        // disables Continue, which is why that is enabled last.
        UnselectAllAgeRange();
        Gate.SelectedAgeRange = place;
        ageRange[place].Tone = Tone.Sun;
        continueButton.Interactable = true;
    }

    void UnselectAllAgeRange()
    {
        continueButton.Interactable = false;
        foreach (var (i, button) in ageRange.Index())
        {
            button.Interactable = true;
            button.Tone = Tone.Pale;
            // The last range shows its lower end only: one starting at 18 would read "18+",
            // whatever its upper end.
            button.Text = i == ageRange.Count - 1
                ? $"{ranges[i].MinRange}+"
                : $"{ranges[i].MinRange}-{ranges[i].MaxRange}";
        }
    }

    async Task OnContinueClicked()
    {
        // An index outside the list, such as the -1 set on showing, gives null, which the pattern
        // rejects before anything is stored.
        if (ranges.ElementAtOrDefault(Gate.SelectedAgeRange) is not var (least, most)) return;
        // While the clock is awaited, no other answer must overtake this one.
        foreach (var button in ageRange.Append(continueButton)) button.Interactable = false;
        // Judged by the lower end of the range, so a player counts as the youngest age it
        // includes.
        var state = Gate.GetAgeGateState(least);
        // An allowed answer goes on at once. Any other waits, half a second at a time, until the
        // server's clock reads at least 1, because that time is stored with the cooldown.
        var isAllowed = state == AgeGateState.Allowed;
        while (!isAllowed && SessionManager.ServerTime < 1) await DelayRoutineManager.Instance.Delay(0.5f);

        var player = PlayerManager.Instance;
        player.UpdateRegionalAgeGateState(state.ToString());
        if (!isAllowed) player.UpdateRegionalAgeGateCooldown(SessionManager.ServerTime);
        player.SavePlayerBlob(force: true);
        var value = isAllowed ? 1 : 0;
        CvTrackManager.Instance.LogCounter("compliance_age_gate_submit", value, "submit", "soft", "range", "global");
        // An allowed range with upper end 0 is logged as "null"; in every other case the number
        // itself is logged.
        var upperEnd = isAllowed && most == 0 ? "null" : $"{most}";
        CvTrackManager.Instance.LogCounter("compliance_age_gate_profile", value, "", $"{least}", upperEnd);
        // Comes after the new state and cooldown are stored, so the manager is asked with this
        // answer already in place.
        Gate.ShowAgeGateIfApplicable();
        Hide(true);
    }
}

/// <summary>Keeps somebody out who is too young, until he may answer again.</summary>
public sealed class AgeGateBlockedPopup : Popup
{
    TextGraphic playerId = null!;
    PushButton UpdateButton = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("AgeGateBlockedPopup", Tone.Ink, T("regional_age_gate_blocked_title"), "oops");
        var view = popup.Object.Add<AgeGateBlockedPopup>();
        view.canAndroidBackClose = false;
        popup.Paragraph("Text", T("regional_age_gate_blocked_text"));
        view.UpdateButton =
            popup.Button("Update", T("regional_age_gate_blocked_button"), clicked: view.OnUpdateAgeClicked);
        Links.AddPair(popup, "Help",
            ("Settings_Delete_Account", () => Links.AfterTap(ComplianceManager.Instance.OpenGDPRAccountDeleteUrl)),
            ("Contact_Us", Links.OnCustomerSupportClicked));
        Links.AddLegal(popup);
        view.playerId = popup.Label("Player", "");
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData)
    {
        // Paired with the removal in OnHiding. Without that, a hidden popup would go on
        // refreshing, and each further showing would add another call per beat.
        PeriodicUpdate.PerSecondBeat.HeartBeat += RefreshTime;
        playerId.Text = $"{T("text_RegionalAgeGate_ID")} : {ConvertInvariant.ToString(LambdaService.PlayerId)}";
        // Fills the button at once instead of leaving it stale until the next beat.
        RefreshTime();
        CvTrackManager.Instance.LogCounter("compliance_age_gate_view", 1, "view", "hard", "range", "global");
    }

    protected override void OnHiding()
    {
        PeriodicUpdate.PerSecondBeat.HeartBeat -= RefreshTime;
        base.OnHiding();
    }

    /// <summary>The button shows the time until it can be used. Without the server's clock no time is over.</summary>
    void RefreshTime()
    {
        var gate = RegionalAgeGateManager.Instance;
        var isWaiting = gate.TimeLeftForCooldown() > 0;
        // With no cooldown left but a server time below 1, the button carries its normal text and
        // stays disabled.
        UpdateButton.Interactable = !isWaiting && SessionManager.ServerTime >= 1;
        UpdateButton.Icon = isWaiting ? "icon-clock" : "";
        UpdateButton.Text = isWaiting
            ? gate.GetTimeLeftForCooldownAsFormattedString()
            : T("regional_age_gate_blocked_button");
    }

    void OnUpdateAgeClicked()
    {
        // Changes no stored state itself; that happens when the question is answered with
        // Continue.
        PopupManager.Instance.Show(RegionalAgeGateManager.Question);
        Hide(true);
    }
}

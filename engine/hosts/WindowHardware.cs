using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>The hardware of the player's machine, while the window is open.</summary>
sealed unsafe class WindowHardware(HostWindow window) : Hardware
{
    /// <summary>What desktops take a display at 100 % for; its real size is not to be had.</summary>
    const float PlainDpi = 96;

    public override GraphicsCard Graphics => window.Surface.Graphics;
    public override (long Used, long Reserved) VideoMemory => window.Surface.VideoMemory;

    public override (float Level, BatteryStatus Status) Battery
    {
        get
        {
            int percent;
            var status = SDL_GetPowerInfo(null, &percent) switch
            {
                SDL_PowerState.SDL_POWERSTATE_CHARGING => BatteryStatus.Charging,
                SDL_PowerState.SDL_POWERSTATE_CHARGED => BatteryStatus.Full,
                SDL_PowerState.SDL_POWERSTATE_ON_BATTERY => BatteryStatus.Discharging,
                _ => BatteryStatus.Unknown,
            };
            // A hair more, or 53 % would come back as 52.99.
            return (percent < 0 ? -1 : Math.Min(1, MathF.BitIncrement(percent / 100f)), status);
        }
    }

    public override int DisplayCount
    {
        get
        {
            using var displays = SDL_GetDisplays();
            return displays?.Count ?? 0;
        }
    }

    public override DisplayFacts MainDisplay
    {
        get
        {
            var display = SDL_GetPrimaryDisplay();
            var mode = SDL_GetDesktopDisplayMode(display);
            if (mode == null) return default;
            var density = mode->pixel_density;
            var dpi = PlainDpi * density * SDL_GetDisplayContentScale(display);
            return new((int)(mode->w * density), (int)(mode->h * density), dpi, (int)MathF.Round(mode->refresh_rate));
        }
    }

    public override bool HasMouse => SDL_HasMouse();

    public override bool HasTouch
    {
        get
        {
            using var devices = SDL_GetTouchDevices();
            return devices?.Count > 0;
        }
    }

    public override IReadOnlyList<string> JoystickNames
    {
        get
        {
            // The game is not played with them, so they are only looked at, and not by the slow way over USB.
            SDL_SetHint("SDL_JOYSTICK_HIDAPI", "0");
            if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_JOYSTICK)) return [];
            List<string> names = [];
            using (var joysticks = SDL_GetJoysticks())
                for (var i = 0; i < joysticks?.Count; i++)
                    names.Add(SDL_GetJoystickNameForID(joysticks[i]) ?? "");
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_JOYSTICK);
            return names;
        }
    }
}

using SkiaSharp;

namespace Pictaro.Desktop;

/// <summary>The ground of the loading screen, on the window before anything of the game exists.</summary>
static class LoadingPicture
{
    /// <summary>
    /// Beside the game in a window that is wider or taller. Dark, so that it stays out of the way of every screen.
    /// </summary>
    public static readonly SKColor Surroundings = new(0x1C, 0x27, 0x50);
    static readonly SKColor ground = new(0xFF, 0xC1, 0x2E);
    static readonly SKColor shape = new(0xFF, 0xB4, 0x0F);
    static readonly SKColor floor = new(0xF5, 0xA8, 0x00);

    public static void Paint(SKCanvas canvas)
    {
        canvas.DrawColor(ground);
        using var paint = new SKPaint { IsAntialias = true, Color = shape };
        canvas.DrawCircle(110, 290, 190, paint);
        canvas.Save();
        canvas.RotateDegrees(12, 960, 230);
        canvas.DrawRoundRect(800, 70, 400, 330, 60, 60, paint);
        canvas.Restore();
        paint.Color = floor;
        canvas.DrawRect(0, 1220, 1080, 700, paint);
    }
}

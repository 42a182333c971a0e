/*
 * Plays a popup's entrance twice, drawn throughout and drawn only near its end, and expects
 * identical last pictures.
 */
using Corvane.Ui;
using Vaelo;

namespace Kit.Tests.Ui;

public sealed class GlideTests
{
    [Fact]
    public void A_popup_that_was_drawn_in_every_frame_of_its_coming_ends_as_sharp_as_any()
    {
        Assert.Equal(LastPicture(isWatched: false), LastPicture(isWatched: true));

        static byte[] LastPicture(bool isWatched)
        {
            using var host = new HeadlessHost(scale: 0.25f);
            var popup = CanvasRoot.Root.Popup("Popup", Tone.Jade, "Title", "wave");
            popup.Button("Okay", "Okay");
            host.Step();
            popup.PlayIn();
            for (var frame = 0; frame < 45; frame++)
            {
                host.Step();
                // The unwatched run starts drawing at frame 36, so both runs draw the last nine
                // frames alike.
                if (isWatched || frame > 35) host.Picture();
            }
            return host.Picture();
        }
    }
}

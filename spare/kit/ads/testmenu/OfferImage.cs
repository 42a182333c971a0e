/*
 * Downloads a picture by URL and shows it in a strip of a page, which stays hidden until a sprite
 * has been made. Add builds the strip, Fetch starts Download as a coroutine, and Hide ends that
 * coroutine along with the display.
 */
namespace Corvane.Ads;

public static class VaeloWebRequestHelper
{
    /// <summary>
    /// Codes from 400 up are left to IsProtocolError, so one call never counts as both, and a null
    /// request counts as neither.
    /// </summary>
    public static bool IsConnectionError(WebCall? request) => request is { Error: not null, ResponseCode: < 400 };

    public static bool IsProtocolError(WebCall? request) => request is { ResponseCode: >= 400 };
}

/// <summary>The picture with which a loaded ad may be offered.</summary>
sealed class OfferImage : Component
{
    SceneObject strip = null!;
    CvImage brandedHud = null!;

    /// <summary>It lives on the page, where it can fetch while its strip is hidden.</summary>
    public static OfferImage Add(ScrollList page, bool dismissible = true)
    {
        var offer = page.Object.Add<OfferImage>();
        offer.strip = page.Row("Offer", 24).Sized(null, 160).Object;
        offer.brandedHud = offer.strip.Image("Image", null, 160, 160);
        if (dismissible) offer.strip.Action("Dismiss", offer.Hide);
        offer.Hide();
        return offer;
    }

    public void Fetch(string? url)
    {
        if (!string.IsNullOrEmpty(url)) Run(Download(url));
    }

    public void Hide()
    {
        // The download must stop first, or it could finish later and show the strip again.
        StopAll();
        strip.Active = false;
    }

    IEnumerator<object?> Download(string url)
    {
        using var request = new WebCall(url);
        request.Send();
        yield return request;
        if (VaeloWebRequestHelper.IsConnectionError(request) || VaeloWebRequestHelper.IsProtocolError(request))
        {
            var message = $"Retrieve Image URL {url}. Error: {request.Error}";
            Logger.Info(message);
            Commons.Toast(message);
            yield break;
        }
        // The test is case-sensitive and looks at the end of the whole URL: "a.svg" is read as
        // text, "a.svg?x=1" as bytes.
        var isVector = url.EndsWith(".svg", StringComparison.Ordinal);
        brandedHud.Sprite = isVector ? Sprite.FromSvg(request.Text) : Sprite.FromBytes(request.Data);
        strip.Active = brandedHud.Sprite != null;
    }
}

namespace Pictaro.Account;

/// <summary>One of several pictures, of which an experiment chooses by the id.</summary>
public sealed record LoginScreenVariant(string screenId, SceneObject screenVariantObject)
{
    /// <summary>A variant that nobody knows shows the first one.</summary>
    public static void EnableOrDisableScreenVariants(string? screenVariant, IReadOnlyList<LoginScreenVariant> variants)
    {
        foreach (var (id, picture) in variants) picture.Active = id != "" && id == screenVariant;
        if (variants.Count > 0 && !variants.Any(variant => variant.screenVariantObject.Active))
            variants[0].screenVariantObject.Active = true;
    }
}

using Engine.Content;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.Hub;

/// <summary>Films are too large for bundles and lie beside them. Of a bundle's whole folder that means in the folder, or else beside it.</summary>
public static class FilmBeside
{
    public static IEnumerator<IWait?> Find(string bundle, string film, Action<string> found)
    {
        if (Bundle.FindBeside(bundle, film, Provenance.IsAuthors(bundle)) is { } own)
        {
            found(own);
            yield break;
        }
        var beside = GeneralUtility.GetBundleSrcExtMediaUrlFromTagPlatformUrl(bundle, film);
        if (GeneralUtility.IsBundleSrcTagUrl(bundle))
        {
            var inside = Address.Join(bundle, film);
            using var look = Request.Peek(inside).NoPage().Send();
            yield return look;
            if (look.Succeeded) beside = inside;
        }
        found(beside);
    }
}

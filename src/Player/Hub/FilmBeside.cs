using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Hub;

/// <summary>Films are too large for bundles and lie beside them. Of a bundle's whole folder that means in the folder, or else beside it.</summary>
public static class FilmBeside
{
    /// <summary>Seconds for a server that says nothing where the film is not here yet.</summary>
    private const double Patience = 60;

    /// <summary>Seconds after which whoever has pressed a film's button wonders whether he has.</summary>
    private const double Unnoticed = 1;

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
            var isKept = SideFilePlace.Kept(inside) is not null;
            using var look = Request.Peek(inside).NoPage().Silence(isKept || SideFilePlace.Kept(beside) is not null ? SideFilePlace.Briefly : Patience).Send();
            var begun = Time.Now;
            yield return Wait.Until(() => look.IsDone || Time.Now - begun > Unnoticed);
            if (!look.IsDone) TipsWinManager.Tell("正在打开视频，请稍候");
            yield return look;
            // What was kept plays also where nobody can be asked.
            if (look.Succeeded || isKept && look.Status is not (404 or 410)) beside = inside;
        }
        found(beside);
    }
}

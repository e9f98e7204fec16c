using System.Globalization;
using System.Xml;
using Engine.Base;
using Engine.Files;

namespace Player.Missions;

// What an author changed in the side file, and what is left of a run when the resource closes.
public sealed partial class GeneralSrcInfo
{
    /// <summary>The report as it was first asked for; empty before.</summary>
    public string reportContent { get; private set; } = "";

    public void SetReportContent(string text) => reportContent = text;

    public void AddSrcOpDataContainer() => Owner.GetOrAdd<GeneralSrcOpDataContainer>();

    public void OverrideSrcInfo(XmlElement? element)
    {
        if (element is null)
        {
            Log.Info("无外部复写信息。", this);
            return;
        }
        nameOfSource = Of(element, "nameOfSource") ?? nameOfSource;
        foreach (var (about, target) in element.All("targetInfos/targetInfo").Zip(targetInfos))
        {
            if (Of(about, "imgUrl") is { Length: > 0 } address) (target.imgUrl, target.image) = (address, null);
            target.text = Of(about, "text") ?? target.text;
        }
        foreach (var about in element.All("trackedObjs/trackedObj"))
        {
            if (Of(about, "tranPath") is not { Length: > 0 } path || Owner.Find(path) is not { } at || at.Get<GeneralTrackedObject>() is not { } tracked) continue;
            tracked.stepName = Of(about, "stepName") ?? tracked.stepName;
            tracked.tipsContent = Of(about, "tipsContent") ?? tracked.tipsContent;
            if (Of(about, "expectTime") is { } seconds) tracked.expectTime = int.TryParse(seconds, CultureInfo.InvariantCulture, out var time) ? time : 0;
            if (Of(about, "fullScoreOfStep") is { } points) tracked.fullScoreOfStep = float.TryParse(points, CultureInfo.InvariantCulture, out var full) ? full : 0;
        }
        ShareOutPoints();
    }

    private static string? Of(XmlElement element, string attribute) => element.HasAttribute(attribute) ? element.GetAttribute(attribute) : null;
}

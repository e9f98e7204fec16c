using Engine.Audio;
using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using Farweave;

namespace Player.Bridge;

/// <summary>What an element of an XML text becomes. The last three hand it on: as a command, to a converter or to another display.</summary>
public enum ExtendSrcShowType { Renderer, UIImage, UIRawImage, TextMesh, TMPText, UIText, Video, Audio, AssetBundle, TransformOrder, FwvXMLNode, DispXMLNode }

/// <summary>Shows what stands in an XML text. The newest text counts: what an older one still loads is dropped.</summary>
public abstract class DispXmlTemplateItem : DisplayBase
{
    public string xmlContent = "";

    private protected bool xmlChanged = true;

    private int build, loading;

    public string XmlContent { get => xmlContent; set => (xmlContent, xmlChanged) = (value ?? "", true); }

    public void Show()
    {
        OnStartShow();
        if (xmlContent.Length == 0) Warn(".xmlContent 为空");
        else ParseAndShow();
        OnEndShow();
    }

    public void ShowContent(string? xmlNodeContent)
    {
        OnStartShow();
        if (string.IsNullOrEmpty(xmlNodeContent)) Warn(".ShowContent 参数为空");
        else
        {
            XmlContent = xmlNodeContent;
            ParseAndShow();
        }
        OnEndShow();
    }

    private protected abstract void ParseAndShow();

    // What was on its way has ended with its routines, so the next time everything is built anew.
    protected override void OnDisable() => StopLoading();

    private protected void StopLoading()
    {
        if (loading > 0) xmlChanged = true;
        StopAllRoutines();
        (build, loading) = (build + 1, 0);
    }

    private protected System.Xml.XmlElement? Parse()
    {
        try
        {
            if (Engine.Files.Xml.Parse(xmlContent).DocumentElement is { } root) return root;
            WarnOfObject(" 的 XML 根节点不存在");
        }
        catch (System.Xml.XmlException e) { WarnOfObject(" XML 解析失败: " + e.Message); }
        return null;
    }

    private protected static void PassOn(SceneObject target, string outerXml)
    {
        if (target.GetBelow<FwvXmlContentToXmlNode>() is { } document) document.SetXMLContent(outerXml);
        if (target.GetBelow<FwvXmlNodeToGameObjectOrder>() is { } order) order.SetXMLContent(outerXml);
    }

    /// <summary>Shows an element on an object. Whatever has to be loaded appears later.</summary>
    /// <param name="number">By which messages call the element.</param>
    /// <param name="below">Whether what shows it may also stand below the object.</param>
    private protected void Apply(System.Xml.XmlElement element, ExtendSrcShowType kind, DirType root, SceneObject target, string number, bool below)
    {
        var text = element.InnerText;
        switch (kind)
        {
            case ExtendSrcShowType.TransformOrder: target.Send(element.Name, text, Owner); return;
            case ExtendSrcShowType.FwvXMLNode: target.Send("StartTransData", element.OuterXml, Owner); return;
            case ExtendSrcShowType.DispXMLNode:
                target.Active = true;
                target.Send("ShowContent", element.OuterXml, Owner);
                return;
        }
        var isText = kind is ExtendSrcShowType.TextMesh or ExtendSrcShowType.TMPText or ExtendSrcShowType.UIText;
        var path = isText && !text.StartsWith('@') || text.Length == 0 ? "" : GeneralUtility.Locate(this, root, isText ? text[1..] : text);
        if (path is null) return;
        if (kind == ExtendSrcShowType.AssetBundle)
        {
            if (!below && target.Find(BundleName) is { } old) old.Destroy();
            Load(GeneralUtility.LoadAssetBundle(this, path, Result<Bundle>(bundle =>
            {
                using (bundle)
                {
                    if (target == null) return;
                    target.Active = true;
                    if (!below && bundle.AssetNames.Count > 0) GeneralUtility.PutModel(bundle, bundle.AssetNames[0], target, BundleName);
                    else foreach (var name in bundle.AssetNames) GeneralUtility.PutModel(bundle, name, target);
                    DispTransformsToRowRank.Resized(target);
                }
            }), Failed(number)));
            return;
        }
        if (Shower(kind, target, below) is not { } part)
        {
            WarnOfObject($" {number} 上找不到 {ClassOf(kind).Name}");
            return;
        }
        // A hidden place shows nothing until its new picture has come.
        var isPicture = part is not (IText or VideoPlayer or AudioSource);
        if (!below && !isPicture) part.Enabled = true;
        switch (part)
        {
            case IText label when path.Length == 0:
                label.Text = text;
                DispTransformsToRowRank.Resized(part.Owner);
                break;
            case IText label:
                Load(GeneralUtility.LoadText(this, path, Result<string>(loaded =>
                {
                    if (part == null) return;
                    label.Text = loaded;
                    DispTransformsToRowRank.Resized(part.Owner);
                }), Failed(number)));
                break;
            case VideoPlayer player:
                if (!below) ShowAll(player, true);
                GeneralUtility.PlayFilm(player, path);
                break;
            case AudioSource source:
                Load(GeneralUtility.LoadAudioClip(this, path, GeneralUtility.GetAudioTypeByExtension(Engine.Files.Address.Ending(path).ToLowerInvariant()), Result<AudioClip>(clip =>
                {
                    if (source == null) return;
                    source.Clip = clip;
                    source.Play();
                }), Failed(number)));
                break;
            default:
                Load(GeneralUtility.LoadImage(this, path, Result<Texture>(picture =>
                {
                    if (part == null)
                    {
                        picture.Dispose();
                        return;
                    }
                    if (!below) part.Enabled = true;
                    new Slot(part).Show(picture);
                    DispTransformsToRowRank.Resized(part.Owner);
                }), Failed(number)));
                break;
        }
    }

    private protected const string BundleName = "AssetBundle";

    /// <summary>What shows elements of a kind on an object.</summary>
    private protected static Component? Shower(ExtendSrcShowType kind, SceneObject target, bool below) => kind switch
    {
        ExtendSrcShowType.Renderer => Find<Renderer>(target, below),
        ExtendSrcShowType.UIImage or ExtendSrcShowType.UIRawImage => Find<Image>(target, below),
        ExtendSrcShowType.TextMesh => Find<SceneText>(target, below),
        ExtendSrcShowType.TMPText => Find<IText>(target, below) as Component,
        ExtendSrcShowType.UIText => Find<Label>(target, below),
        ExtendSrcShowType.Video => Find<VideoPlayer>(target, below),
        ExtendSrcShowType.Audio => Find<AudioSource>(target, below),
        _ => null,
    };

    private protected static void ShowAll(VideoPlayer player, bool visible)
    {
        foreach (var renderer in player.Owner.GetAllBelow<Renderer>(inactiveToo: true)) renderer.Enabled = visible;
    }

    private static T? Find<T>(SceneObject target, bool below) where T : class => below ? target.GetBelow<T>() : target.Get<T>();

    private static Type ClassOf(ExtendSrcShowType kind) => kind switch
    {
        ExtendSrcShowType.Renderer => typeof(Renderer),
        ExtendSrcShowType.UIImage or ExtendSrcShowType.UIRawImage => typeof(Image),
        ExtendSrcShowType.TextMesh => typeof(SceneText),
        ExtendSrcShowType.TMPText => typeof(IText),
        ExtendSrcShowType.UIText => typeof(Label),
        ExtendSrcShowType.Video => typeof(VideoPlayer),
        _ => typeof(AudioSource),
    };

    private void Load(IEnumerator<IWait?> steps)
    {
        loading++;
        // Nothing runs on a hidden object.
        if (Owner.ActiveInHierarchy) StartRoutine(steps);
    }

    /// <summary>For what belongs to the text that is shown now; anything older is thrown away.</summary>
    private Action<T> Result<T>(Action<T> take)
    {
        var asked = build;
        return result =>
        {
            if (asked == build)
            {
                loading--;
                take(result);
            }
            else (result as IDisposable)?.Dispose();
        };
    }

    private Action<string> Failed(string number)
    {
        var asked = build;
        return problem =>
        {
            if (asked != build) return;
            loading--;
            WarnOfObject($" {number} 加载失败: {problem}");
        };
    }
}

using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.CourseModel;

/// <summary>Searches what the program knows by a piece of the name or by its first letters, and narrows what it found.</summary>
[OneInProgram]
public sealed class SrcDictionary : Component
{
    public static SrcDictionary? instance => World.Latest<SrcDictionary>();

    /// <summary>The present result: elements of <see cref="SrcIndex"/>, in the order in which they were found.</summary>
    public readonly List<XmlElement> srchRsltSrcList = [];

    /// <summary>What was searched for last.</summary>
    [NotAuthored] public string curKeyString = "";

    private int searched;

    /// <summary>More has become known since then, such as a course that came late: the result cannot be narrowed.</summary>
    public bool IsOutdated => searched != SrcIndex.Current.Changes;

    /// <summary>False until one frame after a search.</summary>
    public bool CurTaskFinished { get; private set; } = true;

    /// <summary>Finds whose name holds the text, then whose first letters do.</summary>
    public IEnumerator<IWait?> SearcFromLibByText(string text, Action<XmlElement>? ShowResult = null) => Search(text, text, ShowResult);

    /// <summary>Finds whose first letters hold the text.</summary>
    public IEnumerator<IWait?> SearcFromLibByPinYin(string text, Action<XmlElement>? ShowResult = null) => Search(text.ToUpperInvariant(), null, ShowResult);

    /// <summary>Takes out of the result what does not hold the text.</summary>
    public IEnumerator<IWait?> SearcFromResultListByText(string text, Action<XmlElement>? DeleteResult = null)
    {
        (CurTaskFinished, curKeyString) = (false, text);
        var key = text.ToUpperInvariant();
        var gone = srchRsltSrcList.FindAll(entry => !Holds(entry, "name", text) && !Holds(entry, "pin", key));
        srchRsltSrcList.RemoveAll(gone.ToHashSet().Contains);
        gone.Reverse();
        foreach (var entry in gone) DeleteResult?.Invoke(entry);
        yield return null;
        CurTaskFinished = true;
    }

    public void ClearResultList()
    {
        // Whoever empties the field stops a search, which would otherwise never have ended.
        (CurTaskFinished, curKeyString) = (true, "");
        srchRsltSrcList.Clear();
    }

    private IEnumerator<IWait?> Search(string text, string? name, Action<XmlElement>? show)
    {
        (CurTaskFinished, curKeyString, searched) = (false, text, SrcIndex.Current.Changes);
        if (SrcIndex.Current.Document is { } index)
        {
            var key = text.ToUpperInvariant();
            List<XmlElement> named = [], lettered = [];
            foreach (var entry in index.All("root/src"))
            {
                if (name is not null && Holds(entry, "name", name)) named.Add(entry);
                else if (Holds(entry, "pin", key)) lettered.Add(entry);
            }
            foreach (var entry in named.Concat(lettered))
            {
                srchRsltSrcList.Add(entry);
                show?.Invoke(entry);
            }
        }
        else Log.Info("本地资源搜索库为空");
        yield return null;
        CurTaskFinished = true;
    }

    private static bool Holds(XmlElement entry, string attribute, string text) => entry.GetAttributeNode(attribute) is { } value && value.Value.Contains(text, StringComparison.Ordinal);
}

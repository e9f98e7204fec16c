using System.Xml;

namespace Player.CourseModel;

// Resources that arrive as bundles for single systems, and others with rules of their own.

public sealed class QVInterAni : QVSource
{
    public QVInterAni(string address) : base(address) { CanShowAheadOfView = true; RunsWhereBundlesDo(); }

    public QVInterAni(XmlElement element) : base(element) { CanShowAheadOfView = true; RunsWhereBundlesDo(); }
}

public sealed class QVSimpleAni : QVSource
{
    public QVSimpleAni(string address) : base(address) { CanShowAheadOfView = true; RunsWhereBundlesDo(); }

    public QVSimpleAni(XmlElement element) : base(element) { CanShowAheadOfView = true; RunsWhereBundlesDo(); }
}

public sealed class QVStruct : QVSource
{
    public QVStruct(string address) : base(address) { CanShowAheadOfView = true; RunsWhereBundlesDo(); }

    public QVStruct(XmlElement element) : base(element) { CanShowAheadOfView = true; RunsWhereBundlesDo(); }
}

public sealed class QVCustomObj : QVSource
{
    public QVCustomObj(string address) : base(address) { CanShowAheadOfView = true; RunsWhereBundlesDo(); }

    public QVCustomObj(XmlElement element) : base(element) { CanShowAheadOfView = true; RunsWhereBundlesDo(); }
}

public sealed class QVTaskFlow : QVSource
{
    public QVTaskFlow(string address) : base(address) { }

    public QVTaskFlow(XmlElement element) : base(element) { IsScoreSource |= ID.Length > 0; }
}

public sealed class QVGeneralTaskFlow : QVSource
{
    public QVGeneralTaskFlow(string address) : base(address) { RunsWhereBundlesDo(); }

    public QVGeneralTaskFlow(XmlElement element) : base(element) { RunsWhereBundlesDo(); }
}

public sealed class QVCustomScene : QVSource
{
    public QVCustomScene(string address) : base(address) { RunsWhereBundlesDo(); }

    public QVCustomScene(XmlElement element) : base(element) { RunsWhereBundlesDo(); IsScoreSource |= ID.Length > 0; }
}

public sealed class QVPano : QVSource
{
    public QVPano(string address) : base(address) { RunsWhereBundlesDo(); }

    public QVPano(XmlElement element) : base(element) { RunsWhereBundlesDo(); }
}

public sealed class QVQuiz : QVSource
{
    public QVQuiz(string address) : base(address) { }

    public QVQuiz(XmlElement element) : base(element)
    {
        IsScoreSource |= ID.Length > 0 && OriUrl!.StartsWith("[VLVR]", StringComparison.Ordinal);
    }
}

public sealed class QVKnowledgeMap : QVSource
{
    public QVKnowledgeMap(string address) : base(address) { }

    public QVKnowledgeMap(XmlElement element) : base(element) { }

    /// <summary>The course document that listed it.</summary>
    public XmlDocument? ReferentXDoc { get; set; }

    public string UrlPrefix => urlPrefix;

    public void SetReferentXDoc(XmlDocument? doc) => ReferentXDoc = doc;
}

public sealed class QVLocalApp : QVSource
{
    public QVLocalApp(string address) : base(address) { ReplaceSpecialCharacter(); RunsWhereBundlesDo(); }

    public QVLocalApp(XmlElement element) : base(element) { ReplaceSpecialCharacter(); RunsWhereBundlesDo(); }

    /// <summary>The signs "=" and "&amp;" are written as words, to keep them out of the parameters.</summary>
    public void ReplaceSpecialCharacter() => Url = CourseSrcUtility.ReplaceSpecialCharacter(Url);
}

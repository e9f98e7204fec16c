using System.Xml;

namespace Player.CourseModel;

// Resources that the learner works in. Most arrive as bundles, which are made for some systems only.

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

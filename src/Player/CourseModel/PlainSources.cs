using System.Xml;

namespace Player.CourseModel;

// Resources that are shown as they are, and so have no rules of their own.

public sealed class QVPicture : QVSource
{
    public QVPicture(string address) : base(address) { }
    public QVPicture(XmlElement element) : base(element) { }
}

public sealed class QVPics : QVSource
{
    public QVPics(string address) : base(address) { }
    public QVPics(XmlElement element) : base(element) { }
}

public sealed class QVText : QVSource
{
    public QVText(string address) : base(address) { }
    public QVText(XmlElement element) : base(element) { }
}

public sealed class QVVideo : QVSource
{
    public QVVideo(string address) : base(address) { }
    public QVVideo(XmlElement element) : base(element) { }
}

public sealed class QVAudio : QVSource
{
    public QVAudio(string address) : base(address) { }
    public QVAudio(XmlElement element) : base(element) { }
}

public sealed class QVPPT : QVSource
{
    public QVPPT(string address) : base(address) { }
    public QVPPT(XmlElement element) : base(element) { }
}

public sealed class QVWeb : QVSource
{
    public QVWeb(string address) : base(address) { }
    public QVWeb(XmlElement element) : base(element) { }
}

public sealed class PPTXFileSrc : QVSource
{
    public PPTXFileSrc(string address) : base(address) { }
    public PPTXFileSrc(XmlElement element) : base(element) { }
}

public sealed class DOCXFileSrc : QVSource
{
    public DOCXFileSrc(string address) : base(address) { }
    public DOCXFileSrc(XmlElement element) : base(element) { }
}

public sealed class XLSXFileSrc : QVSource
{
    public XLSXFileSrc(string address) : base(address) { }
    public XLSXFileSrc(XmlElement element) : base(element) { }
}

public sealed class QVGeneralSrc : QVSource
{
    public QVGeneralSrc(string address) : base(address) { }
    public QVGeneralSrc(XmlElement element) : base(element) { }
}

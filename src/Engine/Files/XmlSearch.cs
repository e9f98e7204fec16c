using System.Xml;
using System.Xml.XPath;

namespace Engine.Files;

/// <summary>
/// Looks along a path that somebody wrote, and gives up in time: one whose conditions go through the whole document again for
/// each of its nodes would take hours. It counts steps, not seconds, so that a slow machine finds the same.
/// </summary>
public static class XmlSearch
{
    /// <summary>Some tenth of a second.</summary>
    private const int MostSteps = 5_000_000;

    /// <summary>The first node that an XPath leads to; throws an <see cref="XPathException"/> if it is none, or takes too long.</summary>
    public static XmlNode? FirstAlong(this XmlNode node, string path) =>
        ((Counting?)new Counting(node.CreateNavigator()!, new()).SelectSingleNode(path))?.Node;

    private sealed class Steps
    {
        private int count;

        public void Take(int more)
        {
            if ((count += more) is > MostSteps or < 0) throw new XPathException("the path takes too long");
        }
    }

    private sealed class Counting(XPathNavigator at, Steps steps) : XPathNavigator
    {
        public XmlNode Node => ((IHasXmlNode)at).GetNode();

        public override string BaseURI => at.BaseURI;
        public override bool IsEmptyElement => at.IsEmptyElement;
        public override string LocalName => at.LocalName;
        public override string Name => at.Name;
        public override string NamespaceURI => at.NamespaceURI;
        public override XmlNameTable NameTable => at.NameTable;
        public override XPathNodeType NodeType => at.NodeType;
        public override string Prefix => at.Prefix;

        public override string Value
        {
            get
            {
                var text = at.Value;
                steps.Take(text.Length);
                return text;
            }
        }

        public override XPathNavigator Clone() => new Counting(at.Clone(), steps);
        public override bool IsSamePosition(XPathNavigator other) => at.IsSamePosition(Inner(other));
        public override XmlNodeOrder ComparePosition(XPathNavigator? other) => Counted(at).ComparePosition(other is null ? null : Inner(other));
        public override bool MoveTo(XPathNavigator other) => Counted(at).MoveTo(Inner(other));
        public override bool MoveToFirstAttribute() => Counted(at).MoveToFirstAttribute();
        public override bool MoveToFirstChild() => Counted(at).MoveToFirstChild();
        public override bool MoveToFirstNamespace(XPathNamespaceScope scope) => Counted(at).MoveToFirstNamespace(scope);
        public override bool MoveToId(string id) => Counted(at).MoveToId(id);
        public override bool MoveToNext() => Counted(at).MoveToNext();
        public override bool MoveToNextAttribute() => Counted(at).MoveToNextAttribute();
        public override bool MoveToNextNamespace(XPathNamespaceScope scope) => Counted(at).MoveToNextNamespace(scope);
        public override bool MoveToParent() => Counted(at).MoveToParent();
        public override bool MoveToPrevious() => Counted(at).MoveToPrevious();

        private static XPathNavigator Inner(XPathNavigator other) => other is Counting counting ? counting.Under : other;

        private XPathNavigator Under => at;

        private XPathNavigator Counted(XPathNavigator navigator)
        {
            steps.Take(1);
            return navigator;
        }
    }
}

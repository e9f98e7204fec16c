using System.Xml.Linq;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>Something that an author forgot or got wrong, though all of it can be built.</summary>
/// <param name="At">Where it is wrong.</param>
/// <param name="Problem">What is wrong, and what comes of it.</param>
/// <param name="Missing">The field that is not set; if the author did write it, what is wrong with it has been told already.</param>
/// <param name="Value">What stands in the line to name, if a component has several.</param>
/// <param name="UnlessCalled">The method that does the same: no mistake where something in the file calls it.</param>
/// <param name="MayBeMeant">It is told, and counts as no mistake.</param>
public readonly record struct AuthorsMistake(Component At, string Problem, string Missing = "", string Value = "", string UnlessCalled = "", bool MayBeMeant = false);

/// <summary>A component that knows what its author may forget. Asked when a lesson is packed or opened by its author, before anything wakes.</summary>
public interface IAuthorsCheck
{
    IEnumerable<AuthorsMistake> FindMistakes();
}

/// <summary>A component that the file beside a packed resource may change.</summary>
public interface ISideFileCheck
{
    /// <summary>What of that file means nothing here, with the element that says it.</summary>
    IEnumerable<(XElement At, string Problem)> FindMistakes(XElement sideFile);
}

/// <summary>A bundle of the kind ("iani") opens only with such a component on its outermost object.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class OpensKindAttribute(string kind) : Attribute
{
    public string Kind => kind;

    /// <summary>Still opens, but nobody writes it any more.</summary>
    public bool IsOlder { get; init; }
}

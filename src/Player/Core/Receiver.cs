using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// The platform that receives the records of runs. The start of the program says which one that is; a learner may choose
/// another one for what he works on, and then that holds for this resource alone.
/// </summary>
public sealed class Receiver
{
    public ExtServer Server;

    /// <summary>Its address, "http://host:port/", and what learners call it.</summary>
    public string Root = "", Name = "";

    private object? chosenFor;
    private (ExtServer Server, string Root, string Name) usual;

    /// <summary>The id under which its adapter is known.</summary>
    public string Id => IdOf(Server);

    /// <summary>The same of the one that the start of the program named.</summary>
    public string UsualId => IdOf(Usual.Server);

    private static string IdOf(ExtServer server) => server == ExtServer.none ? "vlvr" : server.ToString();

    /// <summary>The one that the start of the program named, whatever the learner has chosen since.</summary>
    public (ExtServer Server, string Name) Usual => chosenFor is null ? (Server, Name) : (usual.Server, usual.Name);

    /// <summary>Whether the settings say where a national platform is. Lessons also know those that their school does not use, and the address of one must not get the password for the other.</summary>
    public bool Reaches(ExtServer platform)
    {
        // Whom the twin for trying things out has sent hands in there.
        if (platform == ExtServer.ilabx && Server == ExtServer.ilabxtest) platform = Server;
        var (server, root) = chosenFor is null ? (Server, Root) : (usual.Server, usual.Root);
        var roots = Installation.Current.OutsideRoots;
        return roots.TryGetValue(platform.ToString(), out var known) ? known.Length > 0
            // Where the settings name them, an address belongs to the one that it is named for.
            : roots.Count == 0 && root.Length > 0 && (!server.IsNational() || server == ExtServer.smartedu == (platform == ExtServer.smartedu));
    }

    /// <param name="visit">The opening of the resource whose records go there.</param>
    public void Choose(ExtServer server, string name, object visit)
    {
        if (chosenFor is null) usual = (Server, Root, Name);
        chosenFor = visit;
        var roots = Installation.Current.OutsideRoots;
        Take(server, roots.TryGetValue(server.ToString(), out var root) ? root : roots.Count > 0 ? "" : Root, name);
    }

    public bool IsChosenFor(object visit) => chosenFor == visit;

    /// <summary>The learner could not sign in there, or has closed the resource.</summary>
    public void EndChoice(object visit)
    {
        if (chosenFor == visit) EndChoice();
    }

    /// <summary>Another resource may still be open behind this one; what was chosen there does not hold here.</summary>
    public void Serve(object visit)
    {
        if (chosenFor is not null && chosenFor != visit) EndChoice();
    }

    /// <summary>Calls as if the learner had chosen nothing: what is left of a run that ends unasked goes where all do, wherever he has just tried to hand it in.</summary>
    public T AsUsual<T>(Func<T> call)
    {
        if (chosenFor is null) return call();
        var chosen = (Server, Root, Name);
        Take(usual.Server, usual.Root, usual.Name);
        try { return call(); }
        finally { Take(chosen.Server, chosen.Root, chosen.Name); }
    }

    /// <summary>Calls as if records went to another platform; for what tells each of them something else.</summary>
    /// <param name="id">Under which its adapter is known.</param>
    public T As<T>(string id, Func<T> call)
    {
        var server = Server;
        Server = Enum.TryParse<ExtServer>(id, out var other) ? other : ExtServer.none;
        try { return call(); }
        finally { Server = server; }
    }

    private void EndChoice()
    {
        chosenFor = null;
        Take(usual.Server, usual.Root, usual.Name);
    }

    private void Take(ExtServer server, string root, string name)
    {
        (Server, Root, Name) = (server, root, name);
        if (SystemSetting.Instance is var settings && settings != null) settings.Owner.Send("InitializeDataServerAdapter", Id);
    }
}

using System.Xml;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel.Records;

/// <summary>Knows one server that takes records: how to get access, where requests go and what its replies mean. Stands beside the settings.</summary>
public abstract class DataServerAdapterBase : Component
{
    /// <summary>The server can be written to.</summary>
    public bool haveLogined;

    /// <summary>The last attempt to get access failed or was given up; nobody need wait for it.</summary>
    public bool loginExtServerFailed;

    /// <summary>Access is on its way, or the learner is still being asked for something.</summary>
    public virtual bool IsSigningIn => false;

    /// <summary>Why it failed, for the learner; what the server itself said of it, if it did.</summary>
    public string LoginFailure { get; protected set; } = "";

    /// <summary>As whom the server knows the learner; none for a server that takes him as the platform knows him.</summary>
    public virtual SignedInUser.Person? Learner => null;

    /// <summary>Called each time the server is chosen.</summary>
    public abstract void InitializeDataServerInfo(Action? startAction);

    /// <summary>Lets the learner sign in to an outside server.</summary>
    public virtual void LoginExtDataServer() { }

    /// <summary>Takes the element with the platform's own id, and keeps what it says on the resource.</summary>
    public virtual void GetSrcInfoForExtDataServer(SceneObject resource, IReadOnlyList<XmlElement> infos) { }

    /// <summary>How the server knows the resource and the run.</summary>
    /// <param name="oriUrl">The address of the resource as it was first given.</param>
    public virtual (string AppId, string OriginId) Identify(SrcOpData record, string id, string oriUrl) => (id, oriUrl);
}

/// <summary>A server that takes records.</summary>
public interface IDataServerSubmitOpData
{
    /// <param name="opDataString">The record, where the server wants it in the address.</param>
    string GetRequestUrl4SubmitOpData(string opDataString);

    /// <summary>What a code of the reply means.</summary>
    string GetRequestResult4SubmitOpData(int codeNum);
}

/// <summary>A server that takes reports.</summary>
public interface IDataServerUploadReport
{
    string GetRequestUrl4UploadReport(string srcID, string fileName, string title, string remarks);

    /// <summary>What a code of the reply means.</summary>
    string GetRequestResult4UploadReport(int codeNum);
}

/// <summary>A server that tells what it has of a learner's runs.</summary>
public interface IDataServerGetSrcResult
{
    string GetRequestUrl4GetSrcResult();

    /// <summary>What a code of the reply means.</summary>
    string GetRequestResult4GetSrcResult(int codeNum);
}

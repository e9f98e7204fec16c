namespace Player.Core;

/// <summary>A viewer whose resource may say in its side file how outside education platforms call it.</summary>
public interface IGetSrcInfoForExtDataServerFromConfigXML
{
    bool HaveExtDataServerInfo(string serverId);
    void GetSrcInfoForExtDataServerFromConfigXML();
}

namespace Player.AI;

// What is sent to a knowledge base. The fields are what is sent, in their order.

/// <summary>Asks for a place to which a file may be uploaded.</summary>
public sealed class LeaseRequestBody
{
    public string CategoryId = "", FileName = "", Md5 = "", SizeInBytes = "", WorkspaceId = "", CategoryType = "UNSTRUCTURED";
}

/// <summary>Puts an uploaded file into its category.</summary>
public sealed class AddFileRequestBody
{
    public string LeaseId = "", Parser = "DASHSCOPE_DOCMIND", CategoryId = "", WorkspaceId = "";
    public string[] Tags = [];
    public string CategoryType = "UNSTRUCTURED";
}

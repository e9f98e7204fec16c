using System.Globalization;
using System.Security.Cryptography;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>Puts a file of this machine into a knowledge base, from which its models then answer: asks for a place, uploads, and adds it.</summary>
public sealed class WOutFileToRAGLibrary : WOutBase
{
    private const string JsonType = "application/json";

    private static readonly string[] Tags = ["产品介绍", "技术文档"];

    public string apiUrl = "", apiKey = "", workspaceId = "", categoryId = "", accessKeyId = "", accessKeySecret = "";

    /// <summary>Only when the knowledge base has taken the file; the end is told in any case.</summary>
    public SceneEvent addedEvent = new();

    /// <summary>What an author reads while something is missing.</summary>
    [NotAuthored] public string result = "";

    [NotAuthored] public bool isTestMode;

    private bool lockIn;
    private Routine? output;

    /// <summary>How the last file ended; none while it is under way.</summary>
    private string? problem;

    /// <param name="filePath">Whole, or below the learner's folder, as lists of files name theirs.</param>
    public void Out(string? filePath)
    {
        if (lockIn) Log.Info("数据Farweave入口处于锁定状态，执行完当前操作可以用Reset方法对其放开", this);
        else if (string.IsNullOrEmpty(filePath)) Log.Info("要上传的文件路径不能为空", this);
        else if ((Disk.Find(filePath) ?? Disk.Find(Path.Combine(Folders.Persistent, filePath))) is not { } found) Log.Info(filePath + "文件不存在", this);
        else if (!Reach.MayTouch(this, found)) Log.Info(filePath + "不能上传", this);
        else if (apiUrl.Length == 0 || apiKey.Length == 0 || workspaceId.Length == 0 || categoryId.Length == 0)
        {
            Log.Info("apiUrl、apiKey、workspaceId、categoryId 中的一个或多个没有提供，以测试模式方式运行该Farweave", this);
            isTestMode = true;
            result = "当前为测试模式，当你看到这个文本，说明你当前配置没问题，正确填入Farweave的 apiUrl、apiKey、workspaceId、categoryId 便可正常输出，或者发布到Kestrio中进行运行";
        }
        else if (Reach.May(this, Outside.Server, apiUrl, () => Out(filePath)))
        {
            (lockIn, isTestMode, result) = (true, false, "");
            OnStartOut();
            output = StartRoutine(Upload(found));
        }
    }

    /// <summary>Takes a next file at once. An upload that has begun goes on by itself.</summary>
    public void Reset()
    {
        output?.Stop();
        lockIn = false;
    }

    protected override void OnDisable() => Reset();

    private IEnumerator<IWait?> Upload(string file)
    {
        var steps = StartRoutine(Steps(file));
        yield return Wait.Until(() => steps.IsDone);
        lockIn = false;
        if (problem is null) addedEvent.Invoke();
        else Log.Error("添加文件失败: " + problem, source: this);
        OnEndOut();
    }

    private IEnumerator<IWait?> Steps(string file)
    {
        problem = "未知错误";
        var digest = Task.Run(() =>
        {
            using var stream = Disk.OpenExactly(file);
            return (Convert.ToHexStringLower(MD5.HashData(stream)), stream.Length);
        });
        yield return Wait.For(digest);
        if (digest.Exception is { } unreadable)
        {
            Fail("读取文件过程中发生错误: ", unreadable.InnerException!.Message);
            yield break;
        }
        var (md5, length) = digest.Result;

        using var lease = AskForPlace(new() { CategoryId = categoryId, FileName = Path.GetFileName(file), Md5 = md5, SizeInBytes = length.ToString(CultureInfo.InvariantCulture), WorkspaceId = workspaceId }).Send();
        yield return lease;
        var told = Read(lease);
        if (!Succeeded(lease, told))
        {
            Fail("申请上传租约失败: ", Reason(lease, told));
            yield break;
        }

        var (data, place) = (told["Data"], told["Data"]["Param"]);
        if (place["Url"].Text.Length == 0)
        {
            Fail("上传文件失败: ", "租约 URL 为空");
            yield break;
        }
        // The place takes the file as it is, in the way and with the headers that it names.
        var upload = Request.Of(place["Method"].Text is { Length: > 0 } method ? method : "PUT", place["Url"].Text, new Body().AddFile(file));
        foreach (var name in place["Headers"].Keys) upload.Header(name, place["Headers"][name].Text);
        using (upload.Send())
        {
            yield return upload;
            if (!upload.Succeeded)
            {
                Fail("上传文件失败: ", upload.Error);
                yield break;
            }
        }

        var body = Json.Write(new AddFileRequestBody { LeaseId = data["FileUploadLeaseId"].Text, CategoryId = categoryId, WorkspaceId = workspaceId, Tags = Tags });
        using var adding = Request.Put(Address("file"), body).Header("Authorization", "Bearer " + apiKey).Header("Content-Type", JsonType).Send();
        yield return adding;
        var added = Read(adding);
        if (!Succeeded(adding, added))
        {
            Fail("添加文件到知识库失败: ", Reason(adding, added));
            yield break;
        }
        problem = null;
        Log.Info("文件成功添加到知识库，文件ID: " + added["Data"]["FileId"].Text, this);
    }

    private Request AskForPlace(LeaseRequestBody asked)
    {
        var (address, body) = (Address("category/" + categoryId), Json.Write(asked));
        var (md5, date) = (Convert.ToBase64String(MD5.HashData(System.Text.Encoding.UTF8.GetBytes(body))), Time.UtcNow.ToString("R", CultureInfo.InvariantCulture));
        KeyValuePair<string, string>[] signed =
        [
            new("x-acs-signature-method", "HMAC-SHA1"), new("x-acs-signature-nonce", Guid.NewGuid().ToString("N")),
            new("x-acs-signature-version", "1.0"), new("x-acs-version", "2015-12-15"),
        ];
        var signature = AliyunSignatureHelper.GenerateSignature("POST", JsonType, md5, JsonType, date, signed, new Uri(address).AbsolutePath, accessKeySecret);
        var request = Request.Post(address, body).Header("Authorization", $"Bearer acs {accessKeyId}:{signature}")
            .Header("Accept", JsonType).Header("Content-Type", JsonType).Header("Content-MD5", md5).Header("Date", date);
        foreach (var (name, value) in signed) request.Header(name, value);
        return request;
    }

    private string Address(string what) => $"{apiUrl.TrimEnd('/')}/{workspaceId}/datacenter/{what}";

    private static Json Read(Request request) => Json.TryParse(request.Text, out var json) ? json : Json.Parse("{}");

    private static bool Succeeded(Request request, Json told) => request.Succeeded && told["Success"].Bool;

    private static string Reason(Request request, Json told) => told["Message"].Text is { Length: > 0 } message ? message : request.Succeeded ? "未知错误" : request.Error;

    private void Fail(string step, string reason)
    {
        problem = reason;
        Log.Error(step + reason, source: this);
    }
}

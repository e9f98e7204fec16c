using System.Globalization;
using System.Net;
using System.Security.Cryptography;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Uploads report how much has been sent in every frame, and hand a successful reply over as a JSON tree.</summary>
public static partial class HTTPUtility
{
    /// <summary>A recorded voice as the server takes it.</summary>
    public class AudioUploadData
    {
        public float[] audioData = [];
        public string format = "";
    }

    /// <summary>Sends one file to the cloud drive.</summary>
    /// <param name="fileName">The file's place on the server, with its folders.</param>
    public static IEnumerator<IWait?> UploadFile(string requestUrl, string filePath, string category, string showName, string fileName, long size,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction)
    {
        if (!File.Exists(filePath))
        {
            failedAction?.Invoke("");
            yield break;
        }
        var slash = fileName.LastIndexOfAny(['\\', '/']);
        var boundary = Convert.ToHexString(RandomNumberGenerator.GetBytes(16));
        var head = $"--{boundary}\r\nContent-Disposition: form-data; name=\"file\";filename=\"{Form.Quote(Path.GetFileName(filePath))}\"\r\nContent-Type: application/octet-stream\r\n\r\n";
        var tail = $"\r\n--{boundary}--";
        var request = Request.Post(requestUrl, new Body().Add(head).AddFile(filePath).Add(tail)).Header("Content-Type", $"multipart/form-data; boundary={boundary}");
        Authorize(request, WebRequestUtility.token)
            .Header("dir", WebUtility.UrlEncode(slash < 0 ? "" : fileName[..slash]))
            .Header("category", WebUtility.UrlEncode(category))
            .Header("name", WebUtility.UrlEncode(showName))
            .Header("size", size.ToString(CultureInfo.InvariantCulture));
        yield return Wait.For(Upload(request, progressAction, doneAction, failedAction));
    }

    /// <summary>Sends a web page with everything in its folder. The page comes last: its name is shown when all is there.</summary>
    /// <param name="fileName">The page's own file; it carries the name that is shown.</param>
    public static IEnumerator<IWait?> UploadFolder(string requestUrl, string folderPath, string category, string showName, string fileName,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction)
    {
        if (!Directory.Exists(folderPath)) return Fails(failedAction);
        var prefix = NameOf(folderPath);
        return UploadParts(requestUrl, folderPath, category, showName, [.. FilesBelow(folderPath, prefix).OrderBy(part => part.Relative == $"{prefix}\\{fileName}")], progressAction, doneAction, failedAction);
    }

    /// <summary>Sends a bundle with its side files and its builds for three systems; the last that there is carries the name.</summary>
    public static IEnumerator<IWait?> UploadBundleFile(string requestUrl, string rootFolderPath, string category, string showName, string fileName,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction)
    {
        var (prefix, builds) = (NameOf(rootFolderPath), BuildsOf(rootFolderPath, fileName));
        if (builds.Count == 0) return Fails(failedAction);
        return UploadParts(requestUrl, rootFolderPath, category, showName,
            [.. Directory.GetFiles(rootFolderPath).Select(file => (file, $"{prefix}/{Path.GetFileName(file)}")), .. builds.Select(build => (build, Path.Combine(prefix, Path.GetRelativePath(rootFolderPath, build))))],
            progressAction, doneAction, failedAction);
    }

    /// <summary>The files of a bundle that was built for one system or more.</summary>
    public static List<string> BuildsOf(string rootFolderPath, string fileName) =>
        [.. ((string[])["Windows", "WebGL", "Android"]).Select(system => Path.Combine(rootFolderPath, system, fileName)).Where(File.Exists)];

    /// <summary>Sends what belongs together, one after the other, until a part is refused or lost. The last one carries the name and the size of all.</summary>
    private static IEnumerator<IWait?> UploadParts(string requestUrl, string folder, string category, string showName, IReadOnlyList<(string File, string Relative)> parts,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction)
    {
        for (var index = 0; index < parts.Count; index++)
        {
            var (last, taken) = (index == parts.Count - 1, false);
            yield return Wait.For(UploadFile(requestUrl, parts[index].File, category, last ? showName : "", parts[index].Relative, last ? GetFoldersSize(folder) : 0, progressAction, reply =>
            {
                taken = reply["code"].Int == 1;
                doneAction?.Invoke(reply);
            }, failedAction));
            if (!taken) yield break;
        }
    }

    private static string NameOf(string folder) => Path.GetFileName(Path.TrimEndingDirectorySeparator(folder));

    /// <param name="fields">More of those in the address, whose values may hold anything.</param>
    public static IEnumerator<IWait?> UploadBytesByFormData(string requestUrl, byte[] fileData, string fileName, bool needFileMD5,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction, params (string Name, string Value)[] fields)
    {
        Log.Info(WebAddress.WithoutQuery(requestUrl));
        Log.Info($"PDF size: {fileData.Length / 1024} KB");
        if (requestUrl.Split('?') is not [var address, var query]) return Nothing();
        var form = Fill(new Form(), query, fields).AddFile("file", fileName, fileData, "application/pdf");
        if (needFileMD5) form.Add("fileMD5", CalculateMD5(fileData));
        Log.Info("已启动上传");
        return UploadForm(Request.Post(address, form), progressAction, doneAction, failedAction);
    }

    public static IEnumerator<IWait?> UploadBytesByUrlForm(string requestUrl, byte[] fileData, string fileName,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction) =>
        UploadForm(Request.Post(requestUrl, new Form().AddFile("file", fileName, fileData)), progressAction, doneAction, failedAction);

    /// <param name="fields">More of those in the address, whose values may hold anything.</param>
    public static IEnumerator<IWait?> UploadFileByFormData(string requestUrl, string filePath, bool needFileMD5,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction, params (string Name, string Value)[] fields)
    {
        if (requestUrl.Split('?') is not [var address, var query]) return Nothing();
        return File.Exists(filePath) ? Steps() : Fails(failedAction);

        IEnumerator<IWait?> Steps()
        {
            var form = Fill(new Form(), query, fields);
            if (needFileMD5)
            {
                var digest = Task.Run(() => DigestOf(filePath));
                yield return Wait.For(digest);
                if (digest.Exception is { } problem)
                {
                    Log.Error($"{filePath} cannot be read", problem);
                    failedAction?.Invoke("文件正被其他程序使用，无法读取");
                    yield break;
                }
                form.Add("fileMD5", digest.Result);
            }
            var request = Request.Post(address, form.AddFile("file", Path.GetFileName(filePath), new Body().AddFile(filePath)));
            yield return Wait.For(UploadForm(request, progressAction, doneAction, failedAction));
        }
    }

    private static string DigestOf(string file)
    {
        using var stream = Disk.OpenExactly(file);
        return Convert.ToHexString(MD5.HashData(stream));
    }

    public static IEnumerator<IWait?> UploadFileByUrlForm(string requestUrl, string filePath,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction)
    {
        if (requestUrl.Split('?').Length != 2) return Nothing();
        if (!File.Exists(filePath)) return Fails(failedAction);
        return UploadForm(Request.Post(requestUrl, new Form().AddFile("file", Path.GetFileName(filePath), new Body().AddFile(filePath))), progressAction, doneAction, failedAction);
    }

    public static IEnumerator<IWait?> UploadAudioDataToServerTemp(string requestUrl, float[] audioData, string format,
        Action<float>? progressAction, Action<Json>? doneAction, Action<string>? failedAction)
    {
        // Half a minute of voice is a text of several megabytes.
        var writing = Task.Run<Body>(() => Json.Write(new AudioUploadData { audioData = audioData, format = format }));
        yield return Wait.For(writing);
        var request = Request.Post(requestUrl, writing.Result).Header("Content-Type", "application/json").Header("Authorization", WebRequestUtility.token);
        yield return Wait.For(Upload(request, progressAction, reply =>
        {
            Log.Info("UploadAudioData  Successful");
            doneAction?.Invoke(reply);
        }, failedAction, "File upload AudioData failed: "));
    }

    /// <summary>The bytes of all files in a folder and below it.</summary>
    public static long GetFoldersSize(string folderPath) =>
        Directory.Exists(folderPath) ? FilesBelow(folderPath, "").Sum(part => new FileInfo(part.File).Length) : 0;

    public static string CalculateMD5(byte[] bytes) => RARadiz.GeneralUtility.CalculateMD5(bytes);

    private static IEnumerator<IWait?> UploadForm(Request request, Action<float>? progress, Action<Json>? done, Action<string>? failed) =>
        Upload(request, progress, done, failed, "File upload failed: ");

    private static IEnumerator<IWait?> Upload(Request request, Action<float>? progress, Action<Json>? done, Action<string>? failed, string? failureText = null)
    {
        using (request)
        {
            request.NoPage().Send();
            while (!request.IsDone)
            {
                progress?.Invoke(request.UploadProgress);
                yield return null;
            }
            yield return null;
            // A progress window closes at the end only.
            progress?.Invoke(1);
            if (request.Succeeded && Json.TryParse(request.Text, out var reply)) done?.Invoke(reply);
            else
            {
                if (failureText is not null) Log.Error(failureText + request.Error);
                // A page of whatever stands before the server tells a learner nothing.
                failed?.Invoke(request.Cause is ForeignPageException || request.Text.TrimStart().StartsWith('<') ? Reason.Of(request) : request.Text);
            }
        }
    }

    /// <summary>The files of a folder before those of its subfolders, each with its name on the server.</summary>
    /// <param name="passedOver">Gets the folders that cannot be read; what lies in them is left out.</param>
    internal static IEnumerable<(string File, string Relative)> FilesBelow(string folder, string prefix, Action<string>? passedOver = null)
    {
        string[] files = [], folders = [];
        try { (files, folders) = (Directory.GetFiles(folder), Directory.GetDirectories(folder)); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { passedOver?.Invoke(folder); }
        foreach (var file in files) yield return (file, $"{prefix}\\{Path.GetFileName(file)}");
        foreach (var inner in folders)
            foreach (var found in FilesBelow(inner, $"{prefix}\\{Path.GetFileName(inner)}", passedOver)) yield return found;
    }

    private static IEnumerator<IWait?> Nothing()
    {
        yield break;
    }

    private static IEnumerator<IWait?> Fails(Action<string>? failed)
    {
        failed?.Invoke("");
        yield break;
    }
}

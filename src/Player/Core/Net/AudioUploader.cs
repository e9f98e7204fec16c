using System.Runtime.InteropServices;
using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Sends recorded sound to a server of its own, apart from the platform, and tells where it can be heard. For scenes to call.</summary>
public sealed class AudioUploader : Component
{
    /// <summary>The server and its token; nothing is sent while either is unset.</summary>
    public string API_URL = "", authToken = "";

    public sealed class ResponseData
    {
        public int code;
        public string errMsg = "";
        public ResultData result = new();
    }

    public sealed class ResultData
    {
        public string audioUrl = "";

        /// <summary>Seconds until the server drops the sound.</summary>
        public int expireTime;
        public string format = "";
    }

    public IEnumerator<IWait?> UploadAudioClip(AudioClip clip, string format) => UploadAudioData(clip.Data, format);

    /// <param name="rawData">Numbers of four bytes each.</param>
    public IEnumerator<IWait?> UploadRawAudioData(byte[] rawData, string format) => rawData.Length % sizeof(float) == 0
        ? UploadAudioData(MemoryMarshal.Cast<byte, float>(rawData).ToArray(), format)
        : throw new ArgumentException("The data does not consist of whole numbers", nameof(rawData));

    public IEnumerator<IWait?> UploadAudioData(float[] audioData, string format)
    {
        if (API_URL.Length == 0 || authToken.Length == 0)
        {
            OnAudioUploadError("未设置音频服务器的地址或令牌");
            yield break;
        }
        var writing = Task.Run<Body>(() => Json.Write(new HTTPUtility.AudioUploadData { audioData = audioData, format = format }));
        yield return Wait.For(writing);
        using var request = Request.Post(API_URL, writing.Result).Header("Content-Type", "application/json").Header("Authorization", "Bearer " + authToken).Send();
        yield return request;
        if (!request.Succeeded)
        {
            Log.Error("请求失败: " + request.Error, this);
            OnAudioUploadError(request.Error);
        }
        else if (Json.Read<ResponseData>(request.Text) is { code: 1 } reply)
        {
            Log.Info("音频上传成功，URL: " + reply.result.audioUrl, this);
            Log.Info($"文件将在 {reply.result.expireTime} 秒后过期", this);
            OnAudioUploadSuccess(reply.result.audioUrl);
        }
        else
        {
            var reason = Json.Read<ResponseData>(request.Text)?.errMsg ?? "服务器的答复无法识别";
            Log.Error("上传失败: " + reason, this);
            OnAudioUploadError(reason);
        }
    }

    public void OnAudioUploadSuccess(string audioUrl) => Log.Info("音频文件可以通过以下URL访问: " + audioUrl, this);

    public void OnAudioUploadError(string error) => Log.Error("音频上传失败: " + error, this);
}

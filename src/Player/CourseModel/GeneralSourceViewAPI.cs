using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Rendering;

namespace Player.CourseModel;

/// <summary>How anything asks for a resource to be shown. The hub and its windows put themselves into the slots.</summary>
public sealed class GeneralSourceViewAPI
{
    public Action<string>? openSourceAction;
    public Action<TextAsset>? openTextAssetAction;
    public Action<string>? openTextAction;
    public Action<IReadOnlyList<string>>? openTextsAction;
    public Action<string>? openImageAction;
    public Action<IReadOnlyList<string>>? openImagesAction;
    public Action<Texture>? openTex2DAction;
    public Action<IReadOnlyList<Texture>>? openTex2DsAction;
    public Action<string>? openVideoAction;
    public Action<IReadOnlyList<string>>? openVideosAction;
    public Action<string>? openAudioAction;
    public Action<IReadOnlyList<string>>? openAudiosAction;
    public Action<AudioClip>? openAudioClipAction;
    public Action<IReadOnlyList<AudioClip>>? openAudioClipsAction;
    public Action<string, string>? openPPTAction;
    public Action<IReadOnlyList<string>>? openPPTsAction;
    public Action<string, string, Action<float>?, Action?>? openQuizAction;
    public Action<QVSrcCell, Rect?, Action?>? openQVSrcCellAction;
    public Action? exitCurFocusQVSrcCellAction;

    /// <summary>The last one made.</summary>
    public static GeneralSourceViewAPI Instance => Owners.Of<GeneralSourceViewAPI>();

    public GeneralSourceViewAPI() => Owners.Replace(this);

    public void OpenSource(string address) => With(openSourceAction, "打开srcUrl的openSourceAction未赋值。")?.Invoke(address);

    public void OpenText(TextAsset text) => With(openTextAssetAction, "打开TextAsset的Action未赋值。")?.Invoke(text);

    public void OpenText(string url) => With(openTextAction, "打开文本的Action未赋值。")?.Invoke(url);

    public void OpenTexts(IReadOnlyList<string> urls) => With(openTextsAction, "打开文本的Action未赋值。")?.Invoke(urls);

    public void OpenImage(string url) => With(openImageAction, "打开图片的Action未赋值。")?.Invoke(url);

    public void OpenImages(IReadOnlyList<string> urls) => With(openImagesAction, "打开图片的Action未赋值。")?.Invoke(urls);

    public void OpenImage(Texture texture) => With(openTex2DAction, "打开图片的Action未赋值。")?.Invoke(texture);

    public void OpenImages(IReadOnlyList<Texture> textures) => With(openTex2DsAction, "打开图片的Action未赋值。")?.Invoke(textures);

    public void OpenVideo(string url) => With(openVideoAction, "打开视频的Action未赋值。")?.Invoke(url);

    public void OpenVideos(IReadOnlyList<string> urls) => With(openVideosAction, "打开视频列表的Action未赋值。")?.Invoke(urls);

    public void OpenAudio(string url) => With(openAudioAction, "打开音频的Action未赋值。")?.Invoke(url);

    public void OpenAudios(IReadOnlyList<string> urls) => With(openAudiosAction, "打开音频列表的Action未赋值。")?.Invoke(urls);

    public void OpenAudio(AudioClip clip) => With(openAudioClipAction, "打开音频的Action未赋值。")?.Invoke(clip);

    public void OpenAudios(IReadOnlyList<AudioClip> clips) => With(openAudioClipsAction, "打开音频列表的Action未赋值。")?.Invoke(clips);

    public void OpenPPT(string url, string para = "") => With(openPPTAction, "打开图片的Action未赋值。")?.Invoke(url, para);

    public void OpenPPTs(IReadOnlyList<string> urls) => With(openPPTsAction, "打开图片的Action未赋值。")?.Invoke(urls);

    public void OpenQuiz(string url, string para, Action<float>? scored, Action? exited) =>
        With(openQuizAction, "打开试题的Action未赋值。")?.Invoke(url, para, scored, exited);

    public void OpenQVSrcCell(QVSrcCell entry, Rect? from, Action? exited) => With(openQVSrcCellAction, "")?.Invoke(entry, from, exited);

    public void ExitCurFocusQVSrcCell() => With(exitCurFocusQVSrcCellAction, "没有委托退出事件")?.Invoke();

    private static T? With<T>(T? slot, string missing) where T : Delegate
    {
        if (slot is null) Log.Info(missing);
        return slot;
    }
}

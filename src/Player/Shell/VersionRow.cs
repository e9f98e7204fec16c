using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Shell;

/// <summary>A newer version: what it brings, and the button that fetches or installs it.</summary>
public sealed class VersionRow : Component
{
    [Part("Title/IDText")] public Label idText = null!;
    [Part("Text")] public Label text = null!;
    [Part("Note")] public Label noteText = null!;
    [Part("Title/InstallBtn")] public Button installBtn = null!;
    [Part("Title/DownloadBtn")] public Button downloadBtn = null!;
    [Part("Title/DownloadBtn/Image")] public ScaleMarks progress = null!;
    [Part("Title/DownloadBtn/Text")] public Label downloadText = null!;

    private NewVersion version = null!;

    internal void Show(NewVersion shown)
    {
        version = shown;
        (idText.Text, text.Text) = (version.Id, version.Description);
        installBtn.Owner.Active = downloadBtn.Owner.Active = false;
        var complaint = UpdateManager.Instance!.Protected ?? UpdateKey.Complaint(version.Url, version.Signature);
        (noteText.Owner.Active, noteText.Text) = (complaint is not null, complaint ?? "");
        if (complaint is not null) return;
        StartRoutine(ResManager.fileDownloader.CheckUnloadedRemotePackage(version.Url, version.Package, this, (share, _, _) => Offer(installation: share == 1)));
    }

    public void Download()
    {
        downloadBtn.Interactable = false;
        progress.Owner.Active = true;
        ShowProgress(0);
        StartRoutine(ResManager.fileDownloader.DownLoadRemotePackage(version.Url, version.Package, () => Offer(installation: true), ShowProgress, problem =>
        {
            Log.Warn("安装包下载失败：" + problem, this);
            TipsWinManager.Tell("安装包下载失败：" + problem, TipsKind.Error);
            Offer(installation: false);
        }));
    }

    public void Install() => UpdateManager.Instance!.ReplaceSoftware(version, () => Offer(installation: false));

    private void Offer(bool installation)
    {
        installBtn.Owner.Active = installation;
        downloadBtn.Owner.Active = !installation;
        downloadBtn.Interactable = true;
        progress.Owner.Active = false;
        downloadText.Text = "下载";
    }

    private void ShowProgress(float share)
    {
        progress.Value = share;
        downloadText.Color = Theme.ColorOf("text1"); // it is read, though the button cannot be pressed
        // Not every server tells how long it is: 0 % to the end would look as if nothing came.
        downloadText.Text = share > 0 ? $"{MathF.Round(share * 100)}%" : "正在下载";
    }
}

/// <param name="Type">The program that it is a version of.</param>
/// <param name="Package">Where it lies, or will lie, on this machine.</param>
/// <param name="Signature">Of whoever published it; empty without one.</param>
public sealed record NewVersion(string Type, string Id, string Description, string Url, string Package, string Signature);

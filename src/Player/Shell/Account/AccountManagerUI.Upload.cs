using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;

namespace Player.Shell;

// The panel that puts a file of this machine on the cloud drive.
public sealed partial class AccountManagerUI
{
    [Part] public Button showUploadSourceWinBtn = null!, uploadSourceWinCloseBtn = null!, browseBtn = null!, uploadSrcBtn = null!;
    [Part] public Label curPathText = null!;
    [Part("CurSrcName/InputField")] public InputField curSrcNameIF = null!;
    [Part("UploadSrcBtn/Image")] public ScaleMarks uploadSrcBtnImage = null!;
    [Part("UploadWin")] public Group uploadCanvasGroup = null!;

    private bool isUploading;

    public void SwitchUploadWinVisible() => SwitchVisible(uploadCanvasGroup, showUploadSourceWinBtn);

    private void Browse() => FileDialog.Ask(new(FileChoice.Open, "Load", "Select"), path =>
    {
        if (path is null || this == null) return;
        // The name was meant for the file before.
        (curPathText.Text, curSrcNameIF.Text) = (path, "");
        ReadyToUpload();
    });

    private void ReadyToUpload()
    {
        if (isUploading || curPathText.Text.Length == 0) return;
        uploadSrcBtn.Interactable = true;
        uploadSrcBtnImage.Value = 0;
    }

    private void Upload()
    {
        if (Cloud.curFocusCategory is not { } category)
        {
            TipsWinManager.Tell("请先新建分类");
            return;
        }
        var path = curPathText.Text;
        var name = curSrcNameIF.Text.Length > 0 ? curSrcNameIF.Text : Path.GetFileName(path);
        uploadSrcBtn.Waiting = true;
        Cloud.UploadSourceToCloud(category, path, name, progress =>
        {
            if (this == null) return;
            // It has begun: until then the learner may still say no to replacing a file.
            isUploading = true;
            uploadSrcBtn.Interactable = false;
            uploadSrcBtnImage.Value = progress;
        }, _ =>
        {
            if (this == null) return;
            isUploading = uploadSrcBtn.Interactable = false;
            uploadSrcBtnImage.Value = 1;
            // Another one was chosen meanwhile, and would seem to be there as well.
            if (curPathText.Text != path) ReadyToUpload();
            ShowChange(category);
            // What is new comes last; what replaced a file has its row.
            if (category.srcs.Count > 0 && category.srcs[^1].name == name) StartRoutine(ShowEnd(category));
        }, reason =>
        {
            TipsWinManager.Tell("上传失败。" + reason);
            if (this == null) return;
            isUploading = false;
            ReadyToUpload();
            ShowVolume();
        }, () =>
        {
            if (this != null) uploadSrcBtn.Waiting = false;
        });
    }

    private IEnumerator<IWait?> ShowEnd(MyCloudCategory category)
    {
        // The rows have to have found their places.
        yield return null;
        yield return null;
        if (category == Cloud.curFocusCategory) cloudSrcsScrollRect.VerticalPosition = 0;
    }
}

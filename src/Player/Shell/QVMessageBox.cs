using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Shell;

/// <summary>Which buttons a message box has.</summary>
public enum MsgType { Enter, EnterCancel }

public delegate void MsgCallBack();

/// <summary>The main scene's box for a question with a title.</summary>
[OneInProgram]
public sealed class QVMessageBox : Component
{
    private const float FadeTime = 0.5f;

    public static QVMessageBox? instance => World.Latest<QVMessageBox>();

    [NotAuthored] public Group canvasGroup = null!;
    [Part("Content/TitleBG/Title")] public Label titleText = null!;
    [Part("Content/Message")] public Label messageText = null!;
    [Part("Content/Btns/ConfirmBtn")] public Button enterBtn = null!;
    [Part("Content/Btns/CancelBtn")] public Button cancelBtn = null!;

    private MsgCallBack? confirmed, cancelled;

    /// <summary>Goes up with each question, so that the answer to one never closes the next.</summary>
    private int question;

    protected override void OnWake()
    {
        canvasGroup = Owner.GetOrAdd<Group>();
        enterBtn.onClick.Add(Confirm);
        cancelBtn.onClick.Add(Cancel);
    }

    protected override void OnStart()
    {
        if (question == 0) Owner.Active = false;
    }

    public void MessageBox(string title, string message, MsgType msgType, MsgCallBack? msgCallBack) =>
        Show(title, message, msgType, null, msgCallBack, "取消", "确定");

    /// <param name="msgCallBack1">Runs after cancelling.</param>
    /// <param name="btnName1">Names the button that cancels.</param>
    public void MessageBox(string title, string message, MsgCallBack? msgCallBack1, MsgCallBack? msgCallBack, string btnName1, string btnName2) =>
        Show(title, message, MsgType.EnterCancel, msgCallBack1, msgCallBack, btnName1, btnName2);

    public void CloseMessageBox()
    {
        var closing = question;
        canvasGroup.Interactable = false;
        Tween.Alpha(canvasGroup, 0, FadeTime).Then(() =>
        {
            if (closing == question) Owner.Active = false;
        });
    }

    private void Show(string title, string message, MsgType type, MsgCallBack? cancelled, MsgCallBack? confirmed, string cancelName, string confirmName)
    {
        question++;
        (this.confirmed, this.cancelled) = (confirmed, cancelled);
        (titleText.Text, messageText.Text, cancelBtn.Label!.Text, enterBtn.Label!.Text) = (title, message, cancelName, confirmName);
        cancelBtn.Owner.Active = type == MsgType.EnterCancel;
        if (!Owner.Active) canvasGroup.Alpha = 0;
        Owner.Active = canvasGroup.Interactable = true;
        Tween.Alpha(canvasGroup, 1, FadeTime);
    }

    private void Confirm()
    {
        var answered = question;
        confirmed?.Invoke();
        if (answered == question) CloseMessageBox();
    }

    private void Cancel()
    {
        Owner.Active = false;
        cancelled?.Invoke();
    }
}

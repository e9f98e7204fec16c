using Engine.Files;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Shell;

/// <summary>Asks for a file of this machine that shall have a shortcut, and what it is to be called.</summary>
public sealed class FileSelector : Component
{
    private const string Hint = "点击文件夹图标选择要添加到虚拟桌面的文件";

    [Part] public Label urlPathText = null!;
    [Part("NameRow/InputField")] public InputField nameInputText = null!;
    [Part] public SceneObject nameRow = null!;

    /// <summary>Adds the file where it lies, or a copy that stays when it goes.</summary>
    [Part] public Button enterBtnForAdding = null!, importBtnForAdding = null!;

    [NotAuthored] public string exePathWillAdd = "", exeNameWillAdd = "";

    /// <summary>Asks anew.</summary>
    public void Show()
    {
        Clear();
        Owner.Get<Window>()!.Open();
    }

    public void OpenSimpleBrowser()
    {
        FileDialog.Ask(new(FileChoice.Open, "加载", "选择") { StartFolder = Folders.Documents }, path =>
        {
            if (path is not null && this != null) ParseFileInfo(path);
        });
    }

    /// <summary>Takes a file. A name that was typed for an earlier one stays.</summary>
    public void ParseFileInfo(string path)
    {
        urlPathText.Text = exePathWillAdd = path.Replace('\\', '/');
        nameRow.Active = enterBtnForAdding.Interactable = importBtnForAdding.Interactable = true;
        if (nameInputText.Text.Length > 0) return;
        exeNameWillAdd = Address.NameWithoutEnding(exePathWillAdd);
        nameInputText.SetTextWithoutNotify(exeNameWillAdd);
    }

    public void Add() => Add(isImport: false);

    public void Import() => Add(isImport: true);

    protected override void OnWake()
    {
        nameInputText.onValueChanged.Add(name => exeNameWillAdd = name);
        Clear();
    }

    private void Clear()
    {
        urlPathText.Text = Hint;
        nameInputText.SetTextWithoutNotify("");
        (exePathWillAdd, exeNameWillAdd) = ("", "");
        nameRow.Active = enterBtnForAdding.Interactable = importBtnForAdding.Interactable = false;
    }

    private void Add(bool isImport)
    {
        Desktop.instance!.CreateShortcut(exePathWillAdd, exeNameWillAdd, "", isImport, isSys: false);
        Owner.Get<Window>()!.Close();
    }
}

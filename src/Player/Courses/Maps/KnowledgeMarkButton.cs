using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Courses;

/// <summary>Hands what the pointer does on a mark, or on something inside it, to the mark.</summary>
public sealed class KnowledgeMarkButton : Component, IPointerEnterHandler, IPointerExitHandler, IPointerClickHandler
{
    public KnowledgeMark? myKMark;

    private bool Leads => myKMark != null && myKMark.targetSrcUrl.Length > 0;

    public void OnPointerEnter(PointerEvent pointer)
    {
        if (Leads) myKMark!.HandEnter();
    }

    public void OnPointerExit(PointerEvent pointer)
    {
        if (Leads) myKMark!.HandExit();
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        // A button is worked by the keyboard too, and tells of both.
        if (Owner.Get<Button>() is null && pointer.Button == PointerEvent.Left) Load();
    }

    protected override void OnWake()
    {
        myKMark = Owner.GetAbove<KnowledgeMark>();
        if (Owner.Get<Button>() is { } button) button.onClick.Add(Load);
    }

    private void Load()
    {
        // A mark that knows its course opens what it leads to; this one only shows that it is pointed at.
        if (Owner.Get<KMark>() is not null) return;
        if (Leads) myKMark!.Load();
        else Log.Info("myKMark.Unload();");
    }
}

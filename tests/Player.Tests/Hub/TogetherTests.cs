using Engine.Interface;
using Engine.Scenes;
using Player.Bridge;
using Player.Controllers;
using Player.Core;

namespace Player.Tests.Hub;

/// <summary>What resources that are there at the same time can do to one another, and what is left of one when it is closed.</summary>
public sealed class TogetherTests : HubTest
{
    private static bool IsLeft(string folder) => World.All<Component>(inactiveToo: true).Exists(part => part.Owner.Origin.Contains(folder, StringComparison.Ordinal));

    /// <summary>By a name, by a name that a text brings, by moving it, and by throwing something at it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AStrangersResourceWorksNoOther(bool isAuthors)
    {
        if (isAuthors) Launch.Current.AuthorsFolder = Path.Combine(Engine.Files.Folders.Persistent, "author", "gift[iani]");
        var test = Bring(Authored("test[iani]", """
            <Object name="Test">
              <Object name="Asked"> <FwvXmlNodeToGameObjectOrder /> </Object>
              <Object name="Moved" />
              <Object name="Hit" at="0 50 0"> <BoxCollider isTrigger="true" /> <DispObjEnterToEvent targetObjsNames="Ball"> <enterEvent> <Call target="../Mark" member="SetActive" value="true" /> </enterEvent> </DispObjEnterToEvent> </Object>
              <Object name="Mark" active="false" />
            </Object>
            """).Url);
        var gift = Bring(Authored("gift[iani]", """
            <Object name="Gift">
              <Object name="Send"> <FwvXmlNodeToGameObjectOrder xmlContent="x"> <gameObjectOrderWithXMLNodes> <Item gameObjectName="Asked" orderName="SetXMLContent" /> </gameObjectOrderWithXMLNodes> </FwvXmlNodeToGameObjectOrder> </Object>
              <Object name="Move" at="0 9 0"> <DispTransformToTarget targetTransformName="Moved" /> </Object>
              <Object name="Ball" at="0 50 0"> <MovingBody /> <SphereCollider /> </Object>
            </Object>
            """).Url);
        gift.Find("Send")!.Get<FwvXmlNodeToGameObjectOrder>()!.StartTransData();
        gift.Find("Move")!.Get<DispTransformToTarget>()!.Show(gift.Find("Move"));
        Frames(5);
        Assert.Equal((isAuthors, isAuthors, isAuthors), (test.Find("Asked")!.Get<FwvXmlNodeToGameObjectOrder>()!.xmlContent == "x", test.Find("Moved")!.Position != default, test.Find("Mark")!.Active));
        // Whoever has the other one in his hands is still told no by it.
        Assert.Equal(isAuthors, test.Find("Asked")!.Send("SetXMLContent", "y", gift));
    }

    /// <summary>An event that is wired to one method reaches all of that name on the object, which may be meant for code alone.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AStrangersResourceCallsOnlyWhatIsPublic(bool isAuthors)
    {
        if (isAuthors) Launch.Current.AuthorsFolder = Path.Combine(Engine.Files.Folders.Persistent, "author", "gift[iani]");
        var gift = Bring(Authored("gift[iani]", """<Object name="Gift"> <DispTransformToTarget /> </Object>""").Url);
        Assert.Equal((true, isAuthors), (gift.Send("Reset", "", gift), gift.Send("OnWake", "", gift)));
    }

    /// <summary>Its button would close the window that it is shown in, or open what the learner has not asked for.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AStrangersButtonWorksNothingAroundIt(bool isAuthors)
    {
        if (isAuthors) Launch.Current.AuthorsFolder = Path.Combine(Engine.Files.Folders.Persistent, "author", "gift[iani]");
        var gift = Bring(Authored("gift[iani]", """<Element name="Gift"> <Interface.Button click="Close" /> </Element>""").Url);
        var around = new SceneObject("Around");
        around.Add<Window>();
        gift.Parent = around;
        gift.GetBelow<Button>()!.Submit();
        Assert.Equal(isAuthors, !around.Get<Window>()!.IsOpen);
    }

    /// <summary>What is led out of the tree, and what the learner holds, goes with the resource; another opening of the same one stays whole.</summary>
    [Fact]
    public void WhatWasOpenedEndsAsAWhole()
    {
        var entry = Authored("gift[iani]", """
            <Object name="Gift"> <InterAniSrcBody />
              <Object name="Led"> <ILStaticComponent> <startEvent> <Call target="." member="Parent" /> <Call target="/Gift" member="Parent" /> <Call target="../Held" member="Copy" /> </startEvent> </ILStaticComponent> </Object>
              <Object name="Held"> <MeshRenderer mesh="box 1 1 1" /> </Object>
            </Object>
            """);
        var other = Bring(entry.Url);
        var othersPart = other.Find("Held")!;
        othersPart.Parent = null;
        Show(entry);
        var held = entry.MyMainBody!.Find("Held")!;
        held.Parent = CtrllerManager.instance!.Owner;
        held.Active = false;
        GoBack();
        Assert.True(held == null && othersPart != null && other != null);
        other.Destroy();
        Assert.False(IsLeft("gift"));
    }

    [Fact]
    public void ASceneEndsAsAWhole()
    {
        Show(Authored("room[cuss]", """<Scene> <Object name="Room"> <CustomSceneSrc /> <Object name="Held" /> </Object> <Object name="Tool"> <MeshRenderer mesh="box 1 1 1" /> </Object> </Scene>""", scene: true));
        World.Find("Tool")!.Parent = CtrllerManager.instance!.Owner;
        World.Find("Held")!.Parent = CtrllerManager.instance!.Owner;
        Show(Authored("hall[cuss]", """<Scene> <Object name="Hall"> <CustomSceneSrc /> </Object> </Scene>""", scene: true));
        Assert.Equal((false, true), (IsLeft("room") || World.Find("Held") != null, IsLeft("hall")));
    }
}

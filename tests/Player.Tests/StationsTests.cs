using System.Text.RegularExpressions;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Missions;

namespace Player.Tests;

public sealed class StationsTests : StationTest
{
    /// <summary>A component that works nowhere is not done: the next who needs it would be the first to try it.</summary>
    [Theory]
    [InlineData("stations[cuss]", typeof(CommonMissionSrc), "CommonOpDataContainer CommonAIDataRecorder GeneralSrcOpDataContainer LessonLanguage")]
    [InlineData("stations[cuss]", typeof(Player.Bridge.FarweaveSrc), "DisplayBase WOutBase WebsocketDataPort SerialDataPort SerialNativeDataPort BlueteethSPPDataPort ModbusDataPort MQTTDataPort HTTPDataPort WebCameraDataPort")]
    [InlineData("stations[cuss]", typeof(Player.AI.FwvStringToSoundByAli), "FarweaveManager")]
    [InlineData("task-stations[gtf]", typeof(Player.TaskFlow.TaskFlowSrc), "TaskFlowOpDataContainer")]
    [InlineData("gearbox-check[qvw]", typeof(Player.TaskFlow.Course.TaskFlowSrc), "")]
    public void EveryComponentWorksSomewhere(string laboratory, Type one, string madeByCode)
    {
        var templates = Path.Combine(ContentFolder, "../resources/templates");
        var all = string.Concat(Directory.GetFiles(Path.Combine(ContentFolder, laboratory), "*.xml", SearchOption.AllDirectories)
            .Concat(Directory.GetFiles(templates, "*.xml", SearchOption.AllDirectories)).Select(File.ReadAllText));
        var missing = one.Assembly.GetExportedTypes().Where(type => type.Namespace == one.Namespace && !type.IsAbstract && type.IsAssignableTo(typeof(Component)))
            .Select(type => type.IsDefined(typeof(NamesakeAttribute), false) ? $"{type.Namespace!.Split('.')[^1]}.{type.Name}" : type.Name).Where(name => !all.Contains($"<{name} ") && !all.Contains($"<{name}>") && !madeByCode.Contains(name));
        Assert.Equal("", string.Join(' ', missing));
    }

    [Fact]
    public void WhatIsWrittenOnABoardFitsIt()
    {
        Open("missions/ClickStation");
        var board = Station.Find("Stand/Board")!;
        var room = board.Find("Sheet")!.Get<Renderer>()!.Bounds.Size.X;
        var wide = from file in Directory.GetFiles(Path.Combine(ContentFolder, "stations[cuss]/templates"), "*Station.xml", SearchOption.AllDirectories)
                   from Match written in Regex.Matches(File.ReadAllText(file), "(?<=<Stand [^>]*)(title|note)=\"([^\"]*)\"")
                   where WidthOf(board.Find(written.Groups[1].Value == "title" ? "Title" : "Note")!.Get<SceneText>()!, written.Groups[2].Value) > room
                   select written.Groups[2].Value;
        Assert.Empty(wide);

        static float WidthOf(SceneText label, string text)
        {
            label.Text = text;
            return label.Bounds.Size.X;
        }
    }

    [Theory]
    [InlineData("stations[cuss]", "Stations.xml")]
    [InlineData("task-stations[gtf]", "TaskStations.xml")]
    public void TheLaboratoryListsEveryStation(string laboratory, string scene)
    {
        var folder = Path.Combine(ContentFolder, laboratory);
        var listed = File.ReadAllText(Path.Combine(folder, scene));
        var names = Directory.GetFiles(Path.Combine(folder, "templates"), "*Station.xml", SearchOption.AllDirectories).Select(Path.GetFileNameWithoutExtension).ToList();
        // Of two with one name only the first would be opened.
        Assert.Distinct(names);
        Assert.Equal("", string.Join(' ', names.Where(name => !listed.Contains($"<{name} "))));
    }
}

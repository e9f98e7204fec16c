/*
 * Covers both ways to use Json: as a tree that is asked by name and index, and as records whose
 * public fields are filled or written by name. The tree is forgiving and answers for missing parts
 * with empty values, while records keep their defaults where a value does not fit. The nested
 * classes at the end are the records, and their fields are picked to hit one rule each.
 */
using System.Text.Json;
using Engine.Files;
using Engine.Scenes;

namespace Engine.Tests.Files;

public class JsonTests
{
    [Fact]
    public void HalfACharacterInANameSpoilsNoOtherMember()
    {
        // The name begins with the first half of a surrogate pair, which is no valid character
        // alone. Parsing must go on, and both members must stay apart.
        Assert.True(Json.TryParse("""{"\ud83dtitle":1,"title":"b"}""", out var json));
        Assert.Equal("b", json["title"].Text);
        Assert.Equal("b", json.To<Run>()!.title);
        Assert.Equal(2, json.Keys.Count());
    }

    /// <summary>Looked for anew from each quote, names would be found after hours.</summary>
    [Fact]
    public void ALongTextWithoutAnEndHoldsNobody() =>
        Assert.False(Json.TryParse("""{"a":"\ud83d""" + string.Concat(Enumerable.Repeat("\\\"", 1_000_000)), out _));

    [Fact]
    public void A_tree_answers_for_what_it_holds_and_for_what_is_missing()
    {
        // The mark at the start must be skipped. The id is 2^53 + 1, which a double cannot hold
        // and would turn into 9007199254740992, so Long must not go through one.
        var json = Json.Parse("\uFEFF{\"code\":1,\"id\":9007199254740993,\"name\":\"null\",\"none\":null,\"score\":\"7.5\",\"ok\":true,\"list\":[ 1, {\"a\":\"泵\"} ]}");
        Assert.Equal((1, 9007199254740993, 7.5f, true), (json["code"].Int, json["id"].Long, json["score"].Float, json["ok"].Bool));
        // The text "null" is a text, and only the bare word is null.
        Assert.Equal(("null", false), (json["name"].Text, json["name"].IsNull));
        Assert.Equal(("", true, true), (json["none"].Text, json["none"].IsNull, json.Has("none")));
        // A missing member gives a node that can be asked further, so a chain of any depth ends in
        // an empty text or 0 without a check on the way.
        Assert.Equal(("", false, 0), (json["x"]["y"][3]["z"].Text, json["x"].Has("y"), json["x"].Int));
        Assert.Equal(("泵", "[1,{\"a\":\"泵\"}]", "true"), (json["list"][1]["a"].Text, json["list"].Text, json["ok"].Text));
        Assert.Equal(["code", "id", "name", "none", "score", "ok", "list"], json.Keys);
        Assert.Equal(["1", "{\"a\":\"泵\"}"], json["list"].Items.Select(item => item.Text));
    }

    [Fact]
    public void A_text_that_is_no_json_is_told_and_half_a_character_is_none_of_its_faults()
    {
        Assert.ThrowsAny<JsonException>(() => Json.Parse("{\"a\":"));
        Assert.False(Json.TryParse("<html>", out _));
        Assert.False(Json.TryParse("", out _));
        // A streamed answer can break in the middle of a character.
        var pieces = Json.Parse("""["a\"\\\/\n\ud83d","\ude00"]""");
        // Each half is kept as it came, so that joining the two pieces gives the whole character.
        Assert.Equal("a\"\\/\n😀", pieces[0].Text + pieces[1].Text);
        Assert.NotEmpty(Json.Write(pieces[0].Text));
        Assert.NotEmpty(pieces.ToString());
    }

    [Fact]
    public void Records_are_written_as_servers_expect_them()
    {
        // Fields of the base class come first. A null text is written as "" and a null array as
        // [], but a null record stays null. The count, map, body, done2, hidden and Property
        // members are left out.
        var record = new Run { title = "泵 \"A\"\n<1>", score = 0.1f, kind = Kind.Second, steps = [new Step { seq = 3 }, null], marks = [1.5f, 1e-7f], time = 1700000000000 };
        Assert.Equal(
            """{"user":"","time":1700000000000,"title":"泵 \"A\"\n<1>","score":0.1,"kind":2,"steps":[{"seq":3,"name":"step"},null],"marks":[1.5,1E-07],"names":[],"inner":null,"done":false}""",
            Json.Write(record));
    }

    [Fact]
    public void Records_are_read_by_name_and_one_wrong_member_spoils_only_itself()
    {
        var run = Json.Read<Run>("""
            {"title":5,"user":"李雷","Score":9,"score":"9","kind":2,"time":7.0,"steps":[null,{"seq":2.5,"name":"a"},7],"marks":[1,2.25],"names":["x",null],"inner":{"seq":4,"more":[]},"done":true,"count":3,"Property":"p"}
            """)!;
        // Title 5 is no text and "9" is no number here, so both defaults stay, and "Score" does
        // not match because letters count. The 7.0 is whole and fits a long, while count and
        // Property are not filled at all.
        Assert.Equal(("untitled", "李雷", 5f, Kind.Second, 7L, true, 0, ""), (run.title, run.user, run.score, run.kind, run.time, run.done, run.count, run.Property));
        Assert.Equal((-1, "a", 4), (run.steps![0]!.seq, run.steps[0]!.name, run.inner!.seq));
        // The null and the 7 are no steps and are dropped from the list, whereas a null among the
        // names becomes "".
        Assert.Single(run.steps);
        Assert.Equal([1, 2.25f], run.marks!);
        Assert.Equal(["x", ""], run.names!);
        // A list where a record is expected and a broken text both give null instead of an
        // exception.
        Assert.Null(Json.Read<Run>("[]"));
        Assert.Null(Json.Read<Run>("{\"title\":"));
        Assert.Equal([1, 2], Json.Read<int[]>("[1,2]")!);
    }

#pragma warning disable CS0649 // set by reading
    /// <summary>
    /// Starts at 1, so Second is written and read as the number 2.
    /// </summary>
    private enum Kind { First = 1, Second }

    private class Base
    {
        public string? user;
        public long time;
    }

    private sealed class Run : Base
    {
        public string title = "untitled";
        public float score = 5;
        public Kind kind;
        [NonSerialized] public int count;
        public List<Step?>? steps;
        public float[]? marks;
        public string[]? names;
        public Dictionary<string, string> map = [];
        public SceneObject? body;
        public Action? done2;
        internal int hidden = 1;
        public Step? inner;
        public bool done;
        public string Property { get; set; } = "";
    }

    private sealed class Step
    {
        public int seq = -1;
        public string name = "step";
    }
#pragma warning restore CS0649
}

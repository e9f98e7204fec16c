/*
 * Checks how a tour's JSON becomes linked nodes and how addresses are classified and resolved.
 * Tests of whole tours go through one helper, which deserializes the text and then runs the parse
 * step that links nodes, map points and the main node. The parser and the path resolver work on
 * static state in PanoUtility, the id dictionary and the current tour path, so a test must parse
 * or set the path before it reads a result.
 */
using Engine.Files;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>Tour files: what they say, how their parts find each other, and where their media lie.</summary>
public sealed class PanoFileTests : PlayerTest
{
    /// <summary>
    /// Single quotes stand for double ones, so no test value may contain an apostrophe. Links such
    /// as mainPanoNode are filled only by the parse call after reading.
    /// </summary>
    private static PanoSrc Read(string json)
    {
        var tour = Json.Read<PanoSrc>(json.Replace('\'', '"'))!;
        PanoUtility.ParsePanoSrc(tour);
        return tour;
    }

    /// <summary>
    /// The two classifiers differ on purpose: a query string hides the ending, so "a.mp4?key=1" is
    /// a stream only with its https prefix, and a relative m3u8 is live as a node but unknown as a
    /// source.
    /// </summary>
    [Theory]
    [InlineData("", PanoMediaType.Unknown, PanoSourceType.Unknown)]
    [InlineData("a/b.JPG", PanoMediaType.Image, PanoSourceType.Image)]
    [InlineData("https://x/a.MP4", PanoMediaType.Video, PanoSourceType.Video)]
    [InlineData("https://x/a.mp4?key=1", PanoMediaType.Live, PanoSourceType.LiveStream)]
    [InlineData("a.mp4?key=1", PanoMediaType.Unknown, PanoSourceType.Unknown)]
    [InlineData("rtsp://x/live", PanoMediaType.Live, PanoSourceType.LiveStream)]
    [InlineData("live/a.m3u8", PanoMediaType.Live, PanoSourceType.Unknown)]
    [InlineData("https://x/a.pano", PanoMediaType.Live, PanoSourceType.PanoFile)]
    public void AnAddressSaysWhatItIs(string address, PanoMediaType node, PanoSourceType source) =>
        Assert.Equal((node, source), (PanoSourcePlayer.GetPanoMediaType(address), PanoSourcePlayer.GetPanoSourceType(address)));

    [Fact]
    public void WhatAFileDoesNotSayIsAsUsual()
    {
        // srcUrl, folded and mediaType are given here, yet below they come out as "", false and
        // Unknown.
        var tour = Read("{ 'srcUrl': 'x', 'panoGroups': [ { 'folded': true, 'panoNodes': [ { 'url': 'a.jpg', 'mediaType': 1, 'extActors': [ {} ] } ] } ] }");
        var node = tour.panoGroups[0].panoNodes[0];
        Assert.Equal((45, 10, 1, PanoMediaType.Unknown), (node.viewRotOffsetY, node.viewrotOffsetX, node.sceneScale, node.mediaType));
        Assert.Equal((1, null, "", false), (node.extActors[0].scale, node.extActors[0].targetEvents, tour.srcUrl, tour.panoGroups[0].folded));
        Assert.Same(node, tour.mainPanoNode);
    }

    [Fact]
    public void PartsFindEachOtherByTheirIds()
    {
        var tour = Read("""
            { 'mainPanoNodeID': 'c', 'panoMap': { 'panoMapPoints': [ { 'targetNodeID': 'c' }, { 'targetNodeID': 'gone' } ] }, 'panoGroups': [
              { 'panoMap': { 'panoMapPoints': [ { 'targetNodeID': 'a' }, { 'targetNodeID': 'c' } ] }, 'panoNodes': [ { 'id': 'a', 'name': '1' }, { 'id': 'a', 'name': '2' }, { 'id': '' } ] },
              { 'panoNodes': [ { 'id': 'c', 'name': '3' } ] } ] }
            """);
        // The first of two equal ids wins, and an empty id gets no entry.
        Assert.Equal(["1", "3"], PanoUtility.dicFromIDtoPanoNode.Values.Select(node => node.name));
        Assert.Equal(("1", "3", null), (PanoUtility.GetNode(tour, "a")!.name, tour.mainPanoNode!.name, PanoUtility.GetNode(tour, "gone")));
        // A group's map knows no later groups.
        Assert.Equal(["1", null], tour.panoGroups[0].panoMap!.panoMapPoints.Select(point => point.targetNode?.name));
        Assert.Equal(["3", null], tour.panoMap!.panoMapPoints.Select(point => point.targetNode?.name));

        // Without a main id only the first group is searched, and a main id that is not found
        // gives null instead of the first node.
        Assert.Null(Read("{ 'panoGroups': [ { }, { 'panoNodes': [ { 'id': 'a' } ] } ] }").mainPanoNode);
        Assert.Null(Read("{ 'mainPanoNodeID': 'gone', 'panoGroups': [ { 'panoNodes': [ { 'id': 'a' } ] } ] }").mainPanoNode);
    }

    [Theory]
    [InlineData("D:/t/a.pano", "img/1.jpg", "D:/t/a_PanoSrc/img/1.jpg")]
    [InlineData("D:\\t\\a.pano", "img\\1.jpg", "D:/t/a_PanoSrc/img/1.jpg")]
    [InlineData("https://cdn.panorama.example/x.pano/a.pano", "1.jpg", "https://cdn.panorama.example/x.pano/a_PanoSrc/1.jpg")]
    [InlineData("[VLVR]/t/a.pano", "1.jpg", "[VLVR]/t/a_PanoSrc/1.jpg")]
    [InlineData("/t/a.pano", "[VLVR]/gearbox[struct]", "[VLVR]/gearbox[struct]")]
    [InlineData("/t/a.pano", "rtmp://x/live", "rtmp://x/live")]
    [InlineData("/t/a.pano", "/b/1.jpg", "/b/1.jpg")]
    [InlineData("/t/a.pano", "", "")]
    [InlineData("a.pano", "1.jpg", "1.jpg")]
    public void MediaLieInTheFolderOfTheirTour(string tour, string path, string address)
    {
        // The path is static and must be set before GetFullPath, which puts relative media beside
        // the tour in its own folder.
        PanoUtility.panoSrcPath = tour;
        Assert.Equal(address, PanoUtility.GetFullPath(path));
    }
}

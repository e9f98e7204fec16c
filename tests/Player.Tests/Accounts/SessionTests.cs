using Engine.Files;
using Engine.Interface;
using Engine.Tests;
using Player.Accounts;
using Player.Core;

namespace Player.Tests.Accounts;

public class SessionTests : AccountTest
{
    [Fact]
    public void ASignInBringsTheAccountAndItsSchool()
    {
        Assert.Equal("done", SignIn("teacher"));
        Assert.Equal(("teacher", "陈明远", "教师", UserType.Teacher), (SystemSetting.userAcount, SystemSetting.userName, SystemSetting.userRole, SystemSetting.curUserType));
        Assert.Equal(["限免", "公共必修", "机械制造", "化学化工"], Account.org!.courseCatalogs.Select(catalogue => catalogue.catalogName));
        Assert.Equal((true, true, "默认"), (Account.spaceExpDateValid, Account.spaceSizeValid, CloudManager.Instance!.myCloudCategories.Single().name));
        var body = Json.Parse(System.Text.Encoding.UTF8.GetString(Server.Calls[^1].Body));
        Assert.Equal(["account", "password", "platformNum", "loginCode", "version", "captcha"], body.Keys);
        Assert.Equal("done", SignIn());
        Assert.Equal(("学生", UserType.General), (SystemSetting.userRole, SystemSetting.curUserType));
    }

    [Fact]
    public void RepeatedMistakesAskForThePicture()
    {
        for (var i = 1; i <= 4; i++) Assert.Equal($"pwdErrorCnt={i}|账号或密码不正确", SignIn(password: "wrong"));
        Assert.Equal("pwdErrorCnt=4|需要提供验证码", SignIn());
        Server.Accounts.DrawPicture("student");
        Assert.Equal("pwdErrorCnt=4|验证码不正确", SignIn(captcha: "no"));
        Server.Accounts.DrawPicture("student");
        Assert.Equal("done", SignIn(captcha: Server.Accounts.PictureOf("student")));
    }

    [Theory]
    [InlineData("""{"code":0,"errMsg":"停用","result":{"token":"secret","userInfo":{"account":"x"}}}""", "登录失败：停用", "停用")]
    [InlineData("""{"code":0,"errMsg":"停用"}""", "登录失败，请检查用户名、密码、验证码,注意大小写。停用", "登录失败。停用")]
    [InlineData("""{"code":0,"errMsg":"停用","result":null}""", "登录失败，请检查用户名、密码、验证码,注意大小写。停用", "登录失败。停用")]
    [InlineData("""{"code":1,"result":{}}""", "登录失败，登录信息可能已经过期。", "登录失败，登录信息可能已经过期。")]
    [InlineData("""{"code":1,"result":{"token":["a","b"],"userInfo":{"account":"x"}}}""", "登录失败，登录信息可能已经过期。", "登录失败，登录信息可能已经过期。")]
    [InlineData("""{"code":1,"result":{"token":"a","userInfo":{"account":"student LONG"}}}""", "登录失败，登录信息可能已经过期。", "登录失败，登录信息可能已经过期。")]
    [InlineData("<html>busy</html>", "登录失败:服务器可能不在线。", "服务器可能不在线。")]
    [InlineData("[]", "登录失败:服务器可能不在线。", "服务器可能不在线。")]
    public void ARefusalLeavesNobodySignedIn(string reply, string tip, string failure)
    {
        Server.On("/user/signIn").Answer(200, reply.Replace("LONG", new string('x', 100_000)));
        Assert.Equal(failure, SignIn());
        Assert.Equal((tip, "", ""), (Tip, WebRequestUtility.token, SystemSetting.userAcount));
    }

    /// <summary>A platform may take its time, and the school's settings may name another one meanwhile.</summary>
    [Fact]
    public void WhatOneServerHasGivenIsNotShownToAnother()
    {
        var gate = new TaskCompletionSource();
        Server.On("/user/signIn").After(gate.Task);
        Requests.SignIn("student", Enciphered("student", "sample"), 0, "7", "", Note, Note);
        WebRequestUtility.hostUrl = "http://elsewhere:9801/";
        gate.SetResult();
        Assert.Equal(("服务器地址已更改，请重新登录", ""), (Answered(), WebRequestUtility.token));
    }

    [Fact]
    public void ASecondSignInEndsTheFirstSession()
    {
        SignIn();
        var first = WebRequestUtility.token;
        SignIn();
        Requests.HeartBeat("student", 0, "7", () => Note("out"), Note);
        Frames(20);
        Assert.Empty(Outcome);
        WebRequestUtility.token = first;
        Requests.HeartBeat("student", 0, "7", () => Note("out"), Note);
        Until(() => WebRequestUtility.token == "");
        Assert.Equal("3秒后注销此次登录。周期验证失败。该账号已在别处登录", Tip);
        Frames(170);
        Assert.Empty(Outcome);
        Assert.Equal("out", Answered());

        // Who cannot be reached ends no session.
        SignIn();
        Server.On("/user/heartBeat").Refuse();
        Requests.HeartBeat("student", 0, "7", () => Note("out"), _ => Note("unreachable"));
        Assert.Equal("unreachable", Answered());
        // Nor does the page of a network that wants a sign-in of its own, or what a gateway says while the platform is away.
        foreach (var page in new[] { "<html>Welcome to the campus network</html>", """{"message":"no upstream"}""", """{"code":503,"msg":"服务未找到"}""" })
        {
            Server.On("/user/heartBeat").Answer(200, page);
            Requests.HeartBeat("student", 0, "7", () => Note("out"), _ => Note("another answered"));
            Assert.Equal("another answered", Answered());
        }
        Assert.NotEqual("", WebRequestUtility.token);
    }

    [Fact]
    public void TheButtonThatAskedForACodeCountsDown()
    {
        var button = Engine.Content.Store.Create("Button")!.Get<Button>()!;
        var label = button.Owner.GetBelow<Label>()!;
        label.Text = "获取验证码";
        foreach (var (number, tip) in new[] { ("", "未提供手机号"), ("139 000 0000", "手机号格式不正确，请确认"), ("29000000011", "手机号格式不正确，请确认") })
        {
            Requests.SendCaptcha(number, button, null, null);
            Assert.Equal((tip, true), (Tip, button.Interactable));
        }
        Requests.SendCaptcha("13900000001", button, () => Note("sent"), null);
        Assert.False(button.Interactable);
        Assert.Equal("sent", Answered());
        Frames();
        Assert.Equal("已发送60", label.Text);
        Frames(60 * 59);
        Assert.Equal(("已发送1", false), (label.Text, button.Interactable));
        Frames(70);
        Assert.Equal(("获取验证码", true), (label.Text, button.Interactable));

        Requests.SignInByPhoneCaptcha("13900000001", "000", 0, "7", Note, Note);
        Assert.Equal("手机验证码不正确", Answered());
        Requests.SignInByPhoneCaptcha("139 0000 0001", $" {Codes[^1]}", 0, "7", Note, Note);
        Assert.Equal("done", Answered());
        Assert.Equal("student", SystemSetting.userAcount);
    }
}

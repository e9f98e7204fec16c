/*
 * Sets up the sample platform, the managers that talk to it and the lists in which a test collects
 * what it was told. A test starts a request with Note for both callbacks and then calls Answered,
 * which waits, gives the last entry and empties Outcome for the next request. SignIn does both for
 * signing in.
 */
using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Player.Accounts;
using Player.Core;
using RARadiz;

namespace Player.Tests.Accounts;

/// <summary>A learner before the sample platform, with the tips that are told.</summary>
public abstract class AccountTest : PlayerTest
{
    protected readonly List<string> Codes = [];
    protected readonly SamplePlatform Server;
    protected readonly UserRequestManager Requests;
    protected readonly AccountManager Account;
    protected readonly List<string> Outcome = [];

    protected AccountTest()
    {
        // The last six characters of each message are its code, so Codes[^1] is the newest one.
        Server = new(0, Path.Combine(AppContext.BaseDirectory, "server"), text => Codes.Add(text[^6..])) { Recording = true };
        var root = new SceneObject("managers");
        root.Add<CloudManager>();
        Account = root.Add<AccountManager>();
        Requests = root.Add<UserRequestManager>();
        Engine.Content.Store.Create("SceneWindows");
        Frames(2);
        WebRequestUtility.hostUrl = Server.Root;
    }

    public override void Dispose()
    {
        // The player is taken down before the server that its requests go to.
        base.Dispose();
        Server.Dispose();
    }

    /// <summary>
    /// The key is made from the account in small letters, so the spelling of the account does not
    /// change the cipher text.
    /// </summary>
    protected static string Enciphered(string account, string password) => new AESUtility(AESUtility.GenerateAESKey(account.ToLowerInvariant())).AESEncrypt(password);

    protected static string Tip => TipsWinManager.Instance!.tipsString;

    /// <summary>
    /// The overload tells the two callbacks apart: a reply becomes "done", a failure keeps its own
    /// text.
    /// </summary>
    protected void Note(Json reply) => Outcome.Add("done");

    protected void Note(string failure) => Outcome.Add(failure);

    /// <summary>Waits until the request that was just made has ended, and gives what its caller was told.</summary>
    protected string Answered()
    {
        Until(() => Outcome.Count > 0);
        var last = Outcome[^1];
        // Left in the list, the old entry would end the next wait before its request was answered.
        Outcome.Clear();
        return last;
    }

    protected string SignIn(string account = "student", string password = "sample", string captcha = "")
    {
        Requests.SignIn(account, Enciphered(account, password), 0, "7", captcha, Note, Note);
        return Answered();
    }
}

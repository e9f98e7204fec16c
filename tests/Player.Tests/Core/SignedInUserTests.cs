/*
 * Checks the rules around the signed-in user: how long a name may be, when a change of server
 * drops the credentials, and who is told of changes.
 */
using Player.Core;

namespace Player.Tests.Core;

public class SignedInUserTests : PlayerTest
{
    [Fact]
    public void ANameWithoutEndIsCut()
    {
        // Ten million characters are cut to 200 when they are set.
        SystemSetting.userName = new('林', 10_000_000);
        Assert.Equal(200, SystemSetting.userName.Length);
    }

    [Fact]
    public void AnotherServerNeverSeesTheToken()
    {
        WebRequestUtility.hostUrl = "http://school:9801";
        (WebRequestUtility.token, HTTPUtility.userSession) = ("secret", "cookie");
        // A slash at the end is still the same server and keeps both values; another host clears
        // them.
        WebRequestUtility.hostUrl = "http://school:9801/";
        Assert.Equal(("secret", "cookie"), (WebRequestUtility.token, HTTPUtility.userSession));
        WebRequestUtility.hostUrl = "http://elsewhere:9801/";
        Assert.Equal(("", ""), (WebRequestUtility.token, HTTPUtility.userSession));
    }

    [Fact]
    public void AnOutsidePlatformsNameLeavesTheAccountAlone()
    {
        var told = new List<string>();
        var user = SignedInUser.Current;
        user.Changed += () => told.Add(SystemSetting.userAcount);
        (SystemSetting.userAcount, SystemSetting.userName) = ("s01", "李明");
        SystemSetting.userName = "李明";
        user.Outside = new("un-7", "Li", "iLab用户");
        Assert.Equal(("un-7", "Li", "iLab用户", "s01"), (SystemSetting.userAcount, SystemSetting.userName, SystemSetting.userRole, user.Account.Account));
        user.SignOut();
        // One entry for the account and one for the name. Setting the same name again is silent,
        // then come the outside name and the sign-out.
        Assert.Equal(["s01", "s01", "un-7", ""], told);
    }
}

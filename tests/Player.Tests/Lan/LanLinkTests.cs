using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Content;
using Engine.Scenes;
using Player.Core;
using Player.Lan;

namespace Player.Tests.Lan;

/// <summary>One end is the program, the other a bare socket.</summary>
public sealed class LanLinkTests : PlayerTest
{
    private readonly List<Socket> others = [];

    public override void Dispose()
    {
        others.ForEach(socket => socket.Dispose());
        base.Dispose();
    }

    private static NetworkConnectManager Network => NetworkConnectManager.Instance!;

    private static NetworkConnectUI Window => World.First<NetworkConnectUI>()!;

    /// <summary>The gallery's page, at ports that nobody else uses.</summary>
    private static void Open()
    {
        var page = SceneLoad.Start(Store.Source, "gallery/player/network.xml");
        Until(() => page.IsDone);
        using var free = new TcpListener(IPAddress.Any, 0);
        free.Start();
        var port = ((IPEndPoint)free.LocalEndpoint).Port;
        SocketServer.Instance!.serverPort = SocketClient.Instance!.serverPort = BroadCast.Instance!.port = port;
        Frames(2);
    }

    private void Host()
    {
        Open();
        Window.EnterNetMode();
        Until(() => Window.startAsServerBtn.Owner.Active);
        Window.StartHost();
        Assert.True(Network.IsServer);
    }

    private Socket Join()
    {
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp) { ReceiveTimeout = 30_000 };
        others.Add(socket);
        socket.Connect(new IPEndPoint(IPAddress.Parse("127.0.0.2"), SocketServer.Instance!.serverPort));
        return socket;
    }

    private static byte[] Frame(string text)
    {
        var payload = Encoding.UTF8.GetBytes(text);
        var frame = new byte[4 + payload.Length];
        BinaryPrimitives.WriteInt32LittleEndian(frame, payload.Length);
        payload.CopyTo(frame, 4);
        return frame;
    }

    private static string Read(Socket socket)
    {
        return Encoding.UTF8.GetString(Exactly(BinaryPrimitives.ReadInt32LittleEndian(Exactly(4))));

        byte[] Exactly(int count)
        {
            var bytes = new byte[count];
            for (var had = 0; had < count;)
            {
                var got = socket.Receive(bytes, had, count - had, SocketFlags.None);
                if (got == 0) throw new EndOfStreamException();
                had += got;
            }
            return bytes;
        }
    }

    private static string Tip => TipsWinManager.Instance!.tipsString;

    private static string[] Listed => [.. Window.netPCItemsParent.Owner.GetAllBelow<Engine.Interface.Label>().Where(label => label.Owner.Name == "Address").Select(label => label.Text)];

    [Fact]
    public void AHostListsWhoComesAndGoesAndSaysGoodbye()
    {
        Host();
        Socket stays = Join(), leaves = Join(), vanishes = Join(), harms = Join();
        Until(() => Listed.Length == 4);
        Assert.Equal(others.Select(socket => $"{socket.LocalEndPoint}").Order(), Listed.Order());

        leaves.Send(Frame("Logout|0"));
        vanishes.Dispose();
        harms.Send([0xFF, 0xFF, 0xFF, 0xFF]);
        Until(() => Listed.Length == 1);

        // A message may come in pieces, and several at once.
        var login = Frame("HeartBeat");
        stays.Send(login, 0, 3, SocketFlags.None);
        Frames(5);
        stays.Send([.. login[3..], .. Frame("Whatever|你好"), .. Frame("HeartBeat")]);
        Until(() => LogLines.Exists(line => line.Text.StartsWith("[警告]HandleMsg没有处理玩家方法 MsgWhatever")));

        Window.StopHost();
        Assert.Equal("Logout|0", Read(stays));
        Assert.Equal(0, stays.Receive(new byte[1]));
        Until(() => Listed.Length == 0);
        Assert.False(Network.IsServer);
        Assert.Equal("检测服务器…", Window.waitingText.Text);
    }

    [Fact]
    public void ATakenPortIsNamedAndWhoNeverReallyComesIsNotListed()
    {
        Open();
        Window.EnterNetMode();
        Until(() => Window.startAsServerBtn.Owner.Active);
        using (var other = new TcpListener(IPAddress.Any, SocketServer.Instance!.serverPort))
        {
            other.Start();
            Window.StartHost();
            Assert.False(Network.IsServer);
            Assert.Equal($"启动主机失败：端口 {SocketServer.Instance.serverPort} 已被其他程序占用", Tip);
        }
        Window.StartHost();
        Join().Close(0);
        using var stays = Join();
        Until(() => Listed.Length == 1);
        Frames(5);
        Assert.Equal([$"{stays.LocalEndPoint}"], Listed);
    }

    [Fact]
    public void ASilentClientIsDroppedAndItsPlaceIsFreeAgain()
    {
        Host();
        SocketServer.Instance!.conns = SocketServer.Instance.conns[..1];
        Socket silent = Join(), tooMany = Join();
        Until(() => tooMany.Poll(0, SelectMode.SelectRead));
        Assert.Equal(0, tooMany.Receive(new byte[1]));
        Seconds(29);
        Assert.Equal(1, Network.ClientCountConnected);
        Seconds(4);
        Assert.Equal(0, Network.ClientCountConnected);
        Join();
        Until(() => Network.ClientCountConnected == 1);
    }

    [Fact]
    public void WhoHearsAHostJoinsItAndLeavesWhenItIsGone()
    {
        Open();
        using var host = new TcpListener(IPAddress.Loopback, SocketClient.Instance!.serverPort);
        host.Start();
        Window.EnterNetMode();
        using var beacon = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0)) { EnableBroadcast = true };
        var everybody = new IPEndPoint(IPAddress.Parse("127.255.255.255"), BroadCast.Instance!.port);
        // Neither another program is a host, nor this machine itself.
        BroadCast.Instance.ip = "127.0.0.4";
        foreach (var (from, text) in new[] { ("127.0.0.3", "something else"), ("127.0.0.4", BroadCast.Tag) })
        {
            using var other = new UdpClient(new IPEndPoint(IPAddress.Parse(from), 0)) { EnableBroadcast = true };
            other.Send(Encoding.Unicode.GetBytes(text), everybody);
        }
        beacon.Send(Encoding.Unicode.GetBytes(BroadCast.Tag), everybody);
        Until(() => Window.startAsClientBtn.Owner.Active);
        Assert.Equal("127.0.0.1", BroadCast.Instance.ServerIP);

        using (var client = Accept())
        {
            Assert.Equal(("本机已连接到服务器", client.RemoteEndPoint!.ToString()), (Window.waitingText.Text, Window.myIPText.Text));
            var heard = 0;
            SocketClient.Instance.msgDistribution.AddListener("MsgNews", _ => heard++);
            client.Send([.. Enumerable.Range(0, 40).SelectMany(_ => Frame("News|1"))]);
            Until(() => SocketClient.Instance.msgDistribution.msgList.Count > 0);
            var before = heard;
            Frames();
            Assert.InRange(heard - before, 1, 15);
            Until(() => heard == 40);
            var answer = "";
            SocketClient.Instance.Send(new ProtocolStr("Question|7"), message => answer = ((ProtocolStr)message).GetParam(1));
            Assert.Equal("Question|7", Read(client));
            client.Send(Frame("Question|7|yes"));
            Until(() => answer == "yes");
            client.Send(Frame("Logout|0"));
            Until(() => !Network.IsClient);
        }
        Assert.True(Window.enterNetModeBtn.Owner.Active);
        Assert.Equal("主机已停止，或者断开了本机的连接", Tip);

        // The next one is ended by force.
        Window.EnterNetMode();
        beacon.Send(Encoding.Unicode.GetBytes(BroadCast.Tag), everybody);
        Until(() => Window.startAsClientBtn.Owner.Active);
        Accept().Close(0);
        Until(() => !Network.IsClient);
        Assert.Equal(("", "与主机的连接已中断，请检查网络"), (Window.waitingText.Text, Tip));
        Assert.Empty(Errors);

        Socket Accept()
        {
            Window.Connect();
            var client = host.AcceptSocket();
            others.Add(client);
            client.ReceiveTimeout = 30_000;
            Until(() => Network.IsClient);
            return client;
        }
    }
}

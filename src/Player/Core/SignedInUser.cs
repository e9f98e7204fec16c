using Engine.Base;

namespace Player.Core;

/// <summary>Who works with the program, and what he shows the platform server to be let in. Tells of every change.</summary>
public sealed class SignedInUser
{
    public static SignedInUser Current => Owners.Of<SignedInUser>();

    private Session session = new();

    public event Action? Changed;

    /// <summary>As the platform server knows him; requests to it always name this one.</summary>
    public Person Account { get => session.Account; set => Change(session with { Account = value }); }

    /// <summary>As an outside education platform knows him, if he came from there.</summary>
    public Person? Outside { get => session.Outside; set => Change(session with { Outside = value }); }

    /// <summary>As reports and records call him.</summary>
    public Person Shown => Outside ?? Account;

    /// <summary>The platform server that is asked. Another one never sees what this one gave.</summary>
    public string Server
    {
        get => session.Server;
        set
        {
            var same = value.TrimEnd('/') == session.Server.TrimEnd('/');
            Change(session with { Server = value, Token = same ? Token : "", Cookie = same ? Cookie : "" });
        }
    }

    /// <summary>What the server gave at sign-in and wants to see with every request; empty while nobody is signed in.</summary>
    public string Token { get => session.Token; set => Change(session with { Token = value }); }

    /// <summary>A cookie for GET requests; none is sent while it is empty.</summary>
    public string Cookie { get => session.Cookie; set => Change(session with { Cookie = value }); }

    public UserType Type { get => session.Type; set => Change(session with { Type = value }); }

    /// <summary>Whether he is changing courses.</summary>
    public bool Edits { get => session.Edits; set => Change(session with { Edits = value }); }

    public void SignOut() => Change(new());

    private void Change(Session next)
    {
        if (next == session) return;
        session = next;
        Changed?.Invoke();
    }

    public sealed record Person(string Account = "", string Name = "", string Role = "")
    {
        // Laying out a name of millions of letters would hold the picture.
        private const int MostLetters = 200;

        public string Name { get; init => field = Shown(value); } = Shown(Name);

        private static string Shown(string name) => name.Length > MostLetters ? name[..MostLetters] : name;
    }

    private sealed record Session
    {
        public Person Account = new();
        public Person? Outside;
        public string Server = "", Token = "", Cookie = "";
        public UserType Type;
        public bool Edits;
    }
}

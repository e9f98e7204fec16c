using System.Security.Cryptography;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>Somebody whom the sample platform knows.</summary>
public sealed class SampleAccount
{
    public string Account = "", Name = "", Role = "student", Number = "", Phone = "", School = "";
    public int WrongPasswords, UsedTokens;

    /// <summary>Made or changed here, so the sample no longer says all of it.</summary>
    public bool IsKept;

    private string password = "";

    public string Password { get => password; set => (password, Sealed) = (value, ""); }

    /// <summary>What is kept of the password: nobody can read it from there.</summary>
    public string Sealed { get; set; } = "";

    public bool Has(string? typed) => typed is not null && (Sealed.Length == 0 ? typed == password : Seal(typed, Convert.FromBase64String(Sealed.Split(':')[0])) == Sealed);

    public string Seal() => Sealed = Sealed.Length > 0 ? Sealed : Seal(password, RandomNumberGenerator.GetBytes(16));

    private static string Seal(string text, byte[] salt) => $"{Convert.ToBase64String(salt)}:{Convert.ToBase64String(Rfc2898DeriveBytes.Pbkdf2(text, salt, 100_000, HashAlgorithmName.SHA256, 32))}";
    public JsonNode RecentSources = new JsonArray();

    /// <summary>What was handed in, in its order. Always a new list, since others read them while the server answers.</summary>
    public IReadOnlyList<JsonNode> Records = [], Reports = [];

    /// <summary>How many of the records, the first ones, come with the sample.</summary>
    public int SampleRecords;

    public JsonObject ToJson() => new()
    {
        ["account"] = Account,
        ["password"] = Seal(),
        ["name"] = Name,
        ["role"] = Role,
        ["number"] = Number,
        ["phone"] = Phone,
        ["school"] = School,
        ["usedTokens"] = UsedTokens,
        ["recentSources"] = RecentSources.DeepClone(),
        ["records"] = new JsonArray([.. Records.Skip(SampleRecords).Select(record => record.DeepClone())]),
        ["reports"] = new JsonArray([.. Reports.Select(report => report.DeepClone())]),
    };

    /// <summary>An earlier version kept less of it.</summary>
    public static SampleAccount FromJson(JsonNode json)
    {
        return new()
        {
            Account = json["account"]!.GetValue<string>(),
            Sealed = json["password"]!.GetValue<string>(),
            Name = (string)json["name"]!,
            Role = (string?)json["role"] ?? "student",
            Number = (string)json["number"]!,
            Phone = (string)json["phone"]!,
            School = (string)json["school"]!,
            UsedTokens = (int?)json["usedTokens"] ?? 0,
            RecentSources = json["recentSources"]?.DeepClone() ?? new JsonArray(),
            Records = Kept(json["records"]),
            Reports = Kept(json["reports"]),
            IsKept = true,
        };

        static IReadOnlyList<JsonNode> Kept(JsonNode? list) => [.. (list as JsonArray ?? []).Select(one => one!.DeepClone())];
    }
}

/// <summary>The people of a first school, what they have typed wrongly, and the codes that were sent to their telephones.</summary>
/// <param name="tell">Gets the codes, since no telephone is at hand.</param>
/// <param name="file">Keeps the accounts that were made or changed here, with what was handed in; without one that goes with the server.</param>
public sealed class SampleAccounts(Action<string> tell, string? file = null)
{
    public const string School = "江城职业技术学院";

    /// <summary>The password of everybody who is there from the start; nobody but this machine can ask.</summary>
    public const string Password = "sample";

    /// <summary>So many wrong passwords are forgiven before a picture is asked for.</summary>
    private const int Forgiven = 3;

    private readonly string? file = file;
    private readonly HashSet<string> closed = [];
    private readonly Dictionary<string, SampleAccount> known = [];
    private readonly Dictionary<string, string> codes = [], pictures = [];

    public SampleAccount? Find(string? account) => known.GetValueOrDefault((account ?? "").ToLowerInvariant());

    public SampleAccount? FindByPhone(string phone) => phone == "" ? null : known.Values.FirstOrDefault(person => person.Phone == phone);

    /// <returns>Why not; nothing if the account is there now.</returns>
    public string Add(SampleAccount person)
    {
        if (Find(person.Account) is not null) return "该账号已被注册";
        if (FindByPhone(person.Phone) is not null) return "该手机号已注册过账号";
        known[person.Account.ToLowerInvariant()] = person;
        closed.Remove(person.Account.ToLowerInvariant());
        Keep(person);
        return "";
    }

    public void Remove(SampleAccount person)
    {
        known.Remove(person.Account.ToLowerInvariant());
        closed.Add(person.Account.ToLowerInvariant());
        Save();
    }

    /// <summary>Notes what has become of somebody, for the next start.</summary>
    /// <returns>False if it would be lost by then: the disk is full, or cannot be written to.</returns>
    public bool Keep(SampleAccount person)
    {
        person.IsKept = true;
        return Save();
    }

    private bool Save()
    {
        if (file is null) return true;
        var people = known.Values.Where(static person => person.IsKept).Select(static person => (JsonNode)person.ToJson());
        var gone = closed.Select(static account => (JsonNode)new JsonObject { ["closed"] = account });
        try
        {
            KeptFile.Write(file, new JsonArray([.. people, .. gone]).ToJsonString());
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            tell("What was changed at the accounts cannot be kept: " + e.Message);
            return false;
        }
    }

    public void SendCode(string phone)
    {
        codes[phone] = RandomNumberGenerator.GetString("0123456789", 6);
        tell($"发给手机 {phone} 的验证码：{codes[phone]}");
    }

    /// <summary>Whether this code was sent to the telephone; it holds once.</summary>
    public bool TakeCode(string phone, string code)
    {
        if (code == "" || codes.GetValueOrDefault(phone) != code) return false;
        return codes.Remove(phone);
    }

    /// <summary>A new picture with digits for somebody who types wrong passwords.</summary>
    public byte[] DrawPicture(string account) => Captcha.Draw(pictures[account.ToLowerInvariant()] = Captcha.NewText());

    /// <summary>What the picture now shows; for tests.</summary>
    public string PictureOf(string account) => pictures.GetValueOrDefault(account.ToLowerInvariant(), "");

    /// <param name="password">Enciphered with a key from the account's name.</param>
    /// <returns>Why not; nothing if all is right.</returns>
    public string Check(SampleAccount person, string password, string captcha)
    {
        if (person.WrongPasswords > Forgiven)
        {
            if (captcha == "") return "需要提供验证码";
            if (!pictures.Remove(person.Account.ToLowerInvariant(), out var shown) || shown != captcha) return "验证码不正确";
        }
        if (!person.Has(Cipher.Open(password, person.Account.ToLowerInvariant())))
        {
            person.WrongPasswords++;
            return "账号或密码不正确";
        }
        person.WrongPasswords = 0;
        return "";
    }

    /// <summary>Takes up the sample's people, and what was kept of them and of others.</summary>
    public SampleAccounts Read()
    {
        foreach (var person in ReadKept().Concat(SamplePeople())) known.TryAdd(person.Account.ToLowerInvariant(), person);
        foreach (var account in closed) known.Remove(account);
        return this;
    }

    private static IEnumerable<SampleAccount> SamplePeople()
    {
        var people = Sample.Read("people.json")["people"]!.AsArray().Select((person, index) => new SampleAccount
        {
            Account = (string)person!["id"]!,
            Number = (string)person["id"]!,
            Name = (string)person["name"]!,
            Password = Password,
            School = School,
            Role = (string)person["role"]! == "learner" ? "student" : (string)person["role"]!,
            Phone = $"138000{index:00000}",
        });
        // Two that are easy to remember.
        SampleAccount[] guests =
        [
            new() { Account = "student", Password = Password, Name = "林知夏", Number = "student", Phone = "13900000001", School = School },
            new() { Account = "teacher", Password = Password, Name = "陈明远", Role = "teacher", Phone = "13900000002", School = School },
        ];
        return people.Concat(guests);
    }

    private List<SampleAccount> ReadKept()
    {
        if (!File.Exists(file)) return [];
        try
        {
            var kept = new List<SampleAccount>();
            foreach (var entry in JsonNode.Parse(File.ReadAllText(file))!.AsArray())
                if ((string?)entry!["closed"] is { } account) closed.Add(account);
                else kept.Add(SampleAccount.FromJson(entry));
            return kept;
        }
        catch (Exception e)
        {
            // Whatever is wrong with it is no reason to let nobody in.
            tell("The accounts that were kept cannot be read: " + e.Message);
            KeptFile.PutAside(file);
            return [];
        }
    }
}

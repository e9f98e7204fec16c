namespace Player.Tests.CourseModel.Records;

/// <summary>A key of 1024 bits and what was enciphered and signed with it, all made with openssl.</summary>
internal static class OpensslSamples
{
    public const string PrivateKey = """
        -----BEGIN PRIVATE KEY-----
        MIICdwIBADANBgkqhkiG9w0BAQEFAASCAmEwggJdAgEAAoGBAOyx8M7HKHl6Wk18
        m/5556g1FoRvWkK/AaxDhqhl+eMvVxms2NDwZ8N99KbJRnHVe8GjIs5Z46ReaKsi
        2HEH7FeB5ddwvonsnEvRSKCFbLCfxjpzNHBVSykLljXflxxxrm8O6L8B/vvsajfa
        irr5hLhnBhQoOT0AegbedMsZ7cGzAgMBAAECgYEA0ZUl8xJqBlaOizohLo1m0Ixh
        adbnh1517sDEBWx2ffG3ICbqvOeCGZn3/Y8Pb1BnCqiW8zyo0yw9ZfuuxzcKzyVa
        jh/ltW0DS5F7PUHo9od5q3oVhfvV0zipXNppCNrggWAhj89UoCkuFtJ9g01a9Ktc
        CtXQUnv48N1RfC7UYhECQQD6RHjL8puufj49Jq3MnkEkazmmEt6qWxZd/r3mt9uB
        MNREk5hxXZA1DrEOuzVnJImFvtbNY0osSzzjAlLel09HAkEA8h3h62PthlkqK66e
        gEa8Rof6i/7DC1AAQyXtY9NENE6lvKcd5ZXkLYXuE2z18B6DZPMujys2gko+F5CI
        Ki7oNQJBAJdY6zhjOlTXEaqHhpl0pu5wTceqJ7AcL7WeRZeOXpeNQQFLxOfh7kC3
        5smC23PJu8T/OQWyYvvQcDzUfesQ1CcCQHl1jjlU9vpXzrT9M5xsX9UOMB1834HU
        T11gMHfMq0GGVtSODYx4JnDD6EwsdDBSTl4dNLUz23N/JSkTI4vt3iUCQEZcaLKP
        lkDEIijGsrBbiLstmtV+p9rqjeEly8Imz04SbNI/a9cg7C1Lmu/j5a8wjWVxPEzZ
        pih3OIoKUt9nq0s=
        -----END PRIVATE KEY-----
        """;

    public const string PublicKey = """
        -----BEGIN PUBLIC KEY-----
        MIGfMA0GCSqGSIb3DQEBAQUAA4GNADCBiQKBgQDssfDOxyh5elpNfJv+eeeoNRaE
        b1pCvwGsQ4aoZfnjL1cZrNjQ8GfDffSmyUZx1XvBoyLOWeOkXmirIthxB+xXgeXX
        cL6J7JxL0UighWywn8Y6czRwVUspC5Y135ccca5vDui/Af777Go32oq6+YS4ZwYU
        KDk9AHoG3nTLGe3BswIDAQAB
        -----END PUBLIC KEY-----
        """;

    /// <summary>The same private key in the older form.</summary>
    public const string Pkcs1Key = """
        -----BEGIN RSA PRIVATE KEY-----
        MIICXQIBAAKBgQDssfDOxyh5elpNfJv+eeeoNRaEb1pCvwGsQ4aoZfnjL1cZrNjQ
        8GfDffSmyUZx1XvBoyLOWeOkXmirIthxB+xXgeXXcL6J7JxL0UighWywn8Y6czRw
        VUspC5Y135ccca5vDui/Af777Go32oq6+YS4ZwYUKDk9AHoG3nTLGe3BswIDAQAB
        AoGBANGVJfMSagZWjos6IS6NZtCMYWnW54dede7AxAVsdn3xtyAm6rznghmZ9/2P
        D29QZwqolvM8qNMsPWX7rsc3Cs8lWo4f5bVtA0uRez1B6PaHeat6FYX71dM4qVza
        aQja4IFgIY/PVKApLhbSfYNNWvSrXArV0FJ7+PDdUXwu1GIRAkEA+kR4y/Kbrn4+
        PSatzJ5BJGs5phLeqlsWXf695rfbgTDURJOYcV2QNQ6xDrs1ZySJhb7WzWNKLEs8
        4wJS3pdPRwJBAPId4etj7YZZKiuunoBGvEaH+ov+wwtQAEMl7WPTRDROpbynHeWV
        5C2F7hNs9fAeg2TzLo8rNoJKPheQiCou6DUCQQCXWOs4YzpU1xGqh4aZdKbucE3H
        qiewHC+1nkWXjl6XjUEBS8Tn4e5At+bJgttzybvE/zkFsmL70HA81H3rENQnAkB5
        dY45VPb6V860/TOcbF/VDjAdfN+B1E9dYDB3zKtBhlbUjg2MeCZww+hMLHQwUk5e
        HTS1M9tzfyUpEyOL7d4lAkBGXGiyj5ZAxCIoxrKwW4i7LZrVfqfa6o3hJcvCJs9O
        EmzSP2vXIOwtS5rv4+WvMI1lcTxM2aYodziKClLfZ6tL
        -----END RSA PRIVATE KEY-----
        """;

    public const string Plain = """{"userName":"student","requestId":"9","token":"T+/=&1"}""";

    public const string Cipher = "wlHoDzH9ojDN20VNlVVwYnmlw1JUC1kvQfCXAV3HpUDARMYf4tiKywndD4Qrl8hoRBuDSwH9U/Nf/F3TnX8PyCkVpC2MlWlNYjk42bwdcVXONUdAUhbG7YwziICEWo6y3QlTUnNfndcWyUPeHUhJGrg6P3y2ysck/7vGUY+vd/4=";

    /// <summary>Signatures of the plain text over SHA-256 and SHA-1.</summary>
    public const string Sha256Signature = "wAYtriPdRr0A97Bcg98M/2yQAhLupGOFD2QJk3jYJgliPQizT0BxyTshm7SaPZzAGb9/wNfi9ctHjTCvwztgHNzy8CAQfFSrFgyIvXjv2dXis8C9ByX8rvH1SP9Q/7Le5siyZ5VlnZ4Y40nebJFxC9rcyv2KbcqUFEccWL3G5OY=", Sha1Signature = "tZikRpLJGKKYe5hdS2NpLV3cxeU2/9wx4x4kUmLwz5Tsrx6INexQcU35fm7XdEG4QSJDmM9kxGYgv+C0HNpA+Z373GwSqnxEJwoOs+FK/R/oO7p1pHb8BA+xP2ZhTxVKWBmSLd/ejsJnZZPk7N4uLde1iQKUo2k5q8L8wqsrxFA=";
}

using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

/// <summary>The file of a course, a subject or a course line.</summary>
public static class CourseFile
{
    /// <summary>Reads its text. Imported ones lie among the learner's data, others on a server or in the program's data.</summary>
    public static IEnumerator<IWait?> Read(QVSrcCell entry, Action<string> read, Action<string>? failed) => Disk.Exists(GeneralUtility.GetTotalUrl(entry.Url, inStreamingAssets: false))
        ? ResManager.Instance.LoadOnceTxtFrompPersistentDataPathPath(entry.Url, read, failed)
        : ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(entry.Url, read, failed);

    /// <summary>What to tell the learner of one that could not be read: only a server's has to do with the network.</summary>
    public static string Advice(QVSrcCell entry) => WebAddress.IsWeb(GeneralUtility.GetTotalUrl(entry.Url, inStreamingAssets: true)) ? "请检查网络后重试" : "文件不存在或已损坏";

    /// <summary>Reads it for the entry's present visit.</summary>
    public static IEnumerator<IWait?> Load(QVSrcCell entry, Action<XmlDocument> loaded, Action failed)
    {
        var visit = entry.Visit;
        visit.BeginLoad();
        return Read(entry, text =>
        {
            XmlDocument document;
            try { document = Xml.Parse(text); }
            catch (XmlException e)
            {
                Fail(e.Message);
                return;
            }
            if (visit.Show()) loaded(document);
        }, Fail);

        void Fail(string reason)
        {
            Log.Warn($"{entry.Url} cannot be read: {reason}");
            if (visit.Fail(reason)) failed();
        }
    }
}

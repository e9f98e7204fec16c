namespace Player.CourseModel;

/// <summary>What kind of thing an address names. The numbers are stored in records.</summary>
public enum SrcType
{
    Undefine, Course, Subject, CourseLine, Picture, Pics, Text, Video, Audio, PPT, WebPage, InterAni, SimpleAni, TaskFlow, GeneralTaskFlow, QuizLib,
    KMap, Struct, CustomScene, CustomObj, Pano, Url, EXE, UPK, Zip, LocalApp, PPTXFile, DOCXFile, XLSXFile, CoursePackage, CourseLinePackage, SubjectPackage,
}

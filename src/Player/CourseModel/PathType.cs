namespace Player.CourseModel;

/// <summary>Where a path leads.</summary>
public enum PathType
{
    HTTPPath, VLVRPath, RelativePath, VLVRStreamingPath, WindowsLocalPath, AndroidLocalPath, WebGLLocalPath, LinuxLocalPath, MacOSLocalPath, IOSLocalPath,
}

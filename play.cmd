@echo off
rem Opens the player on Windows. Builds it first; that is quick when nothing has changed.
setlocal
rem Asked here, where global.json names the version: an older one, or the runtime alone, cannot build.
pushd "%~dp0"
dotnet --version >nul 2>nul || (
  echo The .NET 10 SDK is missing. Install it and call this again: winget install Microsoft.DotNet.SDK.10
  exit /b 1
)
popd
where ffmpeg >nul 2>nul || echo Without ffmpeg no video plays. To install it, run: winget install ffmpeg
rem A folder is opened as it lies there: its author need not wait until the sample content is packed.
set keep=
if not "%~1"=="" if exist "%~1\" set keep=-p:KeepContent=true
dotnet build "%~dp0src\Desktop" %keep% -c Release -v q -clp:NoSummary --nologo || exit /b 1
set program=
for /d %%f in ("%~dp0src\Desktop\bin\Release\*") do for /d %%r in ("%%f\*") do if exist "%%r\Desktop.exe" set "program=%%r\Desktop.exe"
if not defined program (
  echo The program was not built.
  exit /b 1
)
rem Behind the loop: a ")" in an argument would end it.
start "" "%program%" %*

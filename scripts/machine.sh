# Read by `play`, `test` and `publish`: fetches what the machine lacks, and builds.
# shellcheck shell=bash

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
export DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_NOLOGO=1

say() { printf '%s\n' "$*" >&2; }

need_dotnet() {
    if ! command -v dotnet >/dev/null; then
        say "The .NET 10 SDK is missing. Install it (on Debian and Ubuntu the package is dotnet-sdk-10.0) and call this again."
        exit 1
    fi
    # A built program looks for the runtime here when it was not installed by the system.
    export DOTNET_ROOT=${DOTNET_ROOT:-$(dirname "$(readlink -f "$(command -v dotnet)")")}
}

# missing_packages [COMMAND:PACKAGE...]: the Debian packages that the program needs, and those named, which this
# machine has not; one a line.
missing_packages() {
    local libraries pair
    libraries=$(PATH=$PATH:/sbin:/usr/sbin ldconfig -p)
    for pair in libfontconfig.so.1:libfontconfig1 libGL.so.1:libgl1 libEGL.so.1:libegl1 \
        libX11.so.6:libx11-6 libXext.so.6:libxext6 libXcursor.so.1:libxcursor1 libXi.so.6:libxi6 \
        libXfixes.so.3:libxfixes3 libXrandr.so.2:libxrandr2 libXss.so.1:libxss1 libxkbcommon.so.0:libxkbcommon0; do
        [[ $libraries == *"${pair%%:*} "* ]] || echo "${pair#*:}"
    done
    command -v ffmpeg >/dev/null || echo ffmpeg
    command -v fc-list >/dev/null || echo fontconfig
    [ -n "$(fc-list :lang=zh-cn family 2>/dev/null)" ] || echo fonts-noto-cjk
    for pair; do command -v "${pair%%:*}" >/dev/null || echo "${pair#*:}"; done
}

# Installs them where that is allowed; else names the one command to run, keeps them in still_missing, and goes on.
still_missing=
fetch_missing() {
    local packages right=()
    [ "$(uname -s)" = Linux ] || return 0
    mapfile -t packages < <(missing_packages "$@")
    [ ${#packages[@]} -gt 0 ] || return 0
    still_missing=${packages[*]}
    if ! command -v apt-get >/dev/null; then
        say "This machine lacks what these Debian packages hold; install its own packages for them: ${packages[*]}"
        return 0
    fi
    if [ "$(id -u)" != 0 ]; then right=(sudo -n); fi
    if "${right[@]}" true 2>/dev/null; then
        say "Installing what this machine lacks: ${packages[*]}"
        if "${right[@]}" apt-get update -qq >&2 &&
            "${right[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${packages[@]}" >/dev/null; then
            still_missing=
            return 0
        fi
        say "That failed; going on without."
    fi
    say "This machine lacks $still_missing. To install them, run:"
    say "  sudo apt-get update && sudo apt-get install -y $still_missing"
}

# build PROJECT: says nothing unless something is wrong.
build() {
    local output
    output=$(dotnet build "$root/$1" -c Release -v q --nologo 2>&1) && return
    sed -nE "s#$root/##g; s# \[[^]]*\]\$##; / error |: error/p" <<<"$output" | sort -u | grep . || echo "$output"
    return 1
}

# The built program; its folder is named for the framework and the system.
program() {
    local found
    for found in "$root"/src/Desktop/bin/Release/*/*/Desktop; do
        [ -x "$found" ] && echo "$found" && return
    done
    return 1
}

# Read by `play`, `test` and `publish`: fetches what the machine lacks, and builds.
# shellcheck shell=bash

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
export DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_NOLOGO=1

say() { printf '%s\n' "$*" >&2; }

# Where .NET finds no library for all languages it would not even start; ours needs none.
libraries=$(PATH=$PATH:/sbin:/usr/sbin ldconfig -p 2>/dev/null || true)
[[ $libraries == *libicuuc* ]] || export DOTNET_SYSTEM_GLOBALIZATION_INVARIANT=1

need_dotnet() {
    local sdk found=
    # A built program looks for the runtime here when it was not installed by the system.
    command -v dotnet >/dev/null && export DOTNET_ROOT=${DOTNET_ROOT:-$(dirname "$(readlink -f "$(command -v dotnet)")")}
    for sdk in "${DOTNET_ROOT-}"/sdk/10.0.[1-9][0-9][0-9]; do [ -d "$sdk" ] && found=1; done
    # Some systems keep it elsewhere; asking it takes longer.
    [ -n "$found" ] || (cd "$root" && dotnet --version >/dev/null 2>&1) && return
    say "The .NET 10 SDK is missing. Install it and call this again (dotnet-sdk-10.0; Ubuntu has it, Debian gets it from its maker's package source: https://learn.microsoft.com/dotnet/core/install/linux-debian)."
    exit 1
}

# What the window cannot do without, and what makes it complete: library:package.
needed_by_window="libfontconfig.so.1:libfontconfig1 libGL.so.1:libgl1 libX11.so.6:libx11-6 libXext.so.6:libxext6"
used_by_window="libEGL.so.1:libegl1 libXcursor.so.1:libxcursor1 libXi.so.6:libxi6 libXfixes.so.3:libxfixes3 \
    libXrandr.so.2:libxrandr2 libXss.so.1:libxss1 libxkbcommon.so.0:libxkbcommon0"

# missing_libraries LIBRARY:PACKAGE...: the Debian packages of those that this machine has not; one a line.
missing_libraries() {
    local pair
    for pair; do [[ $libraries == *"${pair%%:*} "* ]] || echo "${pair#*:}"; done
}

# missing_packages [COMMAND:PACKAGE...]: the Debian packages that the program needs, and those named, which this
# machine has not; one a line.
missing_packages() {
    local pair
    # shellcheck disable=SC2086 # they are lists
    missing_libraries $needed_by_window $used_by_window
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

# Ends the script where no window can open; fetch_missing has told what to do about it.
need_window() {
    # shellcheck disable=SC2086
    [ -z "$libraries" ] || [ -z "$still_missing" ] || [ -z "$(missing_libraries $needed_by_window)" ] || exit 1
}

# build PROJECT [OPTION...]: says nothing unless something is wrong. Mistakes in the sample content are told and stop nothing.
build() {
    local output
    if output=$(dotnet build "$root/$1" "${@:2}" -c Release -v m --nologo 2>&1); then
        sed -nE 's/^ *(Error|Note): //p' <<<"$output" | sort -u
        return
    fi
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

#!/bin/bash
# Builds the libraries that are newer than Debian 12's, once, from Debian's own source packages, into a cache folder
# outside the checkout: SDL 3, miniaudio and Dear ImGui. Prints the folder; a second run only prints.
set -euo pipefail

# Its number grows with each change here or in sdl.patch.
cache=${KLEXANE_LIBRARIES:-${XDG_CACHE_HOME:-$HOME/.cache}/klexane}/libraries-7
if [ -e "$cache/complete" ]; then
    echo "$cache"
    exit 0
fi
exec 3>&1 1>&2

# Of several builds that start at once, one makes the libraries and the others wait for them.
mkdir -p "$cache"
exec 4>"$cache/lock"
flock 4
if [ -e "$cache/complete" ]; then
    echo "$cache" >&3
    exit 0
fi

tools=$(realpath "$(dirname "$0")")
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir -p "$work/lists" "$work/archives"

# A source list of its own, so that the system's packages stay as they are.
mirror=$(cat /etc/apt/sources.list /etc/apt/sources.list.d/*.{list,sources} 2>/dev/null |
    sed -nE 's/^URIs: *([^ ]*\/debian)\/? *$/\1/p; s/^deb (\[[^]]*\] )?([^ ]*\/debian)\/? .*/\2/p' | head -n 1 || true)
keys=/usr/share/keyrings/debian-archive-keyring.gpg
for release in trixie forky; do
    echo "deb-src [signed-by=$keys] ${mirror:-http://deb.debian.org/debian} $release main"
done > "$work/sources.list"
apt=(-o "Dir::Etc::sourcelist=$work/sources.list" -o Dir::Etc::sourceparts=- -o "Dir::State::lists=$work/lists"
    -o "Dir::Cache::archives=$work/archives" -o Dir::Cache::pkgcache= -o Dir::Cache::srcpkgcache=
    -o APT::Sandbox::User=root)
apt-get "${apt[@]}" update -qq
cd "$work"
for package in libsdl3/trixie miniaudio/trixie imgui/forky; do
    apt-get "${apt[@]}" source -qq "$package"
done

patch -d libsdl3-*/ -p 1 < "$tools/sdl.patch"
cmake -S libsdl3-* -B sdl -G Ninja -DCMAKE_BUILD_TYPE=Release -DCMAKE_INSTALL_PREFIX="$cache" -DSDL_SHARED=OFF \
    -DSDL_STATIC=ON -DSDL_TEST_LIBRARY=OFF -DSDL_X11_XTEST=OFF -DSDL_INSTALL_DOCS=OFF
cmake --build sdl
cmake --install sdl
install -D -t "$cache/include/miniaudio" miniaudio-*/miniaudio.{h,c}

# Speech output needs to know what is on the screen: the items' hooks of the test engine, and each text that is drawn.
cd imgui-*
echo '#define IMGUI_ENABLE_TEST_ENGINE' >> imconfig.h
echo 'void ImGuiA11yHook_Text(const char *text, const char *end);' >> imconfig.h
perl -0pi -e 's/void ImDrawList::AddText\(ImFont\* font,[^{]*\{\K/\n    ImGuiA11yHook_Text(text_begin, text_end);/
    or die "AddText has changed"' imgui_draw.cpp
printf '%s\0' imgui{,_draw,_tables,_widgets}.cpp backends/imgui_impl_{sdl3,sdlgpu3,opengl3}.cpp |
    xargs -0 -n 1 -P "$(nproc)" g++ -std=c++17 -O2 -fno-pie -I. -I"$cache/include" -c
install -d "$cache/lib"
ar rcs "$cache/lib/libimgui.a" ./*.o
install -D -m 644 -t "$cache/include/imgui" ./im*.h backends/imgui_impl_{sdl3,sdlgpu3,opengl3}.h
touch "$cache/complete"
echo "$cache" >&3

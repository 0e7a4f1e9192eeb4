#!/bin/bash
# Builds the libraries that are newer than Debian 12's, once, from Debian's own source packages, into a cache folder
# outside the checkout: SDL 3 and miniaudio. Prints the folder; a second run only prints.
set -euo pipefail

cache=${KLEXANE_LIBRARIES:-${XDG_CACHE_HOME:-$HOME/.cache}/klexane}/libraries-2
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

work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir -p "$work/lists" "$work/archives"

# A source list of its own, so that the system's packages stay as they are.
mirror=$(cat /etc/apt/sources.list /etc/apt/sources.list.d/*.{list,sources} 2>/dev/null |
    sed -nE 's/^URIs: *([^ ]*\/debian)\/? *$/\1/p; s/^deb (\[[^]]*\] )?([^ ]*\/debian)\/? .*/\2/p' | head -n 1 || true)
keys=/usr/share/keyrings/debian-archive-keyring.gpg
echo "deb-src [signed-by=$keys] ${mirror:-http://deb.debian.org/debian} trixie main" > "$work/sources.list"
apt=(-o "Dir::Etc::sourcelist=$work/sources.list" -o Dir::Etc::sourceparts=- -o "Dir::State::lists=$work/lists"
    -o "Dir::Cache::archives=$work/archives" -o Dir::Cache::pkgcache= -o Dir::Cache::srcpkgcache=
    -o APT::Sandbox::User=root)
apt-get "${apt[@]}" update -qq
cd "$work"
for package in libsdl3 miniaudio; do
    apt-get "${apt[@]}" source -qq "$package"
done

# SDL 3.2.10 frees a texture's image twice when the graphics card has no memory for it, which ends the game.
perl -0pi -e 's/(bindResult != 1\) \{\n)\s*renderer->vkDestroyImage\(.*?NULL\);\n\n/$1/s' \
    libsdl3-*/src/gpu/vulkan/SDL_gpu_vulkan.c
cmake -S libsdl3-* -B sdl -G Ninja -DCMAKE_BUILD_TYPE=Release -DCMAKE_INSTALL_PREFIX="$cache" -DSDL_SHARED=OFF \
    -DSDL_STATIC=ON -DSDL_TEST_LIBRARY=OFF -DSDL_X11_XTEST=OFF -DSDL_INSTALL_DOCS=OFF
cmake --build sdl
cmake --install sdl
install -D -t "$cache/include/miniaudio" miniaudio-*/miniaudio.{h,c}
touch "$cache/complete"
echo "$cache" >&3

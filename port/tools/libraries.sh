#!/bin/bash
# Builds the libraries that are newer than Debian 12's, once, from Debian's own source packages, into a cache folder
# outside the checkout: SDL 3, miniaudio and Dear ImGui. Prints the folder; a second run only prints.
set -euo pipefail

cache=${KLEXANE_LIBRARIES:-${XDG_CACHE_HOME:-$HOME/.cache}/klexane}/libraries-6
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

# The script ends when nothing fits any more.
edit() { # FILE SUBSTITUTION
    perl -0pi -e "\$fits = $2; END { \$fits or die 'Nothing fits: $1' }" "$1"
}

# SDL 3.2.10 frees a texture's image twice when the graphics card has no memory for it, which ends the game.
edit libsdl3-*/src/gpu/vulkan/SDL_gpu_vulkan.c \
    's/(bindResult != 1\) \{\n)\s*renderer->vkDestroyImage\(.*?NULL\);\n\n/$1/s'
audio=$(echo libsdl3-*/src/audio/SDL_audio.c)
# When sounds move to another device, it forgets to link the list of them backwards, and the game crashes later.
edit "$audio" 's/logdev->next = new_default_device->logical_devices;\K/ if (logdev->next) logdev->next->prev = logdev;/'
# When they can't, since that device has vanished again, the old one must stay the default: they move on from there.
edit "$audio" 's/OpenPhysicalAudioDevice\(new_default_device, &spec\)\) \{\K/
                RefPhysicalAudioDevice(current_default_device);
                UnrefPhysicalAudioDevice(new_default_device);
                SDL_LockRWLockForWriting(current_audio.device_hash_lock);
                *(recording ? &current_audio.default_recording_device_id : &current_audio.default_playback_device_id) =
                    current_devid;
                SDL_UnlockRWLock(current_audio.device_hash_lock);/'
# A sound that ends while it moves unlocks the new device instead of the old one, which stays locked for ever.
edit "$audio" 's/SDL_LockMutex\(bounddev->physical_device->lock\);/SDL_AudioDevice *device;
                if (!ObtainLogicalAudioDevice(bounddev->instance_id, &device)) continue;/'
edit "$audio" 's/SDL_UnlockMutex\((\w+->physical_device)->lock\)/ReleaseAudioDevice($1)/g'
# Whoever asks for a device may get one that another thread is about to free.
edit "$audio" 's/\*\*\) &device\);\K(.*?)ObtainPhysicalAudioDeviceObj\(device\)/
        int users = device ? SDL_GetAtomicInt(&device->refcount) : 0;
        while (users && !SDL_CompareAndSwapAtomicInt(&device->refcount, users, users + 1))
            users = SDL_GetAtomicInt(&device->refcount);
        if (!users) device = NULL;$1SDL_LockMutex(device->lock)/s'
pulseaudio=$(echo libsdl3-*/src/audio/pulseaudio/SDL_pulseaudio.c)
# It waits for PulseAudio's next sound before it takes what is there, so a microphone falls behind for good with each
# moment that the thread is late.
edit "$pulseaudio" 's/WaitRecordingDevice.*?\K (?=PULSEAUDIO_pa_threaded_mainloop_wait)
    /if (!PULSEAUDIO_pa_stream_readable_size(h->stream)) /sx'
# It compares the names of the default devices, which are null when none is left.
edit "$pulseaudio" 's/i->default_(sink|source)_name/($& ? $& : "")/g'
# When the last device comes back, it finds the one that was removed, since both have the same name.
edit "$pulseaudio" 's/return \K(?=.*handle->device_(?:index|path))/!SDL_GetAtomicInt(&device->zombie) && /g'
# It takes an input for the output with the same number: PulseAudio counts them apart.
edit "$pulseaudio" 's/(device_index = index)(;.*?\(uintptr_t\))idx/$1 * 2 + recording$2(idx * 2 + source)/s'
# Its callbacks hold PulseAudio's lock, for which a device's thread may wait while they wait for the device. So they
# only mark what was removed. The thread that looks for devices disconnects it, and mustn't sleep through what happens
# while it is busy.
edit "$pulseaudio" 's/SDL_AudioDeviceDisconnected\((SDL_Find.*\))\);/SDL_AudioDevice *device = $1;
            if (device) ((PulseDeviceHandle *) device->handle)->device_index = PA_INVALID_INDEX;/'
edit "$pulseaudio" 's/static bool default_sink_changed/static bool has_news;\n$&/'
edit "$pulseaudio" 's/(Info|Hotplug)Callback\(pa_context.*?(?=PULSEAUDIO_pa_threaded_mainloop_signal)/$&has_news = true;
    /gs'
edit "$pulseaudio" 's/HotplugThread.*?\K(PULSEAUDIO_pa_threaded_mainloop_wait.*?;)/if (!has_news) $1
        has_news = false;
        for (SDL_AudioDevice *device; (device = SDL_FindPhysicalAudioDeviceByCallback(
                                           FindAudioDeviceByIndex, (void *)(uintptr_t)PA_INVALID_INDEX));) {
            RefPhysicalAudioDevice(device);
            PULSEAUDIO_pa_threaded_mainloop_unlock(pulseaudio_threaded_mainloop);
            SDL_AudioDeviceDisconnected(device);
            UnrefPhysicalAudioDevice(device);
            PULSEAUDIO_pa_threaded_mainloop_lock(pulseaudio_threaded_mainloop);
        }/s'
# A closed device asks for more sound until PulseAudio has let it go, and writes into memory that is free.
edit "$pulseaudio" 's/CloseDevice\(.*?(?=PULSEAUDIO_pa_stream_disconnect)/$&PULSEAUDIO_pa_stream_set_write_callback(
            device->hidden->stream, NULL, NULL);\n        /s'
# All that plays and records waits for the thread that looks for devices, so it can't give way to other programs.
edit "$pulseaudio" 's/SDL_SetCurrentThreadPriority\(SDL_THREAD_PRIORITY_LOW\);//'
cmake -S libsdl3-* -B sdl -G Ninja -DCMAKE_BUILD_TYPE=Release -DCMAKE_INSTALL_PREFIX="$cache" -DSDL_SHARED=OFF \
    -DSDL_STATIC=ON -DSDL_TEST_LIBRARY=OFF -DSDL_X11_XTEST=OFF -DSDL_INSTALL_DOCS=OFF
cmake --build sdl
cmake --install sdl
install -D -t "$cache/include/miniaudio" miniaudio-*/miniaudio.{h,c}

# Speech output needs to know what is on the screen: the items' hooks of the test engine, and each text that is drawn.
cd imgui-*
echo '#define IMGUI_ENABLE_TEST_ENGINE' >> imconfig.h
echo 'void ImGuiA11yHook_Text(const char *text, const char *end);' >> imconfig.h
edit imgui_draw.cpp \
    's/(void ImDrawList::AddText\(ImFont\* font,[^{]*\{)/$1\n    ImGuiA11yHook_Text(text_begin, text_end);/'
printf '%s\0' imgui{,_draw,_tables,_widgets}.cpp backends/imgui_impl_{sdl3,sdlgpu3,opengl3}.cpp |
    xargs -0 -n 1 -P "$(nproc)" g++ -std=c++17 -O2 -fno-pie -I. -I"$cache/include" -c
install -d "$cache/lib"
ar rcs "$cache/lib/libimgui.a" ./*.o
install -D -m 644 -t "$cache/include/imgui" ./im*.h backends/imgui_impl_{sdl3,sdlgpu3,opengl3}.h
touch "$cache/complete"
echo "$cache" >&3

#!/usr/bin/env bash
# Builds the libraries that published programs carry along, so that these start on desktops that have none of
# them or other versions: archives.sh FOLDER PACKAGE... The sources are those of the installed packages. What players
# and the plug-in for pictures link of them stands in FOLDER/players.link and FOLDER/tiff.link afterwards.
set -euo pipefail
launcher=($(command -v ccache || true))
mkdir -p "$1"
cd "$1"
shift
out=$PWD
packages=("$@")

list_sources() {
    apt-get indextargets --format 'deb-src $(REPO_URI) $(CODENAME) $(COMPONENT)' \
        'Created-By: Packages' 'Label: Debian' | sort -u >apt/sources.list
    [ -s apt/sources.list ]
}

get_sources() {
    # The lists of the machine's own packages tell where their sources are; they stay as they are.
    mkdir -p apt/lists/partial apt/cache
    list_sources || { apt-get -qq update && list_sources; }
    local apt=(apt-get -qq -o Dir::Etc::SourceList="$out/apt/sources.list" -o Dir::Etc::SourceParts=/dev/null
        -o Dir::State::Lists="$out/apt/lists" -o Dir::Cache="$out/apt/cache" -o APT::Sandbox::User=)
    "${apt[@]}" update
    "${apt[@]}" source "${packages[@]}" dav1d libvpx lcms2
}

build_dav1d() {
    meson setup --prefix="$out" --libdir=lib --buildtype=release --default-library=static -Denable_tools=false \
        -Denable_tests=false dav1d dav1d-*/
    ninja -C dav1d install
}

# FFmpeg's own decoders of these films leave out what is see-through.
build_vpx() {
    mkdir vpx
    (cd vpx && CC="${launcher[*]} cc" CXX="${launcher[*]} c++" ../libvpx-*/configure --prefix="$out" --enable-pic \
        --disable-examples --disable-tools --disable-docs --disable-unit-tests --disable-vp8-encoder \
        --disable-vp9-encoder && make -j"$(nproc)" install)
}

# Players read what the editor reads: everything that FFmpeg reads by itself.
build_ffmpeg() (
    cd ffmpeg-*/
    PKG_CONFIG_PATH=$out/lib/pkgconfig ./configure --prefix="$out" --cc="${launcher[*]} cc" --pkg-config-flags=--static \
        --disable-autodetect --disable-programs --disable-doc --disable-debug --disable-network --disable-avdevice \
        --disable-avfilter --disable-hwaccels --disable-encoders --disable-muxers --disable-protocols --enable-pic \
        --enable-pthreads --enable-zlib --enable-libdav1d --enable-libvpx --enable-protocol=file --enable-muxer=gif \
        --enable-encoder=bmp,gif,mjpeg,pbm,pcx,pgm,png,ppm,sunrast,targa,tiff
    make -j"$(nproc)" install
)

build_sdl() {
    cmake -S libsdl2-*/ -B sdl -G Ninja -DCMAKE_BUILD_TYPE=Release -DCMAKE_POSITION_INDEPENDENT_CODE=ON \
        -DCMAKE_C_COMPILER_LAUNCHER="${launcher[*]}" -DCMAKE_C_FLAGS="-ffile-prefix-map=$out/="
    cmake --build sdl --target SDL2-static
    cp sdl/libSDL2.a lib
}

build_dbus() (
    cd dbus-*/
    ./configure CC="${launcher[*]} cc" --disable-shared --with-pic --disable-systemd --disable-tests --disable-asserts
    make -j"$(nproc)" -C dbus libdbus-1.la
    cp dbus/.libs/libdbus-1.a "$out/lib"
)

build_tiff() {
    local options=(-G Ninja -DCMAKE_BUILD_TYPE=Release -DCMAKE_POSITION_INDEPENDENT_CODE=ON
        -DCMAKE_C_COMPILER_LAUNCHER="${launcher[*]}")
    cmake -S libjpeg-turbo-*/ -B jpeg "${options[@]}" -DENABLE_SHARED=OFF
    cmake --build jpeg --target jpeg-static
    cmake -S tiff-*/ -B tiff "${options[@]}" -DBUILD_SHARED_LIBS=OFF -Dlerc=OFF
    cmake --build tiff --target tiff
    cp jpeg/libjpeg.a tiff/libtiff/libtiff.a lib
}

# The distribution's own archive wants a function that the C library of many desktops lacks.
build_expat() (
    cd expat-*/expat/lib
    touch expat_config.h
    "${launcher[@]}" cc -c -O2 -fPIC -I. -DHAVE_GETRANDOM -DXML_NS -DXML_DTD=1 -DXML_GE=1 -DXML_CONTEXT_BYTES=1024 \
        -DBYTEORDER=1234 xmlparse.c xmlrole.c xmltok.c
    ar rcs "$out/lib/libexpat.a" xml{parse,role,tok}.o
)

# The distribution has no archive of it.
build_lcms() (
    cd lcms2-*/src
    "${launcher[@]}" cc -c -O2 -fPIC -I../include cms*.c
    ar rcs "$out/lib/liblcms2.a" cms*.o
)

build() {
    rm -rf -- *
    get_sources
    mkdir lib
    build_sdl & local sdl=$!
    build_dbus & local dbus=$!
    build_tiff & local tiff=$!
    build_expat
    build_lcms
    build_dav1d
    build_vpx
    build_ffmpeg
    wait $sdl
    wait $dbus
    wait $tiff
    find . -mindepth 1 -maxdepth 1 ! -name lib -exec rm -r {} +
}

# Those that were built here, and the distribution's own.
list_archives() {
    local library
    for library in "$@"; do
        [ -e "lib/lib$library.a" ] && echo "'$out/lib/lib$library.a'" || echo "-l:lib$library.a"
    done
}

write_links() {
    echo "-u AmbrelLibavFunction --export-dynamic-symbol=AmbrelLibavFunction" >players.link
    list_archives avformat avcodec swscale swresample avutil dav1d vpx SDL2 dbus-1 fontconfig expat freetype png16 \
        brotlidec brotlicommon lcms2 >>players.link
    list_archives tiff jpeg webp zstd lzma jbig deflate z >tiff.link
    echo "-lm" >>tiff.link
}

build >"$out.log" 2>&1 &
if wait $!; then
    write_links
else
    echo "They cannot be had ($out.log tells why): published programs will need this system's SDL 2, FFmpeg," \
        "fontconfig and libtiff."
    : >players.link
    echo "-ltiff" >tiff.link
    # With an old date they are tried again by the next build.
    touch -d 2000-01-01 players.link tiff.link
fi

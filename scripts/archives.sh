#!/usr/bin/env bash
# Builds the libraries that published programs carry along, so that these start on desktops that have none of them or
# other versions: archives.sh FOLDER. FOLDER.packages tells which versions are installed here; the sources are theirs.
# What players and the plug-in for pictures link of them stands in FOLDER/players.link and FOLDER/tiff.link afterwards.
# FOLDER/built is there only when all went well: without it, the next build tries again.
set -euo pipefail
launcher=($(command -v ccache || true))
mkdir -p "$1"
cd "$1"
out=$PWD

# Those that are there serve until the new ones are ready. Some of the sources cannot be built where a path has blanks.
work=$out.new
if [[ $work =~ [^[:alnum:]/._+-] ]]; then
    work=$(mktemp -d /var/tmp/ambrel.XXXXXX)
fi
trap 'rm -rf -- "$work"' EXIT

# Where the lists of the machine's own packages come from, their sources are, too: list_sources Origin|Label.
list_sources() {
    local name
    for name in Debian Ubuntu; do
        apt-get indextargets --format 'deb-src $(REPO_URI) $(RELEASE) $(COMPONENT)' 'Created-By: Packages' "$1: $name"
    done | sort -u >apt/sources.list
    [ -s apt/sources.list ]
}

get_sources() {
    mkdir -p apt/lists/partial apt/cache
    list_sources Origin || apt-get -qq update
    local kind apt=(apt-get -qq -o Dir::Etc::SourceList="$work/apt/sources.list" -o Dir::Etc::SourceParts=/dev/null
        -o Dir::State::Lists="$work/apt/lists" -o Dir::Cache="$work/apt/cache" -o APT::Sandbox::User=
        -o APT::Update::Error-Mode=any)
    # Not every mirror has those of the latest security updates. They have labels of their own.
    for kind in Origin Label; do
        list_sources $kind && "${apt[@]}" update && "${apt[@]}" --only-source source \
            ffmpeg dav1d libvpx libsdl2 dbus expat lcms2 tiff libjpeg-turbo && return
    done
    return 1
}

build_dav1d() {
    meson setup --prefix="$work" --libdir=lib --buildtype=release --default-library=static -Denable_tools=false \
        -Denable_tests=false dav1d dav1d-*/
    ninja -C dav1d install
}

# FFmpeg's own decoders of these films leave out what is see-through.
build_vpx() {
    mkdir vpx
    (cd vpx && CC="${launcher[*]} cc" CXX="${launcher[*]} c++" ../libvpx-*/configure --prefix="$work" --enable-pic \
        --disable-examples --disable-tools --disable-docs --disable-unit-tests --disable-vp8-encoder \
        --disable-vp9-encoder && make -j"$(nproc)" install)
}

# Players read what the editor reads: everything that FFmpeg reads by itself.
build_ffmpeg() (
    cd ffmpeg-*/
    PKG_CONFIG_PATH=$work/lib/pkgconfig ./configure --prefix="$work" --cc="${launcher[*]} cc" --pkg-config-flags=--static \
        --disable-autodetect --disable-programs --disable-doc --disable-debug --disable-network --disable-avdevice \
        --disable-avfilter --disable-hwaccels --disable-encoders --disable-muxers --disable-protocols --enable-pic \
        --enable-pthreads --enable-zlib --enable-libdav1d --enable-libvpx --enable-protocol=file --enable-muxer=gif \
        --enable-encoder=bmp,gif,mjpeg,pbm,pcx,pgm,png,ppm,sunrast,targa,tiff
    make -j"$(nproc)" install
)

build_sdl() {
    cmake -S libsdl2-*/ -B sdl -G Ninja -DCMAKE_BUILD_TYPE=Release -DCMAKE_POSITION_INDEPENDENT_CODE=ON \
        -DCMAKE_C_COMPILER_LAUNCHER="${launcher[*]}" -DCMAKE_C_FLAGS="-ffile-prefix-map=$work/="
    cmake --build sdl --target SDL2-static
    cp sdl/libSDL2.a lib
}

build_dbus() {
    cmake -S dbus-*/ -B dbus -G Ninja -DCMAKE_BUILD_TYPE=Release -DCMAKE_POSITION_INDEPENDENT_CODE=ON \
        -DCMAKE_C_COMPILER_LAUNCHER="${launcher[*]}" -DDBUS_BUILD_TESTS=OFF -DDBUS_DISABLE_ASSERT=ON \
        -DDBUS_ENABLE_DOXYGEN_DOCS=OFF -DDBUS_ENABLE_XML_DOCS=OFF -DENABLE_SYSTEMD=OFF
    cmake --build dbus --target dbus-1 # which is a shared library
    ar rcs lib/libdbus-1.a $(find dbus -path '*/dbus-1.dir/*.o')
}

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
        -DBYTEORDER=1234 $(ls *.c | grep -v rand_s) # which is for Windows
    ar rcs "$work/lib/libexpat.a" *.o
)

# The distribution has no archive of it.
build_lcms() (
    cd lcms2-*/src
    "${launcher[@]}" cc -c -O2 -fPIC -I../include cms*.c
    ar rcs "$work/lib/liblcms2.a" cms*.o
)

build() {
    trap wait EXIT
    rm -rf -- "$work"
    mkdir -p "$work/lib"
    cd "$work"
    get_sources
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
    cp "$out.packages" lib/packages
}

# Those that were built here, and the distribution's own.
list_archives() {
    local library
    for library in "$@"; do
        [ -e "lib/lib$library.a" ] && echo "'$out/lib/lib$library.a'" || echo "-l:lib$library.a"
    done
}

list_existing() {
    [ "$(cc -print-file-name="lib$1.a")" = "lib$1.a" ] || echo "-l:lib$1.a"
}

write_links() {
    echo "-u AmbrelLibavFunction --export-dynamic-symbol=AmbrelLibavFunction" >players.link
    list_archives avformat avcodec swscale swresample avutil dav1d vpx SDL2 dbus-1 fontconfig expat freetype png16 \
        brotlidec brotlicommon lcms2 >>players.link
    list_archives tiff jpeg webp zstd lzma jbig deflate z >tiff.link
    # What newer versions of freetype and webp need.
    list_existing bz2 >>players.link
    list_existing sharpyuv >>tiff.link
    echo "-lm" >>tiff.link
}

rm -f built
build >"$out.log" 2>&1 &
if wait $!; then
    rm -rf lib
    mv "$work/lib" lib
    write_links
    touch built
elif cmp -s lib/packages "$out.packages"; then
    echo "They cannot be built anew ($out.log tells why): those that were built before stay."
    [ -s players.link ] || write_links
else
    echo "They cannot be had ($out.log tells why): published programs will need this system's SDL 2, FFmpeg," \
        "fontconfig and libtiff."
    if [ -s players.link ] || [ ! -e tiff.link ]; then # programs are linked anew when these change
        : >players.link
        echo "-ltiff" >tiff.link
    fi
fi

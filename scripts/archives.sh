#!/usr/bin/env bash
# Builds static libraries for published programs: archives.sh FOLDER. These programs must also start on desktops
# where the libraries are missing or have other versions. FOLDER.packages lists the installed versions, so that the
# libraries are built again after an update. The script downloads the newest sources of the distribution. It writes the
# linker options for the players to FOLDER/players.link, and those for the picture plug-in to FOLDER/tiff.link. If
# everything was built, it creates FOLDER/built. Otherwise, the next build of the project runs the script again.
set -euo pipefail
launcher=($(command -v ccache || true))
mkdir -p "$1"
cd "$1"
out=$PWD

# Build in a separate folder, so that the old libraries can be used until the new ones are complete. Some of the sources
# cannot be built in a folder whose path contains blanks or other special characters.
work=$out.new
if [[ $work =~ [^[:alnum:]/._+-] ]]; then
    work=$(mktemp -d /var/tmp/ambrel.XXXXXX)
fi
trap 'rm -rf -- "$work"' EXIT

# Writes the package sources to apt/sources.list: list_sources Origin|Label. The source code is on the same servers as
# the installed packages. The argument is the field that contains the name of the distribution.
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
    # First use all servers of the distribution, including those for security updates. Some mirrors lack the sources of
    # the latest security updates. In this case, only use the servers whose label is the name of the distribution.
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

# Decodes VP8 and VP9 films. FFmpeg's own decoders ignore the transparency of these films.
build_vpx() {
    mkdir vpx
    (cd vpx && CC="${launcher[*]} cc" CXX="${launcher[*]} c++" ../libvpx-*/configure --prefix="$work" --enable-pic \
        --disable-examples --disable-tools --disable-docs --disable-unit-tests --disable-vp8-encoder \
        --disable-vp9-encoder && make -j"$(nproc)" install)
}

# Includes all decoders that FFmpeg has itself, so that published programs can play all files that the editor can open.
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
    cmake --build dbus --target dbus-1 # builds a shared library, so pack its object files into an archive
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

# The static library of the distribution needs a function that older C libraries do not have.
build_expat() (
    cd expat-*/expat/lib
    touch expat_config.h
    "${launcher[@]}" cc -c -O2 -fPIC -I. -DHAVE_GETRANDOM -DXML_NS -DXML_DTD=1 -DXML_GE=1 -DXML_CONTEXT_BYTES=1024 \
        -DBYTEORDER=1234 $(ls *.c | grep -v rand_s) # rand_s is only for Windows
    ar rcs "$work/lib/libexpat.a" *.o
)

# The distribution has no static library of lcms2.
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

# Prints the linker option for each library. Libraries that were not built by this script come from the distribution.
list_archives() {
    local library
    for library in "$@"; do
        [ -e "lib/lib$library.a" ] && echo "\"$out/lib/lib$library.a\"" || echo "-l:lib$library.a"
    done
}

# Prints the linker option for a library if it is installed.
list_existing() {
    [ "$(cc -print-file-name="lib$1.a")" = "lib$1.a" ] || echo "-l:lib$1.a"
}

write_links() {
    echo "-u AmbrelLibavFunction --export-dynamic-symbol=AmbrelLibavFunction" >players.link
    list_archives avformat avcodec swscale swresample avutil dav1d vpx SDL2 dbus-1 fontconfig expat freetype png16 \
        brotlidec brotlicommon lcms2 >>players.link
    list_archives tiff jpeg webp zstd lzma jbig deflate z >tiff.link
    # Newer versions of freetype and webp need these libraries, too.
    list_existing bz2 >>players.link
    list_existing sharpyuv >>tiff.link
    echo "-lm" >>tiff.link
}

# If only the build folder was moved, write the new paths for the linker.
if [ built -nt "$0" ] && cmp -s lib/packages "$out.packages"; then
    write_links
    touch built
    exit
fi

rm -f built
build >"$out.log" 2>&1 &
if wait $!; then
    rm -rf lib
    mv "$work/lib" lib
    write_links
    touch built
elif cmp -s lib/packages "$out.packages"; then
    echo "The libraries for published programs could not be built again (see $out.log). The old ones are used."
    [ -s players.link ] || write_links
else
    echo "The libraries for published programs could not be built (see $out.log). Published programs will need the" \
        "SDL 2, FFmpeg, fontconfig and libtiff of this system."
    # Only write the files if their contents change, because all programs are then linked again.
    if [ -s players.link ] || [ ! -e tiff.link ]; then
        : >players.link
        echo "-ltiff" >tiff.link
    fi
fi

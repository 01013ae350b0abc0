# Sourced by the scripts that build the suite: installs missing packages and defines the function configure. The
# arguments are the marks in packages.txt to include.
missing=$(sed 's/#.*//' packages.txt | while read -r package mark; do
    [[ -n $package && (-z $mark || " $* " = *" $mark "*) ]] || continue
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || echo "$package"
done)
# Writes the progress to stdout. apt closes the descriptor of the progress for installation scripts, so this
# cannot be their own stdout. sudo closes all other descriptors, so number 3 is only opened here.
apt_install='DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
    -o APT::Status-Fd=3 "$@" 3>&1 >/dev/null </dev/null'
install_missing() {
    local root=()
    [ "$(id -u)" = 0 ] || root=(sudo)
    "${root[@]}" apt-get update -qq && "${root[@]}" bash -c "$apt_install" - $missing | (
        trap '' INT # show the progress until apt-get ends
        while IFS=: read -r kind _ percent _; do
            case $kind in
            dlstatus) printf '\rFetching %3d %%  ' "${percent%.*}" ;;
            pmstatus) printf '\rInstalling %3d %%' "${percent%.*}" ;;
            esac
        done
        echo
    )
}
if [ -n "$missing" ]; then
    echo "Installing:" $missing
    # After Ctrl + C, apt-get finishes the installation first. Stop afterwards, without the message below.
    trap 'exit 130' INT
    install_missing || {
        echo "They cannot be installed from here. Install them as root, then start this again:" >&2
        echo "    apt-get install --no-install-recommends" $missing >&2
        exit 1
    }
fi
# Allows ccache to use its cache for files with precompiled headers, and to remember which headers it has
# read.
export CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_INODECACHE=1

# Prepares a build folder: configure FOLDER [OPTION...]. CMake refuses to use the settings of a folder that was moved,
# renamed or copied, so create them again there.
configure() {
    local source=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1/CMakeCache.txt" 2>/dev/null)
    [ "$source" -ef . ] || set -- "$@" --fresh
    cmake -S . -G Ninja -B "$@" >/dev/null
}

# Sourced by ./run and ./test: installs the packages that are missing.
missing=$(sed 's/#.*//' packages.txt | xargs -n1 | while read -r package; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || echo "$package"
done)
if [ -n "$missing" ]; then
    echo "Installing:" $missing
    root=$([ "$(id -u)" = 0 ] || echo sudo)
    $root apt-get update -qq
    $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
fi
# Without this, ccache reads the precompiled headers anew for each file.
export CCACHE_INODECACHE=1

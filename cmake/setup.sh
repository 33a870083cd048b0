# Sourced by ./run and ./test: installs what the build needs on a Debian machine, when it is missing.
set -eu
cd "$(dirname "$0")"

packages="cmake ninja-build ccache g++ pkg-config llvm clang libsqlite3-dev libxml2-dev libfreetype-dev libcurl4-openssl-dev libssl-dev zlib1g-dev libgtest-dev libbenchmark-dev libcairo2-dev libpng-dev libsdl2-dev xvfb xdotool fonts-noto-core openssl"
missing=""
for package in $packages; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q '^install ok installed' || missing="$missing $package"
done
if [ -n "$missing" ]; then
    echo "Installing:$missing"
    as_root=""
    [ "$(id -u)" = 0 ] || as_root="sudo"
    $as_root apt-get update -qq
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
fi

build() {   # build PRESET
    echo "Building ($1)"
    cmake --preset "$1" >/dev/null
    cmake --build --preset "$1"
}

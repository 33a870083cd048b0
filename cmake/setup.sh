# Sourced by ./run and ./test: installs what the build needs on a Debian machine, when it is missing.
set -eu
cd "$(dirname "$0")"

packages="cmake ninja-build ccache g++ pkg-config llvm clang libsqlite3-dev libxml2-dev libfreetype-dev libcurl4-openssl-dev libssl-dev zlib1g-dev libgtest-dev libbenchmark-dev libcairo2-dev libfribidi-dev libharfbuzz-dev libpng-dev libsdl2-dev libx11-dev x11-utils xvfb xauth xdotool fonts-noto-core fonts-droid-fallback openssl libsnmp-dev snmpd"
missing=""
for package in $packages; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q '^install ok installed' || missing="$missing $package"
done
if [ -n "$missing" ]; then
    echo "Installing:$missing"
    as_root=""
    [ "$(id -u)" = 0 ] || as_root="sudo"
    $as_root apt-get update -qq
    # The tests start agents of their own from the snmpd package. Its service must neither start now nor with the machine.
    no_service=/usr/sbin/policy-rc.d
    if [ -e "$no_service" ]; then
        no_service=""
    else
        trap '$as_root rm -f "$no_service"' EXIT
        printf '#!/bin/sh\nexit 101\n' | $as_root install -m 755 /dev/stdin "$no_service"
    fi
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
    case " $missing " in *" snmpd "*) $as_root update-rc.d snmpd disable ;; esac
    [ -z "$no_service" ] || $as_root rm -f "$no_service"
    trap - EXIT
fi

build() {   # build PRESET
    echo "Building ($1)"
    cmake --preset "$1" >/dev/null
    cmake --build --preset "$1"
}

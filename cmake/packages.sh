# Sourced by ./run and ./test: the Debian packages that building takes, and the build itself.
packages=(clang cmake ninja-build ccache mold pkg-config
  libgtest-dev libboost-dev libboost-context-dev libsqlite3-dev libproj-dev proj-data libeigen3-dev
  libxml2-dev libxslt1-dev libcurl4-openssl-dev libssl-dev zlib1g-dev libjpeg-dev libpng-dev libcairo2-dev fonts-dejavu-core
  qt6-base-dev qt6-svg-dev qt6-declarative-dev qml6-module-qtquick qml6-module-qtqml
  qml6-module-qtqml-workerscript libshp-dev)

# What the tests read the exported files back with, and what looks at the sources.
test_packages=(clang-format libclang-rt-14-dev gdal-bin python3-gdal python3-ezdxf shapelib libxml2-utils openssl unzip)

install_missing() {
  local missing=()
  for package in "${packages[@]}" "$@"; do
    [ "$(dpkg-query -W -f='${Status}' "$package" 2>/dev/null)" = 'install ok installed' ] || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  local root=()
  [ "$(id -u)" -eq 0 ] || root=(sudo)
  echo "Installing: ${missing[*]}"
  "${root[@]}" apt-get update -qq
  "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# build FOLDER [TARGET...]: on a terminal one line tells how far it is
build() {
  local options=()
  [ -t 1 ] || options=(--quiet)
  NINJA_STATUS='[%p] ' ninja -C "$1" "${options[@]}" "${@:2}"
}

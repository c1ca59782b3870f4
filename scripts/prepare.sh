# Sourced by ./run and ./test, in the root of the checkout: installs the packages that are missing and builds.
install_packages() {
  local missing
  missing=$(comm -23 <(grep -v '^#' packages.txt | sort -u) <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | sort -u))
  [ -z "$missing" ] && return
  local root=()
  [ "$(id -u)" = 0 ] || root=(sudo)
  echo "Installing:" $missing
  "${root[@]}" apt-get update -q
  "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -qy --no-install-recommends $missing
}

build() {
  [ -f build/build.ninja ] || cmake -S . -B build -G Ninja
  ninja -C build "$@"
}

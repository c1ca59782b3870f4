# Sourced by ./run and ./test, in the root of the checkout: installs the packages that are missing and builds.
install_packages() {
  local wanted missing root=()
  wanted=$(grep -v '^#' packages.txt | sort -u)
  missing=$(comm -23 <(echo "$wanted") <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | sort -u))
  [ -n "$missing" ] || return 0
  echo "Installing:" $missing
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || { echo "These packages are missing. Install them as root, or run this as root." >&2; exit 1; }
    root=(sudo)
  fi
  "${root[@]}" apt-get update -q
  "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -qy --no-install-recommends $missing
}

# The way to build, and its folder. CMakeLists.txt tells what each is for.
way=Release folder=build
case ${1:-} in
  --quick) way=Quick folder=build-quick; shift ;;
  --sanitize) way=Sanitize folder=build-sanitize; shift ;;
esac
jobs=${JOBS:-$(nproc)}

configure() {
  if grep -qs "^CMAKE_BUILD_TYPE:STRING=$way" "$folder/CMakeCache.txt" && [ -f "$folder/build.ninja" ]; then
    ninja -C "$folder" --quiet build.ninja
  else
    cmake -S . -B "$folder" -G Ninja -DCMAKE_BUILD_TYPE=$way
  fi
}

build() { ninja -C "$folder" -j "$jobs" "$@"; }

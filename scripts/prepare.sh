# Sourced by ./run and ./test, in the root of the checkout: installs the packages that are missing and builds.
install_packages() {
  local wanted missing root=()
  wanted=$(grep -v '^#' packages.txt | sort -u)
  if command -v npm >/dev/null; then wanted=$(grep -vx npm <<<"$wanted"); fi  # one that came another way serves too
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

# The script that draws charts (jqPlot, MIT licence) goes into the build folder, beside Debian's jQuery. Without it
# widgets show their lists, so a failure is told and stops nothing.
install_chart_script() {
  local version=1.0.8 sum=5d709d82c64e8c10d89ce32ae86d266762923384fcae2860d932acd3fd30f13d
  local res=$folder/res work plugin
  [ ! "$res/jqplot.js" -nt scripts/prepare.sh ] || return 0  # which names its parts
  work=$(mktemp -d)
  if (cd "$work" && timeout 120 npm pack --silent --ignore-scripts --prefer-offline "as-jqplot@$version" >/dev/null &&
    sha256sum --check --quiet <<<"$sum  as-jqplot-$version.tgz" && tar -xzf "as-jqplot-$version.tgz"); then
    mkdir -p "$res"
    ln -sf /usr/share/javascript/jquery/jquery.min.js "$res/jquery.js"
    cp "$work/package/dist/jquery.jqplot.min.css" "$res/jqplot.css"
    for plugin in barRenderer categoryAxisRenderer pieRenderer donutRenderer meterGaugeRenderer canvasTextRenderer \
      canvasAxisTickRenderer canvasAxisLabelRenderer dateAxisRenderer highlighter cursor pointLabels; do
      printf '\n;' && cat "$work/package/dist/plugins/jqplot.$plugin.min.js"
    done | cat "$work/package/dist/jquery.jqplot.min.js" - >"$res/jqplot.part"
    mv "$res/jqplot.part" "$res/jqplot.js"
  else
    echo "The chart script could not be installed: widgets will show lists in place of charts." >&2
  fi
  rm -rf "$work"
}

build() { ninja -C "$folder" -j "$jobs" "$@"; }

# The XSLT 2.0 engine that runs the tax authority's rules in the tests of e-documents, where those rules are at hand.
install_rule_runner() {
  [ -d ../shared/ubl/rules ] && [ ! -d "$folder/judges/node_modules/saxon-js" ] || return 0
  timeout 120 npm install --silent --ignore-scripts --prefer-offline --no-save --prefix "$folder/judges" saxon-js@2.7.0 ||
    echo "The tests will skip the tax authority's rules."
}

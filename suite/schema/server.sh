#!/bin/bash
# server.sh start|stop FOLDER [server options]: the private PostgreSQL server whose files lie in FOLDER/postgres.
# It listens on a Unix socket only; "start" prints the socket's folder. Ten minutes without a client end the server.
set -euo pipefail
fail() { echo "${*//$'\n'/ }" >&2; exit 1; }     # the last line is what the user reads
# fail_for FOLDER SENTENCE: but a full disk is the reason for whatever else went wrong. The server needs 16 MB to start.
fail_for() {
  local free
  free=$(df -k --output=avail "$1" 2>/dev/null | tail -1) || free=
  [ "${free:-99999}" -ge 32768 ] ||
    fail "Veritabanı sunucusu başlayamıyor, çünkü \"$1\" klasörünün diskinde yer kalmadı. Yer açıp yeniden deneyin."
  fail "$2"
}
command=$1 folder=$2; shift 2
own=$(cd "$(dirname "$0")" && pwd -P)
{ mkdir -p "$folder" && exec 9>"$folder/.lock"; } 2>/dev/null ||
  fail "\"$folder\" klasörüne yazılamıyor. Klasöre yazma izni verin ya da KORVAN_DATA ile başka bir klasör gösterin."
trap 'fail_for "$folder" "Veritabanı sunucusu başlatılamadı."' ERR
flock 9                                         # of two starters the second finds it running
folder=$(cd "$folder" && pwd -P)
if [ "$(id -u)" = 0 ]; then                     # the server refuses to run as root
  owner=postgres
  as() { setpriv --reuid=$owner --regid=$owner --clear-groups env HOME=/tmp LC_ALL=C "$@"; }
else
  owner=$(id -un)
  as() { env LC_ALL=C "$@"; }
fi
short() { printf %s "$folder" | md5sum | cut -c1-12; }
home=$folder/postgres
if [ ! -e "$home" ] && [ ! -L "$home" ]; then    # a link stays one, though its disk is away
  if (cd / && as test -x "$folder"); then
    mkdir "$home"
  else                                          # a closed folder above, such as /root
    mkdir -p "/var/lib/korvan-$(short)"
    ln -sT "/var/lib/korvan-$(short)" "$home"
  fi
  [ "$(id -u)" != 0 ] || chown "$owner" "$home/"
  chmod 700 "$home/"
fi
[ -e "$home" ] || fail "\"$home\" klasörüne ulaşılamıyor. Bulunduğu diski bağlayıp yeniden deneyin."
home=$(cd "$home" 2>/dev/null && pwd -P) && [ "$(stat -c %U "$home")" = "$owner" ] ||
  fail "\"$folder/postgres\" başka bir kullanıcının veritabanını tutuyor. Programı o kullanıcıyla başlatın."
data=$home/data log=$home/log
socket=$home
[ ${#socket} -le 80 ] || socket=/tmp/korvan-$(short)          # a socket's path may have 107 bytes
cd /

version=$(as cat "$data/PG_VERSION" 2>/dev/null || true)     # a newer one cannot read these files
programs=$(ls -d /usr/lib/postgresql/${version:-*}/bin 2>/dev/null | sort -V | tail -1) || true
[ -x "$programs/postgres" ] || fail "PostgreSQL ${version:-15} kurulu değil. \"postgresql-${version:-15}\" paketini kurun."

# The folder in which the process works that is noted as the server: after a restart of the machine its number may be another's.
noted_server() {
  local process
  process=$(as head -1 "$data/postmaster.pid" 2>/dev/null) && as readlink "/proc/$process/cwd" 2>/dev/null
}
running() { [ "$(noted_server)" = "$data" ]; }
sql() { local user=$1 database=$2; shift 2; as "$programs/psql" -h "$socket" -U "$user" -d "$database" -v ON_ERROR_STOP=1 -qAtX "$@"; }
clients() { sql postgres postgres -c "select count(*)-1 from pg_stat_activity where backend_type='client backend'"; }

# The program's role korvan owns its databases and may make new ones, and no more: the server's administrator is postgres.
# Until the end of 2026 korvan was the administrator himself. Each step may follow one that was cut short.
separate_roles() {
  local databases database answer
  if ! sql postgres postgres -c "select 1" >/dev/null 2>&1; then
    [ "$(sql korvan postgres -c "select count(*) from pg_stat_activity where backend_type='client backend'")" = 1 ] ||
      fail "Veritabanı yeni sürüme geçirilemedi, çünkü başka bir oturum açık. Diğer oturumları kapatıp programı yeniden başlatın."
    sql korvan postgres -c "create role k_change superuser login" 2>/dev/null || true
    sql k_change postgres -c "alter role korvan rename to postgres"
  fi
  sql postgres postgres -c "drop role if exists k_change"
  sql postgres postgres -c "do \$\$ begin create role korvan login createdb; exception when duplicate_object then null; end \$\$"
  databases=$(sql postgres postgres -c "select datname from pg_database where datallowconn and oid>=16384")  # ends the script when it fails
  for database in $databases; do
    answer=$(sql postgres "$database" -f - 2>&1 <"$own/owners.sql") || fail "Veritabanı yeni sürüme geçirilemedi: $answer"
  done
  as touch "$data/roles"
}

# The texts of all tables, and so their indexes, stand in the order of the ICU library's Turkish alphabet. Another version of it
# (the system was updated, or the folder moved to another machine) may sort a sign elsewhere, and an index would miss rows.
follow_alphabet() {
  local library databases database
  library=$(ldd "$programs/postgres" | grep -o 'libicui18n[^ ]*' | head -1) || true
  [ "$(as cat "$data/alphabet" 2>/dev/null || true)" != "$library" ] || return 0
  databases=$(sql postgres postgres -c "select datname from pg_database where datallowconn")  # ends the script when it fails
  for database in $databases; do
    sql postgres "$database" -c "reindex database \"$database\"" -c 'alter collation "tr-x-icu" refresh version' 2>/dev/null
  done
  as tee "$data/alphabet" <<<"$library" >/dev/null
}

case $command in
start)
  if [ "$socket" != "$home" ]; then
    as mkdir -m 700 "$socket" 2>/dev/null || [ "$(stat -c %U "$socket")" = "$owner" ] || fail "\"$socket\" başka bir kullanıcının. Silip yeniden deneyin."
  fi
  started=
  noted=$(noted_server) || noted=
  if [ "$noted" != "$data" ]; then
    started=1
    if [ ! -e "$data" ]; then                   # whatever is there may be somebody's books: it is never removed, and "mv" fails on it
      as rm -rf "$data.new"                     # its making was cut short
      as "$programs/initdb" -D "$data.new" -U postgres -A trust -E UTF8 --locale=C.UTF-8 -N >"$home/initdb.log" 2>&1 ||
        fail_for "$home" "Veritabanı kurulamadı. Nedeni \"$home/initdb.log\" dosyasında yazar."
      as mv -T "$data.new" "$data"
    fi
    as touch "$data/complete"                   # programs of 2026 remove a folder that lacks it
    [ -z "$noted" ] || as rm -f "$data/postmaster.pid"         # else the server itself sees whether another one still runs
    [ "$(as stat -c %s "$log" 2>/dev/null || echo 0)" -lt 10000000 ] || as mv "$log" "$log.1"
    memory=$(awk '/^MemTotal/ { print int($2 / 3) }' /proc/meminfo)  # a query that wants more fails alone, and the system ends no server
    ulimit -v $((memory > 2000000 ? memory : 2000000)) 2>/dev/null || true
    for attempt in 1 2 3 4 5 6 7 8 9 10; do     # after a kill the old server's processes need a moment to leave
      as "$programs/pg_ctl" -D "$data" -l "$log" -w -t 60 -s start 9>&- >/dev/null 2>&1 \
        -o "-k '$socket' -c listen_addresses='' -c max_connections=200 -c max_locks_per_transaction=256 -c jit=off -c log_min_messages=error -c log_min_error_statement=panic $*" && break
      [ $attempt != 10 ] || fail_for "$home" "Veritabanı sunucusu başlamadı. Nedeni \"$log\" dosyasında yazar."
      sleep 0.5
    done
    (
      idle=0
      while sleep 60 && running; do
        if [ "$(clients)" = 0 ]; then idle=$((idle + 1)); else idle=0; fi
        [ $idle -lt 10 ] || as "$programs/pg_ctl" -D "$data" -m fast -w -s stop
      done
    ) 9>&- </dev/null >/dev/null 2>&1 &
  fi
  as test -f "$data/roles" || separate_roles
  [ -z "$started" ] || follow_alphabet
  echo "$socket" ;;
stop)
  ! running || as "$programs/pg_ctl" -D "$data" -m fast -w -s stop
  [ "$socket" = "$home" ] || as rmdir "$socket" 2>/dev/null || true ;;
esac

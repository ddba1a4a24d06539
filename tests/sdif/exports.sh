#!/bin/sh
# usage: exports.sh VERSION_SCRIPT LIBRARY
# Compares the names that a library really exports with those that its version script lists.
set -e
listed=$(sed -n '/global:/,/local:/s/^ *\([A-Za-z_0-9]*\);.*/\1/p' "$1" | LC_ALL=C sort)
exported=$(nm -D --defined-only "$2" | awk '{print $3}' | LC_ALL=C sort)
[ "$listed" = "$exported" ] && exit 0
printf '%s\n' "$listed" >listed.$$
printf '%s\n' "$exported" | diff listed.$$ - || true
rm listed.$$
exit 1

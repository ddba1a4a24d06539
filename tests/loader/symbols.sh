#!/bin/sh
# The loader offers its entry point and nothing else, and asks the host for three functions.
set -eu
names() { nm -D "$1" "$2" | awk '$(NF-1) != "w" && $NF !~ /^_/ { print $NF }' | sort | xargs; }
test "$(names --defined-only "$1")" = "ext_main"
test "$(names --undefined-only "$1")" = "gensym newinstance object_free"

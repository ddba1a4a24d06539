#!/bin/sh
# Runs two patch scripts, one after the other, each in a process of its own, in a folder that they share.
set -e
patchrun=$1
scripts=$(dirname "$(readlink -f "$0")")
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
cd "$folder"
"$patchrun" --check "$scripts/saved.txt"
"$patchrun" --check "$scripts/restored.txt"

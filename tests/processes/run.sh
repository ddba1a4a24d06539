#!/bin/sh
# run.sh PATCHRUN SCRIPTS runs saved.txt and restored.txt of the folder SCRIPTS,
# one after the other, each in a process of its own, in a folder that they share.
set -e
patchrun=$1
scripts=$2
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
cd "$folder"
"$patchrun" --check "$scripts/saved.txt"
"$patchrun" --check "$scripts/restored.txt"

#!/bin/sh
# run.sh PATCHRUN SCRIPTS runs saved.txt and restored.txt of the folder SCRIPTS,
# one after the other, each in a process of its own, in a folder that they share. The second one
# also has a copy of its files, in the folder "copy".
set -e
patchrun=$1
scripts=$2
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
cd "$folder"
"$patchrun" --check "$scripts/saved.txt"
mkdir copy
find . -maxdepth 1 -type f -exec cp {} copy ';'
"$patchrun" --check "$scripts/restored.txt"

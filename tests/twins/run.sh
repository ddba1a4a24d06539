#!/bin/sh
# run.sh PATCHRUN: a ring that has gone round answers every reader as its twin does, a plain track that holds the
# same frames at the same times. So the answers in readers.txt have to come behind ring.txt and behind twin.txt.
set -e
here=$(dirname "$0")
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
for kind in twin ring; do
    cat "$here/$kind.txt" "$here/readers.txt" > "$folder/$kind.txt"
    "$1" --check "$folder/$kind.txt"
done

#!/bin/sh
# run.sh PATCHRUN: compares rings with plain tracks that hold the same frames at the same times, their twins.
# Both have to give the same answers to every reader. So readers.txt, with the expected answers, is run after
# ring.txt and again after twin.txt.
set -e
here=$(dirname "$0")
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
for kind in twin ring; do
    cat "$here/$kind.txt" "$here/readers.txt" > "$folder/$kind.txt"
    "$1" --check "$folder/$kind.txt"
done

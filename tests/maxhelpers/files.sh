#!/bin/sh
# files.sh PATCHRUN: the files that the helper library writes into the default folder, and what becomes of old ones
# when they can't be written.
set -e
patchrun=$1
expected=$(dirname "$(readlink -f "$0")")/helpers.voice.maxref.xml
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
cd "$folder"

cat >writing.txt <<'END'
a = helpers.voice @gain 0.25 @range 1 2 @title "a \"b\""
a generatexml
  post: documentation generated in ...
a exportdict state.json
a range 1e39 2
a exportdict infinite.json
END
"$patchrun" --check writing.txt
grep -q '"range" : \[ null, 2.000000 \]' infinite.json
diff "$expected" helpers.voice.maxref.xml
xmllint --noout helpers.voice.maxref.xml

cat >reading.txt <<END
.dictionary d $(tr -d '\n' <state.json)
b = helpers.voice
b dictionary d
b dump
  b list gain 0.25 , mode 0 , range 1. 2. , title "a \\"b\\"" ,
END
"$patchrun" --check reading.txt

# With a limit of 0 on the size of files, they can be opened and not filled.
cp state.json old.json
cat >failing.txt <<'END'
a = helpers.voice
a generatexml
  error a: could not create ...
a exportdict state.json
  error a: could not create state.json
END
(trap '' XFSZ; ulimit -f 0; "$patchrun" --check failing.txt)
cmp "$expected" helpers.voice.maxref.xml
cmp old.json state.json

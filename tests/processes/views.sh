#!/usr/bin/env bash
# views.sh PATCHRUN: a view of each kind keeps its look. A view that was changed from another kind and fitted
# to its data shows them. It paints the same picture after a preset was recalled, after a change to another
# kind and back, and after its patch was saved and opened in another process.
set -euo pipefail
patchrun=$1
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
cd "$folder"

# The kind, another one for its track, the track (columns, rows, timing), and settings, which the fitted bounds follow.
views=(
    'wave        matrix    1 1 sampled  shape steps, showmean 0, thickness 2, fgcolor blue'
    'multiwave   sonogram  3 1 sampled  shape envelope, colormode rainbow, foremost 1, visibleindices 0 2'
    'bpf         matrix    1 1 tagged   shape steps, envelopecolor green, bgcolor yellow'
    'multibpf    sonogram  3 1 tagged   shape peaks, colormode rainbow, showcolnames 1'
    'spline      multibpf  5 2 tagged   shape envelope, thickness 3'
    'markers     multibpf  3 1 tagged   shape solid, paramcol duration level, fontsize 14'
    'matrix      sonogram  3 1 sampled  header visible rows, fontsize 14, grid color 255 0 0'
    'info        multiwave 3 1 sampled  header bgcolor 255 200 150, fontstyle bold'
    'summary     matrix    1 1 tagged   header fgcolor red, scrollbars visible 0'
    'pixels      multiwave 3 1 sampled  colormode fgcolor, depth 10 40'
    'sonogram    matrix    9 1 sampled  depth 10 60'
    'score       multibpf  3 1 tagged   shape staves, stavecolor blue, inset 10'
    'scatterplot matrix    3 1 sampled  paramcols level pitch, paramcol size pitch, paramdisplayrange size 4 12'
    'traces      matrix    3 2 tagged   shape steps, paramcols level, fgcolorgradient 1'
)

frames()
{
    local columns=$1 rows=$2 timing=$3 frame value
    for frame in 0 1 2 3 4 5 6; do
        [[ $timing == tagged ]] && echo -n " $((frame * 100))."
        for ((value = 1; value <= columns * rows; value++)); do
            echo -n " $((40 + 30 * (value % 3) + frame * value * 7 % 23))"
        done
    done
}

for view in "${views[@]}"; do
    read -r kind other columns rows timing settings <<<"$view"
    options='@samplerate 10'
    [[ $timing == tagged ]] && options='@timetagged 1'
    [[ $columns == 3 ]] && options+=' @matrixcolnames pitch duration level'
    cat <<SCRIPT
data_$kind = tavo $kind
data_$kind addtrack t 8 $columns $rows $options
data_$kind track t append$(frames "$columns" "$rows" "$timing")
$kind = itavo $kind @embed 1 @patching_rect 0 0 300 200
.paint $kind
$kind view t interface $other
$kind view t interface $kind
$kind view t bounds content
$kind domain bounds 50 650
.run 500
.paint $kind ./$kind.shown.png
$kind view t config "$settings"
$kind view t bounds content
.paint $kind ./$kind.png
.dictionary look {}
$kind todict look
$kind view t interface $other
$kind view t interface $kind
.paint $kind ./$kind.switched.png
$kind view t config "fgcolor red, fontsize 20, thickness 5"
$kind view t interface $other
$kind domain reset
$kind fromdict look
.run 500
.paint $kind ./$kind.preset.png
SCRIPT
done >saving.txt
echo '.save patch.json' >>saving.txt

{
    echo '.open patch.json'
    for view in "${views[@]}"; do
        kind=${view%% *}
        printf '%s\n' ".paint $kind" '.run 500' ".paint $kind ./$kind.reopened.png"
    done
} >opening.txt

{
    for view in "${views[@]}"; do
        kind=${view%% *}
        printf '%s\n' "data_$kind clearall" '.run 500' ".paint $kind ./$kind.empty.png"
    done
} >>saving.txt
"$patchrun" saving.txt >saved.txt
"$patchrun" opening.txt >opened.txt
if grep -E '^  (error|warning)' saved.txt opened.txt; then exit 1; fi

failed=0
for view in "${views[@]}"; do
    kind=${view%% *}
    for way in switched preset reopened; do
        cmp -s "$kind.png" "$kind.$way.png" && continue
        echo "$kind looks different when it is $way"
        failed=1
    done
    if cmp -s "$kind.shown.png" "$kind.empty.png"; then
        echo "$kind shows nothing when it is fitted after a change of its kind"
        failed=1
    fi
done
exit $failed

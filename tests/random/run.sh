#!/usr/bin/env bash
# run.sh BUILD STEPS SEED… runs the random patch of each seed with the programs of the folder BUILD, up to
# four at once. A patch fails when it crashes, hangs or causes a sanitizer's report. Its script is then kept,
# and patchrun can run it again. Only a build with the address sanitizer bounds the memory that a senseless
# size can take.
set -euo pipefail
build=$(realpath "$1")
steps=$2
shift 2

export ASAN_OPTIONS=allocator_may_return_null=1:max_allocation_size_mb=128:hard_rss_limit_mb=2000:quarantine_size_mb=64
export UBSAN_OPTIONS=print_stacktrace=1

run_seed() {
    local seed=$1 folder
    folder=$(mktemp -d -t "random-$seed-XXXX") && cd "$folder" || return 1 # a garbled file name is written here
    if "$build/randomPatch" "$seed" "$steps" >script.txt &&
        timeout --kill-after 10 600 "$build/patchrun" script.txt >/dev/null 2>errors; then
        echo "seed $seed, $steps steps: passed"
        rm -r "$folder"
    else
        echo "seed $seed, $steps steps: FAILED"$'\n'"$(tail -n 150 errors)"
        echo "again: ASAN_OPTIONS=$ASAN_OPTIONS $build/patchrun $folder/script.txt"
        return 1
    fi
}
export -f run_seed
export build steps

cores=$(nproc)
printf '%s\n' "$@" | xargs -P $((cores < 4 ? cores : 4)) -n 1 bash -c 'run_seed "$1"' run_seed

#!/usr/bin/env bash
# One program knows a type's name once. Where two files mean different things by it, the linker takes what both
# make of it, a vector<Tug>, from one of them, and the other spoils memory without a word.
# What a .cpp needs alone stands in an unnamed namespace.
cd "$(dirname "$0")/.." || exit 1
twice=$(ctags -f - -R --sort=no --languages=C++ --langmap=C++:+.h --kinds-C++=csgu --fields=sK base engine sim scenes apps/tarne |
  awk -F'\t' '{
    type = $1
    for (i = 4; i <= NF; i++)
      if ($i ~ /^(namespace|class|struct|enum|union|function):/) type = substr($i, index($i, ":") + 1) "::" type
    if (type ~ /__anon/ || seen[type, $2]++) next
    files[type] = files[type] " " $2
    n[type]++
  }
  END { for (type in n) if (n[type] > 1) print type ":" files[type] }' | sort)
[ -z "$twice" ] || { echo "$twice"; exit 1; }

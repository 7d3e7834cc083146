# Counts the tests in the log of "ctest -V": each test of a GoogleTest program, and each other command as one.
# Prints what failed, then "N passed, N failed"; exits with 1 when any did.
match($0, /^[0-9]+: /) {
    n = $0; sub(/:.*/, "", n)
    said[n] = said[n] $0 "\n"
    if ($0 ~ /\[  PASSED  \] [0-9]+ test/) ok[n] = $5
    if ($0 ~ /\[  FAILED  \] [0-9]+ tests?, listed/) bad[n] = $5
    next
}
/ Test +#[0-9]+: / {
    n = $0; sub(/.*Test +#/, "", n); sub(/:.*/, "", n)
    if ($0 ~ /   Passed  /) passed += n in ok ? ok[n] : 1
    else {
        passed += ok[n]
        failed += bad[n] ? bad[n] : 1
        print said[n] $0
    }
}
END {
    printf "%d passed, %d failed\n", passed, failed
    exit failed > 0 || passed == 0
}

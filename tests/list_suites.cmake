# Makes one test of CTest for each suite in the test program: a process of its own for each single
# test would spend most of its time on starting. A title that doesn't end makes the program leave at
# once, and with it the tests, which isn't a success.
#   cmake -DPROGRAM=... -DOUTPUT=... -P list_suites.cmake
execute_process(COMMAND ${PROGRAM} --gtest_list_tests OUTPUT_VARIABLE list ERROR_QUIET
                COMMAND_ERROR_IS_FATAL ANY)
string(REGEX MATCHALL "(^|\n)[^ \n][^ \n]*\\.[ \n]" lines "${list}")
set(tests "")
foreach(line ${lines})
  string(STRIP "${line}" suite)
  string(REGEX REPLACE "\\.$" "" name "${suite}")
  string(APPEND tests "add_test(\"${name}\" \"${PROGRAM}\" \"--gtest_filter=${suite}*\" --gtest_brief=1)\n"
                      "set_tests_properties(\"${name}\" PROPERTIES TIMEOUT 300\n"
                      "  FAIL_REGULAR_EXPRESSION \"hard-exiting process\")\n")
endforeach()
file(WRITE ${OUTPUT} "${tests}")

// Reports of the sanitizers about the graphics driver and SDL themselves, by name. The checker of
// threads can't see how those of the driver wait for each other. Read by the sanitizers' run-time
// libraries.

// The search for cycles of locks loses count of the driver's locks, which now and then ends the
// whole process. TSAN_OPTIONS=detect_deadlocks=1 turns it on for tests that draw nothing.
// Processes that are killed while they save start threads of their own.
extern "C" const char* __tsan_default_options() { return "detect_deadlocks=0:die_after_fork=0"; }

extern "C" const char* __tsan_default_suppressions() {
  return "race:swrast_dri.so\n"
         "mutex:swrast_dri.so\n";
}

extern "C" const char* __lsan_default_suppressions() {
  return "leak:swrast_dri.so\n"
         "leak:libEGL_mesa.so\n"
         "leak:libSDL2\n";
}

// What the sanitizers report of the graphics driver and SDL themselves, by name. The checker of
// threads can't see how those of the driver wait for each other. Read by the sanitizers' run-time
// libraries.

extern "C" const char* __tsan_default_suppressions() {
  return "race:swrast_dri.so\n"
         "mutex:swrast_dri.so\n";
}

extern "C" const char* __lsan_default_suppressions() {
  return "leak:swrast_dri.so\n"
         "leak:libEGL_mesa.so\n"
         "leak:libSDL2\n";
}

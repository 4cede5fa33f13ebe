// What the sanitizers report of Mesa and SDL themselves, by name. Read by their run-time libraries.

extern "C" const char* __tsan_default_suppressions() {
  return "called_from_lib:swrast_dri.so\n"
         "race:swrast_dri.so\n"
         "mutex:swrast_dri.so\n"
         "thread:swrast_dri.so\n"
         "race:libLLVM-15.so\n";
}

extern "C" const char* __lsan_default_suppressions() {
  return "leak:swrast_dri.so\n"
         "leak:libEGL_mesa.so\n"
         "leak:libSDL2\n";
}

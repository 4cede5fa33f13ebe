#include <SDL2/SDL_messagebox.h>
#include <stdio.h>
#include <stdlib.h>

// All other files are compiled for processors with AVX2. This one runs before them, on any, and so
// it calls nothing but C.
__attribute__((constructor(101))) static void CheckProcessor() {
  __builtin_cpu_init();
  if (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma") &&
      __builtin_cpu_supports("bmi2"))
    return;
  const char* const text =
      "This processor is too old: Tavrin needs one with AVX2,\nwhich most have had since 2013.";
  fprintf(stderr, "%s\n", text);
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Tavrin", text, NULL);
  _Exit(1);
}

#include "src/crash_reporter.h"
#include "src/tavrin_app.h"

int main(int argc, char** argv) {
  tavrin::InstallCrashHandler();
  return kiv::RunWindowedApp(argc, argv, tavrin::CreateTavrinApp);
}

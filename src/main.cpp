#include "game/app/main.h"

#include "src/crash_reporter.h"
#include "src/tavrin_app.h"

int main(int argc, char** argv) {
  tavrin::InstallCrashHandler();
  tavrin::InstallTitle();
  return kiv::RunWindowedApp(argc, argv, tavrin::CreateTavrinApp);
}

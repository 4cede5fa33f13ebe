#pragma once

#include <csignal>

#include "runtime/host/host.h"

namespace kiv::host {

struct SystemException {
  int signal;
  const siginfo_t* info;
  const ucontext_t* context;
};

}  // namespace kiv::host

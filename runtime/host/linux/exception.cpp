#include "runtime/host/linux/exception.h"

#include <unistd.h>

#include <atomic>
#include <chrono>
#include <ctime>

namespace kiv::host {
namespace {

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGTRAP, SIGABRT};

constinit std::atomic<ExceptionFilter*> filter{nullptr};
constinit std::atomic<int> crashed_thread{0};
constinit std::atomic<long> seconds_east{0};  // of Greenwich
alignas(16) constinit char signal_stack[64 << 10];
constinit std::atomic<bool> signal_stack_taken{false};

ExceptionCode CodeOf(int signal, const siginfo_t& info) {
  switch (signal) {
    case SIGSEGV:
      return ExceptionCode::kAccessViolation;
    case SIGBUS:
      return ExceptionCode::kInPageError;
    case SIGILL:
      return ExceptionCode::kIllegalInstruction;
    case SIGFPE:
      return info.si_code == FPE_INTDIV ? ExceptionCode::kIntegerDivideByZero
                                        : ExceptionCode::kFloatInvalidOperation;
    case SIGTRAP:
      return ExceptionCode::kBreakpoint;
    default:
      return ExceptionCode::kFatalExit;
  }
}

// Calls the filter, then lets the system end the process as it would have.
void OnSignal(int signal, siginfo_t* info, void* argument) {
  const auto* context = static_cast<ucontext_t*>(argument);
  const auto& value = context->uc_mcontext.gregs;
  const auto reg = [&](int number) { return static_cast<uint64_t>(value[number]); };
  const SystemException system{signal, info, context};
  ExceptionPointers exception{
      .code = CodeOf(signal, *info),
      .address = reg(REG_RIP),
      .parameter_count = 0,
      .parameters = {},
      .registers = {reg(REG_RAX), reg(REG_RBX), reg(REG_RCX), reg(REG_RDX), reg(REG_RSI),
                    reg(REG_RDI), reg(REG_RBP), reg(REG_RSP), reg(REG_R8), reg(REG_R9),
                    reg(REG_R10), reg(REG_R11), reg(REG_R12), reg(REG_R13), reg(REG_R14),
                    reg(REG_R15), reg(REG_RIP)},
      .system = &system,
  };
  if (signal == SIGSEGV && info->si_code > 0) {
    // The processor's error code: bit 1 tells of writing, bit 4 of running code. It names no
    // address when that isn't one at all.
    const uint64_t error = reg(REG_ERR);
    exception.parameter_count = 2;
    exception.parameters[0] = error & 16 ? 8 : error & 2 ? 1 : 0;
    exception.parameters[1] =
        info->si_code == SI_KERNEL ? ~uint64_t{0} : reinterpret_cast<uint64_t>(info->si_addr);
  }

  // The first thread that crashes ends the process, so the others wait until its report is written.
  // If it crashes again on the way, nothing more can be done.
  int first = 0;
  const int self = gettid();
  if (crashed_thread.compare_exchange_strong(first, self)) {
    if (ExceptionFilter* call = filter) call(exception);
  } else {
    while (first != self) pause();
  }
  ::signal(signal, SIG_DFL);
  raise(signal);  // takes effect when this function returns
}

}  // namespace

void SetUnhandledExceptionFilter(ExceptionFilter* to) {
  // The time zone can't be looked up in a crash.
  const time_t now = std::time(nullptr);
  tm local;
  if (localtime_r(&now, &local)) seconds_east = local.tm_gmtoff;

  // A thread whose own stack is full needs another one for the signal. Guest threads bring theirs.
  stack_t stack;
  if (sigaltstack(nullptr, &stack) == 0 && stack.ss_flags & SS_DISABLE &&
      !signal_stack_taken.exchange(true)) {
    stack = {.ss_sp = signal_stack, .ss_flags = 0, .ss_size = sizeof signal_stack};
    sigaltstack(&stack, nullptr);
  }
  filter = to;
  struct sigaction action = {};
  action.sa_sigaction = OnSignal;
  action.sa_flags = SA_SIGINFO | SA_ONSTACK;
  for (int signal : kSignals) sigaddset(&action.sa_mask, signal);
  for (int signal : kSignals) sigaction(signal, &action, nullptr);
}

LocalTime GetLocalTime() {
  using namespace std::chrono;
  timespec now;
  clock_gettime(CLOCK_REALTIME, &now);
  const sys_seconds time{seconds{now.tv_sec + seconds_east}};
  const auto day = floor<days>(time);
  const year_month_day date{day};
  const hh_mm_ss clock{time - day};
  return {int{date.year()},
          static_cast<int>(unsigned{date.month()}),
          static_cast<int>(unsigned{date.day()}),
          static_cast<int>(clock.hours().count()),
          static_cast<int>(clock.minutes().count()),
          static_cast<int>(clock.seconds().count())};
}

}  // namespace kiv::host

#include "Stack.h"

#include <cxxabi.h>

#include <boost/context/fiber.hpp>
#include <boost/context/protected_fixedsize_stack.hpp>

// Present when the program is built with the address sanitizer, which must hear of every change of the stack.
extern "C" {
__attribute__((weak)) void __sanitizer_start_switch_fiber(void** fakeStack, const void* bottom, std::size_t size);
__attribute__((weak)) void __sanitizer_finish_switch_fiber(void* fakeStack, const void** bottom, std::size_t* size);
__attribute__((weak)) void __asan_unpoison_memory_region(const volatile void* bottom, std::size_t size);
}

namespace GUI {
namespace {
constexpr std::size_t STACK_SIZE = 8 << 20;  // a regular expression over a long text takes more than one

// What the runtime knows of the exceptions being handled on a stack.
struct HandledT {
  void* caught = nullptr;
  unsigned uncaught = 0;
};

HandledT SwapHandled(HandledT handled) {
  auto* current = reinterpret_cast<HandledT*>(abi::__cxa_get_globals());
  return std::exchange(*current, handled);
}

void StartSwitch(void** fakeStack, const void* bottom, std::size_t size) {
  if (__sanitizer_start_switch_fiber) __sanitizer_start_switch_fiber(fakeStack, bottom, size);
}

void FinishSwitch(void* fakeStack, const void** bottom, std::size_t* size) {
  if (__sanitizer_finish_switch_fiber) __sanitizer_finish_switch_fiber(fakeStack, bottom, size);
}
}

struct StackC::StateT {
  std::function<void()> run;
  boost::context::fiber inner, outer;
  const void *innerBottom = nullptr, *outerBottom = nullptr;
  std::size_t innerSize = 0, outerSize = 0;
  void* innerFake = nullptr;
  HandledT handled;
  bool inside = false, returned = false;
};

StackC::StackC(std::function<void()> run) : m(std::make_unique<StateT>()) {
  m->run = std::move(run);
  boost::context::protected_fixedsize_stack allocator(STACK_SIZE);
  const boost::context::stack_context stack = allocator.allocate();
  m->innerSize = stack.size;
  m->innerBottom = static_cast<char*>(stack.sp) - stack.size;
  // It would take what a former stack left at this address for this one's.
  if (__asan_unpoison_memory_region) __asan_unpoison_memory_region(m->innerBottom, stack.size);
  m->inner = boost::context::fiber(std::allocator_arg, boost::context::preallocated(stack.sp, stack.size, stack),
                                   allocator, [state = m.get()](boost::context::fiber&& outer) {
                                     FinishSwitch(nullptr, &state->outerBottom, &state->outerSize);
                                     state->outer = std::move(outer);
                                     state->run();
                                     state->returned = true;
                                     StartSwitch(nullptr, state->outerBottom, state->outerSize);
                                     return std::move(state->outer);
                                   });
}

StackC::~StackC() = default;

void StackC::Resume() {
  const HandledT handled = SwapHandled(m->handled);
  void* fake = nullptr;
  m->inside = true;
  StartSwitch(&fake, m->innerBottom, m->innerSize);
  m->inner = std::move(m->inner).resume();
  FinishSwitch(fake, nullptr, nullptr);
  m->inside = false;
  m->handled = SwapHandled(handled);
}

void StackC::Suspend() {
  StartSwitch(&m->innerFake, m->outerBottom, m->outerSize);
  m->outer = std::move(m->outer).resume();
  FinishSwitch(m->innerFake, &m->outerBottom, &m->outerSize);
}

bool StackC::IsInside() const { return m->inside; }
bool StackC::HasReturned() const { return m->returned; }
}

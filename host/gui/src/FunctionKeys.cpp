#include "gui/FunctionKeys.h"
#include "gui/AppMgnt.h"

namespace GUI {
FunctionKeyI::~FunctionKeyI() {
  while (!m_holders.empty()) m_holders.back()->Forget(this);
}

void FunctionKeyI::OnF1Pressed() {}
void FunctionKeyI::OnF2Pressed() {}
void FunctionKeyI::OnF3Pressed() {}
void FunctionKeyI::OnF4Pressed() {}
void FunctionKeyI::OnF5Pressed() {}
void FunctionKeyI::OnF6Pressed() {}
void FunctionKeyI::OnSHF1Pressed() {}
void FunctionKeyI::OnSHF2Pressed() {}
void FunctionKeyI::OnSHF3Pressed() {}
void FunctionKeyI::OnSHF4Pressed() {}
void FunctionKeyI::OnSHF5Pressed() {}
void FunctionKeyI::OnSHF6Pressed() {}

void FunctionKeyI::Press(FncKeys key) {
  using HandlerT = void (FunctionKeyI::*)();
  static constexpr HandlerT HANDLERS[FK_COUNT] = {
      &FunctionKeyI::OnF1Pressed,   &FunctionKeyI::OnF2Pressed,   &FunctionKeyI::OnF3Pressed,
      &FunctionKeyI::OnF4Pressed,   &FunctionKeyI::OnF5Pressed,   &FunctionKeyI::OnF6Pressed,
      &FunctionKeyI::OnSHF1Pressed, &FunctionKeyI::OnSHF2Pressed, &FunctionKeyI::OnSHF3Pressed,
      &FunctionKeyI::OnSHF4Pressed, &FunctionKeyI::OnSHF5Pressed, &FunctionKeyI::OnSHF6Pressed};
  const int index = key;
  if (QTN_ASSERT(index >= 0 && index < FK_COUNT)) (this->*HANDLERS[index])();
}

FunctionKeyEventI::~FunctionKeyEventI() {
  for (int key = 0; key < FK_COUNT; ++key) RemoveFunctionKey(key);
}

void FunctionKeyEventI::SetFunctionKey(int key, const FKDef& definition) {
  if (!QTN_ASSERT(key >= 0 && key < FK_COUNT)) return;
  const FKDef copy = definition;  // it may be this very key's own definition
  RemoveFunctionKey(key);
  m_keys[key] = copy;
  if (copy.poOwner) copy.poOwner->m_holders.push_back(this);
}

void FunctionKeyEventI::SetFunctionKey(int key, const StringC& text, FunctionKeyI* owner, bool enabled) {
  SetFunctionKey(key, FKDef{text, enabled, owner});
}

void FunctionKeyEventI::RemoveFunctionKey(int key) {
  if (!HasFunctionKey(key)) return;
  if (FunctionKeyI* owner = m_keys[key]->poOwner) {
    auto& holders = owner->m_holders;
    holders.erase(std::find(holders.begin(), holders.end(), this));
  }
  m_keys[key].reset();
}

const FKDef& FunctionKeyEventI::GetFunctionKey(int key) const {
  static const FKDef NONE;
  return HasFunctionKey(key) ? *m_keys[key] : NONE;
}

bool FunctionKeyEventI::HasFunctionKey(int key) const { return key >= 0 && key < FK_COUNT && m_keys[key]; }

void FunctionKeyEventI::EnableFunctionKey(int key, bool enabled) {
  if (HasFunctionKey(key)) m_keys[key]->bEnabled = enabled;
}

void FunctionKeyEventI::RefreshFunctionKeys() { AppMgntC::Instance()->RefreshFunctionKeys(); }

void FunctionKeyEventI::Forget(const FunctionKeyI* owner) {
  for (int key = 0; key < FK_COUNT; ++key)
    if (m_keys[key] && m_keys[key]->poOwner == owner) RemoveFunctionKey(key);
}
}

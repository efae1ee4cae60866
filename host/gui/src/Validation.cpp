#include "gui/Validation.h"

namespace GUI {
InputValidationC::~InputValidationC() = default;

InputValidationC::ResultT InputValidationC::ValidateInput(bool silent) {
  if (!CheckInput(silent)) return VR_Invalid;
  return IsEmpty() && !IsEmptyAllowed() ? VR_Empty : VR_Ok;
}

bool InputValidationC::CheckInput(bool) const { return true; }

void InputValidationC::SetEmptyAllowed(bool allowed) { (m_shared ? m_shared : this)->m_emptyAllowed = allowed; }
bool InputValidationC::IsEmptyAllowed() const { return (m_shared ? m_shared : this)->m_emptyAllowed; }
bool InputValidationC::IsEmpty() const { return false; }
bool InputValidationC::IsChanged() const { return (m_shared ? m_shared : this)->m_changed; }
void InputValidationC::SetChanged(bool changed) { (m_shared ? m_shared : this)->m_changed = changed; }

void InputValidationC::ShareValidation(InputValidationC& line) {
  line.m_emptyAllowed |= m_emptyAllowed;
  m_shared = &line;
}
}

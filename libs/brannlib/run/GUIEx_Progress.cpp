#include "brannlib/run/GUIEx_Progress.h"

#include <bit>

namespace GUIEx {
ProgressI::~ProgressI() = default;

void ProgressDialog::UpdateProgress(float percent) { m_dialog.SetProgress(static_cast<int>(percent)); }
bool ProgressDialog::IsAborted() { return m_dialog.IsAborted(); }
void ProgressDialog::SetCaption(const StringC& text) { m_dialog.SetText(text); }
void ProgressDialog::ShowCancelKey() { m_dialog.ShowCancelKey(true); }
void ProgressDialog::HideCancelKey() { m_dialog.ShowCancelKey(false); }
void ProgressDialog::Close() { m_dialog.Close(GUI::EC_KEY_CONT); }

void ProgressDummy::UpdateProgress(float) {}
bool ProgressDummy::IsAborted() { return false; }

ProgressManager::ProgressManager(ProgressI* progress) : m_progress(progress) {}
uint64_t ProgressManager::GetMaximum() const { return m_total; }
ProgressI* ProgressManager::GetProgress() const { return m_progress; }

void ProgressManager::SetMaximum(uint64_t total) {
  m_total = total;
  m_interval = std::bit_floor(std::max<uint64_t>(total / 100, 1));
}

float ProgressManager::GetPercent() const {
  return m_total == 0
             ? 0
             : std::min(100.0f,
                        static_cast<float>(static_cast<double>(m_current) * 100 / static_cast<double>(m_total)));
}

void ProgressManager::Update() {
  if (m_progress) m_progress->UpdateProgress(GetPercent());
}

bool ProgressManager::Report() {
  Update();
  return !m_progress || !m_progress->IsAborted();
}

bool ProgressManager::Increment() { return ++m_current % m_interval != 0 || Report(); }

bool ProgressManager::Add(uint64_t steps) {
  m_current += steps;
  return Report();
}

bool ProgressManager::SetPosition(uint64_t position) {
  m_current = position;
  return Report();
}
}

namespace ODMEx {
GUIAbortTestAdapter::GUIAbortTestAdapter(GUIEx::ProgressI* progress) : m_progress(progress) {}
bool GUIAbortTestAdapter::TestAbort() { return m_progress && m_progress->IsAborted(); }
}

#include "config/JBC_AdminLock.h"

#include "app/SettingsPage.h"
#include "base/Archive.h"
#include "base/Clock.h"
#include "base/Secret.h"
#include "model/JBC_Messages.h"

namespace JBC {
namespace {
constexpr unsigned ARCHIVE_Code = 13, VERSION_Code = 1;
constexpr int LONGEST_Code = 30, SHORTEST_Code = 4, FREE_ERRORS = 3, PAUSE = 30;  // seconds
constexpr double SECOND = 1.0 / 86400;
}

AdminLockController::StateS AdminLockController::Load() {
  CPI::SystemArchiveC archive(JBC_APP_ID, ARCHIVE_Code);
  StateS state;
  if (archive.Open() && archive.Read(state.hash) && archive.Read(state.errors)) archive.Read(state.lastError);
  return state;
}
bool AdminLockController::Store(const StateS& state) {
  CPI::SystemArchiveC archive(JBC_APP_ID, ARCHIVE_Code);
  return QTN_ASSERT(archive.SetVersionNumber(VERSION_Code) && archive.Write(state.hash) &&
                    archive.Write(state.errors) && archive.Write(state.lastError) && archive.Store());
}

AdminLockController::AdminLockController() {
  SetTextApplId(JBC_APP_ID);
  SetTitle(Text(T_JBC_ADMIN_ACCESS));
  auto page = std::make_unique<ABL::SettingsPageC>();
  const auto addCode = [&](const StringC& caption) {
    auto* line = page->AddText(
        caption, LONGEST_Code, [] { return StringC(); }, [](const StringC&) {});
    line->GetStringInputCtrl()->SetHiddenText(true);
    return line;
  };
  const bool isNew = m_state.hash.IsEmpty();
  if (isNew) page->AddRemark(Text(L_JBC_NEW_CODE));
  m_code = addCode(Text(isNew ? P_JBC_NEW_CODE : P_JBC_CODE));
  if (isNew) m_repeated = addCode(HostText(HOST_Repeat));
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void AdminLockController::OnF1Pressed() {
  const StringC code = m_code->GetStringInputCtrl()->GetString();
  if (m_repeated ? ChooseCode(code) : CheckCode(code)) Close(GUI::EC_KEY_CONT);
}

bool AdminLockController::ChooseCode(const StringC& code) {
  if (code.GetLength() < SHORTEST_Code) return Refuse(M_JBC_SHORT_CODE);
  if (!(m_repeated->GetStringInputCtrl()->GetString() == code)) return Refuse(M_JBC_WRONG_CODE);
  m_state.hash = BSS::CodeHashC::Make(code);
  return !m_state.hash.IsEmpty() && Store(m_state);
}

// After some errors each further try has to wait, also after a new start.
bool AdminLockController::CheckCode(const StringC& code) {
  const double now = BSS::ClockC::Instance().NowUtc();
  const int passed = int(std::clamp((now - m_state.lastError) / SECOND, 0.0, double(PAUSE)));
  if (m_state.errors >= FREE_ERRORS && passed < PAUSE) return Refuse(M_JBC_CODE_WAIT, PAUSE - passed);
  const bool isRight = BSS::CodeHashC::Fits(code, m_state.hash);
  m_state.errors = isRight ? 0 : m_state.errors + 1;
  m_state.lastError = isRight ? 0 : now;
  return Store(m_state) && (isRight || Refuse(M_JBC_WRONG_CODE));
}
}

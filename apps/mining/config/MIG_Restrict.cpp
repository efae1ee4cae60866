#include "config/MIG_Restrict.h"

#include "MIG_Texts.h"
#include "app/Controls.h"
#include "app/SettingsPage.h"
#include "base/Archive.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "gui/Config.h"
#include "gui/Message.h"

namespace MIG {
namespace {
enum { KEY_Restrictions = 106, VERSION = 2, KEY_Code = 107, DLG_Code = 1, DLG_Settings = 2, CODE_LENGTH = 8 };
constexpr const wchar_t* FIRST_CODE = L"31740296";  // until the supervisor sets another
constexpr double SECONDS_A_DAY = 86400;
constexpr int LONGEST_WAIT = 600;
using BoxC = GUI::MessageDialogC;

void Warn(const StringC& text) { GUI::ShowMessage(BoxC::MT_Warning, 0, text); }

bool WasCodeStored() { return CPI::SystemArchiveC(MIG_APP_ID, KEY_Code).Open(); }

// F1 opens the settings when the code is right.
class UserPasswordDialogC : public GUI::StandardDialogC {
 public:
  explicit UserPasswordDialogC(UserRestrictModelC& model) : m_model(model) {
    constexpr int showBox = 3;
    SetTitle(Text(T_MIG_ACCESS_RESTRICTION));
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_MIG_ACCESS_RESTRICTION_INFO));
    if (model.AreSettingsMissing())
      AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(M_MIG_RESTRICTIONS_MISSING));
    m_code = AddCtrl(std::make_unique<ABL::PasswordCtrlC>(showBox));
    m_code->SetCaption(HostText(HOST_Password));
    m_code->SetEmptyAllowed(true);
    if (auto box = m_code->TakeShowCtrl()) QTN_ASSERT(Group(m_code, AddCtrl(std::move(box))));
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnDialogActivated() override {
    m_code->GetStringInputCtrl()->SetString({});
    StandardDialogC::OnDialogActivated();
  }
  void OnF1Pressed() override {
    if (const int wait = m_model.GetWaitingTime(); wait > 0) {
      return Warn(Text(M_MIG_WAIT_FOR_NEXT_TRY, wait));
    }
    if (m_model.CheckCode(m_code->GetStringInputCtrl()->GetString())) {
      Close(GUI::EC_KEY_CONT);
      return;
    }
    Warn(Text(M_MIG_PASSWORD_NO_VALID, m_model.GetWaitingTime()));
  }

 private:
  UserRestrictModelC& m_model;
  ABL::PasswordCtrlC* m_code;
};

class UserRestrictDialogC : public ABL::SettingsPageC {
 public:
  explicit UserRestrictDialogC(UserRestrictModelC& model) : m_model(model) {
    SetTitle(Text(T_MIG_ACCESS_RESTRICTION));
    AddRemark(Text(L_MIG_USER_SETTINGS_INFO));
    AddCheck(Text(P_MIG_EDIT_TOLERANCE_VALUES), model.EditToleranceValues);
    auto* input = AddCheck(Text(P_MIG_LET_MANUAL_DATA_INPUT), model.LetManualDataInput);
    QTN_ASSERT(Group(input, AddCheck(Text(P_MIG_LET_EDIT_PEG_POINTS), model.LetEditPegPoints)));
    AddChoice(HostText(HOST_OrderOfCoordinates),
              {{0, HostText(HOST_EastingNorthing)}, {1, HostText(HOST_NorthingEasting)}}, model.FormatGrid);
    auto* continuous = AddCheck(Text(P_MIG_MEAS_CONTINUOS_MODE), model.MeasContinuousMode);
    auto* enforced = AddCheck(Text(P_MIG_USE_DEFAULT_REFLECTOR), model.UseDefaultReflector);
    auto* reflector = AddReflectors();
    QTN_ASSERT(Group(continuous, reflector));
    EnableWhile(reflector, [enforced] { return enforced->IsChecked(); });
    m_code = AddCtrl(std::make_unique<ABL::PasswordCtrlC>());
    m_code->SetCaption(Text(P_MIG_NEW_CODE));
    m_code->SetEmptyAllowed(true);
    m_code->GetStringInputCtrl()->SetCharsCountMax(CODE_LENGTH);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnDialogActivated() override {
    m_code->GetStringInputCtrl()->SetString({});
    SettingsPageC::OnDialogActivated();
  }
  void OnF1Pressed() override {
    if (!ConfirmInput()) return;
    UpdateData();
    const StringC code = m_code->GetStringInputCtrl()->GetString();
    if (m_model.Write() && (code.IsEmpty() || m_model.SetCode(code))) Close(GUI::EC_KEY_CONT);
  }

 private:
  GUI::ComboLineCtrlC* AddReflectors() {
    TPI::MeasConfigC config;
    config.Get();
    ChoicesT choices;
    for (const auto& reflector : config.GetReflectors())
      if (!reflector.IsNone()) choices.emplace_back(reflector.GetId(), reflector.GetName());
    return AddChoice(
        Text(P_MIIG_DEFAULT_REFLECTOR), choices,
        [this, choices] {
          for (const auto& [id, name] : choices)
            if (name == m_model.DefaultReflector) return id;
          return choices.empty() ? 0 : choices.front().first;
        },
        [this, choices](int chosen) {
          for (const auto& [id, name] : choices)
            if (id == chosen) m_model.DefaultReflector = name;
        });
  }
  UserRestrictModelC& m_model;
  ABL::PasswordCtrlC* m_code;
};
}

UserRestrictModelC::UserRestrictModelC() : m_code(MIG_APP_ID, KEY_Code, FIRST_CODE, true) {
  SetApplicationId(MIG_APP_ID);
  SetArchiveKey(KEY_Restrictions);
  SetArchiveVersion(VERSION);
  Keep(EditToleranceValues);
  Keep(LetManualDataInput);
  Keep(LetEditPegPoints);
  Keep(MeasContinuousMode);
  Keep(UseDefaultReflector);
  Keep(FormatGrid, 0, 1);
  Keep(DefaultReflector);
  Read();
}

void UserRestrictModelC::Read() {
  Load();
  CPI::ConfigSetArchiveC archive(MIG_APP_ID, KEY_Restrictions);
  unsigned long version = 0;
  const bool isThere = archive.Open() && archive.GetVersionNumber(&version) && version == VERSION;
  m_isMissing = !isThere && WasCodeStored();
  if (!isThere) FormatGrid = GUI::ConfigC::Instance()->GetCoordinateOrder();  // nobody has chosen another one
  if (m_isMissing) EditToleranceValues = LetManualDataInput = LetEditPegPoints = MeasContinuousMode = false;
}

// The code goes with the settings: it tells that there were some.
bool UserRestrictModelC::Write() {
  if (!Store() || (!WasCodeStored() && !SetCode(FIRST_CODE))) return false;
  m_isMissing = false;
  return true;
}

int UserRestrictModelC::GetWaitingTime() const {
  const double seconds = (m_nextTry - BSS::ClockC::Instance().Now()) * SECONDS_A_DAY;
  return int(std::ceil(std::clamp(seconds - 1e-3, 0.0, 1e9)));
}
bool UserRestrictModelC::CheckCode(const StringC& typed) {
  if (GetWaitingTime() > 0) return false;
  if (m_code.Check(typed)) {
    m_wrongTries = 0;
    return true;
  }
  const int seconds = std::min(LONGEST_WAIT, 1 << std::min(++m_wrongTries, 10));
  m_nextTry = BSS::ClockC::Instance().Now() + seconds / SECONDS_A_DAY;
  return false;
}
bool UserRestrictModelC::SetCode(const StringC& code) { return UTLEx::AccessCodeC(m_code).Set(code); }

void UserRestrictModelC::CheckMeasSettings() const {
  using MeasT = TPI::MeasDataC;
  TPI::MeasConfigC config;
  if (!config.Get()) return;
  if (!MeasContinuousMode && MeasT::EDMIsInTrackingMode(MeasT::EDMModeT(config.GetEDMMode()))) {
    Warn(Text(M_MIG_MEAS_CONTINUOS_MODE_NOT_ALLOWED));
    QTN_ASSERT(config.SetEDMMode(MeasT::EM_Standard) && config.Activate());
  }
  if (UseDefaultReflector && !DefaultReflector.IsEmpty() && config.GetEDMKind() != MeasT::EK_RL &&
      config.GetReflectorName() != DefaultReflector) {
    Warn(Text(M_MIG_REFLECTOR_NOT_ALLOWED, DefaultReflector));
    QTN_ASSERT(config.SetReflector(DefaultReflector) && config.Activate());
  }
}

// ---- the page

UserRestrictControllerC::UserRestrictControllerC(UserRestrictModelC& model) : m_model(model) {}

void UserRestrictControllerC::OnInitController() {
  AddDialog(DLG_Code, std::make_unique<UserPasswordDialogC>(m_model));
  AddDialog(DLG_Settings, std::make_unique<UserRestrictDialogC>(m_model));
  SetActiveDialog(DLG_Code, false);
  ControllerC::OnInitController();
}

void UserRestrictControllerC::OnActiveDialogClosed(int id, int result) {
  if (id == DLG_Code && result == GUI::EC_KEY_CONT) {
    SetActiveDialog(DLG_Settings);
    return;
  }
  if (id == DLG_Settings && result == GUI::EC_KEY_CONT)
    GUI::ConfigC::Instance()->SetCoordinateOrder(m_model.FormatGrid);
  if (id == DLG_Settings && result == GUI::EC_KEY_ESC) {
    m_model.Read();  // the device may not have taken what was confirmed
    SetActiveDialog(DLG_Code);
    return;
  }
  Close(result);
}
}

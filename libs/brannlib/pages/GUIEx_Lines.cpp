#include "brannlib/pages/GUIEx_Lines.h"

#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "app/SettingsPage.h"
#include "base/HostTexts.h"
#include "brannlib/run/GUIEx_Util.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "gui/TabbedController.h"
#include "gui/TabbedDialog.h"

namespace GUIEx {
namespace {
enum { FOCUS_GOT = 2002, FOCUS_LOST = 2003 };

GUI::EditValueCtrlC* FindAzimuth(const GUI::BaseDialogC& page) {
  for (GUI::WidgetC* child = page.GetFirstChild(); child; child = child->GetNextSibling()) {
    auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(child);
    if (line && line->GetInputControlType() == GUI::ComboLineCtrlC::IC_Azimuth) return line->GetAzimuthInputCtrl();
  }
  return nullptr;
}
}

// ---- AzimuthCtrl

// Runs the host's inverse over the present app and takes its F1 over: the azimuth that it computes is the result.
class CogoInverseAppLauncher : public GUI::ActivateListenerI, public GUI::FunctionKeyI {
 public:
  bool Start() {
    m_started.Attach(GUI::AppMgntC::Instance()->GetAppStartedSubject());
    return ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_INVERSE);
  }
  const std::optional<double>& GetAzimuth() const { return m_azimuth; }

  void OnActivated() override {
    m_ctl = GUI::AppMgntC::Instance()->GetActiveController();
    auto* tabCtl = dynamic_cast<GUI::TabbedControllerC*>(m_ctl);
    if (!QTN_ASSERT(tabCtl != NULL)) return;
    const GUI::TabbedDialogC* tabDlg = tabCtl->GetTabbedDialog();
    if (!QTN_ASSERT(tabDlg != NULL)) return;
    m_input = nullptr;
    for (int i = 0; i < tabDlg->GetPageCount() && !m_input; ++i) {
      const GUI::ControllerC* page = tabCtl->GetPage(i);
      const GUI::BaseDialogC* dialog = page ? page->GetActiveDialog() : tabDlg->GetPage(i);
      if (dialog) m_input = FindAzimuth(*dialog);
    }
    GUI::FKDef key = tabCtl->GetFunctionKey(GUI::FK1);
    if (key.strText.IsEmpty()) key.strText = HostText(HOST_Ok);
    key.poOwner = this;
    tabCtl->SetFunctionKey(GUI::FK1, key);
    tabCtl->RefreshFunctionKeys();
  }
  void OnDeactivated() override {
    m_ctl = nullptr;
    m_input = nullptr;
  }
  void OnF1Pressed() override {
    if (!QTN_ASSERT(m_ctl)) return;
    m_ctl->OnF1Pressed();
    if (!m_ctl || !m_input || m_input->IsEmpty() || !std::isfinite(m_input->GetValueStd()))
      return;  // nothing computed: it stays open
    m_azimuth = m_input->GetValueStd();
    m_ctl->Close(GUI::EC_KEY_CONT, false);
  }

 private:
  void OnAppStarted(int appId, int commandId) {
    UTLEx::ThisAppC::Log().Write(3, "OnAppStartEvent(%d,%d)", appId, commandId);
    if (appId != ABL::APP_INVERSE || commandId != ABL::CMD_INVERSE) return;
    GUI::ApplicationC* app = GUI::AppMgntC::Instance()->GetApp(appId);
    if (!QTN_ASSERT(app != NULL)) return;
    UTLEx::ThisAppC::Log().Write(3, "AppNumCtls %d", app->GetControllerCount());
    app->AddActivateListener(*this);
  }
  OBS::ObserverC m_started{this, &CogoInverseAppLauncher::OnAppStarted};
  GUI::ControllerC* m_ctl = nullptr;
  GUI::EditValueCtrlC* m_input = nullptr;
  std::optional<double> m_azimuth;
};

AzimuthCtrl::AzimuthCtrl(GUI::FunctionKeyEventI* dialog) : ComboLineCtrlC(IC_Azimuth), m_dialog(dialog) {
  SetCaption(HostText(HOST_Azimuth));
}
AzimuthCtrl::~AzimuthCtrl() = default;

void AzimuthCtrl::OnFocusGot() {
  ComboLineCtrlC::OnFocusGot();
  if (!m_dialog || std::exchange(m_isLent, true)) return;
  m_former.reset();
  if (m_dialog->HasFunctionKey(GUI::FK5)) m_former = m_dialog->GetFunctionKey(GUI::FK5);
  const GUI::ApplicationC* app = GUI::AppMgntC::Instance()->GetActiveApp();
  StringC text;
  if (!app || app->GetApplId() <= 0 || !text.LoadTxt(static_cast<unsigned>(app->GetApplId()), 329)) text = L"COGO";
  m_dialog->SetFunctionKey(GUI::FK5, text, this);
  m_dialog->RefreshFunctionKeys();
}

void AzimuthCtrl::OnFocusLost() {
  ComboLineCtrlC::OnFocusLost();
  if (!std::exchange(m_isLent, false)) return;
  if (m_former)
    m_dialog->SetFunctionKey(GUI::FK5, *m_former);
  else
    m_dialog->RemoveFunctionKey(GUI::FK5);
  m_dialog->RefreshFunctionKeys();
}

void AzimuthCtrl::OnF5Pressed() {
  if (!QTN_ASSERT(m_appCogo == NULL)) return;
  m_appCogo = std::make_unique<CogoInverseAppLauncher>();
  if (m_appCogo->Start())
    m_closed.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  else
    m_appCogo.reset();
}

void AzimuthCtrl::OnAppClosed(int appId, int commandId) {
  if (appId != ABL::APP_INVERSE || commandId != ABL::CMD_INVERSE || !m_appCogo) return;
  const std::optional<double> azimuth = m_appCogo->GetAzimuth();
  m_closed.Detach();
  m_appCogo.reset();
  if (!azimuth) return;
  GetAzimuthInputCtrl()->SetValueStd(*azimuth);
  SetChanged(true);
  NotifyUser(GUI::CE_EditEnd);
}

// ---- TimeSpanComboLineCtrl

namespace {
constexpr unsigned LONGEST_SPAN = 359'999'999;  // 99999:59:59

StringC SpanText(unsigned seconds) {
  return StringC::Formatted(L"%d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}
}

TimeSpanComboLineCtrl::TimeSpanComboLineCtrl() : ComboLineCtrlC(IC_Time) { GetTimeInputCtrl()->SetTimeSpan(true); }

bool TimeSpanComboLineCtrl::SetRange(unsigned minSeconds, unsigned maxSeconds) {
  maxSeconds = std::min(maxSeconds, LONGEST_SPAN);
  m_min = minSeconds;
  m_max = maxSeconds;
  return QTN_ASSERT(maxSeconds > minSeconds);
}
void TimeSpanComboLineCtrl::GetRange(unsigned& minSeconds, unsigned& maxSeconds) const {
  minSeconds = m_min;
  maxSeconds = m_max;
}

void TimeSpanComboLineCtrl::SetSeconds(unsigned seconds) {
  const_cast<GUI::EditValueCtrlC*>(GetTimeInputCtrl())
      ->SetValueStd(UTLEx::SecondsToHours(std::min(std::max(seconds, m_min), m_max)));
}
unsigned TimeSpanComboLineCtrl::GetSeconds() const {
  const double hours = const_cast<TimeSpanComboLineCtrl*>(this)->GetTimeInputCtrl()->GetValueStd();
  return hours >= 0 && hours < 1e6 ? static_cast<unsigned>(UTLEx::HoursToSeconds(hours)) : 0;
}

TimeSpanComboLineCtrl::ResultT TimeSpanComboLineCtrl::ValidateInput(bool silent) {
  const ResultT result = ComboLineCtrlC::ValidateInput(silent);
  if (result != VR_Ok || IsEmpty() || (GetSeconds() >= m_min && GetSeconds() <= m_max)) return result;
  if (!silent) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, HOST_ValueBetween,
                     HostText(HOST_ValueBetween, SpanText(m_min), SpanText(m_max)));
  }
  return VR_Invalid;
}

// ---- StandardDialog

void StandardDialog::OnChildFocusGot(int ctrlId) {
  StandardDialogC::OnChildFocusGot(ctrlId);
  if (GUI::CtrlC* ctrl = GetCtrl(ctrlId)) ctrl->GetSubject().Notify(FOCUS_GOT, ctrlId);
}
void StandardDialog::OnChildFocusLost(int ctrlId) {
  StandardDialogC::OnChildFocusLost(ctrlId);
  if (GUI::CtrlC* ctrl = GetCtrl(ctrlId)) ctrl->GetSubject().Notify(FOCUS_LOST, ctrlId);
}

// ---- Lines for any page

GUI::ComboLineCtrlC* AddHostLine(GUI::StandardDialogC& page, int kind, GUI::ModelC* model) {
  return page.AddCtrl(ABL::ControlFactoryContainerC::Instance()->Create(kind, model));
}

namespace {
GUI::ComboLineCtrlC* MakeOutput(GUI::ComboLineCtrlC* line) {
  line->SetEmptyAllowed(true);
  line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  return line;
}
}

GUI::ComboLineCtrlC* AddOutput(ABL::SettingsPageC& page, int kind, const StringC& caption,
                               std::function<double()> get) {
  constexpr double any = std::numeric_limits<double>::max();
  return MakeOutput(page.AddNumber(kind, caption, -any, any, std::move(get), [](double) {}));
}
GUI::ComboLineCtrlC* AddOutput(ABL::SettingsPageC& page, const StringC& caption, std::function<StringC()> get) {
  constexpr int longest = 255;
  return MakeOutput(page.AddText(caption, longest, std::move(get), [](const StringC&) {}));
}

// ---- WorkingJobLine

std::unique_ptr<GUI::ComboLineCtrlC> WorkingJobLine::Create(int ctrlId) {
  auto line = ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_MEASURING_JOB);
  if (!QTN_ASSERT(line != nullptr)) return line;
  line->SetId(ctrlId);
  line->SetCaption(HostText(HOST_Job));
  if (!ABL::AppSystemInfoC::Instance()->CanChangeJob(ABL::AppSystemInfoC::JM_MeasJob))
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  return line;
}

bool WorkingJobLine::Apply(GUI::ComboLineCtrlC* line) {
  auto* pMeasJob = line ? dynamic_cast<ABL::JobComboBoxC*>(line->GetComboBoxDynInputCtrl()) : nullptr;
  if (!QTN_ASSERT(pMeasJob)) return false;
  if (pMeasJob->Apply()) return true;
  const bool busy = !ABL::AppSystemInfoC::Instance()->CanChangeJob(ABL::AppSystemInfoC::JM_MeasJob);
  GUI::ShowHostMessage(busy ? MESSAGE_JobHeldByOtherApps : MESSAGE_JobNotValid);
  return false;
}

// ---- OverwriteQuestionC

bool OverwriteQuestionC::Ask(const StringC& text) {
  if (m_forAll) return m_overwrite;
  GUI::MessageDialogC box;
  box.SetType(GUI::MessageDialogC::MT_Question, 0);
  box.SetText(text);
  constexpr struct {
    int key, caption;
  } answers[] = {{GUI::FK3, HOST_YesToAll}, {GUI::FK4, HOST_Yes}, {GUI::FK5, HOST_NoToAll}, {GUI::FK6, HOST_No}};
  for (const auto& answer : answers) box.SetFunctionKey(answer.key, HostText(answer.caption), nullptr);
  const int answer = box.DoModal();
  m_overwrite = answer == GUI::FK3 || answer == GUI::FK4;
  m_forAll = answer == GUI::FK3 || answer == GUI::FK5;
  return m_overwrite;
}
bool OverwriteQuestionC::IsForAll() const { return m_forAll; }
void OverwriteQuestionC::Reset() { m_forAll = m_overwrite = false; }
}

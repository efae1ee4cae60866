#include "WPX_Texts.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "editors/WPX_MeasConfigPage.h"
#include "editors/WPX_Segments.h"
#include "editors/WPX_SetEditor.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "schedule/WPX_Time.h"
#include "sets/WPX_SetDefaults.h"

namespace WPX {
namespace {
using BoxT = GUI::MessageDialogC;
using PageC = ABL::SettingsPageC;
constexpr int LONGEST_NAME = 32, MSG_Hint = 9999;
constexpr float STANDARD_TOLERANCE = 0.01f;

PageC::ChoicesT GetTimeouts() {
  PageC::ChoicesT choices{{0, Text(V_WPX_TIMEOUT_NO)}, {1, Text(V_WPX_TIMEOUT_1SEC)}};
  for (const int seconds : {5, 10, 20, 30, 60}) {
    choices.emplace_back(seconds, Text(V_WPX_X_SECONDS, seconds));
  }
  return choices;
}

bool IsTracking(const TPI::MeasConfigC& config) {
  return SDI::TPSMeasDataC::EDMIsInTrackingMode(SDI::TPSMeasDataC::EDMModeT(config.GetEDMMode()));
}

// The settings for new prisms, with the reflector that they get.
class DefaultsPage : public MeasConfigPage {
 public:
  explicit DefaultsPage(MonitoringSet& set) : MeasConfigPage(Everything, Text(L_WPX_CFG_EDM_INFO)), m_set(set) {
    Edit(set.MeasConfig, set.AtrFovReduct);
  }
  void RefreshControls() override {
    m_set.MeasConfig.SetReflector(m_set.DfltReflector);
    m_set.MeasConfig.SetReflectorHeight(float(m_set.DfltReflectorHt));
    MeasConfigPage::RefreshControls();
  }
  void UpdateData() override {
    MeasConfigPage::UpdateData();
    m_set.DfltReflector = m_set.MeasConfig.GetReflectorName();
    m_set.DfltReflectorHt = m_set.MeasConfig.GetReflectorHeight();
  }

 private:
  MonitoringSet& m_set;
};
}

// A line for an azimuth that can be switched off without losing it: its sign is the switch. In the job a 0 has none.
void AddAzimuthLines(PageC& page, const StringC& question, double& azimuth) {
  const auto take = [&azimuth](double value, bool isUsed) {
    azimuth = isUsed ? std::abs(value) : value == 0 ? -2 * ZETA::PI : -std::abs(value);
  };
  auto* isUsed = page.AddCheck(
      question, [&azimuth] { return !std::signbit(azimuth); }, [&azimuth, take](bool used) { take(azimuth, used); });
  auto* line = page.AddOwnLine<GUIEx::AzimuthCtrl>(
      HostText(HOST_Azimuth), std::make_unique<GUIEx::AzimuthCtrl>(&page),
      [&azimuth](auto& ctrl) { ctrl.GetAzimuthInputCtrl()->SetValue(std::abs(azimuth)); },
      [&azimuth, take](auto& ctrl) { take(ctrl.GetAzimuthInputCtrl()->GetValue(), !std::signbit(azimuth)); });
  page.ShowWhile(line, [isUsed] { return isUsed->IsChecked(); });
}

MonitoringSetEditorCtl::MonitoringSetEditorCtl(MonitoringModel* model)
    : SetEditorCtl(model), m_onSegments([this](int event, int) {
        if (event != GUI::CE_Toggled) return;
        GetTabbedDialog()->UpdateData();
        ShowKeys();
      }) {
  MonitoringSet& set = GetMonitoringSet();
  AddGeneralPage(set);
  AddAimingPage(set);
  GetTabbedDialog()->AddPage(std::make_unique<DefaultsPage>(set), Text(TT_WPX_SET_EDM));
  AddTolerancesPage(set);
  ShowKeys();
}

MonitoringSet& MonitoringSetEditorCtl::GetMonitoringSet() const { return dynamic_cast<MonitoringSet&>(GetSet()); }
StringC MonitoringSetEditorCtl::GetPositionsTitle() const { return Text(T_WPX_POINTS_SET); }
// The settings for commissioning stay as they are: the set may be older than they.
void MonitoringSetEditorCtl::OnStored() {
  MonitoringSet defaults = GetMonitoringSet();
  const MonitoringSet former = LoadMonitoringSetConfig();
  defaults.StoreMeasPoint = former.StoreMeasPoint;
  defaults.BackupOn = former.BackupOn;
  StoreMonitoringSetConfig(defaults);
  TellIdleTolerances();
}

// ---- Pages

void MonitoringSetEditorCtl::AddGeneralPage(MonitoringSet& set) {
  auto page = std::make_unique<PageC>();
  page->AddText(Text(P_WPX_SET_ID), LONGEST_NAME, set.Name);
  auto* shows = page->AddCheck(Text(P_WPX_SHOW_MEAS_ERRORS), set.ShowMeasErrors);
  auto* timeout = page->AddChoice(Text(P_WPX_MEASERROR_TIMEOUT), GetTimeouts(), set.MeasErrorTimeout);
  page->ShowWhile(timeout, [shows] { return shows->IsChecked(); });
  AddAzimuthLines(*page, Text(P_WPX_DEFINE_AZ), set.AlignmentAz);
  int& creation = set.Segments.Creation;
  auto* segments = page->AddCheck(
      Text(P_WPX_SEGMENTS_ENABLED), [&creation] { return creation != SegmentDefinition::SC_None; },
      [&creation](bool on) {
        if (!on) creation = SegmentDefinition::SC_None;
        if (on && creation == SegmentDefinition::SC_None) creation = SegmentDefinition::SC_AllPairs;
      });
  m_onSegments.Attach(segments->GetSubject());
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_WPX_SET_GENERAL));
}

void MonitoringSetEditorCtl::AddAimingPage(MonitoringSet& set) {
  auto page = std::make_unique<PageC>();
  page->AddCheck(Text(P_WPX_SET_USE_2FACES), set.UseTwoFaces);
  auto* toLast = page->AddCheck(Text(P_WPX_SET_USE_LAST_PTS), set.PositToLast);
  auto* isSolid = page->AddCheck(Text(P_WPX_SET_IS_SOLID), set.AsSolid);
  page->ShowWhile(isSolid, [toLast] { return toLast->IsChecked(); });
  auto* hasBlunder = page->AddCheck(Text(P_WPX_SET_USE_BLANDER), set.UseBlunder);
  auto* blunder = page->AddLength(
      Text(P_WPX_SET_BLANDER_DIST), 0.001, 100, [&set] { return double(set.Blunder); },
      [&set](double value) { set.Blunder = float(value); });
  page->ShowWhile(blunder, [hasBlunder] { return hasBlunder->IsChecked(); });
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_WPX_SET_POSITIONING));
}

void MonitoringSetEditorCtl::AddTolerancesPage(MonitoringSet& set) {
  auto page = std::make_unique<PageC>();
  GUI::ComboBoxCtrlC times;
  FillTimeRangeCombo(times);
  PageC::ChoicesT references{{Time::FT_Auto, Text(DM_WPX_REF_DESIGN_POINTS)}};
  for (int i = 0; i < times.GetItemCount(); ++i) {
    times.SetSelectedId(times.GetItemId(i));
    references.emplace_back(times.GetItemId(i), times.GetSelectedStr());
  }
  page->AddChoice(Text(P_WPX_SELECT_REFERENCE_NULL), references, set.TolRefTime);
  ToleranceCollection& tolerances = set.Tolerances;
  for (int kind = ToleranceCollection::TK_2D; kind <= ToleranceCollection::TK_Length; ++kind) {
    auto* isOn = page->AddCheck(
        ToleranceCollection::GetLabel(kind), [&tolerances, kind] { return tolerances.Get(kind).has_value(); },
        [&tolerances, kind](bool on) {
          tolerances.Set(kind, on ? std::optional(tolerances.Get(kind).value_or(STANDARD_TOLERANCE)) : std::nullopt);
        });
    auto* value = page->AddLength(
        Text(P_WPX_TOLERANCE), 0.0001, 10000,
        [&tolerances, kind] { return double(tolerances.Get(kind).value_or(STANDARD_TOLERANCE)); },
        [&tolerances, kind](double metres) {
          if (tolerances.Get(kind)) tolerances.Set(kind, float(metres));
        });
    page->ShowWhile(value, [isOn] { return isOn->IsChecked(); });
  }
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_WPX_TOLERANCES));
}

// ---- Checks

bool MonitoringSetEditorCtl::CheckPositions() {
  MonitoringSet& set = GetMonitoringSet();
  if (set.Positions.empty()) {
    GUI::ShowMessage(BoxT::MT_Warning, 8006, Text(M_WPX_SET_WITH_NO_POINTS));
    return false;
  }
  const auto masters = std::ranges::count_if(set.Positions, [](const PositionPtr& p) { return p->IsMaster; });
  if (set.PositToLast && set.AsSolid && masters != 1) {
    GUI::ShowMessage(BoxT::MT_Warning, MSG_Hint, Text(M_WPX_NO_MASTER_REFLECTOR));
    return false;
  }
  if (set.Positions.size() == 1 && !set.UseTwoFaces) return true;  // it may be followed
  bool wasTracking = false;
  if (IsTracking(set.MeasConfig)) set.MeasConfig.SetEDMMode(SDI::TPSMeasDataC::EM_Standard);
  for (const PositionPtr& position : set.Positions) {
    if (!IsTracking(position->MeasConfig)) continue;
    wasTracking = true;
    position->MeasConfig.SetEDMMode(set.MeasConfig.GetEDMMode());
  }
  if (wasTracking) GUI::ShowMessage(BoxT::MT_Info, MSG_Hint, Text(M_WPX_TRACKING_NOT_POSIBLE));
  return true;
}

// Lengths that cannot be. Not before the user has seen how they are made: the pattern may be that of another set.
void MonitoringSetEditorCtl::PrepareStore() {
  SegmentDefinition& segments = GetMonitoringSet().Segments;
  const bool isReadable = segments.Rebuild(GetSet().Positions);
  if (segments.Creation == SegmentDefinition::SC_None || !segments.Segments.empty()) return;
  segments.Creation = SegmentDefinition::SC_None;
  GUI::ShowMessage(BoxT::MT_Info, MSG_Hint, Text(isReadable ? M_WPX_SEGS_WRN_NO_SEGMENTS : M_PATTERN_UNREADABLE));
}

// Whoever relies on their alarm would wait for it in vain.
void MonitoringSetEditorCtl::TellIdleTolerances() const {
  using T = ToleranceCollection;
  const MonitoringSet& set = GetMonitoringSet();
  const bool hasAzimuth =
      std::ranges::any_of(set.Positions, [&](const PositionPtr& p) { return !std::isnan(set.GetAlignment(*p)); });
  TPI::InstrumentSetupC station;
  const bool isInPlan = station.Get() && std::isnan(GMPEx::Point(station.GetStationPosition()).z);
  const bool hasHeight =
      !isInPlan && (set.TolRefTime != Time::FT_Auto ||  // then the first coordinates do not matter for long
                    std::ranges::any_of(set.Positions, [](const auto& p) { return !std::isnan(p->Design.z); }));
  const bool hasLengths =
      std::ranges::any_of(set.Segments.Segments, [](const SegmentPtr& segment) { return segment->Enabled; });
  StringC idle;
  for (const auto& [kind, isWatched] : {std::pair(T::TK_Height, hasHeight),
                                        {T::TK_Along, hasAzimuth},
                                        {T::TK_Across, hasAzimuth},
                                        {T::TK_Length, hasLengths}})
    if (!isWatched && set.Tolerances.Get(kind)) idle += L"\n" + T::GetLabel(kind);
  if (!idle.IsEmpty()) GUI::ShowMessage(BoxT::MT_Warning, MSG_Hint, Text(M_IDLE_TOLERANCES, idle));
}

// ---- Lengths between prisms

bool MonitoringSetEditorCtl::HasFurtherStep() const {
  return GetMonitoringSet().Segments.Creation != SegmentDefinition::SC_None && GetSet().Positions.size() > 1;
}

void MonitoringSetEditorCtl::ShowKeys() {
  if (!IsNew() && HasFurtherStep())
    SetFunctionKey(GUI::FK4, Text(K_WPX_SEGS_SEGMENTS), this);
  else
    RemoveFunctionKey(GUI::FK4);
  SetEditorCtl::ShowKeys();
}

void MonitoringSetEditorCtl::OnF4Pressed() {
  if (TakePages()) OpenFurtherStep();
}

void MonitoringSetEditorCtl::OpenFurtherStep() {
  const auto set = std::dynamic_pointer_cast<MonitoringSet>(m_model->GetSet());
  QTN_ASSERT(Run(CTL_Segments,
                 [&] { return std::make_unique<SegmentSettingsCtl>(set, IsNew() ? HOST_Store : HOST_Continue); }));
}

void MonitoringSetEditorCtl::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_Segments && result == GUI::EC_KEY_CONT) PrepareStore();
  SetEditorCtl::OnActiveControllerClosed(id, result);
}
}

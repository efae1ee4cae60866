#include "config/LYT_ConfigModel.h"

#include "LYT_Texts.h"
#include "base/Archive.h"
#include "gui/TabbedDialog.h"

namespace LYT {
namespace {
constexpr unsigned KEY_Settings = 1, KEY_State = 3;
constexpr unsigned long VERSION_Settings = 2, VERSION_State = 4;

class ParamDialogC : public ABL::SettingsPageC {
 public:
  explicit ParamDialogC(ConfigModelC& config) : m_config(config) {
    SetContext(694);
    AddCheck(Text(P_LYT_CONTROL_TEST), config.m_bControlTest);
    auto* test = AddCheck(Text(P_LYT_NAVIGATION_TEST), config.m_bNavigationTest);
    auto* message = AddCheck(Text(P_LYT_NAVIGATION_TEST_MESSAGE), config.m_bNavigationTestMessage);
    EnableWhile(message, [=] { return test->IsChecked(); });
    Group(test, message);
    AddLength(Text(P_LYT_NAVIGATION_TEST_RADIUS), 10, 20000, config.m_dNavigationTestRadius);
    AddCheck(Text(P_LYT_INNER_POLYGONS), config.m_bInnerPolygonZones);
  }
  void UpdateData() override {
    const auto before = GetZoneSettings();
    SettingsPageC::UpdateData();
    if (GetZoneSettings() != before) m_config.Notify(CE_Zones);
  }

 private:
  std::tuple<bool, bool, bool, double, bool> GetZoneSettings() const {
    return {m_config.m_bControlTest, m_config.m_bNavigationTest, m_config.m_bNavigationTestMessage,
            m_config.m_dNavigationTestRadius, m_config.m_bInnerPolygonZones};
  }
  ConfigModelC& m_config;
};
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(LYT_APP_ID);
  SetArchiveKey(KEY_Settings);
  SetArchiveVersion(VERSION_Settings);
  using namespace STO;
  m_posCheck = No;
  m_storePtIDMethod = SPM_DesignId;
  Keep(m_posCheck, Yes, No);  // once more: they start otherwise than the host's
  Keep(m_storePtIDMethod, SPM_DesignId, SPM_Running);
  Keep(m_bInnerPolygonZones);
  Keep(m_dNavigationTestRadius, 10, 20000);
  Keep(m_unNavigationTestMaxZones, 1, 65000);
  Keep(m_bControlTest);
  Keep(m_bNavigationTest);
  Keep(m_bNavigationTestMessage);
  Keep(m_eDelta2DCheck, Yes, No);
}

// All values of the state in the order of their archive.
template <class SelfT, class FnT>
bool ConfigModelC::VisitState(SelfT& s, FnT&& visit) {
  bool spare = false;
  return visit(s.m_strZoneName) && visit(s.m_unZoneDevice) && visit(s.m_eZoneFileType) &&
         visit(s.m_bTrackNumberActive) && visit(s.m_strTrackNumber) && visit(s.m_unTrackPointOrder) && visit(spare) &&
         visit(s.m_bLineWidthReminder) && visit(s.m_unLineWidthReminderBy) && visit(s.m_dLineWidthReminderDistance) &&
         visit(s.m_usLineWidthReminderPoints) && visit(s.m_dDefaultLineWidth) && visit(s.m_bLineWidthCode) &&
         visit(s.m_strLineWidthCode) && visit(s.m_strOffsetAnnotation) && visit(s.m_bOffsetAnnotationSuffix) &&
         visit(s.m_strOffsetAnnotationSuffix) && visit(s.m_dAzimuthCorrection);
}
bool ConfigModelC::LoadState() {
  CPI::ConfigSetArchiveC archive(LYT_APP_ID, KEY_State);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != VERSION_State) return false;
  return VisitState(*this, [&](auto& value) { return archive.Read(value); });
}
bool ConfigModelC::StoreState() const {
  CPI::ConfigSetArchiveC archive(LYT_APP_ID, KEY_State);
  return archive.SetVersionNumber(VERSION_State) &&
         VisitState(*this, [&](const auto& value) { return archive.Write(value); }) && archive.Store();
}

ConfigControllerC::ConfigControllerC(ConfigModelC* model) : GpsConfigControllerC(LYT_APP_ID) {
  QTN_ASSERT(SetModel(model));
  if (!model->IsConfigLoaded()) model->Load();
  SetFunctionKey(GUI::SHFK1, StringC(), nullptr);  // it is open
}
void ConfigControllerC::OnInitController() {
  auto& config = dynamic_cast<ConfigModelC&>(*GetModel());
  GetTabbedDialog()->AddPage(std::make_unique<ParamDialogC>(config), Text(TT_LYT_ZONES));
  GpsConfigControllerC::OnInitController();
}
std::vector<int> ConfigControllerC::GetOrientations() const {
  std::vector<int> all = GpsConfigControllerC::GetOrientations();
  all.insert(all.begin() + 1, STO::OR_App);
  return all;
}
StringC ConfigControllerC::GetAppOrientation() const { return Text(P_LYT_ALONG); }
StringC ConfigControllerC::GetAppReference() const {
  const auto& config = dynamic_cast<const ConfigModelC&>(GetConfig());
  if (!config.m_bTrackNumberActive) return {};
  const StringC& number = config.m_strTrackNumber;
  return number.IsEmpty() ? Text(V_LYT_TRACK) : Text(V_LYT_TRACK) + L"_" + number;
}
void ConfigControllerC::AddCheckLines(ABL::SettingsPageC& page, std::function<bool()> isPositionChecked) {
  auto& config = dynamic_cast<ConfigModelC&>(*GetModel());
  auto* note = page.AddCheck(
      Text(P_LYT_NOTE_OFFSETS), [&config] { return config.GetDelta2DCheck() == STO::Yes; },
      [&config](bool on) { config.SetDelta2DCheck(on ? STO::Yes : STO::No); });
  page.ShowWhile(note, std::move(isPositionChecked));
}
}

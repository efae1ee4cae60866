#include "config/MIG_Config.h"

#include "MIG_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace MIG {
namespace {
constexpr double SMALLEST = 0.001, LARGEST = 1000;
using LineT = GUI::ComboLineCtrlC;

// All profiles, one at a time. They count when the page is confirmed.
class TolerancesDialogC : public ABL::SettingsPageC {
 public:
  TolerancesDialogC(ConfigModelC& config, bool mayEdit, ConfigModeT mode, bool withSets, bool oneSet)
      : m_config(config), m_mayEdit(mayEdit && mode == CM_Settings) {
    m_profile = AddChoice(
        Text(P_MIG_PROFILE_TOLERANCE), {{0, GetProfileName(0)}, {1, GetProfileName(1)}, {2, GetProfileName(2)}},
        [this] { return m_shown; }, [this](int profile) { m_chosen = profile; });
    if (mode == CM_View) m_profile->SetCtrlState(LineT::CS_FocusUnable);
    const auto angle = [&](TextTokenT caption, double ConfigTolerancesC::*value) {
      return Lock(AddNumber(
          LineT::IC_Angle, Text(caption), 0, ZETA::PI, [=, this] { return GetShown().*value; },
          [=, this](double typed) { GetShown().*value = typed; }));
    };
    const auto length = [&](TextTokenT caption, double ConfigTolerancesC::*value) {
      return Lock(AddLength(
          Text(caption), SMALLEST, LARGEST, [=, this] { return GetShown().*value; },
          [=, this](double typed) { GetShown().*value = typed; }));
    };
    LineT* first = angle(P_MIG_CNF_HZ_ANGLE, &ConfigTolerancesC::Hz);
    angle(P_MIG_CNF_VT_ANGLE, &ConfigTolerancesC::V);
    length(P_MIG_CNF_HZ_DIST, &ConfigTolerancesC::HorDist);
    LineT* last = length(P_MIG_CNF_HEIGHT, &ConfigTolerancesC::Height);
    if (withSets) {
      Lock(AddChoice(
          Text(P_MIG_CNF_SEQUENCE), {{0, GetSequenceName(0)}, {1, GetSequenceName(1)}, {2, GetSequenceName(2)}},
          [this] { return int(GetShown().Sequence); },
          [this](int chosen) { GetShown().Sequence = ConfigTolerancesC::SequenceT(chosen); }));
      last = Lock(AddNumber(
          LineT::IC_Int, Text(P_MIG_CNF_NUM_OF_SETS), 1, 100,
          [=, this] { return oneSet ? 1. : double(GetShown().NumberOfSets); },
          [this](double typed) { GetShown().NumberOfSets = int(typed); }));
    }
    QTN_ASSERT(Group(first, last));
  }
  void OnDialogActivated() override {
    m_edited = m_config.Profiles;
    m_shown = m_chosen = m_config.SelectedProfile;
    SettingsPageC::OnDialogActivated();
    m_onProfile.Attach(m_profile->GetSubject());
  }
  void UpdateData() override {
    TakeLines();
    if (m_mayEdit) m_config.Profiles = m_edited;
    m_config.SelectedProfile = m_chosen;
  }

 private:
  ConfigTolerancesC& GetShown() { return m_edited[size_t(m_shown)]; }
  LineT* Lock(LineT* line) {
    if (!m_mayEdit) line->SetCtrlState(LineT::CS_FocusUnable);
    return line;
  }
  // What cannot be edited is only shown: its lines may hold other values than the profile.
  void TakeLines() {
    const auto before = m_edited;
    SettingsPageC::UpdateData();
    if (!m_mayEdit) m_edited = before;
  }
  void OnProfile(int event, int) {
    if (event != GUI::CE_SelectionChanged && event != GUI::CE_SelectionTaken) return;
    TakeLines();
    m_shown = m_chosen;
    RefreshControls();
  }
  ConfigModelC& m_config;
  bool m_mayEdit;
  LineT* m_profile;
  std::array<ConfigTolerancesC, ConfigModelC::PROFILES> m_edited;
  int m_shown = 0, m_chosen = 0;
  OBS::ObserverC m_onProfile{this, &TolerancesDialogC::OnProfile};
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  ConfigControllerC(ConfigModelC& config, const UserRestrictModelC& allowed, ConfigModeT mode, bool withSets,
                    bool oneSet)
      : AppConfigControllerC(MIG_APP_ID) {
    if (!Open(&config, Text(T_MIG_SETTINGS))) return;
    const bool mayEdit = allowed.EditToleranceValues;
    GetTabbedDialog()->AddPage(std::make_unique<TolerancesDialogC>(config, mayEdit, mode, withSets, oneSet),
                               Text(TT_MIG_CNF_TOLERANCES));
    if (mode != CM_Settings) return;

    auto aiming = std::make_unique<ABL::SettingsPageC>();
    LineT* limit = aiming->AddLength(Text(P_MIG_POSITION_LIMIT), 0.0001, LARGEST, config.PositionLimit);
    LineT* tries = aiming->AddNumber(
        LineT::IC_Int, Text(P_MIG_MAX_ITERATIONS), 2, 9, [&config] { return double(config.MaxIterations); },
        [&config](double typed) { config.MaxIterations = int(typed); });
    QTN_ASSERT(aiming->Group(limit, tries));
    aiming->AddRemark(Text(L_MIG_POSITIONING_INFO_PAGE));
    for (LineT* line : {limit, tries})
      if (!mayEdit) line->SetCtrlState(LineT::CS_FocusUnable);
    GetTabbedDialog()->AddPage(std::move(aiming), Text(TT_MIG_CONFIG_POSITIONING));

    auto height = std::make_unique<ABL::SettingsPageC>();
    height->AddChoice(Text(P_MIG_REFLECTOR_HEIGHT),
                      {{ConfigModelC::RH_UnderPeg, Text(V_MIG_RH_UNDEGROUND_MINING)},
                       {ConfigModelC::RH_Classic, Text(V_MIG_RH_CLASIC_SURVEY)}},
                      config.ReflHeightMode);
    height->AddRemark(Text(L_MIG_RH_UNDERGROUND_MINING_INFO));
    GetTabbedDialog()->AddPage(std::move(height), Text(TT_MIG_REFLECTOR_HEIGHT));
  }
};
}

std::unique_ptr<GUI::ControllerC> MakeConfigController(ConfigModelC& config, const UserRestrictModelC& allowed,
                                                       ConfigModeT mode, bool withSets, bool oneSet) {
  return std::make_unique<ConfigControllerC>(config, allowed, mode, withSets, oneSet);
}
}

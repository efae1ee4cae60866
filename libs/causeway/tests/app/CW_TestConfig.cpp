/*
 * Sets up the set-out methods and info pages of a road and a tunnel configuration, and gives the
 * road models their measuring data. The road constructor fills the method container itself, while
 * the tunnel one hands its base a finished list, so neither holds the other's methods. An info
 * page adds its items, puts some of them on lines and calls LoadInfoMask last. The getters of the
 * road models look up the survey model at each call and give zero or false if it isn't of the kind
 * they expect.
 */
#include "CW_TestConfig.h"

#include "CW_SlopeMethod.h"
#include "CW_Texts.h"
#include "app/Registry.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/method/CW_LayerMethod.h"
#include "causeway/tunnel/CWT_ShotDiagram.h"

namespace CW {
namespace {
class StakeLayerInfoC : public InfoPageConfigC {
 public:
  StakeLayerInfoC() : InfoPageConfigC(SO_Layer, L_CW_LIST_INFO_STAKE_LAYER_TOK) {
    static constexpr std::array ITEMS{MVI_ActSta,       MVI_ActHosPntCtl, MVI_DelSta,
                                      MVI_DelHosPntStk, MVI_DelVosPntStk, MVI_ActVosPntLay};
    AddStakeOutInfoMaskItems();
    for (int item : ITEMS) AddInfoMaskItem(item, CW_APP_ID);
    AddInfoMaskItem(ABL::SMC_TYP_Separator, 0);
    AddInfoMaskItem(ABL::SMC_TYP_UnusedLine, 0);
    unsigned short line = 0;
    for (int item : {int(MVI_StkOutGoInOut), int(MVI_StkOutGoLftRgt), int(ABL::SMC_TYP_Separator), int(MVI_ActSta),
                     int(MVI_ActHosPntCtl), int(MVI_DelVosPntStk)}) {
      SetDfltInfoLineId(line++, item);
    }
    LoadInfoMask();
  }
};
class StakeLayerExtrasC : public MenuConfigC {
 public:
  StakeLayerExtrasC() { AddItem({CMD_CurrentChainage}); }
};
}

RoadTestConfigC::RoadTestConfigC() {
  m_methods.AddSetoutMethod(
      std::make_unique<LayerSetoutMethodC>(std::make_unique<StakeLayerInfoC>(), std::make_unique<StakeLayerExtrasC>()));
  m_methods.AddSetoutMethod(std::make_unique<LayerSetoutMethodC>(std::make_unique<CheckLayerInfoPageConfigC>()));
  m_methods.AddSetoutMethod(std::make_unique<LineMethodC>());
  m_methods.AddSetoutMethod(std::make_unique<SlopeMethodC>());
}
// Runs instead of the default constructor, so a derived configuration starts with just the methods
// it passes. They are moved out of the list, and the container gets them in the same order.
RoadTestConfigC::RoadTestConfigC(std::vector<std::unique_ptr<SetoutMethodI>> methods) {
  for (auto& method : methods) m_methods.AddSetoutMethod(std::move(method));
}
RoadTestConfigC::~RoadTestConfigC() = default;

namespace {
class TunnelInfoC : public InfoPageConfigC {
 public:
  TunnelInfoC(int setoutType, int nameToken) : InfoPageConfigC(setoutType, nameToken) {
    static constexpr std::array ITEMS{MVI_ActSta, MVI_ActHosPntCtl, MVI_ActVosPntCtl, MVI_ActProfileDiff,
                                      MVI_ActDistFromTop};
    // Staking is told from checking by number alone: a set-out type below SO_CheckLine gets the
    // staking items.
    if (setoutType < SO_CheckLine) AddStakeOutInfoMaskItems();
    AddInfoMaskItem(ABL::SMC_TYP_UnusedLine, 0);
    unsigned short line = 0;
    if (setoutType < SO_CheckLine) {
      AddInfoMaskItem(MVI_DelVosPntStk, CW_APP_ID);
      for (int item : {MVI_StkOutGoInOut, MVI_StkOutGoLftRgt, MVI_DelVosPntStk}) SetDfltInfoLineId(line++, item);
    }
    // The line number runs on from the staking items: they take 0 to 2 and these five 3 to 7,
    // while a checking page has these on 0 to 4. The comma keeps both calls inside the loop.
    for (int item : ITEMS) AddInfoMaskItem(item, CW_APP_ID), SetDfltInfoLineId(line++, item);
    LoadInfoMask();
  }
};

std::unique_ptr<SetoutMethodI> MakeTunnelMethod(int setoutType, int nameToken, GUI::ModelC* model) {
  auto method =
      std::make_unique<CWT::TunnelSetoutMethodI>(std::make_unique<TunnelInfoC>(setoutType, nameToken), nullptr);
  method->SetModel(model);
  return method;
}
std::vector<std::unique_ptr<SetoutMethodI>> MakeTunnelMethods() {
  std::vector<std::unique_ptr<SetoutMethodI>> methods;
  // The class of the model matters too: CalcDesignPoint uses the shot diagram and the defined
  // offsets only with a StakeModelC.
  methods.push_back(MakeTunnelMethod(SO_Face, L_CWT_STAKE_FACE_TOK, new CWT::StakeModelC));
  methods.push_back(MakeTunnelMethod(SO_Profile, L_CWT_STAKE_PROFILE_TOK, new CWT::StakeModelC));
  methods.push_back(MakeTunnelMethod(SO_CheckProfile, L_CWT_CHECK_PROFILE_TOK, new CWT::CheckModelC));
  return methods;
}
}
const StringC& TunnelPanelInfoC::GetTitle(int panelId) {
  constexpr int FIRST_OF_MEASURING = 20, LAST_OF_MEASURING = 24, MEASURING = 10;
  if (panelId != MEASURING && (panelId < FIRST_OF_MEASURING || panelId > LAST_OF_MEASURING))
    return PanelInfoC::GetTitle(panelId);
  const InfoPageConfigC* page = ConfigContainerC::Instance()->GetActiveInfoPageConfig();
  // The caller gets a reference to this member, so the next call for a measuring panel changes the
  // text it sees.
  m_name = page ? StringC(CW_APP_ID, unsigned(page->GetSetoutNameTok())) : StringC();
  return m_name;
}

// The list comes from a free function because it is needed before the base, and with it the method
// container, exists.
TunnelTestConfigC::TunnelTestConfigC() : RoadTestConfigC(MakeTunnelMethods()) {}

bool TpsRoadModelC::GetStationPosition(GMP::Point3DC& station) const {
  const auto* survey = dynamic_cast<TBL::SurveyModelC*>(GetSurveyModel());
  // The caller may use the station only after true, which also needs a plan position.
  return survey && ABL::DBCommonFunctionsC::MapPosition2GeoPoint(survey->GetSetup().GetStationPosition(), station) &&
         station.HasPlan();
}
float TpsRoadModelC::GetTargetHeight() const {
  const auto* survey = dynamic_cast<TBL::SurveyModelC*>(GetSurveyModel());
  return survey ? survey->GetMeasConfig().GetReflectorHeight() : 0;
}
float TpsRoadModelC::GetVerticalOffset() const {
  const auto* survey = dynamic_cast<TBL::SurveyModelC*>(GetSurveyModel());
  return survey ? float(survey->GetTargetOffset().up) : 0;
}
void TpsRoadModelC::OnMeasurementReceived(int event, int value) {
  constexpr int TRACKING = 2;
  // Set before the base class handles the event, so that it already sees the state that belongs to
  // this measurement.
  m_isContinuous = GetSurveyModel()->GetMeasState() == TRACKING;
  RoadModelC::OnMeasurementReceived(event, value);
}

float GpsRoadModelC::GetTargetHeight() const {
  const auto* survey = dynamic_cast<GBL::SurveyModelC*>(GetSurveyModel());
  return survey ? float(survey->GetAntenna().GetHeight()) : 0;
}
}

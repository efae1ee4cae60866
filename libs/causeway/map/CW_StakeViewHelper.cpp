#include "causeway/map/CW_StakeViewHelper.h"

#include "app/SystemState.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_QualityCheck.h"
#include "causeway/map/CW_LineRoles.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "map/MapCtrl.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
using CalculatorT = MAT::StakeCalculatorC;
}

StakeViewHelperC::StakeViewHelperC(GSV::GeospatialViewCtrlC& map)
    : m_calculator(*map.GetNavigationViewManager()->GetStakeCalculator()),
      m_model(ConfigContainerC::Instance()->GetActiveSetoutModel()) {
  if (!QTN_ASSERT(m_holder.SetModel(m_model)) || !m_model) return;
  m_modelObserver.Attach(m_model->GetSubject());
  m_calculatorObserver.Attach(m_calculator.GetSubject());
  Configure();
}

namespace {
int GetCheck() {
  return GetSetting<bool>(ConfigT::MI_bQualityCheck) ? GetSetting<short>(ConfigT::MI_nQualityCheckType) : QUAL_Off;
}
}

// The picture may face anywhere, and chainage and offset follow a curve: the calculator can't judge them. So its limit
// is one that they have passed, or have not.
void StakeViewHelperC::CheckPosition() {
  const int check = GetCheck();
  if (check == QUAL_PosHt || check == QUAL_Pos)
    return m_calculator.SetPositionCheck(CalculatorT::PC_Distance, GetSetting<double>(ConfigT::MI_dPositionLimit), 0);
  const auto isBeyond = [](const RCL::DoubleC& value, int limit) {
    return value.Abs() > GroundDistToGrid(GetSetting<double>(limit));
  };
  const RCL::DoubleC along = m_model->GetDouble(MVI_DelSta), across = m_model->GetDouble(MVI_DelHosPntStk);
  const bool isChecked = check == QUAL_ChOffHt || check == QUAL_ChOff || check == QUAL_Profile;
  if (!isChecked || (!along.IsValid() && !across.IsValid()))
    return m_calculator.SetPositionCheck(CalculatorT::PC_Off, 0, 0);
  const bool passes = !isBeyond(along, ConfigT::MI_dChainageLimit) && !isBeyond(across, ConfigT::MI_dOffsetLimit);
  m_calculator.SetPositionCheck(CalculatorT::PC_Distance, passes ? std::numeric_limits<double>::infinity() : 0, 0);
}

void StakeViewHelperC::Configure() {
  const int check = GetCheck();
  const bool checksHeight = check == QUAL_ChOffHt || check == QUAL_PosHt || check == QUAL_Ht;
  m_calculator.SetHeightCheck(checksHeight, -GetSetting<double>(ConfigT::MI_dHeightLimitDown),
                              -GetSetting<double>(ConfigT::MI_dHeightLimitUp));

  constexpr short POLAR = 0;
  static constexpr std::array MODES{CalculatorT::OM_North,     CalculatorT::OM_Sun,     CalculatorT::OM_Point,
                                    CalculatorT::OM_Point,     CalculatorT::OM_Point,   CalculatorT::OM_Arrow,
                                    CalculatorT::OM_AtStation, CalculatorT::OM_Station, CalculatorT::OM_Alignment};
  m_calculator.SetPolar(GetSetting<short>(ConfigT::MI_nStakeModeType) == POLAR);
  m_calculator.SetOrientationMode(MODES.at(size_t(GetOrientation())));
  m_calculator.SetBullsEye(GetSetting<bool>(ConfigT::MI_bBullsEyeNearestHalfMeter));
  m_calculator.SetReverse(IsReverse());
  Draw();
}

void StakeViewHelperC::Draw() {
  const auto point = [this](int east, int north, const RCL::DoubleC& height) {
    return GMP::Point3DC(m_model->GetDouble(east).GetDbl(), m_model->GetDouble(north).GetDbl(), height.GetDbl());
  };
  const auto* road = dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road));
  GMP::Point3DC station;
  if (road && road->GetStationPosition(station)) m_calculator.SetStation(station);
  if (const int type = GetOrientation(); type >= ORIENTATE_LastPoint && type <= ORIENTATE_Point) {
    m_calculator.SetOrientationPoint(point(MVI_FacedEst, MVI_FacedNor, {}),
                                     GetSetting<StringC>(ConfigT::MI_strLastPoint + type - ORIENTATE_LastPoint));
  }
  GMP::LineC tangent;
  const double turn = m_model->GetDouble(MVI_DefStaInc) < 0.0 ? std::numbers::pi : 0;  // against the chainage
  RCL::DoubleC azimuth = m_model->GetDouble(MVI_ActTngCtl) + turn;
  GMP::Point3DC foot = m_model->GetPt3D(MVI_CtlPoint);
  if (GMP::LineC across; !azimuth.IsValid() && !(across = GetTargetSection()).IsEmpty()) {  // beyond the ends
    foot = *across.GetFromPoint();
    azimuth = turn - across.GetDirection();  // it goes to the right
  }
  if (azimuth.IsValid() && foot.HasPlan() && tangent.Create(foot, std::numbers::pi / 2 - azimuth.GetDbl(), 1) == 0)
    m_calculator.SetAlignment(tangent, false);

  const GMP::Point3DC measured = m_model->GetPt3D(MVI_MeasPoint);
  const RCL::DoubleC height = m_model->GetDouble(MVI_ActHgt) + m_model->GetDouble(MVI_ToTargetHeight);
  const bool isDefined = m_model->GetChainage(MVI_DefSta).IsValid();
  GMP::Point3DC target = isDefined ? point(MVI_DefEst, MVI_DefNor, height) : point(MVI_DesEst, MVI_DesNor, height);
  const bool isLayer = ConfigContainerC::Instance()->GetActiveSetoutType() == SO_Layer;
  if (isLayer && !isDefined && m_model->GetDouble(MVI_DelHosPntStk).IsValid()) {  // a fixed offset all along the road
    const double offset = m_model->GetDouble(MVI_OffsetToStake).GetDbl();
    m_model->GetLine(MVI_SectionLine)
        .ComputePointAlongCurve(offset, 0, target, GMP::LineC::eProjAlongCurve, GMP::LineC::eExtendBoth);
    target.SetZ(height.GetDbl());
  }
  m_calculator.SetCurrent(measured, measured.HasPlan());
  m_calculator.SetTarget(target, measured.HasPlan() && target.HasPlan());
  CheckPosition();
  m_calculator.Update();
}

void StakeViewHelperC::OnSetoutModelChanged(int event, int) {
  if (event == EV_Calculated || event == MVI_DefStaInc) Draw();  // its sign says which way is forward
}

void StakeViewHelperC::OnCalculated(int code, int) {
  if (code != CalculatorT::NC_Calculated) return;
  MAT::StakeCalcResultC results = m_calculator.GetResults();
  const double scale = GetRoadScaleFactor().GetDbl();
  results.SetGoInOut(results.GetGoInOut() * scale);
  results.SetGoLeftRight(results.GetGoLeftRight() * scale);
  results.SetGoDistance(results.GetGoDistance() * scale);
  results.SetDelta2D(results.GetDelta2D() * scale);
  m_calculator.SetResults(results);  // the picture tells the same
  const std::array values{results.GetGoInOut(), results.GetGoLeftRight(), results.GetGoDistance(),
                          results.GetTurnLeftRight()};
  for (int i = 0; i < int(values.size()); ++i) {
    m_model->SetDouble(MVI_StkOutGoInOut + i, values[size_t(i)]);
    m_model->Notify(MVI_StkOutGoInOut + i);
  }
}

bool StakeViewHelperC::IsReverse() const { return m_model && m_model->IsOrientationReverse(); }
void StakeViewHelperC::SetReverse(bool on) {
  m_model->SetOrientationReverse(on);
  m_calculator.SetReverse(on);
  m_calculator.Update();
}
bool StakeViewHelperC::IsReverseKeyNeeded() {
  const int type = GetOrientation();
  return !ConfigContainerC::Instance()->IsCheckSetoutActive() && type != ORIENTATE_Arrow && type != ORIENTATE_AtStation;
}
}

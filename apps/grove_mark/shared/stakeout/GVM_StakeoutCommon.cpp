#include "stakeout/GVM_StakeoutCommon.h"

#include "stakeout/GVM_GridSelection.h"

namespace GVM {
StakeoutCommonC::StakeoutCommonC(STO::StakeoutControllerC& controller, STO::StakeoutModelC* stakeModel)
    : m_controller(controller), m_stakeModel(*stakeModel), m_model(ModelManagerC::Instance()->GetModel()) {}
StakeoutCommonC::~StakeoutCommonC() = default;

GroveMarkConfigModelC& StakeoutCommonC::GetGridConfig() const {
  return dynamic_cast<GroveMarkConfigModelC&>(*m_stakeModel.GetConfigModel());
}
bool StakeoutCommonC::FollowsPosition() const { return m_stakeModel.GetConfigModel()->GetClosestPt() == STO::Yes; }

const SDI::PositionC& StakeoutCommonC::GetMeasuredPosition() const {
  return dynamic_cast<const ABL::SurveyModelPositionI&>(*m_stakeModel.GetSurveyModel()).GetPosition();
}

void StakeoutCommonC::InitializeGridCalculator() {
  const GroveMarkModelDataC& data = *m_model->GetData();
  GridCalculatorC& calculator = *m_model->GetGridCalculator();
  QTN_ASSERT(
      calculator.SetReferenceLineGeometry(data.applyShifts ? data.shiftedRefLine : data.m_oRefLine.GetGeometry()));
  calculator.SetGridFormat(data.gridFormat);
  calculator.SetGridRectangle(data.rectangleLength, data.rectangleWidth);
  calculator.SetGridTriangle(data.triangleSide);
  UpdateHeightMode();
}

void StakeoutCommonC::UpdateHeightMode() {
  m_model->GetGridCalculator()->SetHeightByUser(m_stakeModel.GetConfigModel()->GetEditHeight() == STO::Yes);
}

// As long as the line cannot be drawn anew the former one holds.
void StakeoutCommonC::FollowReferenceLine() {
  if (m_model->GetData()->m_oRefLine.Create() != ReferenceLineC::RL_Ok)
    return GUI::ShowInfo(Text(M_GVM_CREATE_REFLINE_FAILS));
  m_model->CreateShiftedRefLine();
  InitializeGridCalculator();
  TakeGridPoint();
  DrawReferenceLine();
  m_controller.UpdateGraphicsOrientation();
  m_controller.RecomputeAndRefresh();
}

void StakeoutCommonC::SeletedGridPointChanged() {
  TakeGridPoint();
  m_stakeModel.SetStakePtId(NameTree());
  m_controller.RenewPegId();
}

void StakeoutCommonC::TakeGridPoint() {
  const GridCalculatorC& calculator = *m_model->GetGridCalculator();
  GroveMarkModelDataC& data = *m_model->GetData();
  data.definedChainage = calculator.GetDistAlongLine(calculator.GetPointIndex(), calculator.GetLineIndex());
  data.definedOffset = calculator.GetOffsetFromLine(calculator.GetLineIndex());
  SDI::PositionC oStakePos;
  if (QTN_ASSERT(calculator.GetStakeDesignPosition(oStakePos))) m_stakeModel.SetStakePos(oStakePos);
  if (!m_pGridMapHelper) m_pGridMapHelper = std::make_unique<GridMapHelperC>(*m_controller.GetGsvCtrl());
  m_pGridMapHelper->DrawGridLines(*m_model);
}

void StakeoutCommonC::DrawReferenceLine() {
  if (QTN_ASSERT(m_pGridMapHelper)) m_pGridMapHelper->DrawReferenceLine(*m_model);
}

StringC StakeoutCommonC::NameTree() const {
  const GridCalculatorC& calculator = *m_model->GetGridCalculator();
  const bool isNamed = GetGridConfig().GetPointIdType() == PIT_GridReference;
  return isNamed ? StringC::Formatted(L"%+d %+d", calculator.GetLineIndex() + 1, calculator.GetPointIndex() + 1)
                 : StringC();
}

bool StakeoutCommonC::FollowMeasuredPosition() {
  GridCalculatorC& calculator = *m_model->GetGridCalculator();
  const std::pair before(calculator.GetLineIndex(), calculator.GetPointIndex());
  return calculator.SelectNearestDesignPoint(GetMeasuredPosition()) == GridCalculatorC::CALC_Ok &&
         before != std::pair(calculator.GetLineIndex(), calculator.GetPointIndex());
}

bool StakeoutCommonC::SelectClosestGridPoint() {
  SDI::PositionC here = GetMeasuredPosition();
  if (here.GetNumOfDimensions() < 2) here = m_controller.GetLastPoint().value_or(here);  // a store ends the measurement
  const auto result = m_model->GetGridCalculator()->SelectNearestDesignPoint(here);
  ShowMessageError(result);
  return result == GridCalculatorC::CALC_Ok;
}

void StakeoutCommonC::ProjectMeasuredPosition() {
  GroveMarkModelDataC& data = *m_model->GetData();
  const SDI::PositionC& measured = GetMeasuredPosition();
  if (measured.GetNumOfDimensions() < 2 || !m_model->GetGridCalculator()->ProjectPositionToReferenceLine(
                                               measured, data.m_dActDistAlongLine, data.m_dActOffFromLine))
    data.m_dActDistAlongLine = data.m_dActOffFromLine = GMP::NaN();
}

StringC StakeoutCommonC::GetGridPointName() const {
  const GridCalculatorC& calculator = *m_model->GetGridCalculator();
  return StringC::Formatted(L"%s %d, %s %d", Text(P_GVM_LINE_NUMBER), calculator.GetLineIndex(),
                            Text(P_GVM_POINT_NUMBER), calculator.GetPointIndex());
}

bool StakeoutCommonC::AlignGraphics() {
  if (m_stakeModel.GetConfigModel()->GetOrientation() != STO::OR_App) return false;
  MAT::StakeCalculatorC& graphics = *m_controller.GetStakeCalculator();
  const GMP::LineC& line = m_model->GetData()->m_oRefLine.GetGeometry();
  if (!line.IsEmpty()) QTN_ASSERT(graphics.SetAlignment(line));
  graphics.SetOrientationMode(MAT::StakeCalculatorC::OM_Alignment);
  return true;
}

void StakeoutCommonC::OpenSelectionMenu() {
  if (!m_controller.GetController(CTL_GridSelectionMenu))
    QTN_ASSERT(m_controller.AddController(
        CTL_GridSelectionMenu, std::make_unique<GridSelectionControllerC>([this] { return SelectClosestGridPoint(); }),
        false));
  QTN_ASSERT(m_controller.SetActiveController(CTL_GridSelectionMenu, true));
}
}

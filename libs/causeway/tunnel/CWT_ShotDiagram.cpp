#include "causeway/tunnel/CWT_ShotDiagram.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "geometry/Mat.h"
#include "job/Points.h"

namespace CWT {
StakeDataC::StakeDataC() : SetoutGroupC(56) {
  KeepRange<RCL::DoubleC>(SI_DistanceAlong, SI_ProfileOffset, 0.0);
  Keep<RCL::DoubleC>({SI_ElementFraction}, 0.0);
  Keep<RCL::DoubleC>({SI_DistanceFromTop}, 0.0);
  KeepRange<RCL::DoubleC>(SI_JumboAngle, SI_JumboElevation, 0.0);
  Keep<RCL::DoubleC>({SI_JumboOffset});
  KeepRange<RCL::DoubleC>(SI_AlongFrom, SI_TopTo, 0.0);
  Keep<RCL::DoubleC>({SI_FractionFrom}, 0.0);
  Keep<RCL::DoubleC>({SI_FractionTo}, 1.0);
  Keep<RCL::DoubleC>({SI_DiagramOffset}, 0.0);
  Keep<RCL::DoubleC>({SI_Interval}, 1.0);
  Keep<RCL::DoubleC>({SI_Height}, 0.0);
  Keep<int32_t>({SI_Element}, 1);
  Keep<int32_t>({SI_DefinedBy});
  Keep<int32_t>({SI_Diagram});
  KeepRange<int32_t>(SI_ElementFrom, SI_ElementTo, 1);
  Keep<RCL::ChainageC>({SI_JumboChainage});
  Keep<bool>({SI_UseDiagram, SI_AboveHeight});
}

// ---- The list

ShotDiagramContainerC::PointT ShotDiagramContainerC::GetPoint(size_t i) const {
  return i < m_points.size() ? m_points[i] : nullptr;
}
ShotDiagramContainerC::PointT ShotDiagramContainerC::FindPointById(uint32_t id) const {
  const auto found = std::find_if(m_points.begin(), m_points.end(), [id](const auto& p) { return p->Id == id; });
  return found != m_points.end() ? *found : nullptr;
}
bool ShotDiagramContainerC::SelectPointById(uint32_t id) {
  for (size_t i = 0; i < m_points.size(); ++i) {
    if (m_points[i]->Id != id) continue;
    m_current = i;
    return true;
  }
  return false;
}
void ShotDiagramContainerC::SetSelected(uint32_t id, bool on) {
  if (on)
    m_deselected[m_job].erase(id);
  else
    m_deselected[m_job].insert(id);
  if (const auto point = FindPointById(id)) point->IsSelected = on;
}

bool ShotDiagramContainerC::Generate() {
  const auto* model = dynamic_cast<StakeModelC*>(CW::ConfigContainerC::Instance()->GetActiveSetoutModel());
  if (!QTN_ASSERT(model)) return false;
  const int diagram = model->GetLong(SI_Diagram);
  const PointT current = GetCurrentPoint();
  m_points.clear();
  m_current = 0;
  m_job = diagram == SD_WorkingJob || diagram == SD_SecondJob ? diagram : 0;
  const bool isMade = m_job ? AddJobPoints(m_job) : AddProfilePoints(diagram);
  for (const PointT& point : m_points)
    point->IsSelected = point->IsSelected && !m_deselected[m_job].contains(point->Id);
  if (current) SelectPointById(current->Id);
  m_subject.Notify(CW::EV_ShotDiagram);
  return isMade;
}

bool ShotDiagramContainerC::AddProfilePoints(int diagram) {
  const CW::ConfigContainerC* container = CW::ConfigContainerC::Instance();
  auto* method = dynamic_cast<TunnelSetoutMethodI*>(container->GetActiveSetoutMethod());
  const auto* model = dynamic_cast<StakeModelC*>(container->GetActiveSetoutModel());
  const auto layer = PtrCast<TunnelLayerC>(container->GetActiveObjectWizardModel()->GetSelectedLayer());
  if (!QTN_ASSERT(method) || !layer) return false;
  const SectionT scaled = model->GetCrossSectionScaled();
  const TunnelCalcC calc(scaled->GetEdgeCount() > 0 ? *scaled : *model->GetCrossSection(), *layer,
                         model->GetDouble(CW::MVI_DefRotation));
  if (!calc.IsProfileValid()) {
    if (!method->IsIgnoreMessages()) CW::GenericMessageBox(6303, CW::M_CWT_TUNNEL_X_SECTION_NOT_DEFINED_TOK, 2, 0);
    return false;
  }
  const auto real = [model](int item) { return model->GetDouble(item).GetDbl(); };
  const double interval = real(SI_Interval), offset = real(SI_DiagramOffset);
  TunnelCalcC::RunT run;
  switch (diagram) {
    case SD_DistanceAlong:
      calc.GetPointsByDistAlong(real(SI_AlongFrom), real(SI_AlongTo), interval, offset, run);
      break;
    case SD_Elements:
      calc.GetPointsByElements(size_t(model->GetLong(SI_ElementFrom) - 1), size_t(model->GetLong(SI_ElementTo) - 1),
                               100 * real(SI_FractionFrom), 100 * real(SI_FractionTo), interval, offset, run);
      break;
    case SD_DistanceFromTop:
      calc.GetPointsByDistFromTop(real(SI_TopFrom), real(SI_TopTo), interval, offset, run);
      break;
    case SD_WholeProfile:
      if (model->GetBool(SI_AboveHeight))
        calc.GetPointsAboveHeight(real(SI_Height), interval, offset, run);
      else
        calc.GetPointsWholeProfile(interval, offset, run);
      break;
    default:
      break;
  }
  for (const ProfilePointData& place : run) {
    auto point = MakePtr<ShotDiagramPointC>();
    GMP::Point3DC inSpace;
    point->Id = uint32_t(m_points.size());
    point->Name = StringC::Formatted(L"Stk_%d", int(m_points.size()) + 1);
    point->X = place.x, point->Y = place.y;
    if (method->ComputeCoordFromCentreline(model->GetChainage(CW::MVI_DefSta), place.x, place.y, inSpace))
      point->Height = inSpace.GetZ();
    point->Element = place.element, point->Percent = place.percent;
    point->DistanceAlong = place.distanceAlong, point->DistanceFromTop = place.distanceFromTop;
    point->ProfileOffset = place.profileOffset;
    m_points.push_back(point);
  }
  return !m_points.empty();
}

// Entered points whose coordinates lie in the section: easting to the right of the axis, northing above it
bool ShotDiagramContainerC::AddJobPoints(int diagram) {
  using JobsT = ABL::AppSystemInfoC;
  constexpr double FARTHEST = 1000;
  ODM::DbDatabaseC* job =
      JobsT::Instance()->GetJobDatabase(diagram == SD_WorkingJob ? JobsT::JM_MeasJob : JobsT::JM_DataJob);
  const CW::ConfigContainerC* container = CW::ConfigContainerC::Instance();
  const auto* model = dynamic_cast<TunnelSetoutModelC*>(container->GetActiveSetoutModel());
  const auto layer = PtrCast<TunnelLayerC>(container->GetActiveObjectWizardModel()->GetSelectedLayer());
  if (!job || !model || !layer) return false;
  RCL::DoubleC axisHeight;
  layer->GetSectionReferenceHeight(*model->GetCrossSection(), axisHeight);
  for (const auto& source : ODM::DbTechnicalPointExtentC(*job).Select()) {
    GMP::Point3DC place;
    if (source->GetCoordinateClass() != SDI::PositionC::CC_Control ||
        source->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted ||
        !ABL::DBCommonFunctionsC::MapPosition2GeoPoint(source->GetPosition(), place) ||
        !(std::abs(place.GetX()) < FARTHEST && std::abs(place.GetY()) < FARTHEST)) {
      continue;
    }
    auto point = MakePtr<ShotDiagramPointC>();
    point->Id = source.GetUniqueId(), point->Name = source->GetPointId();
    point->X = place.GetX(), point->Y = place.GetY(), point->Height = axisHeight + place.GetY();
    double angle = std::atan2(place.GetY(), place.GetX()) + std::numbers::pi / 2;
    MAT::AdjustAngle(angle);
    point->Angle = angle;
    ODM::DbGenericResultAccessorC data;
    ODM::DbVariantC isSelected;
    if (data.Attach(source, false) && data.ReadValue("_StkFaceSelected", isSelected))
      point->IsSelected = isSelected.GetBoolean();
    m_points.push_back(point);
  }
  std::stable_sort(m_points.begin(), m_points.end(), [](const auto& a, const auto& b) { return a->Angle > b->Angle; });
  return !m_points.empty();
}

// ---- The model

StakeModelC::StakeModelC() { AddSetoutData(std::make_unique<StakeDataC>()); }
void StakeModelC::GetSetoutTypeName(CW::ACS::DbHeaderAccessorC& header) const {
  const bool isFace = CW::ConfigContainerC::Instance()->GetActiveSetoutType() == CW::SO_Face;
  header.SetSetoutType(isFace ? "Stake Face" : "Stake Profile");
}
void StakeModelC::ApplyShotPoint(const ShotDiagramPointC& point) {
  SetDouble(SI_ProfileOffset, point.ProfileOffset);
  switch (GetLong(SI_Diagram)) {
    case SD_WorkingJob:
    case SD_SecondJob:
      SetLong(SI_DefinedBy, DB_Offsets);
      SetDouble(CW::MVI_DefHosStkRef, point.X), SetDouble(CW::MVI_DefVosStkRef, point.Y);
      break;
    case SD_DistanceAlong:
    case SD_WholeProfile:
      SetLong(SI_DefinedBy, DB_DistanceAlong);
      SetDouble(SI_DistanceAlong, point.DistanceAlong);
      break;
    case SD_Elements:
      SetLong(SI_DefinedBy, DB_Element);
      SetLong(SI_Element, point.Element + 1), SetDouble(SI_ElementFraction, point.Percent * 0.01);
      break;
    case SD_DistanceFromTop:
      SetLong(SI_DefinedBy, DB_DistanceFromTop);
      SetDouble(SI_DistanceFromTop, point.DistanceFromTop);
      break;
    default:
      break;
  }
}
}

#include "model/KNM_StakedPoint.h"

#include "gtk/model/GTK_Model.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"
#include "job/Values.h"
#include "model/KNM_Records.h"

namespace KNM {
namespace {
using ValueT = ABL::DoubleValueC;
using ResultT = ACS::DbPointResultAccessorC;

void ReadResult(const ODM::DbPointResultRefC& result, StakedPointS& to) {
  ABL::StakeResultsModelC staked(result);
  if (staked.Load()) {
    to.designId = staked.designId;
    to.designCode = staked.designCode;
    to.designCodeDescription = staked.designCodeDescription;
    to.designEasting = staked.GetDesignEasting();
    to.designNorthing = staked.GetDesignNorthing();
    to.designHeight = staked.GetDesignHeight();
    to.heightOffset = staked.GetHeightOffset();
    to.eastingDifference = staked.GetDeltaEast();
    to.northingDifference = staked.GetDeltaNorth();
    to.heightDifference = staked.GetDeltaHt();
    to.distance = staked.GetDelta2D();
    to.forward = staked.GetDeltaLength();
    to.right = staked.GetDeltaCross();
  }
  ResultT record;
  if (!record.Attach(result, false)) return;
  to.heightSource = record.GetText("_DesignHgtSource");
  to.designSlope = record.GetNumber("_DesignSlope");
  to.azimuth = record.GetNumber("_ByDirectionAz");
  to.azimuthDistance = record.GetNumber("_ByDirectionDist");
  to.distanceAlong = record.GetNumber("_StakedDistStart");
  to.designChainage = record.GetDesign(ResultT::P_Chainage);
  to.designOffset = record.GetDesign(ResultT::P_Offset);
  to.chainage = record.GetStaked(ResultT::P_Chainage);
  to.offset = record.GetStaked(ResultT::P_Offset);
  to.chainageDifference = record.GetDelta(ResultT::P_Chainage);
  to.offsetDifference = record.GetDelta(ResultT::P_Offset);
}
}

ValueT StakedPointS::GetEasting() const { return place.GetNumOfDimensions() < 2 ? ValueT() : place.GetOrd2(); }
ValueT StakedPointS::GetNorthing() const { return place.GetNumOfDimensions() < 2 ? ValueT() : place.GetOrd1(); }
ValueT StakedPointS::GetHeight() const {
  return place.GetNumOfDimensions() == 3 && place.GetOrd3() > SDI::NO_HEIGHT ? ValueT(place.GetOrd3()) : ValueT();
}
void StakedPointS::SetPlace(const SDI::PositionC& inGrid, const SDI::PositionC& measured) {
  place = inGrid;
  for (int i = 0; i < 3; ++i) {
    double value = 0;
    quality[i] = measured.GetQuality().GetCQ(i + 1, value) ? ValueT(value) : ValueT();
  }
}

bool IsAboveZero(double length) {
  constexpr int distance = GUI::ComboLineCtrlC::IC_Distance;
  return length > 0 && GUI::Value2String(length, distance) != GUI::Value2String(0, distance);
}

std::shared_ptr<StakedPointS> ReadStakedPoint(const ODM::DbPointResultRefC& result) {
  const ODM::DbTechnicalPointRefC point = result.IsValid() ? result->GetTechnicalPoint() : ODM::DbTechnicalPointRefC();
  if (!point.IsValid() || (point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted)) return nullptr;
  auto row = std::make_shared<StakedPointS>();
  row->point = point;
  row->result = result;
  row->id = point->GetPointId();
  row->time = point->GetTime();
  const QVB::CodeT code = QVB::ReadCode(point);
  row->code = code.name;
  row->codeDescription = code.description;
  SDI::PositionC place;
  if (!GTK::GtkModelC::TransformToLocalGrid(point, place, false)) place = {};
  row->SetPlace(place, point->GetPosition());
  ODM::DbTechnicalPointGenResultAccessorC(point).GetPointAnnotation(0, row->description);
  ACS::DbApplSettingsAccessorC settings;
  if (settings.AttachSettings(result->GetApplication(), false)) {
    row->isLine = settings.IsLineReference();
    if (row->isLine) row->line = settings.GetText("_RefID");
  }
  ReadResult(result, *row);
  return row;
}
}

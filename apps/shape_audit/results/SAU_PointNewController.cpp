#include "results/SAU_PointNewController.h"

#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "gui/Message.h"
#include "model/SAU_AppDbResults.h"

namespace SAU {
PointNewController::PointNewController(ResultsViewC& view)
    : DMPointNewControllerC(new ABL::DMPointNewModelC(view.GetAppModel().GetJob().GetDatabase())), m_view(view) {
  if (!QTN_ASSERT(view.GetChosen())) return;
  const Point place = view.GetChosen()->place;
  auto position = SDI::PositionC::InGrid(place.y, place.x, place.z);
  position.SetCoordinateClass(SDI::PositionC::CC_Control);
  position.SetCoordinateSubClass(SDI::PositionC::CSC_User);
  position.SetCoordinateSourcePos(SDI::PositionC::CSRC_Computed);
  position.SetCoordinateSourceHgt(SDI::PositionC::CSRC_Computed);
  SetPosition(position);
}

// The user may have changed the coordinates: what is stored counts.
void PointNewController::OnPointStored() {
  AppModel& model = m_view.GetAppModel();
  const auto point = GetStoredPoint();
  ODM::KeptPointC kept = point;
  const auto place = FindPlace(kept);
  const ProjectionData data = place ? model.Compare(*place) : ProjectionData();
  if (!data.IsValid()) return GUI::ShowInfo(Text(M_SAU_NO_DEVIATION));
  if (ABL::WriteToJob(point->GetDatabase(), [&] { return StoreResult(point, data, *model.GetReference()); }))
    model.AddSurveyPoint(kept);
}
}

#include "map/OBT_SurveyView.h"

#include "OBT_Texts.h"
#include "app/AppSystemInfo.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"

namespace OBT {
namespace {
constexpr int DLG_Map = 5;
}

SurveyViewCtrlC::SurveyViewCtrlC(OBTModelC* model) : m_drawing(*this, model) {
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*this));
}

ResultsViewControllerC::ResultsViewControllerC(GUI::ControllerC& owner, OBTModelC* model) : m_owner(owner) {
  QTN_ASSERT(SetModel(model));
  auto* dialog = AddDialog(DLG_Map, std::make_unique<GSV::GeospatialViewDialogC>());
  if (!QTN_ASSERT(dialog)) return;
  GSV::GeospatialViewCtrlC& map = *dialog->GetGsvCtrl();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(map, ABL::JobHelperRefC(job), {}));
  map.GetSelection()->SetMultiSelectionMode(false);
  map.GetSelection()->SetSelectableTypes({GSV::OT_AppData});
  m_drawing = std::make_unique<DrawHelperC>(map, model);
  SetFunctionKey(GUI::FK5, Text(K_OBT_NEXT), this);
}
}

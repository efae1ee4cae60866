#include "survey/TBU_MapView.h"

#include "TBU_Texts.h"
#include "app/AppSystemInfo.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/Message.h"
#include "job/Points.h"
#include "map/AppData.h"
#include "protocol/TBU_Communicator.h"

namespace TBU {
MapViewCtrlC::MapViewCtrlC(DeskLinkModelC& model) : m_model(model) {
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*this));
  GetSelection()->SetMultiSelectionMode(false);
  m_onSelection.Attach(GetSelection()->GetSubject());
  m_onLink.Attach(model.GetCommunicator().GetDriverTas().GetSubject());
  DrawAxis();
}

void MapViewCtrlC::OnLinkEvent(int event, int) {
  if (event == LE_Axis) return DrawAxis();
  if (event != LE_ShowPoint && event != LE_SelectPoint) return;
  GetSelection()->Clear();
  RestoreHostWindow(m_model);
  StringC text = Text(I_TBU_SELECT_POINT_IN_MAP);
  if (event == LE_ShowPoint) {
    SelectQvbPoint(m_model.ShownPoint);
    text.Format(Text(I_TBU_POINT_SELECTED), m_model.ShownPoint);
  }
  GUI::ShowInfo(text);
}

bool MapViewCtrlC::SelectQvbPoint(const StringC& name) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto point = job ? job->FindTechnicalPoint(name, SDI::PositionC::CCF_All) : ODM::DbTechnicalPointRefC();
  if (!point.IsValid()) return false;
  GetSelection()->SelectPoint(job, point.GetUniqueId());
  return true;
}

void MapViewCtrlC::OnSelectionChanged(int, int) {
  const auto item = GetSelection()->GetItem(GSV::OT_Point, 0);
  if (!m_model.IsPointWanted || !item.GetDatabase()) return;
  const auto point = item.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId());
  if (!point.IsValid()) return;
  DriverTasC& tas = m_model.GetCommunicator().GetDriverTas();
  if (!tas.NotifyPointSelected(point->GetPointId())) return;
  m_model.IsPointWanted = false;
  tas.MaximizeDeskLink();
}

void MapViewCtrlC::DrawAxis() {
  GSV::AppDataManagerI* layer = GetViewAppDataManager(GSV::GSV_Plan);
  if (!QTN_ASSERT(layer)) return;
  if (m_axis > 0) layer->RemoveAppData(m_axis);
  m_axis = -1;
  if (const auto& axis = m_model.GetProjectInfo().Axis)
    m_axis = layer->AddLine({axis->first, axis->second}, GSV::LS_DashDot, "#0054a0", GSV::ADF_None);
}
}

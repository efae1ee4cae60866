#include "causeway/data/CW_EditData.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_PanelInfo.h"
#include "causeway/data/CW_EditDataPages.h"
#include "causeway/data/CW_ViewDataPages.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_Items.h"
#include "gui/Progress.h"
#include "gui/TabbedDialog.h"

namespace CW {
EditDataModelC::EditDataModelC(ODM::DbDatabaseC& job, const Ptr<RoadLayerC>& layer) : m_job(job), m_layer(layer) {
  for (size_t i = 0; const auto line = layer->GetStringline(i); ++i) {
    RCL::ChainageInfoC info;
    const RCL::DoubleC start = line->GetChainageInfo(info) ? info.GetStart() : RCL::DoubleC();
    m_lines.push_back({line->GetUniqueId(), line->GetName(), line->IsIncluded(), line->IsIncluded(), start, start});
  }
  m_centreline = m_formerCentreline = Find(layer->GetCentrelineId()) ? layer->GetCentrelineId() : 0;
}

const EditDataModelC::LineS* EditDataModelC::Find(uint32_t lineId) const {
  const auto found = std::find_if(m_lines.begin(), m_lines.end(), [=](const LineS& line) { return line.id == lineId; });
  return found != m_lines.end() ? &*found : nullptr;
}
void EditDataModelC::Change(const std::function<void(LineS&)>& change) {
  std::for_each(m_lines.begin(), m_lines.end(), change);
  Notify(EV_Typed);
}
void EditDataModelC::SetIncluded(uint32_t lineId, bool isIncluded) {
  Change([=](LineS& line) { line.isIncluded = line.id == lineId ? isIncluded : line.isIncluded; });
}
void EditDataModelC::SetAllIncluded(bool areIncluded) {
  Change([=](LineS& line) { line.isIncluded = areIncluded; });
}
bool EditDataModelC::CanBeCentreline(uint32_t lineId) const {
  const auto line = m_layer->GetStringlineById(lineId);
  return line && line->GetLength() > 0.0;
}
void EditDataModelC::SetCentrelineId(uint32_t lineId) {
  if (CanBeCentreline(lineId)) m_centreline = lineId;
  Notify(EV_Typed);
}
const EditDataModelC::LineS* EditDataModelC::GetCentreline() const { return Find(m_centreline); }

void EditDataModelC::SetStartChainage(const RCL::DoubleC& start) {
  Change([&](LineS& line) {
    if (line.id == m_centreline && start.IsValid() && line.formerStart.IsValid()) line.start = start;
  });
}
void EditDataModelC::ResetStartChainage() {
  const auto line = m_layer->GetStringlineById(m_centreline);
  if (line) SetStartChainage(GetCentreline()->formerStart - line->GetChainageShift());
}
RCL::DoubleC EditDataModelC::GetEndChainage() const {
  const LineS* centreline = GetCentreline();
  const auto line = m_layer->GetStringlineById(m_centreline);
  if (!centreline || !line) return {};
  RCL::StringlineC moved(*line);
  RCL::ChainageInfoC info;
  moved.SetChainageShift(line->GetChainageShift() + centreline->start - centreline->formerStart);
  if (!moved.GetChainageInfo(info)) return {};
  return ChainageToGround(&moved, RCL::ChainageC(info.GetEnd().GetDbl(), int(info.GetRangeCount()) - 1));
}

// ---- Into the job

bool EditDataModelC::HasChanged() const {
  return m_centreline != m_formerCentreline || std::any_of(m_lines.begin(), m_lines.end(), [](const LineS& line) {
           return line.isIncluded != line.wasIncluded || (line.start - line.formerStart).Abs() > 0.0;
         });
}
bool EditDataModelC::StoreLine(const LineS& line) const {
  using MemberT = ODM::DbLayerMemberC;
  const auto store = [&](bool now, bool before, int bit) {
    return now == before || SetLineRole(m_job, m_layer->GetUniqueId(), line.id, bit, now);
  };
  if (!store(line.id == m_centreline, line.id == m_formerCentreline, MemberT::LR_Centreline) ||
      !store(!line.isIncluded, !line.wasIncluded, MemberT::LR_LeftOut)) {
    return false;
  }
  const RCL::DoubleC change = line.start - line.formerStart;
  if (!(change.Abs() > 0.0)) return true;
  RCL::StringlineDataAccessorC data;
  if (!data.Attach(m_job.Get<ODM::DbFeatureC>(line.id))) return false;
  data.SetChainageShift(data.GetChainageShift() + change.GetDbl());
  return true;
}
bool EditDataModelC::Store() {
  if (!HasChanged()) return true;
  const GUI::BusyC busy;
  bool isComplete = true;
  const bool isStored = ABL::WriteToJob(&m_job, [&] {
    isComplete = std::all_of(m_lines.begin(), m_lines.end(), [&](const LineS& line) { return StoreLine(line); });
    return isComplete;
  });
  if (!isComplete) GenericMessageBox(0, M_CW_ED_LINE_MISSING);
  return isStored;
}

// ---- The screen

EditDataControllerC::EditDataControllerC(ODM::DbDatabaseC& job, const Ptr<RoadLayerC>& layer)
    : m_model(MakePtr<EditDataModelC>(job, layer)) {
  constexpr int DIALOG = 41;
  ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  PanelInfoViewEditC* panels = config ? config->GetPanelInfoViewEdit() : nullptr;
  SetModel(m_model.Get());
  SetTitle(layer->GetName());
  m_pages = AddDialog(DIALOG, std::make_unique<GUI::TabbedDialogC>());
  if (!panels || panels->IsLayerPageVisible())
    m_pages->AddPage(std::make_unique<EditDataLayerDialogC>(*m_model), Text(TT_CW_ED_LAYER_TOK));
  m_pages->AddPage(std::make_unique<EditDataCentrelineDialogC>(
                       *m_model, panels ? panels->GetChainagePromptStr(layer) : Text(P_CW_ED_CENTRE_LINE_TOK)),
                   panels ? panels->GetChainagePageStr(layer) : Text(TT_CW_ED_CENTRELINE_TOK));
  m_pages->AddPage(std::make_unique<EditDataMapDialogC>(*m_model), Text(TT_CW_MAP_VIEWER_TOK));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
}
void EditDataControllerC::OnControllerActivated() {
  m_pages->SetActivePage(GetLastPage(SCR_Edit));
  ControllerC::OnControllerActivated();
}
void EditDataControllerC::OnControllerClosed(int result) {
  GetLastPage(SCR_Edit) = m_pages->GetActivePage();
  ControllerC::OnControllerClosed(result);
}
void EditDataControllerC::OnF1Pressed() {
  if (m_model->Store()) Close(GUI::EC_KEY_CONT);
}
}

#include "causeway/data/CW_EditDataPages.h"

#include "CW_Texts.h"
#include "causeway/data/CW_ViewDataPages.h"

namespace CW {
using LineT = GUI::ComboLineCtrlC;

// ---- Lines of the layer

namespace {
enum { COL_StringlineName, COL_CentrelineFlag, COL_InclExclFlag };
}
EditDataLayerDialogC::EditDataLayerDialogC(EditDataModelC& model)
    : m_model(model), m_list(SetTable(std::make_unique<GUI::ListMultiColCtrlC>())) {
  SetContext(488);
  m_list->AddCol(Text(MD_CW_VD_LINE_NAME_TOK), COL_StringlineName);
  m_list->AddCol({}, COL_CentrelineFlag);
  m_list->AddCol(HostText(HOST_Use), COL_InclExclFlag);
  m_list->AddColSelection(COL_StringlineName, COL_CentrelineFlag, COL_InclExclFlag);
  for (const auto& line : model.GetLines()) m_list->AddRow(int(line.id));
  m_list->SetSelectedId(int(model.GetCentrelineId()));
  SetFunctionKey(GUI::FK4, Text(K_CW_CENTR_TOK), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Use), this);
  SetFunctionKey(GUI::SHFK4, Text(K_CW_EDIT_DATA_SELECT_ALL_TOK), this);
  SetFunctionKey(GUI::SHFK5, Text(K_CW_EDIT_DATA_SELECT_NONE_TOK), this);
  m_modelObserver.Attach(model.GetSubject());
  m_listObserver.Attach(m_list->GetSubject());
}
void EditDataLayerDialogC::OfferCentreline() {
  EnableFunctionKey(GUI::FK4, m_model.CanBeCentreline(uint32_t(m_list->GetSelectedId())));
  RefreshFunctionKeys();
}
void EditDataLayerDialogC::RefreshControls() {
  for (const auto& line : m_model.GetLines()) {
    const int row = int(line.id);
    m_list->SetCellText(COL_StringlineName, row, line.name);
    m_list->SetCellText(COL_CentrelineFlag, row,
                        line.id == m_model.GetCentrelineId() ? Text(V_CW_LINES_TABLE_CL_TOK) : StringC());
    m_list->SetCellText(COL_InclExclFlag, row, HostText(line.isIncluded ? HOST_Yes : HOST_No));
  }
  OfferCentreline();
  TableDialogC::RefreshControls();
}
void EditDataLayerDialogC::OnF4Pressed() { m_model.SetCentrelineId(uint32_t(m_list->GetSelectedId())); }
void EditDataLayerDialogC::OnF5Pressed() {
  for (const auto& line : m_model.GetLines())
    if (int(line.id) == m_list->GetSelectedId()) return m_model.SetIncluded(line.id, !line.isIncluded);
}
void EditDataLayerDialogC::OnSHF4Pressed() { m_model.SetAllIncluded(true); }
void EditDataLayerDialogC::OnSHF5Pressed() { m_model.SetAllIncluded(false); }

// ---- Centreline

EditDataCentrelineDialogC::EditDataCentrelineDialogC(EditDataModelC& model, const StringC& centrelineCaption)
    : m_model(model) {
  SetContext(489);
  m_centreline = GUI::AddOutput(*this, LineT::IC_String, centrelineCaption);
  m_start = AddCtrl(std::make_unique<LineT>(LineT::IC_Chainage));
  m_start->SetCaption(Text(P_CW_ED_START_CHAINAGE_TOK));
  m_end = GUI::AddOutput(*this, LineT::IC_Chainage, Text(P_CW_ED_END_CHAINAGE_TOK));
  QTN_ASSERT(Group(m_centreline, m_end));
  SetFunctionKey(GUI::FK4, Text(K_CW_RESET_TOK), this);
  m_modelObserver.Attach(model.GetSubject());
  m_startObserver.Attach(m_start->GetSubject());
}
void EditDataCentrelineDialogC::RefreshControls() {
  const EditDataModelC::LineS* line = m_model.GetCentreline();
  m_centreline->GetStringInputCtrl()->SetString(line ? line->name : Text(P_CW_ED_CTRLINE_NONE_TOK));
  m_start->SetCtrlState(line && line->start.IsValid() ? LineT::CS_ReadWrite : LineT::CS_FocusUnable);
  ShowValue(*m_start, line ? line->start : RCL::DoubleC());
  ShowValue(*m_end, m_model.GetEndChainage());
  StandardDialogC::RefreshControls();
}
void EditDataCentrelineDialogC::OnStartChanged(int event, int) {
  if (event == GUI::CE_EditEnd) m_model.SetStartChainage(m_start->GetValueInputCtrl()->GetValue());
}
void EditDataCentrelineDialogC::OnF4Pressed() { m_model.ResetStartChainage(); }

// ---- Map

EditDataMapDialogC::EditDataMapDialogC(EditDataModelC& model) : m_model(model) {
  GSV::GeospatialViewCtrlC& map = *GetGsvCtrl();
  for (auto view : {GSV::GSV_Plan, GSV::GSV_Orbital}) map.AddView(view);
  map.CreateAppDataManager({{GSV::GSV_Plan}, {GSV::GSV_Orbital}});
  map.SetViewingVolumeJob(ABL::JobHelperRefC(&model.GetDatabase()));
  map.SetJobs({&model.GetDatabase()});
  map.SetVisibleLayers({model.GetLayer()->GetUniqueId()});
  GetSelection()->SetMultiSelectionMode(true);
  GetSelection()->SetSelectableTypes({GSV::OT_Stringline});
  m_modelObserver.Attach(model.GetSubject());
  m_selectionObserver.Attach(GetSelection()->GetSubject());
}
void EditDataMapDialogC::RefreshControls() {
  for (const auto& line : m_model.GetLines()) {
    const GSV::UniqueObjectIdT object{&m_model.GetDatabase(), GSV::OT_Stringline, line.id};
    if (line.isIncluded)
      GetSelection()->Select(object);
    else
      GetSelection()->Deselect(object);
  }
  GeospatialViewDialogC::RefreshControls();
}
void EditDataMapDialogC::OnSelection(int id, int type) {
  if (type == GSV::OT_Stringline)
    m_model.SetIncluded(uint32_t(id),
                        GetSelection()->IsSelected({&m_model.GetDatabase(), GSV::OT_Stringline, uint32_t(id)}));
}
}

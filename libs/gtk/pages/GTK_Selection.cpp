#include "GTK_Texts.h"
#include "app/AppSystemInfo.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gtk/pages/GTK_ElementList.h"
#include "gtk/pages/GTK_Pages.h"
#include "gtk/pages/GTK_ReferenceController.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"

namespace GTK {
using ODM::DbFeatureC;

namespace {
enum { CTL_Edit = 3, CTL_Import = 4 };
constexpr uint32_t MAP_MENU = 0x1 | 0x2 | 0x800;

unsigned GetKindText(const GtkReferenceRowDataC& row) {
  if (row.isArea) return HOST_Area;
  const auto line = PtrCast<GMP::PolycurveC>(row.feature->GetGeometry());
  Ptr<GMP::SegmentC> only;
  if (!line || line->GetSegmentCount() != 1 || line->GetSegment(0, only) != 0) return HOST_Line;
  const int type = only->GetGeometryType();
  return type == GMP::GeometryBaseC::GT_CircularArc   ? HOST_Arc
         : type == GMP::GeometryBaseC::GT_LineSegment ? HOST_Straight
                                                      : HOST_Line;
}

class ReferencesListCtrlC : public GUI::ListDynCtrlC {
 public:
  ReferencesListCtrlC(GtkReferencesListIteratorC& rows, bool withJobs) : m_rows(rows) {
    AddCol(HostText(HOST_Name), 0);
    AddCol(Text(GTK_Kind), 1);
    if (withJobs) AddCol(HostText(HOST_Source), 2);
    withJobs ? AddColSelection(0, 1, 2) : AddColSelection(0, 1);
  }
  GUI::ListIteratorC* GetIterator() override { return &m_rows; }
  void InitIterator(GUI::ListIteratorC*) override {}
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* cells) override {
    const auto* row = static_cast<const GtkReferenceRowDataC*>(m_rows.GetRowData());
    if (!row) return false;
    cells->SetItemText(0, row->name);
    if (row->feature.IsValid()) cells->SetItemText(1, HostText(GetKindText(*row)));
    cells->SetItemText(2, row->jobName);
    return true;
  }

 private:
  GtkReferencesListIteratorC& m_rows;
};

class ReferenceBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
 public:
  ReferenceBoxC(GtkModelC* model, bool import) : m_model(model), m_isImport(import) {}
  void OnActiveControllerClosed(int id, int result) override {
    GUI::ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override {
    if (!m_isImport && ABL::ControlDataC::Instance()->IsUsed())
      m_rows = std::make_unique<ControlDataListIteratorAdapterC>(m_model.Get());
    else
      m_rows = std::make_unique<GtkReferencesListIteratorC>(m_model.Get());
    return m_rows.get();
  }
  void OnListCreated() override {
    GUI::ComboBoxDynCtrlC::OnListCreated();
    const ODM::DbFeatureRefC line = m_isImport ? ODM::DbFeatureRefC() : m_model->GetReferenceLine();
    if (line.IsValid() && m_rows->Search(line->GetDatabase(), line.GetUniqueId())) return m_rows->SelectNone(false);
    const StringC last = m_isImport ? m_model->GetImportChoice().reference : m_model->GetLastReference();
    if (!last.IsEmpty() && m_rows->SearchUnique(last)) m_rows->SelectNone(false);
  }
  GUI::BaseDialogC* ActivateSelection() override {
    GetSelectedStr();  // makes the rows
    if (!m_rows ||
        !AddController(0, std::make_unique<GtkReferenceSelectionControllerC>(m_model.Get(), *m_rows, m_isImport)))
      return nullptr;
    return SetActiveController(0) ? GetController(0)->GetActiveDialog() : nullptr;
  }

 private:
  Ptr<GtkModelC> m_model;
  bool m_isImport;
  std::unique_ptr<GtkReferencesListIteratorC> m_rows;
};
}

GtkReferenceComboLineC::GtkReferenceComboLineC(GtkModelC* model, bool import) {
  if (QTN_ASSERT(model)) SetInputCtrl(std::make_unique<ReferenceBoxC>(model, import), IC_ComboBoxDyn);
}

namespace {
void Highlight(GSV::GeospatialViewCtrlC& map, const GtkModelC& model) {
  const auto feature = model.GetCurrentFeatureRef();
  if (!feature.IsValid()) return;
  const int kind = feature->GetFeatureKind();
  const bool isArea = kind == DbFeatureC::FK_Area || kind == DbFeatureC::FK_Area3D;
  ODM::DbDatabaseC* job = model.GetCurrentDatabase();
  const auto line = job->GetJob()->GetSubKind() == ODM::DbJobC::SK_None ? GSV::OT_Line : GSV::OT_Stringline;
  map.GetSelection()->Select({job, isArea ? GSV::OT_Area : line, feature.GetUniqueId()});
}
}

std::unique_ptr<GSV::GeospatialViewCtrlC> MakeMap(const GtkModelC& model, bool withControlData) {
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  GSV::JobVecT jobs;
  if (withControlData) jobs = ABL::ControlDataC::Instance()->GetJobs();
  ODM::DbDatabaseC* own = model.GetDatabase();
  if (own && std::ranges::find(jobs, own) == jobs.end()) jobs.push_back(own);
  GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(*map, ABL::JobHelperRefC(model.GetViewingVolumeJob()), jobs);
  map->GetSelection()->SetSelectableTypes({GSV::OT_Line, GSV::OT_Area, GSV::OT_Stringline, GSV::OT_CadPoint,
                                           GSV::OT_CadLine, GSV::OT_CadArea, GSV::OT_CadText, GSV::OT_Ifc});
  ABLEx::GsvTool(map.get()).AddStandardContextMenu(MAP_MENU);
  Highlight(*map, model);
  return map;
}

GtkReferenceSelectionControllerC::GtkReferenceSelectionControllerC(GtkModelC* model, GtkReferencesListIteratorC& rows,
                                                                   bool import)
    : m_model(model), m_rows(rows), m_isImport(import) {
  SetModel(model);
}

bool GtkReferenceSelectionControllerC::HasControlData() const {
  return !m_isImport && ABL::ControlDataC::Instance()->IsUsed();
}

void GtkReferenceSelectionControllerC::OnInitController() {
  GUI::TabbedControllerC::OnInitController();
  if (m_list) return;
  const int source = m_model->GetImportChoice().source;
  const bool ofDesign = m_isImport && (source == ImportChoiceS::DSC_Road || source == ImportChoiceS::DSC_Rail);
  const StringC title = ofDesign ? Text(GTK_DesignLines) : HostText(HOST_Lines);
  SetTitle(title);
  auto page = std::make_unique<GUI::TableDialogC>();
  m_list = page->SetTable(std::make_unique<ReferencesListCtrlC>(m_rows, HasControlData()));
  m_listObserver.Attach(m_list->GetSubject());
  GetTabbedDialog()->AddPage(std::move(page), title);
  m_map = GetTabbedDialog()->SetMapCtrl(MakeMap(*m_model, HasControlData()));
  m_mapObserver.Attach(m_map->GetSelection()->GetSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  UpdateKeys();
}
void GtkReferenceSelectionControllerC::OnControllerActivated() {
  GUI::TabbedControllerC::OnControllerActivated();
  m_before = m_rows.GetReferenceRowData() ? m_rows.GetUniqueStr() : StringC();
  OnListEvent(GUI::EV_TableSelection, 0);
}
void GtkReferenceSelectionControllerC::OnControllerClosed(int result) {
  if (result != GUI::EC_KEY_CONT) m_before.IsEmpty() ? m_rows.SelectNone() : void(m_rows.SearchUnique(m_before, false));
  GUI::TabbedControllerC::OnControllerClosed(result);
}
void GtkReferenceSelectionControllerC::OnTabChange(int newPage, int oldPage) {
  GUI::TabbedControllerC::OnTabChange(newPage, oldPage);
  if (!m_list) return;
  m_list->Refresh(false);
  UpdateKeys();
}

void GtkReferenceSelectionControllerC::UpdateKeys() {
  if (m_isImport) return;
  if (m_model->IsEditReferenceEnabled() && !m_rows.IsEmpty())
    SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  else
    RemoveFunctionKey(GUI::FK3);
  SetFunctionKey(GUI::FK5, Text(GTK_ImportLine), this);
}

void GtkReferenceSelectionControllerC::OnListEvent(int event, int) {
  if (event == GUI::CE_RowConfirmed) return OnF1Pressed();
  if (event != GUI::EV_TableSelection || !m_map) return;
  m_mapObserver.Enable(false);
  Highlight(*m_map, *m_model);
  m_mapObserver.Enable(true);
}
void GtkReferenceSelectionControllerC::OnMapEvent(int, int) {
  const int count = m_map->GetSelection()->GetItemCount();
  if (count == 0) return;
  const GLL::SelectionItemC tapped = m_map->GetSelection()->GetItem(count - 1);
  m_rows.SelectNone(!m_rows.Search(tapped.GetDatabase(), tapped.GetUniqueId()));  // what is drawn must be copied first
  m_list->Refresh(false);
}

void GtkReferenceSelectionControllerC::OnF1Pressed() {
  if (!m_rows.GetReferenceRowData()) return GUI::ShowInfo(Text(GTK_ChooseLine));
  if (m_model->CreateReferenceGeometry(true)) Close(GUI::EC_KEY_CONT);
}
void GtkReferenceSelectionControllerC::OnF3Pressed() {
  if (m_model->GetCurrentFeatureRef().IsNull()) return GUI::ShowInfo(Text(GTK_ChooseLine));
  if (!m_model->CreateReferenceGeometry(true)) return;
  if (AddController(CTL_Edit, std::make_unique<GtkReferenceControllerC>(m_model.Get(), false)))
    SetActiveController(CTL_Edit);
}
void GtkReferenceSelectionControllerC::SetUserFunctionKey(const StringC& text, std::function<void()> action) {
  if (text.IsEmpty() || !action) return;
  m_userAction = std::move(action);
  SetFunctionKey(GUI::FK4, text, this);
}
void GtkReferenceSelectionControllerC::OnF4Pressed() {
  if (m_userAction && m_model->CreateReferenceGeometry(true)) m_userAction();
}
void GtkReferenceSelectionControllerC::OnF5Pressed() {
  if (AddController(CTL_Import, std::make_unique<GtkImportControllerC>(m_model.Get()))) SetActiveController(CTL_Import);
}
void GtkReferenceSelectionControllerC::OnActiveControllerClosed(int id, int result) {
  GUI::TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Edit) m_model->DeleteReferenceGeometry();
  if (const auto* import = dynamic_cast<GtkImportControllerC*>(GetController(id))) {
    m_model->GetImportChoice() = import->GetChoice();
    const auto& stored = import->GetStored();
    if (stored.IsValid() && m_rows.Search(stored->GetDatabase(), stored.GetUniqueId())) m_rows.SelectNone(false);
  }
  if (id != CTL_Edit && id != CTL_Import) return;
  RemoveController(id);
  m_list->Refresh(false);
  UpdateKeys();
}
}

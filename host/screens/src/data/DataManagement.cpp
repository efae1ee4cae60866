#include "screens/DataManagement.h"

#include "SCREENS_Texts.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "base/HostTexts.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "map/MapCtrl.h"

namespace ABL {
namespace {
using namespace Screens;
enum { PAGE_Points = 1, PAGE_Lines = 2, PAGE_Map = 4 };
enum { CTL_New = 101, CTL_Edit = 102, CTL_Filter = 103 };  // apart from the ids of the apps that derive
enum { DLG_Points = 1, DLG_Lines = 2 };

AppSystemInfoC::JobModeT GetRole(const ODM::DbDatabaseC* job) {
  for (const auto mode : {AppSystemInfoC::JM_MeasJob, AppSystemInfoC::JM_DataJob})
    if (job == AppSystemInfoC::Instance()->GetJobDatabase(mode)) return mode;
  return AppSystemInfoC::JM_None;
}

class FeatureListCtrlC : public JobListCtrlC {
 public:
  enum { colName, colCode };
  explicit FeatureListCtrlC(ODM::DbDatabaseC* job) : m_features(ODM::DbFeatureC::LINES | ODM::DbFeatureC::AREAS) {
    m_features.SetDatabase(job);
    if (job) Follow(job->GetSubject());
    AddCol(HostText(HOST_Name), colName);
    AddCol(HostText(HOST_Code), colCode);
  }
  bool FillRow(GUI::ListIteratorC* rows, GUI::ListRowC* row) override {
    const auto feature = m_features.GetFeature();
    if (!feature.IsValid()) return false;
    row->SetItemText(colName, rows->GetElementStr());
    ODM::DbCodeInstanceIteratorC codes;
    feature->GetCodeInstances().Select(codes);
    if (codes.Last()) row->SetItemText(colCode, codes.GetCurrent()->GetCodeDescriptor()->GetName());
    return true;
  }
  GUI::ListIteratorC* GetIterator() override { return &m_features; }
  void InitIterator(GUI::ListIteratorC*) override {}

 private:
  FeatureListIteratorC m_features;
};
}

DataManagementModelC::DataManagementModelC(ODM::DbDatabaseC* job) : m_database(job) {}
ODM::DbDatabaseC* DataManagementModelC::GetDatabase() const { return m_database.p; }
void DataManagementModelC::SetDatabase(ODM::DbDatabaseC* job) {
  m_database = job;
  m_rows.reset();
}
DMSettingsC* DataManagementModelC::GetSettings() { return &m_settings; }
GUI::ListIteratorC* DataManagementModelC::GetListIterator() {
  if (!m_rows) m_rows = std::make_unique<PointListIteratorC>(m_database.p, m_settings.GetFilter());
  return m_rows.get();
}
void DataManagementModelC::SetListIterator(std::unique_ptr<GUI::ListIteratorC> rows) { m_rows = std::move(rows); }
ODM::DbTechnicalPointRefC DataManagementModelC::GetSelectedPoint() const {
  if (!m_point.IsNull()) return m_point;
  const auto* points = dynamic_cast<const PointListIteratorC*>(m_rows.get());
  return points ? points->GetPointRef() : ODM::DbTechnicalPointRefC();
}
void DataManagementModelC::SetSelectedPoint(const ODM::DbTechnicalPointRefC& point) { m_point = point; }
ODM::DbAbstractPointRefC DataManagementModelC::GetAbstractPoint() const {
  const auto point = GetSelectedPoint();
  return point.IsValid() ? point->GetAbstractPoint() : ODM::DbAbstractPointRefC();
}
bool DataManagementModelC::IsModified() const { return m_modified; }
bool DataManagementModelC::IsStored() const { return m_stored; }
void DataManagementModelC::SetModified(bool modified) { m_modified = modified; }
void DataManagementModelC::SetStored(bool stored) { m_stored = stored; }

DataManagementControllerC::DataManagementControllerC(ODM::DbDatabaseC* job, const DMSettingsC& settings, bool multi)
    : m_multi(multi), m_role(GetRole(job)) {
  auto* model = new DataManagementModelC(job);
  GUI::TabbedControllerC::SetModel(model);
  *model->GetSettings() = settings;
}
DataManagementControllerC::DataManagementControllerC(ODM::DbDatabaseC* job, std::unique_ptr<PointListIteratorC> points)
    : DataManagementControllerC(job, DMSettingsC(PAGE_Points | PAGE_Map)) {
  GetModel()->GetSettings()->GetFilter() = points->GetFilter();
  GetModel()->SetListIterator(std::move(points));
}
DataManagementModelC* DataManagementControllerC::GetModel() {
  return dynamic_cast<DataManagementModelC*>(GUI::TabbedControllerC::GetModel());
}
GSV::SelectionC* DataManagementControllerC::GetMapSelection() {
  auto* map = dynamic_cast<GSV::GeospatialViewCtrlC*>(GetTabbedDialog()->GetMapCtrl());
  return map ? map->GetSelection() : nullptr;
}

void DataManagementControllerC::OnInitController() {
  GUI::TabbedControllerC::OnInitController();
  DataManagementModelC* model = GetModel();
  if (std::exchange(m_isBuilt, true) || !QTN_ASSERT(model)) return;
  SetTitle(HostText(HOST_Points));
  GUI::TabbedDialogC* dialog = GetTabbedDialog();
  const DMSettingsC& settings = *model->GetSettings();
  if (settings.HasPage(PAGE_Points)) {
    auto page = std::make_unique<GUI::TableDialogC>();
    page->SetId(DLG_Points);
    m_list = page->SetTable(
        std::make_unique<PointListCtrlC>(model->GetDatabase(), model->GetListIterator(), model->GetSettings()));
    if (m_multi) m_list->SetMultiSelect(true);
    m_listObserver.Attach(m_list->GetSubject());
    dialog->AddPage(std::move(page), HostText(HOST_Points));
  }
  if (settings.HasPage(PAGE_Lines)) {
    auto page = std::make_unique<GUI::TableDialogC>();
    page->SetId(DLG_Lines);
    page->SetTable(std::make_unique<FeatureListCtrlC>(model->GetDatabase()));
    for (const int key : {GUI::FK2, GUI::FK3, GUI::FK4, GUI::SHFK5})  // they mean points
      page->SetFunctionKey(key, {}, nullptr, false);
    dialog->AddPage(std::move(page), HostText(HOST_Lines));
  }
  if (settings.HasPage(PAGE_Map)) {
    auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
    GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(*map, JobHelperRefC(model->GetDatabase()), {});
    map->GetSelection()->SetSelectableTypes({GSV::OT_Point});
    map->GetSelection()->SetMultiSelectionMode(m_multi);
    m_mapObserver.Attach(map->GetSelection()->GetSubject());
    m_mapShown.Attach(map->GetShownSubject());
    dialog->SetMapCtrl(std::move(map));
  }
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_New), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Delete), this);
  SetFunctionKey(GUI::SHFK5, HostText(HOST_Filter), this);
}

StringC GetFilteredTitle() { return Text(TXT_FilteredPoints); }

void DataManagementControllerC::OnShown() {
  const bool isOther = GetModel()->GetDatabase() != AppSystemInfoC::Instance()->GetJobDatabase(m_role);
  if (m_role != AppSystemInfoC::JM_None && isOther) return void(Close(GUI::EC_KEY_ESC));
  // That of another day hides points, too. A title that was set by who derives stays.
  const StringC all = HostText(HOST_Points), some = GetFilteredTitle();
  if (GetModel()->GetSettings()->GetSettingsMadeByAppl() || (GetTitle() != all && GetTitle() != some)) return;
  const Ptr<DMFilterModelC> ofJob = new DMFilterModelC(GetModel()->GetDatabase());
  SetTitle(ofJob->GetFilterSetting()->GetMode() == PFM_NotDeleted ? all : some);
}

void DataManagementControllerC::OnListEvent(int event, int) {
  // In the user's own data a second tap opens the point; an app waits for a choice.
  const bool isChoice = GetModel()->GetSettings()->GetSettingsMadeByAppl();
  if (event == GUI::CE_RowConfirmed) isChoice ? OnF1Pressed() : OnF3Pressed();
  if (event == GUI::EV_TableSelection) SelectRowInMap();
  if (event == GUI::CE_RowChecked && GetMapSelection()) GetMapSelection()->Clear();  // the later choice counts
}
// A point that the list leaves out cannot be chosen here: the row stays, and so does its mark.
void DataManagementControllerC::OnMapEvent(int id, int type) {
  if (type != GSV::OT_Point || !m_list) return;
  if (GetModel()->GetListIterator()->SearchUnique(StringC(std::to_wstring(id)))) m_list->Refresh(false);
  SelectRowInMap();
}
// The keys act on the current row, so the map marks its point.
void DataManagementControllerC::SelectRowInMap() {
  GSV::SelectionC* selection = GetMapSelection();
  if (!selection || m_multi) return;
  const auto point = GetModel()->GetSelectedPoint();
  selection->Clear();
  if (point.IsValid()) selection->SelectPoint(GetModel()->GetDatabase(), point.GetUniqueId());
}
void DataManagementControllerC::RefreshList(bool reload) {
  if (m_list) m_list->Refresh(reload);
  SelectRowInMap();
}

void DataManagementControllerC::OnF1Pressed() { Close(GUI::EC_KEY_CONT, true); }

void DataManagementControllerC::OnF2Pressed() {
  if (AddController(CTL_New,
                    std::make_unique<DMPointNewControllerC>(new DMPointNewModelC(GetModel()->GetDatabase())))) {
    SetActiveController(CTL_New, IsActive());
  }
}
void DataManagementControllerC::OnF3Pressed() {
  const auto point = GetModel()->GetSelectedPoint();
  if (!point.IsValid()) return GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoSuchPoint, 0));
  Ptr<DMPointEditModelC> model = new DMPointEditModelC(GetModel()->GetDatabase());
  model->SetPoint(point);
  model->SetMode(point->GetCoordinateClass() == SDI::PositionC::CC_Averaged ? 1 : 0);
  if (AddController(CTL_Edit, std::make_unique<DMPointEditControllerC>(model.p))) {
    SetActiveController(CTL_Edit, IsActive());
  }
}
void DataManagementControllerC::OnF4Pressed() {
  const auto point = GetModel()->GetSelectedPoint();
  if (!point.IsValid()) return GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoSuchPoint, 0));
  ODM::DbDatabaseC* job = GetModel()->GetDatabase();
  if (DBCommonFunctionsC::DeleteTechPoint(job, point.GetUniqueId(), true) == DBCommonFunctionsC::OD_DeleteSuccess)
    RefreshList(true);
}
// The user filters the job: all lists and maps follow. A list that an app has set up has a filter of its own.
void DataManagementControllerC::OnSHF5Pressed() {
  DMSettingsC& settings = *GetModel()->GetSettings();
  if (!dynamic_cast<PointListIteratorC*>(GetModel()->GetListIterator())) return;
  auto filter = std::make_unique<DMFilterControllerC>(
      GetModel()->GetDatabase(), settings.GetSettingsMadeByAppl() ? &settings.GetFilter() : nullptr);
  if (AddController(CTL_Filter, std::move(filter))) SetActiveController(CTL_Filter, IsActive());
}

void DataManagementControllerC::OnActiveControllerClosed(int id, int result) {
  GUI::TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_New && id != CTL_Edit && id != CTL_Filter) return;
  auto* points = dynamic_cast<PointListIteratorC*>(GetModel()->GetListIterator());
  DMSettingsC& settings = *GetModel()->GetSettings();
  const auto* created = dynamic_cast<DMPointNewControllerC*>(GetController(id));
  const uint32_t newPoint = created ? created->GetStoredPoint().GetUniqueId() : ODM::NULL_ID;
  if (newPoint) settings.GetFilter().AddId(newPoint);
  if (id == CTL_Filter && !settings.GetSettingsMadeByAppl()) settings = DMSettingsC();
  if (points && result == GUI::EC_KEY_CONT) points->SetFilter(settings.GetFilter());
  if (newPoint) GetModel()->GetListIterator()->SearchUnique(StringC(std::to_wstring(newPoint)));
  RemoveController(id);
  RefreshList(true);
}
}

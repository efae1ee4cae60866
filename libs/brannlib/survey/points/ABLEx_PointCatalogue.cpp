#include "brannlib/survey/points/ABLEx_PointCatalogue.h"

#include "app/Deletion.h"
#include "app/Helpers.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "brannlib/jobs/ODMEx_Mean.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/points/ABLEx_PointEditor.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace ABLEx {
namespace {
enum SubControllerT { CTL_New = 111, CTL_Edit = 112, CTL_Filter = 113 };
enum PageT { PAGE_Table = 0, PAGE_Map = 1 };
constexpr int CTL_FirstKey = 120;
constexpr unsigned KEY_Page = 102, KEY_ColumnView = 103, ARCHIVE_VERSION = 1;

StringC UniqueText(const ODM::DbTechnicalPointRefC& point) { return StringC(std::to_wstring(point.GetUniqueId())); }

template <class T>
T Load(unsigned key, T value) {
  CPI::ConfigSetArchiveC archive(UTLEx::ThisAppC::Id(), key);
  if (archive.Open()) archive.Read(value);
  return value;
}
template <class T>
void Keep(unsigned key, T value) {
  CPI::ConfigSetArchiveC archive(UTLEx::ThisAppC::Id(), key);
  QTN_ASSERT(archive.SetVersionNumber(ARCHIVE_VERSION) && archive.Write(value) && archive.Store());
}
}

PointCatalogueI::~PointCatalogueI() = default;
StringC PointCatalogueI::GetTitle() {
  if (GetFilter().GetMode() != ABL::PFM_NotDeleted) return ABL::GetFilteredTitle();
  return GetDatabase() ? GetDatabase()->GetJob()->GetName() : StringC();
}
StringC PointCatalogueI::GetTableCaption() { return HostText(HOST_Points); }
bool PointCatalogueI::MayCreate() const { return true; }
bool PointCatalogueI::MayChange() const { return true; }
bool PointCatalogueI::OnDelete(const ODM::DbTechnicalPointRefC&) { return true; }
std::vector<PointCatalogueI::KeyS> PointCatalogueI::GetKeys() { return {}; }
std::unique_ptr<GUI::ControllerC> PointCatalogueI::CreateFilter() { return nullptr; }

// ---- the rows

DataMngPointListCtrlC::DataMngPointListCtrlC(PointCatalogueI& catalogue, ABL::PointListIteratorC* shared)
    : m_catalogue(catalogue),
      m_own(shared ? nullptr : catalogue.CreateIterator()),
      m_points(shared ? shared : m_own.get()) {
  catalogue.DefineColumns(*this);
}
bool DataMngPointListCtrlC::FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) {
  const auto point = m_points->GetPointRef();
  return point.IsValid() && m_catalogue.FillRow(point, *row);
}
GUI::ListIteratorC* DataMngPointListCtrlC::GetIterator() { return m_points; }
void DataMngPointListCtrlC::InitIterator(GUI::ListIteratorC*) {}  // its place is the selection
ABL::PointListIteratorC& DataMngPointListCtrlC::GetPoints() const { return *m_points; }

DataMngPointTableDlgC::DataMngPointTableDlgC(PointCatalogueI& catalogue, ABL::PointListIteratorC* shared)
    : m_list(SetTable(std::make_unique<DataMngPointListCtrlC>(catalogue, shared))) {}
DataMngPointListCtrlC& DataMngPointTableDlgC::GetList() const { return *m_list; }
ODM::DbTechnicalPointRefC DataMngPointTableDlgC::GetPoint() const {
  const auto& points = m_list->GetPoints();
  return points.IsEmpty() ? ODM::DbTechnicalPointRefC() : points.GetPointRef();
}
bool DataMngPointTableDlgC::SelectPoint(const ODM::DbTechnicalPointRefC& point) {
  if (point.IsNull() || !m_list->GetPoints().SearchUnique(UniqueText(point))) return false;
  m_list->GetPoints().SelectNone(false);
  m_list->Refresh(false);
  return true;
}
void DataMngPointTableDlgC::ReadAgain() {
  QTN_ASSERT(m_list->GetPoints().Reload());
  m_list->Refresh(true);
}

// ---- the table

DataMngPointTableControllerC::DataMngPointTableControllerC(PointCatalogueI& catalogue, ABL::PointListIteratorC* shared)
    : m_catalogue(catalogue),
      m_dialog(AddDialog(1, std::make_unique<DataMngPointTableDlgC>(catalogue, shared))),
      m_onList([this](int event, int) {  // a second tap takes the point for the line that asked, else opens it
        if (event != GUI::CE_RowConfirmed) return;
        const bool isChoice = dynamic_cast<GUI::ComboBoxDynCtrlC*>(GetScreen().GetParent()) != nullptr;
        isChoice ? OnF1Pressed() : OnF3Pressed();
      }) {
  SetActiveDialog(1, false);
  m_onList.Attach(m_dialog->GetList().GetSubject());
}
DataMngPointTableDlgC& DataMngPointTableControllerC::GetTableDlg() const { return *m_dialog; }

void DataMngPointTableControllerC::OnInitController() {
  ControllerC::OnInitController();
  LayOutKeys();
}

void DataMngPointTableControllerC::LayOutKeys() {
  const bool hasRows = !m_dialog->GetList().GetPoints().IsEmpty();
  const auto lay = [this](int key, const StringC& text, bool offered) {
    offered ? SetFunctionKey(key, text, this) : RemoveFunctionKey(key);
  };
  SetFunctionKey(GUI::FK1, hasRows ? HostText(HOST_Continue) : StringC(), hasRows ? this : nullptr, hasRows);
  lay(GUI::FK2, HostText(HOST_New), m_catalogue.MayCreate());
  lay(GUI::FK3, HostText(HOST_Edit), hasRows);
  lay(GUI::FK4, HostText(HOST_Delete), hasRows && m_catalogue.MayChange());
  lay(GUI::SHFK5, HostText(HOST_Filter), true);
  for (const auto& key : m_keys) RemoveFunctionKey(key.key);
  m_keys = m_catalogue.GetKeys();
  const auto isFree = [this](int key) {
    return key == GUI::FK2 ? !m_catalogue.MayCreate() : key > GUI::FK4 && key != GUI::SHFK5;
  };
  std::erase_if(m_keys, [&](const auto& key) { return !QTN_ASSERT(isFree(key.key)); });
  for (const auto& key : m_keys) lay(key.key, key.text, hasRows || !key.needsRow);
  RefreshFunctionKeys();
}

void DataMngPointTableControllerC::Refresh() {
  m_dialog->ReadAgain();
  LayOutKeys();
}

// As a page it opens its screens over the whole tabbed one.
GUI::ControllerC& DataMngPointTableControllerC::GetScreen() {
  auto* tabbed = dynamic_cast<GUI::TabbedControllerC*>(GetParent());
  return tabbed ? static_cast<GUI::ControllerC&>(*tabbed) : *this;
}
void DataMngPointTableControllerC::Open(int id, std::unique_ptr<GUI::ControllerC> controller) {
  GUI::ControllerC& screen = GetScreen();
  if (QTN_ASSERT(controller) && QTN_ASSERT(screen.AddController(id, std::move(controller))))
    QTN_ASSERT(screen.SetActiveController(id, true));
}

void DataMngPointTableControllerC::OnF1Pressed() {
  const auto point = m_dialog->GetPoint();
  if (!point.IsValid()) return;
  m_catalogue.OnChanged(CHANGE_Chosen, point.GetUniqueId());
  GetScreen().Close(GUI::EC_KEY_CONT);
}
void DataMngPointTableControllerC::OnF2Pressed() {
  if (!m_catalogue.MayCreate()) return OpenPageOfApp(GUI::FK2);
  Open(CTL_New, m_catalogue.CreateEditor(EDITOR_New, {}, &m_dialog->GetList().GetPoints()));
}
void DataMngPointTableControllerC::OnF3Pressed() {
  const auto point = m_dialog->GetPoint();
  if (point.IsValid()) Open(CTL_Edit, m_catalogue.CreateEditor(EDITOR_Edit, point, &m_dialog->GetList().GetPoints()));
}
void DataMngPointTableControllerC::OnSHF5Pressed() {
  auto filter = m_catalogue.CreateFilter();
  if (!filter) filter = std::make_unique<ABL::DMFilterControllerC>(m_catalogue.GetDatabase(), &m_catalogue.GetFilter());
  Open(CTL_Filter, std::move(filter));
}

void DataMngPointTableControllerC::OnF5Pressed() { OpenPageOfApp(GUI::FK5); }
void DataMngPointTableControllerC::OnF6Pressed() { OpenPageOfApp(GUI::FK6); }
void DataMngPointTableControllerC::OnSHF1Pressed() { OpenPageOfApp(GUI::SHFK1); }
void DataMngPointTableControllerC::OnSHF2Pressed() { OpenPageOfApp(GUI::SHFK2); }
void DataMngPointTableControllerC::OnSHF3Pressed() { OpenPageOfApp(GUI::SHFK3); }
void DataMngPointTableControllerC::OnSHF4Pressed() { OpenPageOfApp(GUI::SHFK4); }
void DataMngPointTableControllerC::OnSHF6Pressed() { OpenPageOfApp(GUI::SHFK6); }
void DataMngPointTableControllerC::OpenPageOfApp(int key) {
  const auto found = std::find_if(m_keys.begin(), m_keys.end(), [key](const auto& own) { return own.key == key; });
  if (found == m_keys.end()) return;
  if (found->needsRow) {
    const auto point = m_dialog->GetPoint();
    if (!point.IsValid()) return;
    m_catalogue.OnChanged(CHANGE_Chosen, point.GetUniqueId());
  }
  if (auto page = found->open()) Open(CTL_FirstKey + key, std::move(page));
}

void DataMngPointTableControllerC::OnF4Pressed() {
  auto point = m_dialog->GetPoint();
  if (!point.IsValid()) return;
  auto positions = ODMEx::GetMeasurements(point);
  positions.push_back(point);
  for (const auto& position : positions)
    if (ABL::DBCommonFunctionsC::IsUsedBySetup(position, true)) return;
  const StringC question = m_catalogue.GetDeleteQuestion(point->GetPointId());
  const auto lines = ABL::LinesAreasManagerC::GetWithCorner(point);
  const auto answer = !lines.empty()          ? ABL::AskDeletion({}, lines, question)
                      : GUI::Ask(0, question) ? ABL::DeletionT::Yes
                                              : ABL::DeletionT::No;
  if (answer == ABL::DeletionT::No || !point.IsValid()) return;  // gone meanwhile
  ABL::PointListIteratorC& points = m_dialog->GetList().GetPoints();
  const uint32_t id = point.GetUniqueId();
  m_dialog->SelectPoint(point);
  if (!points.StepBack()) points.Advance();
  const auto neighbour = points.GetPointRef();
  bool isRefused = false;
  const bool isDeleted = ABL::WriteToJob(m_catalogue.GetDatabase(), [&] {
    isRefused =
        !m_catalogue.OnDelete(point) || ABL::DeletePoint(point, answer) != ABL::DBCommonFunctionsC::OD_DeleteSuccess;
    return !isRefused;
  });
  if (isRefused) GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, point->GetPointId());
  if (isDeleted) m_catalogue.OnChanged(CHANGE_Deleted, id);
  Refresh();
  m_dialog->SelectPoint(point.IsValid() ? point : neighbour);
}

void DataMngPointTableControllerC::OnReturned() {
  Refresh();
  m_dialog->SelectPoint(std::exchange(m_edited, {}));
  ControllerC::OnReturned();
}

void DataMngPointTableControllerC::OnActiveControllerClosed(int id, int result) {
  if (!TakeResult(id, result)) ControllerC::OnActiveControllerClosed(id, result);
}

bool DataMngPointTableControllerC::TakeResult(int id, int result) {
  const bool isOfApp = id >= CTL_FirstKey && id < CTL_FirstKey + GUI::FK_COUNT;
  if (id != CTL_New && id != CTL_Edit && id != CTL_Filter && !isOfApp) return false;
  GUI::ControllerC* page = GetScreen().GetController(id);
  ODM::DbTechnicalPointRefC edited;
  if (const auto* editor = dynamic_cast<PointEditorControllerC*>(page)) edited = editor->GetStoredPoint();
  const auto key =
      std::find_if(m_keys.begin(), m_keys.end(), [id](const auto& own) { return own.key == id - CTL_FirstKey; });
  if (isOfApp && page && key != m_keys.end() && key->closed) edited = key->closed(*page, result);
  if (id == CTL_Filter && result == GUI::EC_KEY_CONT) {
    if (dynamic_cast<ABL::DMFilterControllerC*>(page)) {
      const Ptr<ABL::DMFilterModelC> ofJob = new ABL::DMFilterModelC(m_catalogue.GetDatabase());
      *ofJob->GetFilterSetting() = m_catalogue.GetFilter();
      QTN_ASSERT(ofJob->Store());
    }
    m_dialog->GetList().GetPoints().SetFilter(m_catalogue.GetFilter());
    QTN_ASSERT(m_catalogue.Reload());
    m_catalogue.OnChanged(CHANGE_All, 0);
  }
  GetScreen().RemoveController(id);
  m_edited = edited;  // the rows are read as soon as the table is in front again
  return true;
}

// ---- the map

DataManagmentMapControllerC::DataManagmentMapControllerC(PointCatalogueI& catalogue) {
  auto map = catalogue.CreateMap();
  if (!QTN_ASSERT(map)) return;
  m_map = AddDialog(1, std::move(map));
  SetActiveDialog(1, false);
}
GSV::SelectionC* DataManagmentMapControllerC::GetSelection() const { return m_map ? m_map->GetSelection() : nullptr; }
void DataManagmentMapControllerC::OnInitController() {
  ControllerC::OnInitController();
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void DataManagmentMapControllerC::OnF1Pressed() {
  if (auto* both = dynamic_cast<DataMngPointTabbedControllerC*>(GetParent())) both->TakeFromMap();
}

// ---- both

DataMngPointTabbedControllerC::DataMngPointTabbedControllerC(PointCatalogueI& catalogue,
                                                             ABL::PointListIteratorC* shared)
    : m_catalogue(catalogue),
      m_table(AddPage(std::make_unique<DataMngPointTableControllerC>(catalogue, shared), catalogue.GetTableCaption())),
      m_map(AddPage(std::make_unique<DataManagmentMapControllerC>(catalogue), HostText(HOST_Map))) {}

DataMngPointTableDlgC* DataMngPointTabbedControllerC::GetTableDlg() const { return &m_table->GetTableDlg(); }

void DataMngPointTabbedControllerC::OnReturned() {
  TabbedControllerC::OnReturned();
  SetTitle(m_catalogue.GetTitle());
  if (GetTabbedDialog()->GetActivePage() == PAGE_Map) m_table->OnReturned();  // only the page in front hears of it
}

void DataMngPointTabbedControllerC::OnInitController() {
  SetTitle(m_catalogue.GetTitle());
  GetTableDlg()->GetList().SetColSelection(Load<int16_t>(KEY_ColumnView, 0));
  GetTabbedDialog()->SetActivePage(Load<int32_t>(KEY_Page, PAGE_Table));
  TabbedControllerC::OnInitController();
}

void DataMngPointTabbedControllerC::OnControllerClosed(int result) {
  Keep(KEY_Page, int32_t(GetTabbedDialog()->GetActivePage()));
  Keep(KEY_ColumnView, int16_t(GetTableDlg()->GetList().GetColSelection()));
  TabbedControllerC::OnControllerClosed(result);
}

void DataMngPointTabbedControllerC::OnTabChange(int newPage, int oldPage) {
  if (oldPage == PAGE_Map) UpdateTableSelectionFromMap();
  if (oldPage == PAGE_Table && UpdateMapSelectionFromTable())
    m_catalogue.OnChanged(CHANGE_Chosen, GetTableDlg()->GetPoint().GetUniqueId());
  TabbedControllerC::OnTabChange(newPage, oldPage);
}

void DataMngPointTabbedControllerC::TakeFromMap() {
  UpdateTableSelectionFromMap();
  if (GetTableDlg()->GetPoint().IsValid())
    m_table->OnF1Pressed();
  else
    Close(GUI::EC_KEY_CONT);
}

bool DataMngPointTabbedControllerC::UpdateTableSelectionFromMap() {
  const GSV::SelectionC* selection = m_map->GetSelection();
  if (!selection || selection->GetCount(GSV::OT_Point) == 0) return false;
  ODM::DbDatabaseC* job = m_catalogue.GetDatabase();
  return GetTableDlg()->SelectPoint(
      job->Get<ODM::DbTechnicalPointC>(selection->GetItem(GSV::OT_Point, 0).GetUniqueId()));
}

bool DataMngPointTabbedControllerC::UpdateMapSelectionFromTable() {
  GSV::SelectionC* selection = m_map->GetSelection();
  const auto point = GetTableDlg()->GetPoint();
  if (!selection) return false;
  selection->Clear();
  if (point.IsValid()) selection->SelectPoint(m_catalogue.GetDatabase(), point.GetUniqueId());
  return point.IsValid();
}

void DataMngPointTabbedControllerC::OnActiveControllerClosed(int id, int result) {
  if (!m_table->TakeResult(id, result)) TabbedControllerC::OnActiveControllerClosed(id, result);
}

// ---- the line that selects one

class SelectFixPointComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
 public:
  explicit SelectFixPointComboBoxC(PointCatalogueI& catalogue) : m_catalogue(catalogue) {}
  ODM::DbTechnicalPointRefC GetPoint() const {
    return m_points && !m_points->IsNoneSelected() && !m_points->IsEmpty() ? m_points->GetPointRef() : m_hidden;
  }
  bool SelectPoint(const ODM::DbTechnicalPointRefC& point) {
    if (m_points) m_points->Reload();
    m_hidden = {};
    if (point.IsValid() && SetSelectedStr(UniqueText(point), true)) return true;
    SetNoneSelected(true);
    if (!point.IsValid()) return false;
    m_hidden = point;
    SetText(point->GetPointId());
    return true;
  }
  // With the table left by Escape the point stays, whatever was chosen on the map; it shows as it is by then.
  void OnActiveControllerClosed(int id, int result) override {
    const auto* table = dynamic_cast<DataMngPointTabbedControllerC*>(GetController(id));
    const bool isChosen = table && result == GUI::EC_KEY_CONT;
    const auto point = isChosen ? table->GetTableDlg()->GetPoint() : m_former;
    if (!isChosen) m_catalogue.OnChanged(CHANGE_Chosen, point.GetUniqueId());
    SelectPoint(point);
    GUI::ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override {
    m_points = m_catalogue.CreateIterator();
    m_points->StayWithRecord();
    return m_points.get();
  }
  GUI::BaseDialogC* ActivateSelection() override {
    constexpr int table = 1;
    auto page = std::make_unique<DataMngPointTabbedControllerC>(m_catalogue);
    m_former = GetPoint();
    page->GetTableDlg()->SelectPoint(m_former);
    if (!AddController(table, std::move(page)) || !SetActiveController(table)) return nullptr;
    return GetController(table)->GetActiveDialog();
  }

 private:
  PointCatalogueI& m_catalogue;
  std::unique_ptr<ABL::PointListIteratorC> m_points;
  ODM::DbTechnicalPointRefC m_former;  // before the table was opened; null: none
  ODM::DbTechnicalPointRefC m_hidden;  // the chosen one, when the filter keeps it out of the list
};

SelectFixPointComboLineC::SelectFixPointComboLineC(PointCatalogueI& catalogue)
    : m_box(SetInputCtrl(std::make_unique<SelectFixPointComboBoxC>(catalogue), IC_ComboBoxDyn)) {}

bool SelectFixPointComboLineC::GetSelectedPoint(ODM::DbTechnicalPointRefC& point) const {
  point = m_box->GetPoint();
  return point.IsValid();
}
bool SelectFixPointComboLineC::SetSelectedPoint(const ODM::DbTechnicalPointRefC& point) {
  return m_box->SelectPoint(point);
}
}

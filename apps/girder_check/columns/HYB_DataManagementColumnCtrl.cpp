#include "columns/HYB_DataManagementColumnCtrl.h"

#include "HYB_Texts.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "columns/HYB_DataManagementColumn.h"
#include "columns/HYB_MeasureMenu.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"
#include "job/Values.h"

namespace HYB {
namespace {
enum SubControllerT { CTL_Edit = 1, CTL_New = 2 };
enum ColumnIdT {
  C_Name = 0,
  C_Easting = 1,
  C_Northing = 2,
  C_Height = 3,
  C_Code = 4,
  C_PointInfo = 5,
  C_Date = 6,
  C_Time = 7,
  C_StdEasting = 9,
  C_StdNorthing = 10,
  C_StdHeight = 11
};
constexpr unsigned KEY_ColumnView = 103, ARCHIVE_VERSION = 1;

StringC Show(double length) {
  return std::isnan(length) ? HostText(HOST_Dashes) : GUI::Value2String(length, GUI::ComboLineCtrlC::IC_Distance);
}
StringC Show(const Column::MeanValue& spread) { return Show(spread.StdDev < 0 ? GMP::NaN() : spread.StdDev); }
StringC ShowText(const StringC& text) { return text.IsEmpty() ? HostText(HOST_Dashes) : text; }
}

class DMColumnListDynControl : public GUI::ListDynCtrlC {
 public:
  explicit DMColumnListDynControl(ColumnListIterator& rows) : m_rows(rows) {
    for (const auto& [id, title] :
         std::initializer_list<std::pair<ColumnIdT, StringC>>{{C_Name, HostText(HOST_Point)},
                                                              {C_Easting, HostText(HOST_Easting)},
                                                              {C_Northing, HostText(HOST_Northing)},
                                                              {C_Height, HostText(HOST_Height)},
                                                              {C_Code, HostText(HOST_Code)},
                                                              {C_PointInfo, HostText(HOST_CodeInformation)},
                                                              {C_Date, HostText(HOST_Date)},
                                                              {C_Time, HostText(HOST_Time)},
                                                              {C_StdEasting, Text(MD_HYB_SIGMA_X)},
                                                              {C_StdNorthing, Text(MD_HYB_SIGMA_Y)},
                                                              {C_StdHeight, Text(MD_HYB_SIGMA_HT)}})
      AddCol(title, id);
    const auto addPlaces = [this](ColumnIdT easting, ColumnIdT northing, ColumnIdT height) {
      const auto [first, second] = GUI::InPlanOrder(easting, northing);
      AddColSelection(C_Name, first, second, height);
    };
    addPlaces(C_StdEasting, C_StdNorthing, C_StdHeight);
    addPlaces(C_Easting, C_Northing, C_Height);
    AddColSelection(C_Name, C_Code, C_Time, C_Date, C_PointInfo);
    SetShowIcons(true);
  }
  GUI::ListIteratorC* GetIterator() override { return &m_rows; }
  void InitIterator(GUI::ListIteratorC*) override {}  // its place is the selection

  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    const ColumnPtrT column = m_rows.GetRow();
    const auto point = column ? column->GetTechPoint() : ODM::DbTechnicalPointRefC();
    if (!point.IsValid()) return false;
    const Point& place = column->GetCenter();
    const auto codes = QVB::ReadCodes(point);
    row->SetItemText(C_Name, column->Name);
    row->SetItemText(C_Easting, Show(place.x));
    row->SetItemText(C_Northing, Show(place.y));
    row->SetItemText(C_Height, Show(place.z));
    row->SetItemText(C_Code, ShowText(codes.empty() ? StringC() : codes.back().name));
    row->SetItemText(C_PointInfo, ShowText(codes.empty() ? StringC() : codes.back().description));
    row->SetItemText(C_Date, GUI::Date2String(point->GetTime()));
    row->SetItemText(C_Time, GUI::Time2String(point->GetTime()));
    row->SetItemText(C_StdEasting, Show(column->GetCenterStatisticX()));
    row->SetItemText(C_StdNorthing, Show(column->GetCenterStatisticY()));
    row->SetItemText(C_StdHeight, Show(column->GetCenterStatisticHt()));
    return true;
  }

 private:
  ColumnListIterator& m_rows;
};

DataManagementColumnController::DataManagementColumnController(AppModel& model, SourceT source)
    : m_model(model), m_rows(model, source), m_onList([this](int event, int) {
        if (event == GUI::CE_RowConfirmed) OnF1Pressed();
      }) {
  auto page = std::make_unique<GUI::TableDialogC>();
  m_list = page->SetTable(std::make_unique<DMColumnListDynControl>(m_rows));
  AddDialog(1, std::move(page));
  SetActiveDialog(1, false);
  SetTitle(Text(T_HYB_DM_COLUMS));
  m_onList.Attach(m_list->GetSubject());
  m_onModel.Attach(model.GetSubject());
}
DataManagementColumnController::~DataManagementColumnController() = default;

ColumnPtrT DataManagementColumnController::GetColumn() const { return m_rows.GetColumn(); }
void DataManagementColumnController::Select(const Column& column) {
  m_rows.Select(column);
  m_list->Refresh(false);
}

void DataManagementColumnController::OnInitController() {
  CPI::ConfigSetArchiveC archive(HYB_APP_ID, KEY_ColumnView);
  int32_t view = 0;
  if (archive.Open() && archive.Read(view)) m_list->SetColSelection(view);
  ControllerC::OnInitController();
  LayOutKeys();
}
void DataManagementColumnController::OnControllerClosed(int result) {
  CPI::ConfigSetArchiveC archive(HYB_APP_ID, KEY_ColumnView);
  QTN_ASSERT(archive.SetVersionNumber(ARCHIVE_VERSION) && archive.Write(int32_t(m_list->GetColSelection())) &&
             archive.Store());
  ControllerC::OnControllerClosed(result);
}

void DataManagementColumnController::OnReturned() {
  m_model.ReadJobs();
  ControllerC::OnReturned();
}

void DataManagementColumnController::LayOutKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_New), this);
  for (const auto& [key, text] : {std::pair(GUI::FK3, HOST_Edit), std::pair(GUI::FK4, HOST_Delete)})
    m_rows.IsEmpty() ? RemoveFunctionKey(key) : SetFunctionKey(key, HostText(text), this);
  RefreshFunctionKeys();
}

void DataManagementColumnController::OnModel(int event, int) {
  if (event != AppModel::ME_Columns) return;
  m_rows.Reload();
  m_list->Refresh(true);
  LayOutKeys();
}

void DataManagementColumnController::OnF1Pressed() { Close(GUI::EC_KEY_CONT); }
void DataManagementColumnController::OnF2Pressed() {
  QTN_ASSERT(Run(CTL_New, [this] { return std::make_unique<MeasureMenuController>(m_model, true); }));
}
void DataManagementColumnController::OnF3Pressed() {
  const ColumnPtrT column = GetColumn();
  if (column && column->GetTechPoint().IsValid())
    QTN_ASSERT(Run(CTL_Edit, [&] { return std::make_unique<ColumnEditController>(m_model, column); }));
}
void DataManagementColumnController::OnF4Pressed() {
  const ColumnPtrT column = GetColumn();
  if (!column || GUI::ShowHostMessage(MESSAGE_AskDelete, 0, column->Name) != GUI::MessageDialogC::MBR_Yes) return;
  if (!m_model.DeleteColumn(column) || m_rows.IsEmpty()) return;
  m_rows.StepBack();
  m_rows.SelectNone(false);
  m_list->Refresh(false);
}

void DataManagementColumnController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (const auto* menu = dynamic_cast<MeasureMenuController*>(GetController(id)))
    if (const ColumnPtrT column = menu->GetLastMeasured()) Select(*column);
  RemoveController(id);
}
}

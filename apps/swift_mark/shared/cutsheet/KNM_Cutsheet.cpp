#include "cutsheet/KNM_Cutsheet.h"

#include "app/Helpers.h"
#include "base/HostTexts.h"
#include "cutsheet/KNM_Export.h"
#include "cutsheet/KNM_PointEdit.h"
#include "gui/Config.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "model/KNM_Model.h"

namespace KNM {
class CutsheetControllerC::TableC : public GUI::ListDynCtrlC {
 public:
  explicit TableC(StakedPointsC& points) : m_points(points) {
    for (const int column :
         {COL_PointId, COL_Code, COL_EastingDifference, COL_NorthingDifference, COL_CutFill, COL_Distance, COL_Easting,
          COL_Northing, COL_Height, COL_Chainage, COL_Offset, COL_Quality3D, COL_Date, COL_Time})
      AddCol(GetColumnTitle(column), column);
    SetViews();
    m_onUnits.Attach(GUI::ConfigC::Instance()->GetSubject());
  }
  GUI::ListIteratorC* GetIterator() override { return &m_points; }
  void InitIterator(GUI::ListIteratorC*) override {}
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    const StakedPointS* point = m_points.GetPoint();
    if (!point) return false;
    for (int column = 1; column < COL_COUNT; ++column) row->SetItemText(column, GetColumnText(*point, column, false));
    return true;
  }

 private:
  void SetViews() {  // with the coordinates in the user's order
    const auto addPair = [this](int easting, int northing, int third) {
      const auto [first, second] = GUI::InPlanOrder(easting, northing);
      AddColSelection(COL_PointId, first, second, third);
    };
    const int shown = std::max(GetColSelection(), 0);
    RemoveColSelections();
    AddColSelection(COL_PointId, COL_Code, COL_CutFill, COL_Distance);
    addPair(COL_EastingDifference, COL_NorthingDifference, COL_Quality3D);
    addPair(COL_Easting, COL_Northing, COL_Height);
    AddColSelection(COL_PointId, COL_Chainage, COL_Offset, COL_Time, COL_Date);
    SetColSelection(shown);
  }
  void OnUnits(int, int) {
    SetViews();
    Refresh(false);
  }
  StakedPointsC& m_points;
  OBS::ObserverC m_onUnits{this, &TableC::OnUnits};
};

CutsheetControllerC::CutsheetControllerC() : m_job(KNM::GetModel()->GetMeasJobHelper().GetDatabase()), m_points(m_job) {
  SetTextApplId(KNM_APP_ID);
  SetTitle(Text(T_KNM_CUT_SHEET));
}
CutsheetControllerC::~CutsheetControllerC() = default;

void CutsheetControllerC::OnInitController() {
  auto page = std::make_unique<GUI::TableDialogC>();
  m_table = page->SetTable(std::make_unique<TableC>(m_points));
  m_onList.Attach(m_table->GetSubject());
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_KNM_POINTS));
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(*map, ABL::JobHelperRefC(m_job), {m_job}));
  map->GetSelection()->SetSelectableTypes({GSV::OT_Point});
  m_map = GetTabbedDialog()->SetMapCtrl(std::move(map));
  m_onMap.Attach(m_map->GetSelection()->GetSubject());
  m_onMapShown.Attach(m_map->GetShownSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  Refresh(false);
  TabbedControllerC::OnInitController();
}

// The point was edited, or the app in front has deleted one.
void CutsheetControllerC::OnReturned() {
  TabbedControllerC::OnReturned();
  Refresh(true);
}

void CutsheetControllerC::Refresh(bool reload) {
  GTK::RefreshListCtrl(m_table, reload);
  std::vector<GSV::UniqueObjectIdT> shown;
  for (int i = 0; i < m_points.GetItemCount(); ++i) {
    shown.push_back({m_job, GSV::OT_Point, m_points.GetRecord(size_t(i)).GetUniqueId()});
  }
  m_map->SetActiveObjects(shown);
  const std::pair<int, StringC> keys[] = {
      {GUI::FK2, Text(K_KNM_EXPORT)}, {GUI::FK3, HostText(HOST_Edit)}, {GUI::FK4, HostText(HOST_Delete)}};
  for (const auto& [key, text] : keys) {
    if (shown.empty())
      RemoveFunctionKey(key);
    else
      SetFunctionKey(key, text, this);
  }
  RefreshFunctionKeys();
}

// ---- list and map have the same current point

void CutsheetControllerC::OnMap(int, int) {
  const GSV::SelectionC& selection = *m_map->GetSelection();
  if (selection.GetCount(GSV::OT_Point) != 1) return;
  m_points.SearchUnique(StringC::Formatted(L"%d", int(selection.GetItem(GSV::OT_Point, 0).GetUniqueId())));
  m_table->Refresh(false);
}
void CutsheetControllerC::OnMapShown(int, int) {
  const StakedPointS* point = m_points.GetPoint();
  if (point) m_map->GetSelection()->Select({point->point->GetDatabase(), GSV::OT_Point, point->point.GetUniqueId()});
}
void CutsheetControllerC::OnList(int event, int) {
  if (event == GUI::CE_RowConfirmed) Close(GUI::EC_KEY_CONT);
}

// ---- keys

void CutsheetControllerC::OnF1Pressed() { Close(GUI::EC_KEY_CONT); }
void CutsheetControllerC::OnF2Pressed() {
  QTN_ASSERT(Run(CTL_Export, [this] { return std::make_unique<ExportControllerC>(m_points); }));
}
void CutsheetControllerC::OnF3Pressed() {
  const StakedPointS* point = m_points.GetPoint();
  if (point) QTN_ASSERT(Run(CTL_Edit, [&] { return std::make_unique<PointEditControllerC>(*point); }));
}
// With all that this app has stored for it.
void CutsheetControllerC::OnF4Pressed() {
  using D = ABL::DBCommonFunctionsC;
  const StakedPointS* point = m_points.GetPoint();
  if (!point) return;
  ODM::DbPointResultRefC result = point->result;
  if (D::DeleteTechPoint(m_job, point->point.GetUniqueId(), true) != D::OD_DeleteSuccess) return;
  ABL::WriteToJob(m_job, [&] {
    result.Delete();
    return true;
  });
  if (!m_points.Advance()) m_points.StepBack();  // the one below is next
  Refresh(true);
}
void CutsheetControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  RemoveController(id);
}
}

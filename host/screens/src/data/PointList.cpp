#include "SCREENS_Texts.h"
#include "app/Helpers.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "gui/BaseDialog.h"
#include "gui/Config.h"
#include "gui/ValueText.h"
#include "job/Values.h"
#include "screens/DataManagement.h"

namespace ABL {
namespace {
using namespace Screens;
constexpr int DISTANCE = 9;  // input kind that gives a length its text
}

StringC GetClassText(int coordinateClass) {
  using PositionT = SDI::PositionC;
  constexpr std::array<std::pair<int, unsigned>, 7> texts{{{PositionT::CC_Control, HOST_Control},
                                                           {PositionT::CC_Adjusted, HOST_Adjusted},
                                                           {PositionT::CC_Reference, HOST_Reference},
                                                           {PositionT::CC_Averaged, HOST_Averaged},
                                                           {PositionT::CC_Measured, HOST_Measured},
                                                           {PositionT::CC_Navigated, HOST_Navigated},
                                                           {PositionT::CC_Estimated, HOST_Estimated}}};
  const auto found = std::ranges::find(texts, coordinateClass, &std::pair<int, unsigned>::first);
  return HostText(found == texts.end() ? HOST_Unknown : found->second);
}

void JobListCtrlC::Follow(OBS::SubjectC& job) {
  m_onJob.Attach(job);
  m_onChanged.Attach(m_changed);
}
void JobListCtrlC::DrawChanges(int, int) {
  const GUI::BaseDialogC* page = GetDialogWidget();
  if (page && page->IsActive()) Refresh(false);  // a covered one is drawn when it comes back
}

PointListCtrlC::PointListCtrlC(ODM::DbDatabaseC* job, GUI::ListIteratorC* points, DMSettingsC* settings)
    : m_database(job), m_points(points) {
  AddColumns();
  SetCheckable(settings && settings->HasCheckMarks());
}
PointListCtrlC::PointListCtrlC(ODM::DbDatabaseC* job, const DMSettingsC& settings)
    : m_database(job), m_ownPoints(std::make_unique<PointListIteratorC>(job, settings.GetFilter())) {
  m_points = m_ownPoints.get();
  AddColumns();
  SetCheckable(settings.HasCheckMarks());
}

void PointListCtrlC::AddColumns() {
  Follow(GetDataSubject());
  constexpr std::array<std::pair<int, unsigned>, 9> titles{{{colName, HOST_PointId},
                                                            {colCode, HOST_Code},
                                                            {colNorthing, HOST_Northing},
                                                            {colEasting, HOST_Easting},
                                                            {colElevation, HOST_Height},
                                                            {col3DCQ, HOST_Quality3D},
                                                            {colClass, HOST_Class},
                                                            {colTime, HOST_Time},
                                                            {colDate, HOST_Date}}};
  for (const auto& [column, token] : titles) AddCol(HostText(token), column);
  const auto [first, second] = GUI::InPlanOrder(colEasting, colNorthing);
  AddColSelection(colName, colCode, colClass, first, second);
  AddColSelection(colName, first, second, colElevation);
  AddColSelection(colName, col3DCQ, colDate, colTime);
}

bool PointListCtrlC::FillRow(GUI::ListIteratorC* rows, GUI::ListRowC* row) {
  const auto* points = dynamic_cast<const PointListIteratorC*>(rows);
  const auto point = points ? points->GetPointRef() : ODM::DbTechnicalPointRefC();
  if (!point.IsValid()) return false;
  SDI::PositionC grid;
  if (!CVT::TryToLocalGrid(point->GetPosition(), grid)) grid = SDI::PositionC();
  const int dimensions = grid.GetNumOfDimensions();
  GMP::Point3DC place;
  const bool hasPlan = DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false);
  auto length = [](bool known, double value) { return known ? GUI::Value2String(value, DISTANCE) : StringC(); };
  double quality = 0;
  const bool hasQuality = grid.GetQuality().GetCQ(3, quality);
  row->SetItemText(colName, rows->GetElementStr());
  row->SetItemText(colCode, QVB::ReadCode(point).name);
  row->SetItemText(colNorthing, length(hasPlan, place.GetY()));
  row->SetItemText(colEasting, length(hasPlan, place.GetX()));
  row->SetItemText(colElevation, length(dimensions == 1 || dimensions == 3, grid.GetOrd3()));
  row->SetItemText(col3DCQ, length(hasQuality, quality));
  row->SetItemText(colClass, GetClassText(point->GetCoordinateClass()));
  row->SetItemText(colTime, GUI::Time2String(point->GetTime()));
  row->SetItemText(colDate, GUI::Date2String(point->GetTime()));
  return true;
}
GUI::ListIteratorC* PointListCtrlC::GetIterator() { return m_points; }
void PointListCtrlC::InitIterator(GUI::ListIteratorC*) {
}  // the rows follow the job themselves; the position is the selection
void PointListCtrlC::SetMultiSelect(bool multi) { SetCheckable(multi); }
OBS::SubjectC& PointListCtrlC::GetDataSubject() { return m_database ? m_database->GetSubject() : m_noData; }
}

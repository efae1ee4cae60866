#include "points/SAU_PointManagement.h"

#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "export/content/EXP_CommonFunctions.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "model/SAU_Messages.h"

namespace SAU {
namespace {
constexpr int PAGES_PointsAndMap = 5, OPTION_Ticks = 8, MSG_TooFewPoints = 8005, MSG_Hidden = 8028;

void Add(PointListS& points, const ODM::DbTechnicalPointRefC& point) {
  ODM::KeptPointC kept = point;
  const auto place = FindPlace(kept);
  if (!place || EXP::CommonFunctionsC::IsLevelStation(point)) return;  // that lies on a map of its own
  points.points.push_back(*place);
  points.sources.push_back(kept);
}
// Stands on each row in turn, and on the former one at the end.
void VisitRows(ABL::PointListIteratorC& rows, const std::function<void()>& visit) {
  const StringC current = rows.GetUniqueStr();
  if (rows.GetItemCount() == 0) return;
  rows.Reset();
  do {
    visit();
  } while (rows.Advance());
  rows.SearchUnique(current);
}
// Those that a filter hides only when the user wants them.
std::vector<ODM::DbTechnicalPointRefC> GetTicked(ABL::PointListIteratorC& rows) {
  std::vector<ODM::DbTechnicalPointRefC> shown;
  VisitRows(rows, [&] {
    if (rows.IsChecked()) shown.push_back(rows.GetPointRef());
  });
  const auto all = rows.GetChecked();
  const auto hidden = uint32_t(all.size() - shown.size());
  return hidden > 0 && GUI::Ask(MSG_Hidden, Text(M_SAU_HIDDEN_TICKS, hidden)) ? all : shown;
}
}

PointManagementController::PointManagementController(ODM::DbDatabaseC* job, size_t needed)
    : DataManagementControllerC(job, ABL::DMSettingsC(PAGES_PointsAndMap, OPTION_Ticks), true),
      m_job(job),
      m_needed(needed) {}

void PointManagementController::OnInitController() {
  DataManagementControllerC::OnInitController();
  SetTitle(Text(T_SAU_SELECT_POINTS));
  SetFunctionKey(GUI::FK5, HostText(HOST_All), this);
  GUI::ShowInfo(Text(I_OCC_SELECT_POINTS_FROM_MAP));
}

void PointManagementController::OnF5Pressed() {
  auto* rows = dynamic_cast<ABL::PointListIteratorC*>(GetModel()->GetListIterator());
  if (!QTN_ASSERT(rows)) return;
  // The reference station of a rover stands kilometres away: who wants it ticks it himself.
  const auto isNear = [&] {
    const ODM::DbTechnicalPointRefC point = rows->GetPointRef();
    return point.IsValid() && point->GetCoordinateClass() != SDI::PositionC::CC_Reference;
  };
  bool areAll = true;
  VisitRows(*rows, [&] { areAll = areAll && (rows->IsChecked() || !isNear()); });
  VisitRows(*rows, [&] { rows->SetChecked(!areAll && isNear()); });
  if (GSV::SelectionC* tapped = GetMapSelection()) tapped->Clear();
  SetFunctionKey(GUI::FK5, HostText(areAll ? HOST_All : HOST_None), this);
  RefreshFunctionKeys();
  const auto* page = dynamic_cast<const GUI::TableDialogC*>(GetTabbedDialog()->GetPage(0));
  if (auto* list = page ? dynamic_cast<GUI::ListDynCtrlC*>(page->GetTable()) : nullptr) list->Refresh(false);
}

// Several points that were tapped in the map count, else the ticks; a single one where nothing is ticked.
PointListS PointManagementController::Gather() {
  const GSV::SelectionC* tapped = GetMapSelection();
  auto* rows = dynamic_cast<ABL::PointListIteratorC*>(GetModel()->GetListIterator());
  const bool isTapped = tapped && tapped->GetQvbPointCount() > (rows && !rows->GetChecked().empty() ? 1 : 0);
  const auto ticked = rows && !isTapped ? GetTicked(*rows) : std::vector<ODM::DbTechnicalPointRefC>();
  PointListS points;
  points.name = StringC(m_job->GetJob()->GetName());
  ABL::TransactionManagerC guard(m_job);
  try {
    guard.Begin(false);
    for (int i = 0; isTapped && i < tapped->GetCount(GSV::OT_Point); ++i) {
      const GSV::ItemT item = tapped->GetItem(GSV::OT_Point, i);
      Add(points, item.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId()));
    }
    for (const auto& point : ticked) Add(points, point);
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
    return {};
  }
  return points;
}

void PointManagementController::OnF1Pressed() {
  m_selected = Gather();
  if (m_selected.points.size() >= m_needed) return static_cast<void>(Close(GUI::EC_KEY_CONT));
  Warn(MSG_TooFewPoints, Text(m_needed > 1 ? M_SAU_MINIMUM_3_POINTS : M_SAU_NO_POINTS));
}

bool HoldsChoiceOf(const ODM::DbDatabaseC* job, const GUI::ControllerC* page) {
  const auto* points = dynamic_cast<const PointManagementController*>(page);
  return points && points->GetJob() == job;
}
}

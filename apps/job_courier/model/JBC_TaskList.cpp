#include "model/JBC_TaskList.h"

#include "JBC_Texts.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "gui/Menu.h"
#include "model/JBC_TaskRecord.h"

namespace JBC {
namespace {
constexpr const char* DATA_MARKER = "PDS_PlotDesk.Web.Services";

bool ReadNumber(StringC text, double& value) {
  text.Trim(L" \t\r\n");
  return IO::ToNumber(text.ToUtf8(), value) && std::abs(value) <= ABLEx::FARTHEST;
}

const wchar_t* GetIcon(int status) {
  switch (status) {
    case TS_Open:
    case TS_Started:
      return L"TaskQvb.png";
    case TS_Staked:
      return L"TaskStaked.png";
    case TS_Rejected:
      return L"TaskRejected.png";
    case TS_Sent:
      return L"TaskSent.png";
    case TS_Changed:
      return L"TaskModified.png";
    default:
      return L"TaskNew.png";
  }
}
}

bool TaskListIterator::ReadTasks(std::istream& in) {
  SetNamespacePrefix({});
  const bool isRead = ReadXml(in);
  const std::string result = isRead ? FindTag("Get_Surveyor_TasksResult") : std::string(),
                    tasks = isRead ? FindTag("Tasks") : std::string();
  if (result.empty() || tasks.empty()) return Clear(), false;
  SetNamespacePrefix(GetNamespacePrefix(result, DATA_MARKER));
  const std::string number = QualifyName("Task_No");
  if (!SetKey(tasks, number)) return Clear(), false;
  SortBy(number, true);
  return true;
}

int TaskListIterator::GetStatus() const { return m_jobs ? m_jobs->GetRecord(GetTaskName()).status : int(TS_New); }
int TaskListIterator::GetStakedCount() const { return m_jobs ? m_jobs->GetRecord(GetTaskName()).stakedCount : 0; }

std::unique_ptr<GUIEx::PropertyTreeIteratorC> TaskListIterator::GetPointRows() const {
  return GetChildrens(QualifyName("Coordinates"), QualifyName("Point_ID"));
}
int TaskListIterator::GetPointCount() const { return GetPointRows()->GetItemCount(); }

bool TaskListIterator::GetPoints(std::vector<TaskPoint>& points, StringC& badPoint) const {
  const auto rows = GetPointRows();
  const auto get = [&](const char* name) { return rows->GetValueAt(QualifyName(name)); };
  std::map<StringC, std::pair<double, double>> places;
  for (int i = 0; i < rows->GetItemCount(); ++i, rows->Advance()) {
    TaskPoint point{.id = get("Point_ID"), .designCode = get("Point_Type"), .status = get("Status")};
    point.code = point.designCode;
    StringC height = get("Point_Z");
    height.Trim(L" \t\r\n");
    const bool isRead = !point.id.IsEmpty() && ReadNumber(get("Point_X"), point.design.easting) &&
                        ReadNumber(get("Point_Y"), point.design.northing) &&
                        (height.IsEmpty() || ReadNumber(height, point.design.height));
    // The outline of a plot may end with the corner that it began with, but no corner lies at two places.
    const std::pair place(point.design.easting, point.design.northing);
    if (!isRead || places.try_emplace(point.id, place).first->second != place) {
      badPoint = point.id.IsEmpty() ? StringC::Formatted(L"%d", i + 1) : point.id;
      return false;
    }
    points.push_back(std::move(point));
  }
  return true;
}

bool TaskListIterator::GetElementImage(StringC& url) const {
  url = GUI::GetAppResourceUrl(JBC_APP_ID, GetIcon(GetStatus()));
  return true;
}
}

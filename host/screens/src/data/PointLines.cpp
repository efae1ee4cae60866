#include "screens/PointLines.h"

#include "Lines.h"
#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "data/PageBox.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "measure/Setup.h"
#include "screens/ChosenPoint.h"
#include "screens/DataManagement.h"

namespace ABL {
namespace {
using namespace Screens;
using TBL::STP::SetupHelperC;
enum { DLG_List = 1 };

StringC IdText(uint32_t recordId) { return StringC(std::to_wstring(recordId)); }

std::unique_ptr<GUI::ControllerC> CreateStationPointList(std::unique_ptr<PointListIteratorC>);

// Points of one job, chosen in its data management.
class JobPointBoxC : public PointBoxC {
 public:
  void OfferMarks() { m_offersMarks = true; }
  JobPointBoxC(ODM::DbDatabaseC* job, const DMPointFilterSettingC& filter) : m_points(job, filter) {}
  PointListIteratorC& GetPoints() { return m_points; }
  ODM::DbTechnicalPointRefC GetPointRef() const override {
    const auto point = m_chosen.Find();
    return point.IsValid() ? point : m_chosen.FindTyped(GetSelectedStr());  // typed before it was measured
  }
  ODM::DbDatabaseC* GetJob() const override { return m_points.GetDatabase(); }
  bool SelectPoint(const ODM::DbTechnicalPointRefC& point) override {
    if (!point.IsValid()) return false;
    return point->GetDatabase() == GetJob() ? SetSelectedStr(IdText(point.GetUniqueId()), true)
                                            : ShowPoint(point->GetPointId());  // a mark of another job
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return &m_chosen; }
  std::unique_ptr<GUI::ControllerC> CreatePage() override {
    if (!GetJob()) return nullptr;
    auto points = std::make_unique<PointListIteratorC>(m_points);
    points->SearchUnique(IdText(GetPointRef().GetUniqueId()));  // a typed id may have got its point since
    if (m_offersMarks && !SetupHelperC::GetJobsOfMarks().empty()) return CreateStationPointList(std::move(points));
    return std::make_unique<DataManagementControllerC>(GetJob(), std::move(points));
  }
  void TakeFrom(GUI::ControllerC& page) override {
    auto* data = dynamic_cast<DataManagementControllerC*>(&page);
    if (data) SelectPoint(data->GetModel()->GetSelectedPoint());
  }

 private:
  PointListIteratorC m_points;
  ChosenPointC m_chosen{m_points};
  bool m_offersMarks = false;
};

[[maybe_unused]] const bool s_line =
    ControlFactoryContainerC::Instance()->Register(LINE_POINT_OF_JOB, HOST_Point, [](GUI::ModelC*) {
      auto* job = GetMeasJob();
      return std::make_unique<DataManagementPointCtrlC>(job);
    });
}

// The points of all control-data jobs. A name that several jobs hold stands there once for each, with the job's name.
class ControlPointIteratorC : public IndexedListIteratorC {
 public:
  explicit ControlPointIteratorC(const DMPointFilterSettingC& filter) : m_filter(filter) {
    for (ODM::DbDatabaseC* job : SetupHelperC::GetJobsOfMarks()) m_onJobChanged.Attach(job->GetSubject());
    Reload();
  }
  struct RowT {
    StringC Id, Text, JobName;
    ODM::DbDatabaseC* Job;
    ODM::DbTechnicalPointRefC Point;
  };
  static StringC NameWithJob(const StringC& id, const StringC& job) { return id + L" (" + job + L")"; }
  const RowT* GetRow() const { return IsEmpty() || IsNoneSelected() ? nullptr : &m_rows[size_t(GetIndex())]; }
  StringC FindText(const ODM::DbTechnicalPointRefC& point) const {  // several jobs may number a record alike
    ReloadWhenStale();
    const auto found = std::ranges::find(m_rows, point, &RowT::Point);
    return found == m_rows.end() ? StringC() : found->Text;
  }
  const StringC& GetElementStr() const override {
    static const StringC none;
    return IsEmpty() ? none : m_rows[size_t(GetIndex())].Text;
  }
  int GetItemCount() const override {
    ReloadWhenStale();
    return int(m_rows.size());
  }
  bool Search(const StringC& text, bool nearest) override {
    ReloadWhenStale();
    auto is = [&](const RowT& row) { return row.Id == text; };  // the id alone finds the first job's point
    auto found = std::find_if(m_rows.begin(), m_rows.end(), is);
    if (found == m_rows.end()) return IndexedListIteratorC::Search(text, nearest);
    SetIndex(int(found - m_rows.begin()));
    return true;
  }
  bool SearchUnique(const StringC& text, bool nearest) override { return IndexedListIteratorC::Search(text, nearest); }

 private:
  void Reload() {
    m_rows.clear();
    std::map<StringC, int> count;
    for (ODM::DbDatabaseC* job : SetupHelperC::GetJobsOfMarks()) {
      PointListIteratorC points(job, m_filter);
      for (bool more = !points.IsEmpty(); more; more = points.Advance()) {
        const StringC id = points.GetElementStr();
        ++count[id];
        m_rows.push_back({id, id, job->GetJob()->GetName(), job, points.GetPointRef()});
      }
    }
    for (RowT& row : m_rows) {
      if (count[row.Id] > 1) row.Text = NameWithJob(row.Id, row.JobName);
    }
  }
  // The current point stays current, also when it was deleted and typed anew.
  void ReloadAndStay() {
    if (m_rows.empty()) return Reload();
    const RowT former = m_rows[size_t(GetIndex())];
    Reload();
    auto now = std::ranges::find(m_rows, former.Point, &RowT::Point);
    const auto isAnew = [&](const RowT& row) { return row.Id == former.Id && row.Job == former.Job; };
    if (now == m_rows.end()) now = std::ranges::find_if(m_rows, isAnew);
    const bool isGone = now == m_rows.end();
    SetIndex(isGone ? GetIndex() : int(now - m_rows.begin()));
    if (isGone) SelectNone();
  }
  void ReloadWhenStale() const {
    if (std::exchange(m_isStale, false)) const_cast<ControlPointIteratorC*>(this)->ReloadAndStay();
  }
  DMPointFilterSettingC m_filter;
  std::vector<RowT> m_rows;
  mutable bool m_isStale = false;
  OBS::ObserverC m_onJobChanged{[this](int event, int) { m_isStale |= event == 1; }};  // anything
};

namespace {
class ControlPointListC : public GUI::ListDynCtrlC {
 public:
  enum { colName, colJob };
  ControlPointListC(std::shared_ptr<ControlPointIteratorC> points, std::function<void()> choose)
      : m_points(std::move(points)), m_onEvent([choose = std::move(choose)](int event, int) {
          if (event == GUI::CE_RowConfirmed) choose();
        }) {
    AddCol(HostText(HOST_PointId), colName);
    AddCol(HostText(HOST_Job), colJob);
    m_onEvent.Attach(GetSubject());
  }
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    const auto* point = m_points->GetRow();
    return point && row->SetItemText(colName, point->Id) && row->SetItemText(colJob, point->JobName);
  }
  GUI::ListIteratorC* GetIterator() override { return m_points.get(); }
  void InitIterator(GUI::ListIteratorC*) override {}

 private:
  std::shared_ptr<ControlPointIteratorC> m_points;
  OBS::ObserverC m_onEvent;
};

// The points of the measuring job, and on a page of their own the marks that it can get.
class StationPointListC : public DataManagementControllerC {
 public:
  explicit StationPointListC(std::unique_ptr<PointListIteratorC> points)
      : DataManagementControllerC(GetMeasJob(), std::move(points)) {}
  void OnInitController() override {
    DataManagementControllerC::OnInitController();
    if (m_page) return;
    auto page = std::make_unique<GUI::TableDialogC>();
    page->SetTable(std::make_unique<ControlPointListC>(m_marks, [this] { OnF1Pressed(); }));
    for (const int key : {GUI::FK2, GUI::FK3, GUI::FK4, GUI::SHFK5})  // they mean points of the job
      page->SetFunctionKey(key, {}, nullptr, false);
    const bool isControl = ControlDataC::Instance()->IsUsed();
    m_page = GetTabbedDialog()->InsertPage(1, std::move(page), Text(isControl ? TXT_ControlData : TXT_DataJob));
    if (GetModel()->GetListIterator()->IsEmpty() && !m_marks->IsEmpty()) GetTabbedDialog()->SetActivePage(1);
  }
  void OnF1Pressed() override {
    const auto* mark = GetTabbedDialog()->GetShownPage() == m_page ? m_marks->GetRow() : nullptr;
    if (mark) GetModel()->SetSelectedPoint(mark->Point);
    DataManagementControllerC::OnF1Pressed();
  }

 private:
  const std::shared_ptr<ControlPointIteratorC> m_marks =
      std::make_shared<ControlPointIteratorC>(DMPointFilterSettingC());
  GUI::BaseDialogC* m_page = nullptr;
};
std::unique_ptr<GUI::ControllerC> CreateStationPointList(std::unique_ptr<PointListIteratorC> points) {
  return std::make_unique<StationPointListC>(std::move(points));
}
}

class ControlPointBoxC : public PointBoxC {
 public:
  explicit ControlPointBoxC(const DMPointFilterSettingC& filter)
      : m_filter(filter), m_points(std::make_shared<ControlPointIteratorC>(filter)) {}
  ODM::DbTechnicalPointRefC GetPointRef() const override {
    if (m_other.IsValid() && GetSelectedStr() == NameWithJob(m_other)) return m_other;
    const auto* row = m_points->GetRow();
    return row ? row->Point : ODM::DbTechnicalPointRefC();
  }
  ODM::DbDatabaseC* GetJob() const override {
    const auto point = GetPointRef();
    return point.IsValid() ? point->GetDatabase() : ControlDataC::Instance()->GetControlJob();
  }
  bool SelectPoint(const ODM::DbTechnicalPointRefC& point) override {
    if (!point.IsValid()) return false;
    const StringC text = m_points->FindText(point);
    if (!text.IsEmpty()) return SetSelectedStr(text, true);
    m_other = point;  // tapped on a map, say; a control job may have one of the same id
    SetNoneSelected(true);
    SetText(NameWithJob(point));
    return true;
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return m_points.get(); }
  std::unique_ptr<GUI::ControllerC> CreatePage() override {
    auto page = std::make_unique<CdatPointSelectionListC>(m_filter);
    page->m_points->SearchUnique(page->m_points->FindText(GetPointRef()), false);  // where the line stands
    return page;
  }
  void TakeFrom(GUI::ControllerC& page) override {
    auto* list = dynamic_cast<CdatPointSelectionListC*>(&page);
    if (list) SelectPoint(list->GetSelectedPoint());
  }

 private:
  static StringC NameWithJob(const ODM::DbTechnicalPointRefC& point) {
    return ControlPointIteratorC::NameWithJob(point->GetPointId(), point->GetDatabase()->GetJob()->GetName());
  }
  DMPointFilterSettingC m_filter;
  std::shared_ptr<ControlPointIteratorC> m_points;
  ODM::DbTechnicalPointRefC m_other;  // of a job that is no control job
};

void PointSelectionCtrlC::SetBox(std::unique_ptr<PointBoxC> box) {
  m_box = SetInputCtrl(std::move(box), IC_ComboBoxDyn);
}
StringC PointSelectionCtrlC::GetPointId() const {
  const auto point = GetPointRef();
  return point.IsValid() ? point->GetPointId() : m_box ? m_box->GetSelectedStr() : StringC();
}
bool PointSelectionCtrlC::SetPointId(const StringC& id) { return m_box && m_box->ShowPoint(id); }
ODM::DbTechnicalPointRefC PointSelectionCtrlC::GetPointRef() const {
  return m_box && !m_box->IsNoneSelected() ? m_box->GetPointRef() : ODM::DbTechnicalPointRefC();
}
bool PointSelectionCtrlC::SetPointRef(const ODM::DbTechnicalPointRefC& point) {
  if (!m_box || point.IsValid()) return m_box && m_box->SelectPoint(point);
  if (IsEmpty() || GetPointRef().IsValid()) m_box->SetNoneSelected(true);  // else an id that no point has was typed
  return false;
}
ODM::DbDatabaseC* PointSelectionCtrlC::GetDatabase() const { return m_box ? m_box->GetJob() : nullptr; }
bool PointSelectionCtrlC::IsEmpty() const { return GetPointId().IsEmpty(); }

PointListIteratorC GetMarks(ODM::DbDatabaseC* job) {
  DMPointFilterSettingC known;
  known.SetClassMask(SDI::PositionC::CCF_Control);
  return {job, known};
}
bool IsBaseOfReceiver(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() && point->GetCoordinateClass() == SDI::PositionC::CC_Reference &&
         point->GetPosition().GetCoordinateSourcePos() != SDI::PositionC::CSRC_Entered;
}

namespace {
// The box shows the row that its iterator stands on once the row is selected by name.
bool Step(PointBoxC* box, const std::function<bool(GUI::ListIteratorC&)>& move) {
  if (!box) return false;
  box->GetSelectedStr();  // makes the rows
  GUI::ListIteratorC* rows = box->GetListIterator();
  return rows && !rows->IsEmpty() && move(*rows) && box->SetSelectedStr(StringC(rows->GetUniqueStr()), true);
}
}
bool PointSelectionCtrlC::StepForward() {
  return Step(m_box, [](auto& rows) {
    if (!rows.IsNoneSelected()) return rows.Advance();
    rows.SelectNone(false);  // the one in the place of a deleted point
    return true;
  });
}
bool PointSelectionCtrlC::StepBack() {
  return Step(m_box, [](auto& rows) { return rows.StepBack(); });
}
bool PointSelectionCtrlC::GoToFirst() {
  return Step(m_box, [](auto& rows) { return rows.Reset(), true; });
}
bool PointSelectionCtrlC::GoToLast() {
  return Step(m_box, [](auto& rows) { return rows.Reset(true), true; });
}
void PointSelectionCtrlC::Apply() {
  NotifyUser(GUI::CE_SelectionChanged);
  NotifyUser(GUI::CE_SelectionTaken);
}

DataManagementPointCtrlC::DataManagementPointCtrlC(ODM::DbDatabaseC* job, const DMPointFilterSettingC& filter) {
  SetBox(std::make_unique<JobPointBoxC>(job, filter));
}
void DataManagementPointCtrlC::SetDatabase(ODM::DbDatabaseC* job) {
  if (job == GetDatabase()) return;
  const StringC id = GetPointId();
  static_cast<JobPointBoxC*>(m_box)->GetPoints().SetDatabase(job);
  SetPointId(id);
}
void DataManagementPointCtrlC::SetFilter(const DMPointFilterSettingC& filter) {
  static_cast<JobPointBoxC*>(m_box)->GetPoints().SetFilter(filter);
}

StationPointCtrlC::StationPointCtrlC() : DataManagementPointCtrlC(GetMeasJob()) {
  static_cast<JobPointBoxC*>(m_box)->OfferMarks();
}

CdatPointSelectionCtrlC::CdatPointSelectionCtrlC(const DMPointFilterSettingC& filter) {
  SetBox(std::make_unique<ControlPointBoxC>(filter));
}

CdatPointSelectionListC::CdatPointSelectionListC(const DMPointFilterSettingC& filter)
    : m_points(std::make_shared<ControlPointIteratorC>(filter)) {}
CdatPointSelectionListC::~CdatPointSelectionListC() = default;
void CdatPointSelectionListC::OnInitController() {
  GUI::ControllerC::OnInitController();
  if (GetDialog(DLG_List)) return;
  SetTitle(HostText(HOST_Points));
  auto dialog = std::make_unique<GUI::TableDialogC>();
  dialog->SetTable(std::make_unique<ControlPointListC>(m_points, [this] { OnF1Pressed(); }));
  AddDialog(DLG_List, std::move(dialog));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
ODM::DbTechnicalPointRefC CdatPointSelectionListC::GetSelectedPoint() const {
  const auto* row = m_points->GetRow();
  return row ? row->Point : ODM::DbTechnicalPointRefC();
}
ODM::DbDatabaseC* CdatPointSelectionListC::GetDatabase() const {
  const auto* row = m_points->GetRow();
  return row ? row->Job : nullptr;
}
}

#include "brannlib/jobs/GUIEx_PointList.h"

#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "job/Features.h"
#include "measure/SurveyModel.h"
#include "screens/PointLines.h"

namespace GUIEx {
namespace {
enum { CTL_New = 1, CTL_Survey = 2 };
}

// ---- PointListController

PointListController::PointListController(ODM::DbDatabaseC* qvb, const ABL::DMSettingsC& settings)
    : m_job(qvb ? qvb : ABL::GetMeasJob()), m_settings(settings) {
  if (!QTN_ASSERT(!m_job.IsNull())) return;
  m_points = std::make_unique<PointListIterator>(m_job.Get(), settings.GetFilter());
  m_jobObserver.Attach(m_job->GetSubject());
}
PointListController::~PointListController() = default;
PointListIterator* PointListController::GetIterator() const { return m_points.get(); }

void PointListController::OnInitController() {
  if (m_points) {
    auto list = std::make_unique<ABL::PointListCtrlC>(m_job.Get(), m_points.get(), &m_settings);
    list->SetMultiSelect(true);
    m_list = list.get();
    m_listObserver.Attach(list->GetSubject());
    auto page = std::make_unique<GUI::TableDialogC>();
    page->SetTable(std::move(list));
    GetTabbedDialog()->AddPage(std::move(page), HostText(HOST_Points));
    m_list->Refresh(true);
    ShowKeys();
  }
  TabbedControllerC::OnInitController();
}

bool PointListController::IsAnyChecked() const {
  PointListIterator rows(*m_points);
  if (rows.IsEmpty()) return false;
  for (rows.Reset(); !rows.IsChecked();) {
    if (!rows.Advance()) return false;
  }
  return true;
}

void PointListController::ShowKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_New), this);
  if (m_job == ABL::GetMeasJob()) SetFunctionKey(GUI::FK3, HostText(HOST_Measure), this);
  SetFunctionKey(GUI::SHFK5, HostText(IsAnyChecked() ? HOST_None : HOST_All), this);
  RefreshFunctionKeys();
}

void PointListController::OnList(int event, int) {
  if (event == GUI::CE_RowChecked) ShowKeys();
}

void PointListController::OnJob(int event, int id) {
  if (event == 2) m_newPoint = static_cast<uint32_t>(id);
}

std::unique_ptr<PointListIterator> PointListController::CreateCheckedIterator() const {
  if (!m_points) return nullptr;
  ABL::DMPointFilterSettingC ticked;
  ticked.SetIds(nullptr);
  ticked.PassOverJobFilter();
  for (const auto& point : m_points->GetChecked()) ticked.AddId(point.GetUniqueId());
  return std::make_unique<PointListIterator>(m_job.Get(), ticked);
}

void PointListController::OnF1Pressed() { Close(GUI::EC_KEY_CONT, true); }

void PointListController::OnF2Pressed() {
  const auto model = MakePtr<ABL::DMPointNewModelC>(m_job.Get());
  m_newPoint = ODM::NULL_ID;
  if (AddController(CTL_New, std::make_unique<ABL::DMPointNewControllerC>(model.Get())))
    QTN_ASSERT(SetActiveController(CTL_New, IsActive()));
}

void PointListController::OnF3Pressed() {
  auto survey = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_MEASURE_TPS_POINTS);
  if (!QTN_ASSERT(survey)) return;
  if (auto* surveyModel = dynamic_cast<ABL::SurveyModelC*>(survey->GetModel()); QTN_ASSERT(surveyModel))
    surveyModel->SetOptions(surveyModel->GetOptions() | ABL::SO_OnePoint);
  m_newPoint = ODM::NULL_ID;
  if (AddController(CTL_Survey, std::move(survey))) QTN_ASSERT(SetActiveController(CTL_Survey, IsActive()));
}

void PointListController::OnSHF5Pressed() {
  if (!m_points || m_points->IsEmpty()) return;
  const bool tick = !IsAnyChecked();
  const StringC current = m_points->GetUniqueStr();
  m_points->Reset();
  do m_points->SetChecked(tick);
  while (m_points->Advance());
  m_points->SearchUnique(current);
  m_list->Refresh(false);
  ShowKeys();
}

void PointListController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_New && id != CTL_Survey) return;
  const auto point = m_job->Get<ODM::DbTechnicalPointC>(m_newPoint);
  if (result == GUI::EC_KEY_CONT && point.IsValid()) {
    m_points->Reload();
    if (m_points->Search(point->GetPointId(), false)) {  // its row may be that of a benchmark or of a mean
      m_points->SelectNone(false);
      m_points->SetChecked(true);
    }
  }
  m_list->Refresh(false);
  ShowKeys();
  RemoveController(id);
}

// ---- GsvDataManagementBinding

TechnicalPointRefCtrlI::~TechnicalPointRefCtrlI() = default;

namespace {
constexpr int FIRST_LINE_TAKES_TAPS = 1, FIRST_FOLLOWS_LAST = 2;

GUI::ListIteratorC* RowsOf(GUI::ComboLineCtrlC& line) {
  GUI::ComboBoxDynCtrlC* box = line.GetComboBoxDynInputCtrl();
  return box ? box->GetListIterator() : nullptr;
}

bool IsPointLine(GUI::ComboLineCtrlC& line) {
  GUI::ListIteratorC* rows = RowsOf(line);
  return dynamic_cast<ABL::PointListIteratorC*>(rows) || dynamic_cast<TechnicalPointRefCtrlI*>(rows) ||
         dynamic_cast<ABL::PointSelectionCtrlC*>(&line);
}

// What the line holds; kind OT_None for nothing.
GSV::ItemT ItemOf(GUI::ComboLineCtrlC& line) {
  if (line.IsEmpty()) return {};
  if (const auto* feature = dynamic_cast<ABL::DataManagementFeatureCtrlC*>(&line)) {
    const auto* rows = dynamic_cast<ABL::CommonDbListIteratorC*>(RowsOf(line));
    const auto ref = feature->GetFeatureRef();
    if (!rows || !ref.IsValid()) return {};
    const bool isLine = 1u << ref->GetFeatureKind() & ODM::DbFeatureC::LINES;
    return {rows->GetDatabase(), isLine ? GSV::OT_Line : GSV::OT_Area, ref.GetUniqueId()};
  }
  ODM::DbTechnicalPointRefC point;
  ODM::DbDatabaseC* job = nullptr;
  if (const auto* hostLine = dynamic_cast<ABL::PointSelectionCtrlC*>(&line)) {
    point = hostLine->GetPointRef(), job = hostLine->GetDatabase();
  } else if (const auto* own = dynamic_cast<TechnicalPointRefCtrlI*>(RowsOf(line))) {
    point = own->GetTechPointRef(), job = own->GetDatabase();
  } else if (const auto* rows = dynamic_cast<ABL::PointListIteratorC*>(RowsOf(line))) {
    point = rows->GetPointRef(), job = rows->GetDatabase();
  }
  return job && point.IsValid() ? GSV::ItemT(job, GSV::OT_Point, point.GetUniqueId()) : GSV::ItemT();
}

GSV::UniqueObjectIdT IdOf(const GSV::ItemT& item) {
  return {item.GetDatabase(), item.GetObjectType(), item.GetUniqueId()};
}

bool Assign(GUI::ComboLineCtrlC& line, const GSV::ItemT& item) {
  if (auto* feature = dynamic_cast<ABL::DataManagementFeatureCtrlC*>(&line)) return feature->AssignFromMap(item);
  if (item.GetObjectType() != GSV::OT_Point || !item.GetDatabase() || !IsPointLine(line)) return false;
  if (auto* hostLine = dynamic_cast<ABL::PointSelectionCtrlC*>(&line))
    return hostLine->SetPointRef(item.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId()));
  const auto* own = dynamic_cast<TechnicalPointRefCtrlI*>(RowsOf(line));
  const StringC unique = own ? own->GetUniqueStrOf(item) : StringC(std::to_wstring(item.GetUniqueId()));
  return line.GetComboBoxDynInputCtrl()->SetSelectedStr(unique, true);
}
}

void GsvDataManagementBinding::SetOption(int option) { m_flags |= 1u << option; }

void GsvDataManagementBinding::AddCtrl(GUI::ComboLineCtrlC* ctrl, const StringC& prompt) {
  if (!QTN_ASSERT(ctrl != NULL)) return;
  m_ctrls.push_back({ctrl, prompt});
  m_changed.Attach(ctrl->GetSubject());
}

void GsvDataManagementBinding::AttachGsv(GSV::GeospatialViewCtrlC* gsv) {
  if (!QTN_ASSERT(m_gsv == NULL) || !gsv) return;
  QTN_ASSERT(gsv->GetSelection()->GetMultiSelectionMode());
  m_gsv = gsv;
  m_shown.Attach(gsv->GetShownSubject());
  m_selection.Attach(gsv->GetSelection()->GetSubject());
  Refresh();
}

void GsvDataManagementBinding::OnCtrlEvent(int event, int) {
  if (event == GUI::CE_SelectionChanged) Refresh();
}

// The map shows the objects of all lines as selected, and nothing else.
void GsvDataManagementBinding::Refresh() {
  if (!m_gsv) return;
  m_selection.Enable(false);
  GSV::SelectionC& selection = *m_gsv->GetSelection();
  for (const auto kind : {GSV::OT_Point, GSV::OT_Line, GSV::OT_Area}) selection.Clear(kind);
  try {
    for (const EntryT& entry : m_ctrls) {
      const GSV::ItemT item = ItemOf(*entry.ctrl);
      if (item.GetObjectType() != GSV::OT_None) selection.Select(IdOf(item));
    }
  } catch (const ODM::DbErrorC& error) {
    UTLEx::ThisAppC::Log().Write(6, "DbError in %s[%d] %d - %.240s", QTN_UNIT, __LINE__, error.GetErrorCode(),
                                 error.what());
  }
  m_selection.Enable(true);
}

GsvDataManagementBinding::EntryT* GsvDataManagementBinding::GetTarget() {
  for (EntryT& entry : m_ctrls) {
    if (entry.ctrl->HasFocus()) return &entry;
  }
  if (!(m_flags & 1u << FIRST_LINE_TAKES_TAPS)) return nullptr;
  const auto first =
      std::find_if(m_ctrls.begin(), m_ctrls.end(), [](const EntryT& entry) { return entry.ctrl->SetFocus(); });
  return first == m_ctrls.end() ? nullptr : &*first;
}

void GsvDataManagementBinding::FocusNext(const EntryT& entry) {
  std::size_t next = static_cast<std::size_t>(&entry - m_ctrls.data()) + 1;
  if (m_flags & 1u << FIRST_FOLLOWS_LAST) next %= m_ctrls.size();
  if (next < m_ctrls.size() && m_ctrls[next].ctrl->SetFocus() && !m_ctrls[next].prompt.IsEmpty())
    GUI::ShowInfo(m_ctrls[next].prompt);
}

void GsvDataManagementBinding::OnGsvEvent(int, int kind) {
  if (kind != GSV::OT_Point && kind != GSV::OT_Line && kind != GSV::OT_Area) return;
  const auto type = static_cast<GSV::ObjectTypeT>(kind);
  const GSV::SelectionC& selection = *m_gsv->GetSelection();
  GSV::ItemT tapped;
  if (const int count = selection.GetCount(type); count > 0) tapped = selection.GetItem(type, count - 1);
  for (const EntryT& entry : m_ctrls) {  // a tap on what a line holds takes it out of the selection
    const GSV::ItemT held = ItemOf(*entry.ctrl);
    if (held.GetObjectType() == type && !selection.IsSelected(IdOf(held))) tapped = held;
  }
  EntryT* target = GetTarget();
  const bool taken = target && tapped.GetObjectType() != GSV::OT_None && Assign(*target->ctrl, tapped);
  Refresh();
  if (!taken) return;
  const EntryT entry = *target;
  FocusNext(*target);
  entry.ctrl->GetSubject().Notify(GUI::CE_SelectionChanged, entry.ctrl->GetId());
}
}

#include "points/SAU_Scans.h"

#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "design/Scan.h"
#include "gui/AppMgnt.h"
#include "gui/Layout.h"
#include "gui/ListCtrls.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"
#include "job/Media.h"
#include "measure/TblMeasurement.h"
#include "model/SAU_Messages.h"

namespace SAU {
namespace {
enum MessageT { MSG_NoScan = 8019, MSG_Unreadable = 8020, MSG_NothingMet = 8027, MSG_NoMemory = 8006 };
enum ScanStateT { SS_Defined = 1, SS_Measured = 2 };
constexpr unsigned BLOCK = 10000;

void VisitScans(ODM::DbDatabaseC& job, const std::function<void(const ODM::DbScanRefC&)>& visit) {
  for (const auto& record : ODM::DbScanExtentC(job).Select()) visit(record);
}
}

bool ReadScans(ODM::DbDatabaseC& job, const std::vector<uint32_t>& ids, size_t most, PointListS& points,
               uint64_t& total) try {
  std::vector<std::pair<StringC, SIO::SdbReaderC>> scans;
  total = 0;
  points = {};
  const auto fail = [](const StringC& scan) {
    Warn(MSG_Unreadable, Text(M_SAU_SCAN_UNREADABLE, scan));
    return false;
  };
  for (const uint32_t id : ids) {
    const auto scan = job.Get<ODM::DbScanC>(id);
    if (!scan.IsValid()) continue;
    auto& [name, reader] = scans.emplace_back(scan->GetName(), SIO::SdbReaderC());
    uint64_t count = 0;
    if (reader.Open(StringC::FromPath(SIO::GetScanPath(job, *scan))) != SIO::RC_OK ||
        reader.GetNumberOfPoints(count) != SIO::RC_OK)
      return fail(name);
    total += count;
    points.name += (points.name.IsEmpty() ? StringC() : StringC(L",")) + name;
  }
  const uint64_t wanted = std::min<uint64_t>(total, most);
  points.points.reserve(wanted);

  GUIEx::ProgressDialog dialog;
  dialog.SetCaption(Text(L_SAU_READING_POINTS, total));
  dialog.ShowCancelKey();
  GUIEx::ProgressManager progress(&dialog);
  progress.SetMaximum(total);
  uint64_t index = 0;
  std::vector<SIO::SdbPointC> block;
  for (auto& [name, reader] : scans) {
    for (SIO::SdbBlockIteratorC at(reader, BLOCK); at.IsValid(); at.Next()) {
      block.clear();
      SIO::SdbPointModifierC modifier;
      SIO::VectorBasedPointIteratorC<SIO::SdbPointC, SIO::SdbPointModifierC> to(block, modifier);
      uint64_t count = 0;
      if (reader.ReadPoints(at, to, count) != SIO::RC_OK) return fail(name);
      for (uint64_t i = 0; i < count; ++i, ++index) {  // an even choice, to the last one
        if ((index + 1) * wanted / total > index * wanted / total)
          points.points.push_back({block[i].X, block[i].Y, block[i].Z});
      }
      if (!progress.Add(count)) return false;
    }
  }
  return true;
} catch (const std::bad_alloc&) {
  Warn(MSG_NoMemory, Text(M_SAU_ERR_NO_ENOUGH_RAM_FOR_CLOUD));
  return false;
}

// --- scans of the job

namespace {
enum ColumnT { COL_Name, COL_Points, COL_Date };
}

ScanManagementController::ScanManagementController(ODM::DbDatabaseC* job, const std::vector<uint32_t>& ticked)
    : m_job(job) {
  SetTitle(Text(T_SAU_SELECT_SCANS));
  auto page = std::make_unique<GUI::TableDialogC>();
  m_list = page->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
  m_list->AddCol(Text(MD_SAU_SCAN_NAME), COL_Name);
  m_list->AddCol(Text(P_SAU_CALC_POINTS), COL_Points);
  m_list->AddCol(HostText(HOST_Date), COL_Date);
  m_list->AddColSelection(COL_Name, COL_Points, COL_Date);
  m_list->SetCheckable(true);
  VisitScans(*job, [&](const ODM::DbScanRefC& scan) {
    const int id = int(scan.GetUniqueId());
    m_list->AddRow(id);
    m_list->SetCellText(COL_Name, id, scan->GetName());
    m_list->SetCellText(COL_Points, id, StringC(std::to_wstring(scan->GetPointCount())));
    m_list->SetCellText(COL_Date, id, GUI::Date2String(scan->GetTime()));
    m_list->SetRowChecked(id, std::find(ticked.begin(), ticked.end(), scan.GetUniqueId()) != ticked.end());
  });
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

std::vector<uint32_t> ScanManagementController::GetScans() const {
  std::vector<uint32_t> ids;
  VisitScans(*m_job, [&](const ODM::DbScanRefC& scan) {
    if (m_list->IsRowChecked(int(scan.GetUniqueId())) && scan->GetPointCount() > 0) ids.push_back(scan.GetUniqueId());
  });
  return ids;
}

void ScanManagementController::OnF1Pressed() {
  if (!GetScans().empty()) return static_cast<void>(Close(GUI::EC_KEY_CONT));
  Warn(MSG_NoScan, Text(M_SAU_SELECT_SCAN));
}

// --- a scan measured now

namespace {
void RemoveScan(ODM::DbDatabaseC& job, ODM::DbScanRefC scan) {
  std::error_code error;
  if (!scan->GetScanDataFileName().IsEmpty()) std::filesystem::remove(SIO::GetScanPath(job, *scan), error);
  ABL::WriteToJob(&job, [&scan] { return scan.Delete(), true; });
}
}

ScanMeasController::ScanMeasController(ODM::DbDatabaseC* job) : m_job(job) {
  SetTitle(Text(P_SAU_REF_SRC_SCAN_MEAS));
  auto page = std::make_unique<GUI::StandardDialogC>();
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_SAU_SCAN_MEAS));
  AddDialog(1, std::move(page), true);
  m_closed.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
}

bool ScanMeasController::IsOffered() {
  const auto command = ABL::CommandFactoryContainerC::Instance()->CreateCommandObject(ABL::CMD_DEFINE_SCAN);
  return command && command->CanExecute();
}

bool ScanMeasController::Start(int command) {
  const auto object = ABL::CommandFactoryContainerC::Instance()->CreateCommandObject(command);
  m_isRunning = object && object->CanExecute() && object->Execute();
  return m_isRunning;
}

void ScanMeasController::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  VisitScans(*m_job, [&](const ODM::DbScanRefC& scan) { m_before = std::max(m_before, scan.GetUniqueId()); });
  if (m_isRunning || Start(ABL::CMD_DEFINE_SCAN)) return;
  TBL::MeasurementC::CheckSensor(true);  // it says what is missing
  Close(GUI::EC_KEY_ESC);
}

int ScanMeasController::FindScan() {
  int state = 0;
  m_scan = m_before;  // by their order, not by the clock: that may have been set back
  VisitScans(*m_job, [&](const ODM::DbScanRefC& scan) {
    if (scan.GetUniqueId() > m_scan) m_scan = scan.GetUniqueId(), state = scan->GetState();
  });
  return state;
}

void ScanMeasController::OnCommandClosed(int, int command) {
  if (!m_isRunning || (command != ABL::CMD_DEFINE_SCAN && command != ABL::CMD_MEASURE_SCAN)) return;
  const int state = FindScan();
  const auto scan = m_job->Get<ODM::DbScanC>(m_scan);
  if (state == SS_Measured && scan->GetPointCount() > 0) return static_cast<void>(Close(GUI::EC_KEY_CONT));
  if (command == ABL::CMD_DEFINE_SCAN && state == SS_Defined && Start(ABL::CMD_MEASURE_SCAN)) return;
  m_isRunning = false;
  if (state != 0) RemoveScan(*m_job, scan);
  if (state == SS_Measured) Warn(MSG_NothingMet, Text(M_SAU_SCAN_MET_NOTHING));
  Close(GUI::EC_KEY_ESC);
}
}

#include <fstream>

#include "app/Helpers.h"
#include "base/HostTexts.h"
#include "brannlib/survey/points/ABLEx_PointImport.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "job/Filters.h"
#include "measure/SurveyModel.h"

namespace ABLEx {
namespace {
constexpr int LINES_PER_GUARD = 500;
constexpr int64_t SPACE_NEEDED = 500 * 1024;
}

PointImportI::~PointImportI() = default;
std::vector<PointImportI::ChoiceT> PointImportI::GetChoices() const { return {}; }
void PointImportI::SetChoice(int, int) {}
void PointImportI::OnFinished(ODM::DbDatabaseC&) {}
void PointImportI::ReadSettings(CPI::ArchiveC*) {}
void PointImportI::WriteSettings(CPI::ArchiveC*) {}

bool PointImportI::ClaimId(const StringC& id) {
  if (id.IsEmpty() || id.GetLength() > ABL::PointIdModelC::MAX_ID || !m_ids.insert(id.str()).second) return false;
  m_claimed = id.str();
  return true;
}

PointImportRunC::PointImportRunC(PointImportI& import, ODM::DbDatabaseC& job, ABL::AppSystemInfoC::eDevicesT device)
    : m_import(import), m_job(job), m_device(device) {}
int PointImportRunC::GetReadCount() const { return m_read; }
const std::vector<int>& PointImportRunC::GetRejectedLines() const { return m_rejected; }
const StringC& PointImportRunC::GetError() const { return m_error; }

bool PointImportRunC::HasSpace() const {
  const int64_t free = ABL::AppSystemInfoC::GetFreeSpace(m_device);
  return free < 0 || free >= SPACE_NEEDED;
}

void PointImportRunC::CollectIds() {
  m_import.m_ids.clear();
  ODM::DbTechPointCoordinateClassFilterC control(SDI::PositionC::CCF_Control);
  ODM::DbTechnicalPointFilterListC filters{&control};
  for (const auto& record : ODM::DbTechnicalPointExtentC(m_job).Select(&filters))
    m_import.m_ids.insert(record->GetPointId().str());
}

ImportResultT PointImportRunC::Run(const std::filesystem::path& path, const PointImportI::FormatT& format) {
  std::error_code error;
  const uint64_t size = std::filesystem::is_regular_file(path, error) ? std::filesystem::file_size(path, error) : 0;
  std::ifstream file(path, std::ios::binary);
  if (error || !file || !std::filesystem::is_regular_file(path, error)) return IMPORT_NoFile;
  if (size == 0) return IMPORT_EmptyFile;
  if (!HasSpace()) return IMPORT_NoSpace;
  try {
    CollectIds();
    const ImportResultT result = ReadLines(file, format, size);
    m_import.OnFinished(m_job);
    return result;
  } catch (const ODM::DbErrorC& problem) {
    m_error = problem.GetText();
    return IMPORT_Failed;
  }
}

// A line that is rejected leaves nothing behind, whatever was written of it.
bool PointImportRunC::TakeLine(const IO::TextRecordC& record, int format) {
  m_import.m_claimed.clear();
  ODM::DbTransactionC line(&m_job);
  line.Begin();
  if (m_import.Take(record, format, m_job)) {
    line.Commit();
    return true;
  }
  m_import.m_ids.erase(m_import.m_claimed);
  return false;
}

ImportResultT PointImportRunC::ReadLines(std::istream& file, const PointImportI::FormatT& format, uint64_t size) {
  GUI::ProgressDialogC progress;
  progress.SetText(m_import.GetText(PointImportI::TXT_Progress));
  progress.ShowCancelKey(true);
  ODM::DbTransactionC guard(&m_job);
  guard.Begin();
  uint64_t done = 0;
  int number = 0, inGuard = 0, taken = 0;
  const auto commit = [&] {
    guard.Commit();
    m_read += std::exchange(taken, 0);
    inGuard = 0;
  };
  for (std::string line; std::getline(file, line);) {
    done += line.size() + 1;
    progress.SetProgress(int(done * 100 / std::max(done, size)));
    const bool isAborted = progress.IsAborted();
    if (isAborted || inGuard == LINES_PER_GUARD) {  // the question never stands over an open guard
      commit();
      if (isAborted) {
        progress.Reset();
        const StringC question = m_import.GetText(PointImportI::TXT_AskCancel);
        if (GUI::Ask(0, question)) return IMPORT_Cancelled;
        progress.SetText(m_import.GetText(PointImportI::TXT_Progress));
        progress.ShowCancelKey(true);
      }
      if (!HasSpace()) return IMPORT_NoSpace;
      guard.Begin();
    }
    if (number++ == 0 && line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);
    if (line.ends_with('\r')) line.pop_back();
    const bool isBlank = line.find_first_not_of(" \t") == std::string::npos;
    if (number <= format.Text.headerLines || isBlank) continue;
    ++inGuard;
    if (TakeLine(IO::TextRecordC(line, format.Text), format.Id))
      ++taken;
    else
      m_rejected.push_back(number);
  }
  commit();
  if (!file.bad()) return IMPORT_Done;
  m_error = HostText(HOST_FileNotWritten);
  return IMPORT_Failed;
}
}

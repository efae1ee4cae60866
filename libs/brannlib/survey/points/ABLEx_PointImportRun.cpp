#include "app/Dependents.h"
#include "app/Helpers.h"
#include "brannlib/survey/points/ABLEx_PointImport.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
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
int PointImportI::GetStandardFormat() const { return GetFormats().front().Id; }
std::vector<PointImportI::ChoiceT> PointImportI::GetChoices() const { return {}; }
void PointImportI::SetChoice(int, int) {}
bool PointImportI::Fits(const IO::TextRecordC&, int) const { return true; }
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
  try {
    IO::StreamReaderC file(StringC::FromPath(path));
    file.Open();
    if (file.GetSize() == 0) return IMPORT_EmptyFile;
    if (!HasSpace()) return IMPORT_NoSpace;
    CollectIds();
    ImportResultT result = IMPORT_Done;
    ABL::TellWhatStays([&] { result = ReadLines(file, format); });
    m_import.OnFinished(m_job);
    return result;
  } catch (const IO::IOException&) {
    return IMPORT_NoFile;
  } catch (const ODM::DbErrorC& problem) {
    m_error = problem.GetText();
    return IMPORT_Failed;
  }
}

bool PointImportRunC::IsNear(const StringC& id) const {
  const auto point = m_job.FindTechnicalPoint(id, SDI::PositionC::CCF_Control);
  return point.IsNull() || IsPossible(point->GetPosition());
}

// A line that is rejected leaves nothing behind, whatever was written of it.
bool PointImportRunC::TakeLine(const IO::TextRecordC& record, int format) {
  m_import.m_claimed.clear();
  ODM::DbTransactionC line(&m_job);
  line.Begin();
  if (m_import.Take(record, format, m_job) && IsNear(StringC(m_import.m_claimed))) {
    line.Commit();
    return true;
  }
  m_import.m_ids.erase(m_import.m_claimed);
  return false;
}

ImportResultT PointImportRunC::ReadLines(IO::StreamReaderC& file, const PointImportI::FormatT& format) {
  GUI::ProgressDialogC progress;
  progress.SetText(m_import.GetText(PointImportI::TXT_Progress));
  progress.ShowCancelKey(true);
  ODM::DbTransactionC guard(&m_job);
  guard.Begin();
  bool isReadable = true;
  const auto next = [&]() -> const char* {
    try {
      return file.ReadLine();
    } catch (const IO::IOException&) {  // what was read before stays
      isReadable = false;
      return nullptr;
    }
  };
  int number = 0, inGuard = 0, taken = 0;
  const auto commit = [&] {
    guard.Commit();
    m_read += std::exchange(taken, 0);
    inGuard = 0;
  };
  while (const char* text = next()) {
    const std::string_view line(text);
    progress.SetProgress(int(file.GetPosition() * 100 / file.GetSize()));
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
    ++number;
    const bool isBlank = line.find_first_not_of(" \t") == line.npos;
    if (number <= format.Text.headerLines || isBlank) continue;
    ++inGuard;
    if (TakeLine(IO::TextRecordC(line, format.Text), format.Id))
      ++taken;
    else
      m_rejected.push_back(number);
  }
  commit();
  return isReadable ? IMPORT_Done : IMPORT_NoFile;
}
}

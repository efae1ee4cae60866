#include "PTS_Converter.h"

#include "PTS_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "design/Scan.h"
#include "export/run/EXP_Failure.h"
#include "gui/Message.h"
#include "job/Media.h"
#include "job/Transaction.h"

namespace PTS {
namespace {
constexpr uint64_t BYTES_PER_POINT = 54, POINTS_PER_FLUSH = 300000;
constexpr int DECIMALS = 4;
}

void PTSConverterC::Reset() {
  BaseConverterC::Reset();
  m_pointsToWrite = m_pointsWritten = 0;
  m_damaged.Empty();
}

void PTSConverterC::ChooseScans() {
  m_overwriteAll = m_skipAll = false;
  m_scans = GetAllScans();
  for (ScanT& scan : m_scans) scan.isKept = !AskOverwrite(scan.target);
}

StringC PTSConverterC::GetClosingText() {
  const StringC text =
      Text(M_PTS_EXPORT_COMPLETED_INFO, std::to_string(m_roExportConfig.GetDataInfo().GetFurtherCount()));
  return m_damaged.IsEmpty() ? text : Text(M_PTS_DAMAGED, m_damaged) + L"\n" + text;
}

EXP::ResultT PTSConverterC::CountElements() { return EXP::RC_Ok; }

EXP::ResultT PTSConverterC::ExportData() {
  for (const ScanT& scan : m_scans) m_pointsToWrite += scan.isKept ? 0 : scan.points;
  if (const EXP::ResultT result = CheckSpace(m_pointsToWrite * BYTES_PER_POINT); result != EXP::RC_Ok) return result;
  for (const ScanT& scan : m_scans) {
    if (scan.isKept)
      GetOutput().AddFinished(scan.target);
    else if (const EXP::ResultT result = WritePts(scan); result != EXP::RC_Ok)
      return result;
  }
  return EXP::RC_Ok;
}

std::vector<PTSConverterC::ScanT> PTSConverterC::GetAllScans() const {
  ODM::DbDatabaseC& job = *m_roExportConfig.GetJobDataBase();
  const std::filesystem::path target = m_roExportConfig.GetOutputPathPlusFileName().ToPath();
  std::vector<ScanT> all;
  std::set<StringC> taken;  // cards ignore case
  ODM::DbTransactionC transaction(&job);
  transaction.Begin(false);
  for (const auto& scan : ODM::DbScanExtentC(job).Select()) {
    const StringC file = IO::Path::GetFileName(scan->GetScanDataFileName());
    if (file.IsEmpty()) continue;  // defined, not measured
    StringC stem = scan->GetName().IsEmpty() ? IO::Path::GetFileNameWithoutExtension(file) : scan->GetName();
    stem.ReplaceInvalidFileChars();
    StringC name = stem, lower;
    for (unsigned number = 2;; ++number) {
      (lower = name).MakeLower();
      if (taken.insert(lower).second) break;
      name.Format(L"%s(%u)", stem, number);
    }
    all.push_back({name, SIO::GetScanPath(job, *scan), target / (name + L".pts").ToPath(), scan->GetPointCount()});
  }
  return all;
}

bool PTSConverterC::AskOverwrite(const std::filesystem::path& file) {
  constexpr int EXISTS = 8004;
  std::error_code error;
  if (m_overwriteAll || !std::filesystem::exists(file, error)) return true;
  if (m_skipAll) return false;
  GUI::MessageDialogC question;
  const StringC text = Text(M_PTS_FILES_EXISTS, StringC::FromPath(file.filename()), HostText(HOST_YesToAll),
                            HostText(HOST_Yes), HostText(HOST_NoToAll), HostText(HOST_No));
  question.SetType(GUI::MessageDialogC::MT_Question, EXISTS);
  question.SetText(text);
  question.SetFunctionKey(GUI::FK3, HostText(HOST_YesToAll), nullptr);
  question.SetFunctionKey(GUI::FK4, HostText(HOST_Yes), nullptr);
  question.SetFunctionKey(GUI::FK5, HostText(HOST_NoToAll), nullptr);
  question.SetFunctionKey(GUI::FK6, HostText(HOST_No), nullptr);
  const int answer = question.DoModal();
  m_overwriteAll = answer == GUI::FK3;
  m_skipAll = answer == GUI::FK5;
  return m_overwriteAll || answer == GUI::FK4;
}

EXP::ResultT PTSConverterC::WritePts(const ScanT& scan) {
  const StringC folder = m_roExportConfig.GetOutputPath();
  EXP::ResultT stopped = EXP::RC_Ok;
  ODM::DbTransactionC transaction(m_roExportConfig.GetJobDataBase());
  transaction.Begin(false);
  const auto step = [&](uint64_t written) {
    const uint64_t all = std::max<uint64_t>(1, m_pointsToWrite);
    SetProgress(unsigned(std::min<uint64_t>(99, (m_pointsWritten + written) * 100 / all)), 0);
    if (written % POINTS_PER_FLUSH == 0) GetOutput().Flush();
    stopped = EXP::GetFreeSpace(folder) < EXP::SPACE_MARGIN ? EXP::ResultT(EXP::RC_NoSpace) : CheckProgress();
    return stopped == EXP::RC_Ok;
  };
  const SIO::ResultT result = SIO::WritePts(scan.source, NewFile(scan.target), DECIMALS, step);
  m_pointsWritten += scan.points;
  if (result == SIO::RC_Stopped) return stopped;
  if (result == SIO::RC_Write) return EXP::GetFileFailure(folder);
  if (result != SIO::RC_OK) m_damaged += (m_damaged.IsEmpty() ? StringC() : StringC(L", ")) + scan.name;
  if (result != SIO::RC_OK && result != SIO::RC_Read) return EXP::RC_Ok;  // nothing was written
  if (!GetOutput().Commit()) return EXP::GetFileFailure(folder);
  m_roExportConfig.GetDataInfo().IncrementFurtherCount();
  return EXP::RC_Ok;
}

bool PTSConverterC::WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) { return true; }
bool PTSConverterC::WriteLine(const ODM::DbFeatureRefC&) { return true; }
bool PTSConverterC::WriteArea(const ODM::DbFeatureRefC&) { return true; }
}

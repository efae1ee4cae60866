#include "files/VIZ_ExchangeFiles.h"

#include "app/AppSystemInfo.h"
#include "base/Log.h"
#include "brannlib/files/IO_Files.h"
#include "files/VIZ_Relations.h"
#include "gui/Message.h"
#include "job/Filters.h"

namespace VIZ {
namespace {
constexpr int STANDS_ALONE = 2;

bool HasPoints(ODM::DbDatabaseC& job, int instrument, unsigned classes) {
  ODM::DbTechPointStatusFilterC status(0, ODM::DbTechnicalPointC::TS_Deleted);
  ODM::DbTechPointSensorFilterC sensor(instrument);
  ODM::DbTechPointCoordinateClassFilterC coordinateClass(classes);
  const ODM::DbTechnicalPointFilterListC filters{&status, &sensor, &coordinateClass};
  return ODM::DbTechnicalPointExtentC(job).Exists(&filters);
}
bool HasRelations(ODM::DbDatabaseC& job) {
  ODM::DbGenericResultNameFilterC named(GeometricalRelationsAccessorC::RECORD_NAME, STANDS_ALONE);
  const ODM::DbGenericResultFilterListC filters{&named};
  return ODM::DbGenericResultExtentC(job).Exists(&filters);
}

// They have no observation for the one file, and no earth-centred place for the other.
std::vector<StringC> GetHiddenTpsPoints(ODM::DbDatabaseC& job) {
  ODM::DbApplicationTypeFilterC hidden{10162, 10164, 10166};
  const ODM::DbApplicationFilterListC filters{&hidden};
  std::vector<StringC> ids;
  ODM::HiddenPointS found;
  for (const auto& run : ODM::DbApplicationExtentC(job).Select(&filters))
    if (ODM::ReadHiddenPoint(run, found) && found.point.IsValid() &&
        !(found.point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted))
      ids.push_back(found.point->GetPointId());
  return ids;
}

StringC GetFolder() {
  using SystemT = ABL::AppSystemInfoC;
  return IO::Utils::GetFolderPath(SystemT::Instance()->GetJobDevice(SystemT::JM_MeasJob), IO::F_Data);
}

// What has to be said, in one box.
class NoticesC {
 public:
  template <class... A>
  void Add(TextTokenT text, const A&... args) {
    m_text += (m_text.IsEmpty() ? StringC() : StringC(L"\n\n")) + Text(text, args...);
  }
  void AddList(TextTokenT text, const StringC& file, const std::vector<StringC>& names) {
    if (!names.empty()) Add(text, file, Join(names));
  }
  static StringC Join(const std::vector<StringC>& names) {
    constexpr size_t most = 20;
    StringC list;
    for (size_t i = 0; i < std::min(names.size(), most); ++i) list += (i ? StringC(L", ") : StringC()) + names[i];
    return names.size() > most ? list + StringC::Formatted(L" ... (%d)", names.size()) : list;
  }
  void Show() const {
    if (!m_text.IsEmpty()) GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, m_text);
  }

 private:
  StringC m_text;
};
}

bool WriteExchangeFiles(const ConfigModelC& owner, bool areRenewed) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!QTN_ASSERT(job)) return false;
  const StringC name = job->GetJob()->GetName();
  const StringC folder = GetFolder();
  NoticesC notices;
  bool isWhole = true;
  try {
    const bool tps = HasPoints(*job, SDI::PositionC::IG_TPS, SDI::PositionC::CCF_Measured) || HasRelations(*job);
    const bool gps = HasPoints(*job, SDI::PositionC::IG_GPS, SDI::PositionC::CCF_All);
    if (!IO::Path::IsValidFileName(name) && (tps || gps)) {
      notices.Add(M_VIZ_JOB_NAME, name);
      notices.Show();
      return false;
    }
    if (tps || gps)
      GUI::ShowInfo(Text(!gps   ? I_VIZ_GENERATING_TPS_FILE
                         : !tps ? I_VIZ_GENERATING_GPS_FILE
                                : I_VIZ_GENERATING_ASCII_FILES));
    const auto write = [&](const wchar_t* suffix, const std::function<FileReportS(const StringC&)>& make) {
      const StringC file = name + suffix;
      try {
        const FileReportS report = make(IO::Path::Combine(folder, file));
        notices.AddList(M_VIZ_LEFT_OUT, file, report.leftOut);
        notices.AddList(M_VIZ_NOT_PLACED, file, report.notPlaced);
        notices.AddList(M_VIZ_RENAMED, file, report.renamed);
      } catch (const std::exception& error) {  // of the job or of the file
        LOG::ChannelC::Get("VIZ_Vireo").Write(LOG::Error, "%s: %s", file, error.what());
        notices.Add(M_VIZ_FILE_FAILED, file);
        isWhole = false;
      }
    };
    if (tps) write(TPS_FILE_SUFFIX, [&](const StringC& path) { return WriteTpsFile(*job, owner, path); });
    if (gps) write(GPS_FILE_SUFFIX, [&](const StringC& path) { return WriteGpsFile(*job, path); });
    if (const auto hidden = GetHiddenTpsPoints(*job); !hidden.empty())
      notices.Add(M_VIZ_TPS_HIDDEN, NoticesC::Join(hidden));
  } catch (const ODM::DbErrorC& error) {
    notices.Add(M_VIZ_FILE_FAILED, name);
    LOG::ChannelC::Get("VIZ_Vireo").Write(LOG::Error, "%s", error.what());
    isWhole = false;
  }
  if (!areRenewed || !isWhole) notices.Show();
  return isWhole;
}

namespace {
std::vector<StringC> FindExchangeFiles() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  std::vector<StringC> files;
  for (const wchar_t* suffix : {TPS_FILE_SUFFIX, GPS_FILE_SUFFIX})
    if (job) files.push_back(IO::Path::Combine(GetFolder(), job->GetJob()->GetName() + suffix));
  std::erase_if(files, [](const StringC& file) { return !IO::File::Exists(file); });
  return files;
}
}

bool HasExchangeFiles() { return !FindExchangeFiles().empty(); }
bool AreExchangeFilesOutdated() {
  const std::vector<StringC> files = FindExchangeFiles();
  return std::ranges::any_of(files, [](const StringC& file) {
    return IO::File::GetLastWriteTime(file) <
           IO::File::GetLastWriteTime(StringC::FromPath(ABL::GetMeasJob()->GetInfo().GetPath()));
  });
}
}

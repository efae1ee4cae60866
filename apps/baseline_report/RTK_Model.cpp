#include "RTK_Model.h"

#include "RTK_Texts.h"
#include "brannlib/files/IO_Files.h"

namespace RTK {
namespace {
constexpr unsigned CONFIG_VERSION = 4;
}

ReportConfigModelC::ReportConfigModelC()
    : BaseConfigModelC(RTK_APP_ID, CONFIG_VERSION, JM_RTK_APP_NAME, EXP::EF_Points) {
  for (StringC* text : {&m_antenna, &m_antennaSerial, &m_user, &m_surveyor, &m_obsInterval}) Keep(*text);
  Keep(m_formats, F_Ascii, F_Ascii | F_Html);
  Keep(  // device and folder once more
      [this](CPI::ArchiveC* archive) {
        uint16_t device = 0, folder = 0;
        if (archive && archive->Read(device)) SetExportDevice(ABL::AppSystemInfoC::eDevicesT(device));
        if (archive && archive->Read(folder)) SetOutputFolderType(EXP::Export2DeviceDirectoryT(folder));
      },
      [this](CPI::ArchiveC& archive) {
        archive.Write(uint16_t(GetExportDevice()));
        archive.Write(uint16_t(GetOutputFolderType()));
      });
}

ReportModelC::ReportModelC() { SetConfigModel(new ReportConfigModelC); }
ReportConfigModelC* ReportModelC::GetReportConfig() const {
  return dynamic_cast<ReportConfigModelC*>(GetConfigModel());
}

StringC ReportModelC::GetFileExtension() const {
  const ReportConfigModelC* config = GetReportConfig();
  if (!QTN_ASSERT(config)) return {};
  return config->GetFormats() & ReportConfigModelC::F_Ascii ? L"txt" : L"html";
}
unsigned ReportModelC::GetApplicationId() const { return RTK_APP_ID; }

StringC ReportModelC::ComposeHtmlFilename() const {
  return IO::Path::GetFileNameWithoutExtension(GetOutputFileName()) + L".html";
}
StringC ReportModelC::ComposePathHtmlFile() const {
  return IO::Path::Combine(IO::Path::GetDirectoryName(GetOutputPathPlusFileName()), ComposeHtmlFilename());
}
}

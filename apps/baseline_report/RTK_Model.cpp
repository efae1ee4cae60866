#include "RTK_Model.h"

#include "RTK_Texts.h"
#include "brannlib/files/IO_Files.h"

namespace RTK {
namespace {
constexpr unsigned CONFIG_VERSION = 4;
}

AsgConfigModelC::AsgConfigModelC() : BaseConfigModelC(RTK_APP_ID, CONFIG_VERSION, JM_RTK_APP_NAME, EXP::EF_Points) {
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

AsgModelC::AsgModelC() { SetConfigModel(new AsgConfigModelC); }
AsgConfigModelC* AsgModelC::GetAsgConfig() const { return dynamic_cast<AsgConfigModelC*>(GetConfigModel()); }

StringC AsgModelC::GetFileExtension() const {
  const AsgConfigModelC* config = GetAsgConfig();
  if (!QTN_ASSERT(config)) return {};
  return config->GetFormats() & AsgConfigModelC::F_Ascii ? L"txt" : L"html";
}
unsigned AsgModelC::GetApplicationId() const { return RTK_APP_ID; }

StringC AsgModelC::ComposeHtmlFilename() const {
  return IO::Path::GetFileNameWithoutExtension(GetOutputFileName()) + L".html";
}
StringC AsgModelC::ComposePathHtmlFile() const {
  return IO::Path::Combine(IO::Path::GetDirectoryName(GetOutputPathPlusFileName()), ComposeHtmlFilename());
}
}

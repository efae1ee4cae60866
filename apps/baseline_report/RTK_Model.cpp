#include "RTK_Model.h"

#include "RTK_Texts.h"
#include "brannlib/files/IO_Files.h"

namespace RTK {
namespace {
constexpr unsigned c_ConfigVersion = 4;
}

AsgConfigModelC::AsgConfigModelC() : BaseConfigModelC(RTK_APP_ID, c_ConfigVersion, JM_RTK_APP_NAME, EXP::EF_Points) {}

void AsgConfigModelC::SetDefaults() {
  BaseConfigModelC::SetDefaults();
  m_formats = F_Ascii;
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

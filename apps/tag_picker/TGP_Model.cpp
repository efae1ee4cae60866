#include "TGP_Model.h"

#include "TGP_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "gui/Message.h"

namespace TGP {
namespace {
constexpr const wchar_t* DEFAULT_FILE = L"code.ocf";
}

StringC TGPModelC::GetPathToFile() const {
  if (!m_config->useDefaultFile) return m_config->GetPathToFile();
  const StringC folder = IO::Utils::GetFolderPath(ABL::AppSystemInfoC::GetDefaultDevice(), IO::F_Codes);
  const StringC path = folder.IsEmpty() ? StringC() : IO::Path::Combine(folder, DEFAULT_FILE);
  return IO::File::Exists(path) ? path : StringC();
}

bool TGPModelC::ReadCodeFile() {
  if (codeFile.Read(GetPathToFile()) != FE_None) return false;
  if (m_config->useDefaultFile) {  // the settings propose the file in use
    m_config->device = ABL::AppSystemInfoC::GetDefaultDevice();
    m_config->fileName = DEFAULT_FILE;
  }
  return true;
}

void TGPModelC::ShowFileError() const {
  const int error = codeFile.GetError();
  GUI::ShowMessage(GUI::MessageDialogC::MT_Question, 8000 + error, Text(TextTokenT(int(M_TGP_ERR1) + error - 1)));
}
}

#include "report/SAU_XmlFile.h"

#include "SAU_Texts.h"
#include "gui/Progress.h"
#include "model/SAU_Messages.h"

namespace SAU {
bool WriteXmlFile(const StringC& name, const char* root, const std::function<void(IO::XmlStreamWriterC&)>& write) try {
  const StringC path = IO::Path::Combine(IO::Utils::GetSpecialFolderPath(IO::F_Data), name);
  if (IO::File::Exists(path) && !GUI::Ask(HOST_AskOverwrite, HostText(HOST_AskOverwrite, name))) return false;
  const GUI::BusyC busy;
  IO::XmlStreamWriterC writer(path);
  writer.WriteHeader().StartElement(root);
  write(writer);
  writer.Close();
  return true;
} catch (const IO::IOException&) {
  constexpr int MSG_NotWritten = 8007;
  Warn(MSG_NotWritten, Text(M_SAU_FILE_NOT_WRITTEN));
  return false;
}
}

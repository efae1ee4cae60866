#include "report/SAU_XmlFile.h"

#include "SAU_Texts.h"
#include "gui/Message.h"
#include "gui/Progress.h"

namespace SAU {
bool WriteXmlFile(const StringC& name, const char* root, const std::function<void(IO::XmlStreamWriterC&)>& write) try {
  const StringC path = IO::Path::Combine(IO::Utils::GetSpecialFolderPath(IO::F_Data), name);
  if (IO::File::Exists(path) &&
      !GUI::Ask(HOST_AskOverwrite, StringC::Formatted(HostText(HOST_AskOverwrite).c_str(), name)))
    return false;
  const GUI::BusyC busy;
  IO::XmlStreamWriterC writer(path);
  writer.WriteHeader().StartElement(root);
  write(writer);
  writer.Close();
  return true;
} catch (const IO::IOException&) {
  constexpr int MSG_NotWritten = 8007;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NotWritten, Text(M_SAU_FILE_NOT_WRITTEN));
  return false;
}
}

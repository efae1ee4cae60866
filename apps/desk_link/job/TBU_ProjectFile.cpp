#include "job/TBU_ProjectFile.h"

#include <fstream>

#include "TBU_Texts.h"
#include "app/AppSystemInfo.h"
#include "base/SafeFile.h"
#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "protocol/TBU_ProjectXml.h"

namespace TBU {
namespace {
constexpr const wchar_t *TEMPLATE = L"Template.tbp", *EXTENSION = L".tbp";
constexpr int MSG_NewProject = 8011, MSG_NoProject = 8012;
using BoxT = GUI::MessageDialogC;
}

StringC GetJobFolder(ODM::DbDatabaseC& job) { return job.GetPath() + job.GetJob()->GetSubFolder(); }

StringC FindProjectFile(ODM::DbDatabaseC& job) {
  const StringC folder = GetJobFolder(job),
                own = folder + StringC::FromUtf8(job.GetInfo().GetDatabaseName()) + EXTENSION;
  if (IO::File::Exists(own)) return own;
  if (job.GetJob()->GetSubFolder().IsEmpty()) return {};  // jobs of older programs share one folder
  const auto files = IO::Directory::GetFiles(folder, StringC(L"*") + EXTENSION);
  return files.empty() ? StringC() : files.front();
}

StringC GetJobProjectFile() {
  auto* jobs = ABL::AppSystemInfoC::Instance();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job) return {};
  const StringC known = FindProjectFile(*job), path = known.IsEmpty() ? GetJobFolder(*job) : known;
  if (!IO::FitsWindows1252(path)) {  // the link has no other letters
    GUI::ShowMessage(BoxT::MT_Error, MSG_NoProject, Text(M_TBU_OTHER_LETTERS, path));
    return {};
  }
  if (!known.IsEmpty()) return known;
  StringC text = Text(M_TBU_TEMPLATE_COPY_CONFIRMATION, job->GetJob()->GetName(), TEMPLATE);
  if (!GUI::Ask(MSG_NewProject, text)) return {};
  StringC source = IO::Path::Combine(
      IO::Utils::GetFolderPath(jobs->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob), IO::F_Data), TEMPLATE);
  if (!IO::File::Exists(source)) source = GUI::GetAppResourceUrl(TBU_APP_ID, TEMPLATE);  // the user has none of his own
  const StringC target = GetJobFolder(*job) + StringC::FromUtf8(job->GetInfo().GetDatabaseName()) + EXTENSION;
  if (IO::File::Copy(source, target) && ModifyInternalProjectName(target, job->GetJob()->GetName())) return target;
  IO::File::Delete(target);
  text.Format(Text(M_TBU_TEMPLATE_TBP_MISSING), TEMPLATE);
  GUI::ShowMessage(BoxT::MT_Error, MSG_NoProject, text);
  return {};
}

// Only the name is replaced: all else in the file is Tabuloplan's.
bool ModifyInternalProjectName(const StringC& file, const StringC& name) {
  const auto project = XmlC::FromFile(file);
  if (!project || project->GetTag() != "TABULOFeldProjekt" || !project->Find("Konfiguration/Attribute/PROJEKTNAME"))
    return false;
  std::string text = BSS::ReadFile(file.ToPath()).value_or("");
  const std::string tag = "PROJEKTNAME", end = "</" + tag + ">";
  const size_t parent = text.find("<Attribute", text.find("<Konfiguration")), begin = text.find("<" + tag, parent),
               close = text.find('>', begin);
  if (close == std::string::npos) return false;  // written in letters of two bytes
  const std::string element = "<" + tag + ">" + EscapeXml(name).ToUtf8() + end;
  if (text[close - 1] == '/') {
    text.replace(begin, close + 1 - begin, element);
  } else {
    const size_t stop = text.find(end, close);
    if (stop == std::string::npos) return false;
    text.replace(begin, stop + end.size() - begin, element);
  }
  IO::ReplaceFileC fresh(file);
  std::ofstream stream(fresh.GetPath().ToPath(), std::ios::binary);
  stream << text;
  stream.close();
  return stream && fresh.Commit();
}
}

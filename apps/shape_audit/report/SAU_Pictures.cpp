#include "report/SAU_Pictures.h"

#include "SAU_Texts.h"
#include "base/SafeFile.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "brannlib/run/UTLEx_Space.h"
#include "export/run/EXP_Images.h"
#include "job/Filters.h"
#include "job/Media.h"
#include "model/SAU_Messages.h"

namespace SAU {
std::vector<PictureS> GetPictures(ODM::DbDatabaseC& job, double since) {
  const auto folder = ODM::GetPictureFolder(job);
  std::vector<std::pair<double, PictureS>> found;
  for (const auto& picture : ODM::DbImgImageExtentC(job).Select()) {
    if (picture->GetTime() < since) continue;
    const auto path = folder / EXP::ImageHandleBaseC::GetFileName(*picture).ToPath();
    if (std::filesystem::is_regular_file(path) && BSS::LiesIn(path, folder.parent_path()))  // a link may lead elsewhere
      found.push_back({picture->GetTime(),
                       {StringC::FromPath(path), picture->GetName(), picture->GetWidth(), picture->GetHeight()}});
  }
  std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  std::vector<PictureS> pictures;
  for (auto& [time, picture] : found) pictures.push_back(std::move(picture));
  return pictures;
}

bool CopyPictures(const std::vector<PictureS>& pictures, const StringC& folder) {
  if (pictures.empty()) return true;
  uint64_t size = 0;
  for (const PictureS& picture : pictures) size += IO::File::GetSize(picture.path);
  const auto fail = [](const StringC& what) {
    Warn(8007, HostText(HOST_ExportFailed, what));
    return false;
  };
  if (!IO::Directory::CreateDirectory(folder)) return fail(folder);
  if (!UTLEx::CmdCheckFreeSpace(folder, size, true).Execute()) return false;
  GUIEx::ProgressDialog dialog;
  dialog.SetCaption(HostText(HOST_CopyingPictures));
  GUIEx::ProgressManager progress(&dialog);
  progress.SetMaximum(pictures.size());
  for (const PictureS& picture : pictures) {
    const StringC name = IO::Path::GetFileName(picture.path);
    if (!IO::File::Copy(picture.path, IO::Path::Combine(folder, name), true)) return fail(name);
    progress.Increment();
  }
  return true;
}
}

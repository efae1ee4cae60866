#pragma once
#include "app/JobHelper.h"

namespace SAU {
// A picture of the job, and its file.
struct PictureS {
  StringC path, description;
  int width, height;  // 0: not known
};
// Those taken since then, the oldest first. Without a file they are left out.
std::vector<PictureS> GetPictures(ODM::DbDatabaseC&, double since);
// With progress. False: the user knows why.
bool CopyPictures(const std::vector<PictureS>&, const StringC& folder);
}

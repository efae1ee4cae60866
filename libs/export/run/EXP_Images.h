#pragma once
#include "base/Std.h"
#include "export/run/EXP_BaseDataInfo.h"
#include "export/run/EXP_OutputSet.h"
#include "job/Features.h"
#include "job/Points.h"
#include "records/Media.h"

namespace EXP {
// Files that are to be copied beside an export. One that stands there already, with the same size and time, is not
// copied again.
class FileCopyC {
 public:
  // The name is below the target folder; a second file of the same name is passed over. False: the source is missing.
  bool Add(const std::filesystem::path& source, const std::filesystem::path& name);
  uint64_t GetTotalSize() const;  // bytes
  std::vector<std::filesystem::path> GetNames() const;
  // How many stand there now; -1: the user has cancelled.
  int Copy(const std::filesystem::path& target, ProgressI*) const;

 private:
  struct FileT {
    std::filesystem::path source;
    uint64_t size;
  };

  std::map<std::filesystem::path, FileT> m_files;
};

// Pictures of a job that are to be copied beside an export.
class ImageHandleBaseC : public FileCopyC {
 public:
  virtual ~ImageHandleBaseC();
  // Starts anew with the pictures of this job. False: it is not open.
  virtual bool Init(ODM::DbDatabaseC*) = 0;
  // A single one; false: its file is missing.
  bool Add(const SDI::ImgImageC&);
  // Its file, "IMG_0042.jpg": one plain name, whatever the job says.
  static StringC GetFileName(const SDI::ImgImageC&);

 protected:
  bool Open(ODM::DbDatabaseC*);
  bool Add(const SDI::ImgImageC&, const std::filesystem::path& folder);  // below the target

 private:
  friend class ImagePagesC;
  std::filesystem::path m_source;
};

// All pictures of the job, side by side.
class ImageHandleC : public ImageHandleBaseC {
 public:
  bool Init(ODM::DbDatabaseC*) override;
};

// The groups of pictures, each in a folder of its name.
class ImageGroupHandleC : public ImageHandleBaseC {
 public:
  bool Init(ODM::DbDatabaseC*) override;
};

// Pages for a browser that show the pictures of a point, line or area, and the link to each page.
class ImagePagesC {
 public:
  // The pages go to a folder below that of the output. False: the job is not open.
  bool Open(ODM::DbDatabaseC&, OutputSetC&, const std::filesystem::path& outputFolder, const StringC& pageFolder);

  // The link from the output folder, "Img/P_12_4711.html"; empty: there are no pictures. A point has those of all its
  // positions.
  StringC WritePointPage(const ODM::DbTechnicalPointRefC&);
  StringC WriteFeaturePage(const ODM::DbFeatureRefC&);

  // Those on the pages, which are to be copied into the folder of the pages.
  ImageHandleC& GetImages();

 private:
  using OwnerT = std::pair<int, uint32_t>;  // kind and id
  StringC WritePage(const char* kind, const StringC& title, uint32_t id, const OwnerT&);
  ODM::DbDatabaseC* m_job = nullptr;
  OutputSetC* m_output = nullptr;
  std::filesystem::path m_folder;
  StringC m_pageFolder;
  ImageHandleC m_images;
  std::map<OwnerT, std::vector<uint32_t>> m_pictures;
};
}

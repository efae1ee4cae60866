#pragma once
#include "base/Std.h"
#include "export/run/EXP_BaseDataInfo.h"
#include "export/run/EXP_OutputSet.h"
#include "job/Features.h"
#include "job/Points.h"
#include "records/Media.h"

namespace EXP {
// what the lists below have in common
class FileCopyC {
 public:
  // name: below the target. False when the source is missing
  bool Add(const std::filesystem::path& source, const std::filesystem::path& name);
  uint64_t GetTotalSize() const;
  int Copy(const std::filesystem::path& target, ProgressI*) const;

 private:
  struct FileT {
    std::filesystem::path source;
    uint64_t size;
  };

  std::map<std::filesystem::path, FileT> m_files;
};

// files to copy beside an export, each once
class ImageHandleBaseC {
 public:
  virtual ~ImageHandleBaseC();
  virtual bool Init(ODM::DbDatabaseC*) = 0;                   // finds the job's folder and collects
  uint64_t GetTotalSize() const;                              // bytes
  int Copy(const std::filesystem::path& target, ProgressI*);  // files really copied; -1 cancelled
  bool Add(const SDI::ImgImageC&);                            // a single one; false when its file is missing
  static StringC GetFileName(const SDI::ImgImageC&);          // "IMG_0042.jpg": one plain name, whatever the job says

 protected:
  // the latter below the target
  bool Open(ODM::DbDatabaseC*);
  bool Add(const SDI::ImgImageC&, const std::filesystem::path& folder);

 private:
  friend class ImagePagesC;
  std::filesystem::path m_source;
  FileCopyC m_files;
};

// all pictures
class ImageHandleC : public ImageHandleBaseC {
 public:
  bool Init(ODM::DbDatabaseC*) override;
};

// last: <group>/<file>
class ImageGroupHandleC : public ImageHandleBaseC {
 public:
  bool Init(ODM::DbDatabaseC*) override;
};

// an HTML page for each point, line and area with pictures. Also SHP::ImagesToHtmlC, WritePointPage of the
// DXF writer
class ImagePagesC {
 public:
  // writes "styles.css". Also Reset + SetOutputFolder
  bool Open(ODM::DbDatabaseC&, OutputSetC&, const std::filesystem::path& outputFolder, const StringC& pageFolder);
  // link relative to the output folder, "Img/P_12_4711.html"; empty: no pictures
  StringC WritePointPage(const ODM::DbTechnicalPointRefC&);
  StringC WriteFeaturePage(const ODM::DbFeatureRefC&);  // "F_<name>_<id>.html"
  ImageHandleC& GetImages();                            // those on the pages, for size and copy

 private:
  StringC WritePage(const char* kind, const StringC& title, uint32_t id, int ownerKind);
  ODM::DbDatabaseC* m_job = nullptr;
  OutputSetC* m_output = nullptr;
  std::filesystem::path m_folder;
  StringC m_pageFolder;
  ImageHandleC m_images;
};
}

namespace EXP {
class ScanCopyListC {
 public:
  void Add(const std::filesystem::path&);
  uint64_t GetTotalSize() const;
  int Copy(const std::filesystem::path& target, ProgressI*);

 private:
  // by their file names
  FileCopyC m_files;
};
}

#pragma once
#include "base/Std.h"
#include "export/run/EXP_BaseDataInfo.h"
#include "export/run/EXP_OutputSet.h"
#include "records/Media.h"
#include "job/Features.h"
#include "job/Points.h"

namespace EXP {
class FileCopyC {                                // what the lists below have in common
 public:
  bool Add(const std::filesystem::path& source, const std::filesystem::path& name);            // name: below the target. False when the source is missing
  uint64_t GetTotalSize() const;  int Copy(const std::filesystem::path& target, ProgressI*) const;

 private:
  struct FileT { std::filesystem::path source;  uint64_t size; };
  std::map<std::filesystem::path, FileT> m_files;
};

class ImageHandleBaseC {                         // files to copy beside an export, each once
 public: virtual ~ImageHandleBaseC();
  virtual bool Init(ODM::DbDatabaseC*) = 0;      // finds the job's folder and collects
  uint64_t GetTotalSize() const;                 // bytes
  int Copy(const std::filesystem::path& target, ProgressI*);   // files really copied; -1 cancelled
  bool Add(const SDI::ImgImageC&);               // a single one; false when its file is missing
  static StringC GetFileName(const SDI::ImgImageC&);           // "IMG_0042.jpg": one plain name, whatever the job says

 protected:
  bool Open(ODM::DbDatabaseC*);  bool Add(const SDI::ImgImageC&, const std::filesystem::path& folder);   // the latter below the target

 private:
  friend class ImagePagesC;
  std::filesystem::path m_source;  FileCopyC m_files;
};
class ImageHandleC : public ImageHandleBaseC { public: bool Init(ODM::DbDatabaseC*) override; };           // all pictures
class ImageGroupHandleC : public ImageHandleBaseC { public: bool Init(ODM::DbDatabaseC*) override; };      // last: <group>/<file>
class ImagePagesC {                              // an HTML page for each point, line and area with pictures. Also SHP::ImagesToHtmlC, WritePointPage of the DXF writer
 public:
  bool Open(ODM::DbDatabaseC&, OutputSetC&, const std::filesystem::path& outputFolder, const StringC& pageFolder);  // writes "styles.css". Also Reset + SetOutputFolder
  StringC WritePointPage(const ODM::DbTechnicalPointRefC&);    // link relative to the output folder, "Img/P_12_4711.html"; empty: no pictures
  StringC WriteFeaturePage(const ODM::DbFeatureRefC&);         // "F_<name>_<id>.html"
  ImageHandleC& GetImages();                     // those on the pages, for size and copy

 private:
  StringC WritePage(const char* kind, const StringC& title, uint32_t id, int ownerKind);
  ODM::DbDatabaseC* m_job = nullptr;  OutputSetC* m_output = nullptr;  std::filesystem::path m_folder;  StringC m_pageFolder;  ImageHandleC m_images;
};
}

namespace EXP {
class ScanCopyListC { public: void Add(const std::filesystem::path&);  uint64_t GetTotalSize() const;  int Copy(const std::filesystem::path& target, ProgressI*);
 private: FileCopyC m_files; };  // by their file names
}

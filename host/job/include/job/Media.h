#pragma once
#include "base/Std.h"
#include "job/Records.h"
#include "records/Media.h"

// The job keeps names and links; the files lie in its folder.
namespace ODM {
std::filesystem::path GetPictureFolder(DbDatabaseC&);

// A picture. The time of the record is the picture's.
class DbImgImageC : public DbObjectC, public SDI::ImgImageC {
 public:
  StringC GetFileName() const { return ImgImageC::GetFileName(); }
  void SetFileName(const StringC& v) {
    Touch();
    ImgImageC::SetFileName(v);
  }

  double GetTime() const { return ImgImageC::GetTime(); }
  void SetTime(double v) {
    DbObjectC::SetTime(v);
    ImgImageC::SetTime(v);
  }

  void SetFileKind(int v) {
    Touch();
    ImgImageC::SetFileKind(v);
  }

  void SetName(const StringC& v) {
    Touch();
    ImgImageC::SetName(v);
  }

  void SetHzDirection(double v) {
    Touch();
    ImgImageC::SetHzDirection(v);
  }

  void SetFlag(int v) {
    Touch();
    ImgImageC::SetFlag(v);
  }

  void SetSize(int width, int height) {
    Touch();
    ImgImageC::SetSize(width, height);
  }

  void SetImage(const SDI::ImgImageC&);  // all of it
  std::filesystem::path GetFile() const;

  DbTPSInstrumentSetupRefC GetInstrumentSetup() const;
  void SetInstrumentSetup(const DbTPSInstrumentSetupRefC&);

  DbApplicationRefC GetApplication() const;
  void SetApplication(const DbApplicationRefC&);

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_setup = 0, m_application = 0;
};

// Links a picture to a point, line or area; it goes with either.
class DbImgImageInstanceC : public DbObjectC {
 public:
  enum OwnerKindT { IOT_POINT = 1, IOT_FEATURE = 2 };

  DbImgImageRefC GetImage() const;
  void SetImage(const DbImgImageRefC&);

  int GetOwnerKind() const { return m_ownerKind; }

  uint32_t GetOwnerId() const { return m_owner; }

  void SetOwner(const DbTechnicalPointRefC&);
  void SetOwner(const DbFeatureRefC&);

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_image = 0, m_owner = 0;
  int m_ownerKind = 0;
};

// Pictures that belong together.
class DbImgImageGroupC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  // deleted images are left out
  std::vector<DbImgImageRefC> GetImages() const;
  void SetImages(const std::vector<DbImgImageRefC>&);

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
  std::vector<std::byte> m_images;
};

// A scan; its points lie in a file (design/Scan.h).
class DbScanC : public DbObjectC, public SDI::ScanC {
 public:
  StringC GetName() const { return ScanC::GetName(); }
  void SetName(const StringC& v) {
    Touch();
    ScanC::SetName(v);
  }

  double GetTime() const { return ScanC::GetTime(); }
  void SetTime(double v) {
    DbObjectC::SetTime(v);
    ScanC::SetTime(v);
  }

  void SetState(int v) {
    Touch();
    ScanC::SetState(v);
  }

  void SetPointCount(uint32_t v) {
    Touch();
    ScanC::SetPointCount(v);
  }

  void SetScanDataFilePath(const StringC& v) {
    Touch();
    ScanC::SetScanDataFilePath(v);
  }

  void SetScanDataFileName(const StringC& v) {
    Touch();
    ScanC::SetScanDataFileName(v);
  }

 private:
  void Visit(ColumnsC&) override;
};

// A file that belongs to the job.
class DbAttachmentC : public DbObjectC {
 public:
  enum KindT { AK_File = 1 };

  static constexpr int MAX_NAME_SIZE = 16;

  int GetKind() const { return m_kind; }
  void SetKind(int v) { Change(m_kind, v); }

  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  // below the job's folder
  StringC GetPath() const { return m_path; }
  void SetPath(const StringC& v) { Change(m_path, v); }

 private:
  void Visit(ColumnsC&) override;
  int m_kind = AK_File;
  StringC m_name, m_path;
};
}

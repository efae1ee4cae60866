#include "job/Media.h"

#include "Core.h"
#include "job/Features.h"
#include "job/Measurement.h"
#include "job/Points.h"

namespace ODM {
void DbImgImageC::Visit(ColumnsC& v) {
  ImgImageC::Visit(v);
  v.Link("setup", m_setup), v.Link("application", m_application);
}
std::filesystem::path GetPictureFolder(DbDatabaseC& job) {
  return (job.GetPath() + job.GetJob()->GetSubFolder()).ToPath() / "Images";
}
std::filesystem::path DbImgImageC::GetFile() const {
  return GetPictureFolder(*GetDatabase()) / (GetFileName() + StringC(ExtensionOf(GetFileKind()))).ToPath().filename();
}
VIREO_LINK(DbImgImageC, InstrumentSetup, DbTPSInstrumentSetupC, m_setup)
VIREO_LINK(DbImgImageC, Application, DbApplicationC, m_application)
void DbImgImageC::SetImage(const SDI::ImgImageC& image) {
  DbObjectC::SetTime(image.GetTime());
  static_cast<SDI::ImgImageC&>(*this) = image;
}

void DbImgImageInstanceC::Visit(ColumnsC& v) {
  v.Owner("image", m_image), v.Owner("owner", m_owner), v("owner_kind", m_ownerKind);
}
VIREO_LINK(DbImgImageInstanceC, Image, DbImgImageC, m_image)
void DbImgImageInstanceC::SetOwner(const DbTechnicalPointRefC& owner) {
  SetLink(m_owner, owner), m_ownerKind = IOT_POINT;
}
void DbImgImageInstanceC::SetOwner(const DbFeatureRefC& owner) { SetLink(m_owner, owner), m_ownerKind = IOT_FEATURE; }

void DbImgImageGroupC::Visit(ColumnsC& v) { v("name", m_name), v("images", m_images); }
std::vector<DbImgImageRefC> DbImgImageGroupC::GetImages() const {
  std::vector<DbImgImageRefC> images;
  for (const uint32_t id : UnpackNumbers<uint32_t>(m_images))
    if (const DbImgImageRefC image = Link<DbImgImageC>(id); !image.IsNull()) images.push_back(image);
  return images;
}
void DbImgImageGroupC::SetImages(const std::vector<DbImgImageRefC>& images) {
  std::vector<uint32_t> ids;
  for (const DbImgImageRefC& image : images) SetLink(ids.emplace_back(), image);
  Change(m_images, PackNumbers(ids));
}

void DbScanC::Visit(ColumnsC& v) { ScanC::Visit(v); }

void DbAttachmentC::Visit(ColumnsC& v) { v("kind", m_kind), v("name", m_name), v("path", m_path); }
}

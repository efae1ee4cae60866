#include "resection/WZD_Images.h"

#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Transaction.h"

namespace WZD {
void DbImageCollection::AppendAll(const DbImageCollection& other) {
  const std::vector<ODM::DbImgImageRefC> added = other.m_images;  // it may be this one
  m_images.insert(m_images.end(), added.begin(), added.end());
}

bool DbImageCollection::DeleteAll() {
  const auto images = std::exchange(m_images, {});
  ODM::DbTransactionC transaction;
  try {
    transaction.Begin();
    for (ODM::DbImgImageRefC image : images)
      if (image.IsValid()) image.Delete();
    transaction.Commit();
    return true;
  } catch (const ODM::DbErrorC& error) {
    UTLEx::ThisAppC::Log().Write(LOG::Info, "Error when deleting images: %s", error.what());
    transaction.HandleError(error);
    return false;
  }
}

int BaseLinkImageHandler::OnLinkImage(SDI::ImgImageC&) { return 0; }
int BaseLinkImageHandler::OnAutoLinkImage(SDI::ImgImageC&) { return 0; }

int AutoCaptureLinkImageHandler::OnAutoLinkImage(SDI::ImgImageC& image) {
  image.SetFlag(1);
  image.SetName(L"AutoResection");
  UTLEx::ThisAppC::Log().Write(LOG::Info, "Autocaptured image.");
  return 0;
}
}

#include "resection/WZD_Images.h"

#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Transaction.h"

namespace WZD {
void DbImageCollection::AppendAll(const DbImageCollection& other) {
  const std::vector<ODM::DbImgImageRefC> added = other.m_images;  // it may be this one
  m_images.insert(m_images.end(), added.begin(), added.end());
}

std::unique_ptr<GUI::ListIteratorC> DbImageCollection::CreateIterator() {
  struct NameT : StringC {
    explicit NameT(const ODM::DbImgImageRefC& image) : StringC(image.IsValid() ? image->GetFileName() : StringC()) {}
  };
  auto rows = std::make_unique<GUIEx::VectorListIterator<ODM::DbImgImageRefC, NameT>>(&m_images);
  if (Count() > 0) rows->Reset();
  return rows;
}

bool DbImageCollection::DeleteAll() {
  const auto images = std::exchange(m_images, {});
  std::vector<std::filesystem::path> files;
  ODM::DbTransactionC transaction;
  try {
    transaction.Begin();
    for (ODM::DbImgImageRefC image : images) {
      if (!image.IsValid()) continue;
      files.push_back(image->GetFile());
      image.Delete();
    }
    transaction.Commit();
    std::error_code ignored;
    for (const auto& file : files) std::filesystem::remove(file, ignored);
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

#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"
#include "job/Features.h"
#include "job/Media.h"
#include "measure/Business.h"

namespace WZD {
// Image records of the job that wait for their station.
class DbImageCollection {
 public:
  void Append(const ODM::DbImgImageRefC& v) { m_images.push_back(v); }

  void AppendAll(const DbImageCollection&);

  void Clear() { m_images.clear(); }

  size_t Count() const { return m_images.size(); }

  const std::vector<ODM::DbImgImageRefC>& GetAll() const { return m_images; }

  // Records and files, in one transaction. The list is empty afterwards in any case.
  bool DeleteAll();
  std::unique_ptr<GUI::ListIteratorC> CreateIterator();  // by file name; the list must outlive it

 private:
  std::vector<ODM::DbImgImageRefC> m_images;
};

// Links no picture to anything.
class BaseLinkImageHandler : public ABL::LinkImageHandlerI {
 public:
  int OnLinkImage(SDI::ImgImageC&) override, OnAutoLinkImage(SDI::ImgImageC&) override;
};

// Marks pictures that are taken by themselves during a resection.
class AutoCaptureLinkImageHandler : public BaseLinkImageHandler {
 public:
  int OnAutoLinkImage(SDI::ImgImageC&) override;
};
}

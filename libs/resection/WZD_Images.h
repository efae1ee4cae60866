#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"
#include "job/Features.h"
#include "job/Media.h"
#include "measure/Business.h"

namespace WZD {
// image records of the job that wait for their station
class DbImageCollection {
 public:
  void Append(const ODM::DbImgImageRefC& v) { m_images.push_back(v); }

  void AppendAll(const DbImageCollection&);

  void Clear() { m_images.clear(); }

  size_t Count() const { return m_images.size(); }

  const std::vector<ODM::DbImgImageRefC>& GetAll() const { return m_images; }

  bool DeleteAll();  // deletes the records too, in one transaction; the list is empty afterwards in any case
  std::unique_ptr<GUI::ListIteratorC> CreateIterator();  // by file name; the list must outlive it

 private:
  std::vector<ODM::DbImgImageRefC> m_images;
};

// links nothing, answers 0
class BaseLinkImageHandler : public ABL::LinkImageHandlerI {
 public:
  int OnLinkImage(SDI::ImgImageC&) override, OnAutoLinkImage(SDI::ImgImageC&) override;
};

// flag on, application name "AutoResection"
class AutoCaptureLinkImageHandler : public BaseLinkImageHandler {
 public:
  int OnAutoLinkImage(SDI::ImgImageC&) override;
};
}

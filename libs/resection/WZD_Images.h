#pragma once
#include "base/Std.h"
#include "job/Features.h"
#include "job/Media.h"
#include "gui/ListIterator.h"
#include "measure/Business.h"

namespace WZD {
class DbImageCollection {                        // image records of the job that wait for their station
 public: void Append(const ODM::DbImgImageRefC& v) { m_images.push_back(v); }  void AppendAll(const DbImageCollection&);  void Clear() { m_images.clear(); }  size_t Count() const { return m_images.size(); }
  const std::vector<ODM::DbImgImageRefC>& GetAll() const { return m_images; }
  bool DeleteAll();                              // deletes the records too, in one transaction; the list is empty afterwards in any case
  std::unique_ptr<GUI::ListIteratorC> CreateIterator();                        // by file name; the list must outlive it

 private:
  std::vector<ODM::DbImgImageRefC> m_images;
};
class BaseLinkImageHandler : public ABL::LinkImageHandlerI { public: int OnLinkImage(SDI::ImgImageC&) override, OnAutoLinkImage(SDI::ImgImageC&) override; };     // links nothing, answers 0
class AutoCaptureLinkImageHandler : public BaseLinkImageHandler { public: int OnAutoLinkImage(SDI::ImgImageC&) override; };      // flag on, application name "AutoResection"
}

#pragma once
#include "app/Jobs.h"
#include "base/Std.h"
#include "causeway/data/CW_ViewDataModel.h"

namespace CW {
// A design job with its layers. They are read again only after something has changed.
class ViewEditDataModelC : public ABL::RoadJobManagementModelC {
 public:
  ViewEditDataModelC(const StringC& jobName, ODM::DbJobC::SubKindT, ABL::AppSystemInfoC::eDevicesT);
  ~ViewEditDataModelC() override;
  bool OpenJob();                                // false: there is none of this name, or it can't be opened
  ODM::DbDatabaseC* GetDatabase() const;         // null until then
  void ReloadLayers();                           // another centreline or another start of it: the chainage is its start
  ViewDataModelC& GetView() { return *m_view; }  // what is chosen and looked at

 private:
  using ReferenceT = std::pair<uint32_t, double>;
  ReferenceT GetReference() const;
  ListT<RCL::LayerC> ReadLayers();  // none after an error, which the user has been told
  ABL::JobHelperC m_job;
  Ptr<ViewDataModelC> m_view = MakePtr<ViewDataModelC>();
  std::unique_ptr<struct JobWatchC> m_watch;  // null: nothing was read
};

// The first screen for a design: a layer and a chainage, to look at (F4) or to edit (F3).
class ViewEditDataControllerC : public GUI::ControllerC {
 public:
  ViewEditDataControllerC(const StringC& jobName, ODM::DbJobC::SubKindT, ABL::AppSystemInfoC::eDevicesT);
  // For the application, before the screen opens. False: the design has no such layer or chainage
  bool SetLayer(const StringC& name);
  bool SetChainage(double);
  void OnActiveControllerClosed(int id, int result) override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF1Pressed() override;

 private:
  bool IsInputValid(bool needsCentreline) const;
  Ptr<ViewEditDataModelC> m_model;
  std::pair<size_t, RCL::ChainageC> m_former;  // layer and place before they were looked at: going back returns there
};
}

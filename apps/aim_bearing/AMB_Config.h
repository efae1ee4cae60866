#pragma once
#include "app/AppConfig.h"

namespace AMB {
class AppConfigModelC : public ABL::AppConfigModelC {
 public:
  enum ItemT { MI_DeleteAuxPt = 1, MI_Autoclose = 2 };  // the measured orientation point goes again; so does the app
  AppConfigModelC();
  ~AppConfigModelC() override;
  void SetDefaults();
  bool IsDeleteAuxPt() const { return Get(MI_DeleteAuxPt); }
  bool IsAutoclose() const { return Get(MI_Autoclose); }

 private:
  bool Get(ItemT) const;
};

class AppConfigControllerC
    : public ABL::AppConfigControllerC {  // reads the stored settings when that has not been done
 public:
  AppConfigControllerC(GUI::ApplicationC*, AppConfigModelC*);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  void OnControllerClosed(int result) override;

 private:
  AppConfigModelC& GetConfig() const { return dynamic_cast<AppConfigModelC&>(*GetModel()); }
};
}

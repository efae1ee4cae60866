#pragma once
#include "app/AppConfig.h"

namespace PRY {
enum AffixTypeT { AFFIX_None = 1, AFFIX_Prefix, AFFIX_Suffix };

class AppConfigModel : public ABL::AppConfigModelC {
 public:
  AppConfigModel();

  struct SettingsT {
    double interval = 300;  // seconds
    bool checkTolerance = false;
    double tolerance = 0.005;  // metres in plan
    bool storeToJob = true;    // also what an automatic run measures
    bool twoFaces = false, writeLog = false;
    StringC logFile = L"PlumbRay.log";
    bool sendResults = false;
    int port = 1;  // ABL::ApplRemoteInterfaceC::ApplInterfaceT
    int affixType = AFFIX_None;
    StringC affixName = L"PRY";

    // Of the points measured against it, cut to what an id may have.
    StringC GetPointId(const StringC& reference) const;
  } settings;
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(AppConfigModel*);

 protected:
  void OnF5Pressed() override;  // shows the defaults
};
}

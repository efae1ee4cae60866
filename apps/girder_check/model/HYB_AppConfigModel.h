#pragma once
#include "app/AppConfig.h"

namespace HYB {
// Which points of the design job are column centres: all known ones, or those of one code.
class AppConfigModel : public ABL::AppConfigModelC {
 public:
  AppConfigModel();
  bool UseCenterCode = false;
  StringC CenterCode;
  bool HasCode() const { return UseCenterCode && !CenterCode.IsEmpty(); }
};
}

#pragma once
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"

namespace HVR {
// The settings of the app. Lengths are metres.
class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();

  bool AutoTurningFace = true;
  bool PromptForForesightCode = false, PromptForIntermediateSightCode = false;
  StringC StationIdPrefix = L"STN";
  bool CheckHeightDifference = false;  // between the faces of a sight
  double HeightDifferenceLimit = 0.003;

 protected:
  bool CanRead(unsigned version) const override { return version >= 2; }

 private:
  bool m_displayPointIds = true;  // has a place in the record alone
};

// What the app remembers from run to run beside them.
class StateC : public ABL::AppConfigModelC {
 public:
  enum FormatT { EF_Csv, EF_Xml };
  enum DirectoryT { ED_Data, ED_Job };

  StateC();
  StringC CurrentLineId;
  FormatT ExportFormat = EF_Csv;
  int ExportDevice = ABL::AppSystemInfoC::GetDefaultDevice();  // ABL::AppSystemInfoC::eDevicesT
  DirectoryT ExportDirectory = ED_Data;
  bool ExportAllLines = false;
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);
};
}

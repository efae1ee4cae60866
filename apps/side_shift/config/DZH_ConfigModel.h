#pragma once
#include "app/AppConfig.h"
#include "measure/Sensor.h"

namespace DZH {
enum CodeModeT { CODE_None = 1, CODE_Enter, CODE_Select, CODE_Menu };
enum RecordCodeT { CODE_Before = 1, CODE_After };
enum OrientationT { SEEN_FromStation = 1, SEEN_ToStation };
enum OffsetsMethodT { OFFSETS_Manual = 1, OFFSETS_Automatic };
constexpr double MAX_OFFSET = 0.5;  // metres

struct ReflectorOffsetsC {  // metres; magnitudes, the direction comes with the measurement
  TPI::ReflectorC oDef;
  double dOffsetLength = 0, dOffsetCross = 0;
};

class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();

  int CodeMode = CODE_None, RecordCode = CODE_After;
  bool RecordOffsetInfo = true;
  int StakeOrientation = SEEN_FromStation, OffsetsValuesMethod = OFFSETS_Manual;
  int HotKeyOffsetsMenu = 1;  // 1 none, 2 to 7: F7 to F12
  double PrismCross = 0.045, PrismLength = 0.045;

  std::vector<ReflectorOffsetsC> vOffReflectors;  // one for each reflector of the instrument, by name
  void UpdateReflectorList();                     // known ones keep their offsets
  // False, nothing changed: no such reflector. Kinds 8 and 9 are told apart by their names.
  bool GetReflectorOffsets(int kind, const StringC& name, double& cross, double& length) const;
  bool SetReflectorOffsets(const TPI::ReflectorC&, double cross, double length);
  static bool GetReflectorOffsetsByDefault(int kind, double& cross, double& length);  // false: unknown kind, both 0

  OBS::SubjectC& GetChangeSubject() { return m_changed; }  // the user has confirmed the settings

 protected:
  bool CanRead(unsigned version) const override;

 private:
  void ReadReflectors(CPI::ArchiveC*);
  void WriteReflectors(CPI::ArchiveC&) const;
  ReflectorOffsetsC* Find(int kind, const StringC& name);
  OBS::SubjectC m_changed;
};
}

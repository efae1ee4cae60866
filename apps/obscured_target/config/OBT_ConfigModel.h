#pragma once
#include "app/AppConfig.h"
#include "model/OBT_RodModel.h"

namespace OBT {
enum ConfigEventT { CFG_Confirmed = 5000, CFG_DisplayMask = 5001, CFG_AuxiliaryRod = 5002 };

constexpr double LONGEST_ROD = 100;  // metres

class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();

  bool showUserPage = false;
  double tolerance = 0.02;
  bool deleteAuxiliaryPoints = true;
  int16_t reflectorCount = 2;  // 2 or 3
  bool autoPosition = false;
  RodGeometryC rod;  // 0: not entered
  bool useAuxiliaryRod = false;
  bool motorised = false;  // of the instrument; not stored

  void SetDisplayMask(const StringC&) override;
  OBS::SubjectC& GetConfigSubject() { return m_subject; }  // (ConfigEventT, 0)

 private:
  OBS::SubjectC m_subject;
};

// What is wrong with a rod. With two reflectors 0 < R1-R2 < length must hold, with three 0 < R1-R3 < R1-R2 < length.
enum class RodFaultT { None, Missing, TooShort, WrongOrder };
RodFaultT CheckRod(int reflectorCount, const RodGeometryC&);
}

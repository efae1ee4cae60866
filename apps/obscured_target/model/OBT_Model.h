#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "config/OBT_ConfigModel.h"
#include "gui/AppBase.h"
#include "measure/SurveyModel.h"
#include "model/OBT_RodModel.h"

namespace OBT {
enum ModelEventT {
  MDL_RodsCleared = 5003,  // the next hidden point begins
  MDL_RodsChanged = 5004,  // computed anew, or the survey shows its page again
};
enum MethodT { METHOD_Rod = 1, METHOD_AuxiliaryRod = 2 };

class OBTModelC : public TBL::SurveyModelC {
 public:
  explicit OBTModelC(ConfigModelC* config);
  ~OBTModelC() override;

  ConfigModelC& GetConfigModel() const { return *m_config; }
  RodContainerC& GetRodContainer() const { return *m_rods; }
  AuxiliaryRodC& GetAuxiliaryRod() { return m_auxiliaryRod; }
  OBS::SubjectC& GetRodSubject() { return m_subject; }  // (ModelEventT, 0)

  MethodT method = METHOD_Rod;
  ODM::DbApplicationRefC application;  // record of the current hidden point; null before its first reflector
  std::optional<ODM::DbCodeDescriptorRefC> nextCode;  // a quick code counts for one hidden point, then this one again
  std::array<StringC, 4> notes;                       // of the hidden point, while a reflector is measured again

  const RodC* GetResultRod() const;  // the rod whose computed point is the hidden point; null when there is none

  // Computes the current rod and, with the auxiliary-rod method, the auxiliary one. With messages it tells about a
  // rod out of tolerance; false: the user goes back, or the rod cannot be computed.
  bool Recompute(bool showMessages);
  void StartNextPoint();   // forgets the rods and the application record
  bool DeleteAppRecord();  // of a hidden point that was given up
  PolarC CalcPolarFromStation(const PlaceC&) const;

 private:
  bool CalcHiddenPoint(RodC&, bool showMessages);
  bool CheckTolerance(const RodC&, bool auxiliary) const;  // true: the user goes back
  bool RecomputeAuxiliaryRod(const RodC& current, bool showMessages);

  Ptr<ConfigModelC> m_config;
  Ptr<RodContainerC> m_rods;
  AuxiliaryRodC m_auxiliaryRod;
  OBS::SubjectC m_subject;
};

// The instrument measures with reflector height 0 while the app is in front.
class ReflectorHeightC : public GUI::ActivateListenerI {
 public:
  void OnActivated() override { SetToZero(); }
  void OnDeactivated() override { Restore(); }  // a survey above measures to the user's pole
  void SetToZero();  // also again, when somebody changed it meanwhile: then that is the height to restore
  void Restore() { m_users.Restore(); }

 private:
  TBLEx::MeasConfigGuardC m_users;
};
}

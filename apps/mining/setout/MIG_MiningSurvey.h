#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "config/MIG_Restrict.h"
#include "setout/MIG_DriveMap.h"

namespace MIG {
// Lines of the host about the measurement, and values of a model that are only shown.
class ValuesPageC : public GUI::StandardDialogC {
 public:
  using LineT = GUI::ComboLineCtrlC;
  ValuesPageC(const GUI::GModelC&, TBL::SurveyModelC&);
  LineT* AddHost(int kind);  // ABL::HostLineT
  LineT* AddValue(int item, const StringC& caption);
  void RefreshControls() override;

 private:
  const GUI::GModelC& m_model;
  TBL::SurveyModelC& m_survey;
  std::vector<std::pair<LineT*, int>> m_values;
};

// What the surveys of a drive have in common: the supervisor's rules, the map, and heights that count from the spot or
// the reflector itself. The user's settings of the instrument come back whenever the screen goes.
class MiningSurveyC : public TBLEx::TpsSurveyT<> {
 public:
  // edmKind: of the distances that the work needs; the user can change it on the screen. giveBack: settings that come
  // back, of TBLEx::MeasConfigGuardC.
  MiningSurveyC(ModelC&, const UserRestrictModelC&, WorkflowT, int edmKind, unsigned giveBack);
  void OnControllerActivated() override;
  bool CheckBeforeMeas() override;

 protected:
  virtual void GiveInstrumentBack();
  static bool IsReflectorless();
  static void CountFromTarget();  // reflector height 0
  std::unique_ptr<GSV::GeospatialViewCtrlC> MakeMap(const GradeModelC*);
  static StringC GetIcon(const wchar_t* name);
  ModelC& m_model;
  const UserRestrictModelC& m_allowed;
  const Ptr<TBL::SurveyModelC> m_survey{new TBL::SurveyModelC};
  std::unique_ptr<DriveMapC> m_map;

 private:
  void TakeInstrument();
  int m_edmKind;
  const unsigned m_giveBack;
  TBLEx::MeasConfigGuardC m_settings;
};
}

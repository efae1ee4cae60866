#pragma once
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

// What the surveys of a drive have in common: the supervisor's rules, tools and the map.
class MiningSurveyC : public TBLEx::TpsSurveyT<> {
 public:
  MiningSurveyC(ModelC&, const UserRestrictModelC&, WorkflowT);
  void OnControllerActivated() override;
  bool CheckBeforeMeas() override;
  void UpdateDisplay(TBL::SurveyStateT) override;

 protected:
  static bool IsReflectorless();
  static void CountFromTarget(std::optional<int> edmKind = {});  // reflector height 0, and distances of this kind
  std::unique_ptr<GSV::GeospatialViewCtrlC> MakeMap(const GradeModelC*);
  static StringC GetIcon(const wchar_t* name);
  ModelC& m_model;
  const UserRestrictModelC& m_allowed;
  const Ptr<TBL::SurveyModelC> m_survey{new TBL::SurveyModelC};
  std::unique_ptr<DriveMapC> m_map;
};
}

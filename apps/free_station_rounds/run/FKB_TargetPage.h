#pragma once
#include "run/FKB_SurveyModel.h"
#include "screens/PointLines.h"

namespace FKB {
// Which known point is sighted, and what the instrument reads.
class TargetPageDialogC : public GUI::StandardDialogC {
 public:
  explicit TargetPageDialogC(SurveyModelC&);

  // The user chooses: the next point that is no target yet is proposed, unless it is refused. isFirst: the one that
  // stands there.
  void ShowChoice(bool isFirst, const std::function<bool(const ODM::DbTechnicalPointRefC&)>& isRefused);
  void ShowTarget(const TargetRowDataC&);  // only to be read
  ODM::DbTechnicalPointRefC GetPoint() const { return m_targetId->GetPointRef(); }
  void FocusTarget() { m_targetId->SetFocus(); }
  OBS::SubjectC& GetChoiceSubject() { return m_targetId->GetSubject(); }
  void UpdateData() override;

 private:
  void TakeNumberOfSets();  // while it is the user's choice
  void ShowDirection();     // as the user reads directions
  ODM::DbTechnicalPointRefC FindMark(const std::function<bool(const ODM::DbTechnicalPointRefC&)>& isRefused) const;
  SurveyModelC& m_model;
  ABL::DataManagementPointCtrlC* m_targetId;
  GUI::ComboLineCtrlC *m_reflectorHeight, *m_reflector, *m_numberOfSets, *m_hz, *m_azimuth;
  OBS::ObserverC m_onSettings{[this](int, int) { ShowDirection(); }};
};

std::unique_ptr<GUI::StandardDialogC> MakeCodePage(SurveyModelC&);
}

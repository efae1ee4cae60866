#pragma once
#include "app/Jobs.h"
#include "brannlib/pages/GUIEx_Containers.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
// Names a new set, which may be the copy of another one, also from another job. It stands in the model afterwards, not
// in the job.
class PositionSetNewCtl : public GUI::ControllerC {
 public:
  explicit PositionSetNewCtl(MonitoringModel*);
  void OnF1Pressed() override;

 private:
  void ShowSets(int = 0, int = 0);
  void ProposeName(int = 0, int = 0);
  bool Copy(const StringC& name);

  const Ptr<MonitoringModel> m_model;
  ABL::JobHelperC m_source;
  std::vector<ODM::DbApplicationRefC> m_sets;  // of the source
  StringC m_proposed;
  GUI::ComboLineCtrlC *m_name, *m_set;
  class SetBoxC* m_box;  // of m_set
  GUIEx::CheckBoxContainerCtrl* m_copy;
  ABL::JobComboLineC* m_job;
  OBS::ObserverC m_onSource{this, &PositionSetNewCtl::ShowSets}, m_onSet{this, &PositionSetNewCtl::ProposeName};
};
}

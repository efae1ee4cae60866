#pragma once
#include "config/MIG_ConfigModel.h"
#include "gui/ComboLine.h"
#include "measure/SurveyModel.h"

namespace MIG {
// The reflector height of the instrument. Below pegs the line counts downwards, has the opposite sign, and says so.
class MiningReflectorHeightCtrlC : public GUI::ComboLineCtrlC {
 public:
  MiningReflectorHeightCtrlC(TBL::SurveyModelC&, const ConfigModelC&);
  void SetCaption(const StringC&) override;

 private:
  double GetSign() const;
  void OnSettings(int event, int);
  void OnTyped(int event, int);
  const Ptr<TBL::SurveyModelC> m_survey;
  const ConfigModelC& m_config;
  OBS::ObserverC m_onSettings{this, &MiningReflectorHeightCtrlC::OnSettings},
      m_onTyped{this, &MiningReflectorHeightCtrlC::OnTyped};
};
}

#pragma once
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "measure/SurveyModel.h"
#include "model/KNM_StakedPoint.h"

namespace KNM {
// A staked point with its id and code, which the user may change, its results in three turns, and its description.
class ResultPageC : public GUI::StandardDialogC {
 public:
  enum TurnT { TURN_Differences, TURN_Places, TURN_Heights };

  // survey: has the id and the code. read: the results.
  ResultPageC(ABL::SurveyModelDelegatorC& survey, std::function<StakedPointS()> read, TurnT = TURN_Differences);
  void OnInitDialog() override;
  void RefreshControls() override;
  void ShowNextResults();
  StringC GetPointId() const;
  StringC GetDescription() const;

 private:
  using LineT = GUI::ComboLineCtrlC;
  using ValueT = ABL::DoubleValueC;
  struct ResultS {
    int turn;
    LineT* line;
    std::function<StringC()> caption;
    std::function<ValueT()> get;
  };

  void AddResult(int turn, std::function<StringC()> caption, std::function<ValueT()> get,
                 int kind = GUI::ComboLineCtrlC::IC_Distance);
  void AddResult(int turn, TextTokenT caption, ValueT StakedPointS::*, int kind = GUI::ComboLineCtrlC::IC_Distance);
  void AddSigned(TextTokenT below, TextTokenT above, ValueT StakedPointS::*);
  void AddPair(int turn, TextTokenT easting, TextTokenT northing, const std::function<ValueT(bool northing)>&);
  void AddResults();
  void ShowDescription();
  void OnInput(int, int) { ShowDescription(); }
  void OnUnits(int, int) { RefreshControls(); }

  ABL::SurveyModelDelegatorC& m_survey;
  std::function<StakedPointS()> m_read;
  StakedPointS m_point;
  int m_turn;
  LineT* m_id = nullptr;
  StringC m_proposedId;  // it changes with the settings, or when another point takes it
  GUI::TextCtrlC *m_codeDescription = nullptr, *m_description = nullptr;
  std::vector<ResultS> m_results;
  OBS::ObserverC m_onInput{this, &ResultPageC::OnInput}, m_onUnits{this, &ResultPageC::OnUnits};
};
}

#include "survey/WHK_MeasPositionsDialog.h"

#include "WHK_Texts.h"
#include "brannlib/pages/GUIEx_Lines.h"

namespace WHK {
using LineC = GUI::ComboLineCtrlC;

LineC* AddHostLine(GUI::StandardDialogC& dialog, const BaseModelC& model, ABL::HostLineT kind) {
  LineC* line = GUIEx::AddHostLine(dialog, kind, model.GetSurveyModel());
  const ParametersC& parameters = model.GetConfigModel().parameters;
  if (QTN_ASSERT(line) && kind == ABL::LINE_REFLECTOR_HEIGHT)
    line->GetDistanceInputCtrl()->SetRangeStd(parameters.reflectorHeightMin, parameters.reflectorHeightMax);
  return line;
}

void ShowNumber(LineC* line, double value) {
  if (line) line->GetValueInputCtrl()->SetValue(value);
}

void LimitToPointId(LineC& line) {
  line.GetStringInputCtrl()->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
  line.GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
}

MeasPositionsDialogC::MeasPositionsDialogC(BaseModelC& model, const StringC& titlePattern)
    : m_model(model), m_strTitlePattern(titlePattern) {}

void MeasPositionsDialogC::AddCounts() {
  m_counts[0] = GUI::AddOutput(*this, LineC::IC_Int, Text(P_WHK_POSITIONS_C1));
  m_counts[1] = GUI::AddOutput(*this, LineC::IC_Int, Text(P_WHK_POSITIONS_C2));
  QTN_ASSERT(Group(m_counts[0], m_counts[1]));
}

void MeasPositionsDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  for (int face : {1, 2}) ShowNumber(m_counts[face - 1], m_model.GetCount(face));
  const int due = m_model.GetDueFace();
  StringC title;
  title.Format(m_strTitlePattern, due ? due : TPI::Sensor()->GetFace());
  SetTitle(title);
}
}

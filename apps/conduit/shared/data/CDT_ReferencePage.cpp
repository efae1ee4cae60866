#include "data/CDT_ReferencePage.h"

#include "CDT_Help.h"

namespace CDT {
namespace {
enum LineT { L_Line = 1, L_Height };

StringC GetTypeText(const GTK::GtkReferenceGeometryC& line) {
  if (line.GetSegmentCount() != 1) return HostText(HOST_Line);
  return HostText(dynamic_cast<const GMP::CircularArcC*>(line.GetSegment(0).Get()) ? HOST_Arc : HOST_Straight);
}
}

ReferencePageC::ReferencePageC(PipelineModelC& model) : m_model(model) {
  SetHelp(*this, HELP_Reference);
  const auto add = [this](auto line, LineT id, TextTokenT caption) {
    auto* added = AddCtrl(std::move(line));
    added->SetId(id);
    added->SetCaption(Text(caption));
    return added;
  };
  using LineCtrlT = GUI::ComboLineCtrlC;
  m_line = add(std::make_unique<GTK::GtkReferenceComboLineC>(&model.GetGtkModel()), L_Line, P_CDT_REFERENCE_LINE);
  m_type = GUI::AddOutput(*this, LineCtrlT::IC_String, Text(P_CDT_LINE_TYPE));
  m_length = GUI::AddOutput(*this, LineCtrlT::IC_Distance, Text(P_CDT_LINE_LENGTH));
  m_start = GUI::AddOutput(*this, LineCtrlT::IC_Chainage, Text(P_CDT_START_CHAINAGE));
  m_height = add(std::make_unique<LineCtrlT>(LineCtrlT::IC_ComboBox), L_Height, P_CDT_DESIGN_HEIGHT);
  auto* sources = m_height->GetComboBoxInputCtrl();
  sources->AddItem(Text(V_CDT_FROM_LINE), ReferenceC::HS_FromLine);
  sources->AddItem(Text(V_CDT_USER_ENTERED), ReferenceC::HS_UserEntered);
  sources->AddItem(Text(V_CDT_START_POINT), ReferenceC::HS_StartPoint);
  sources->SetSelectedId(model.GetReference().heightSource);
  m_onLine.Attach(m_line->GetSubject());
}

void ReferencePageC::OnShow() {
  StandardDialogC::OnShow();
  ShowLine(false);
}
void ReferencePageC::OnLine(int event, int) {
  if (event == GUI::CE_SelectionChanged || event == GUI::CE_SelectionTaken) ShowLine(true);
}

bool ReferencePageC::ShowLine(bool tell) {
  GTK::GtkModelC& lines = m_model.GetGtkModel();
  m_line->GetComboBoxDynInputCtrl()->GetSelectedStr();  // reads the lines, of which the model takes the chosen one
  const bool isUsable = lines.CreateReferenceGeometry(tell);
  const auto* line = lines.GetReferenceGeometry();
  m_type->GetStringInputCtrl()->SetString(line ? GetTypeText(*line) : StringC());
  m_length->GetValueInputCtrl()->SetValue(line ? line->GetLength() : GMP::NaN());
  m_start->GetValueInputCtrl()->SetValue(line ? line->GetStartChainage() : GMP::NaN());
  return isUsable;
}

bool ReferencePageC::Take() {
  if (!ShowLine(true)) return false;
  m_model.GetGtkModel().SetLastReference(m_line->GetComboBoxDynInputCtrl()->GetSelectedStr(true));
  m_model.GetReference().heightSource = ReferenceC::HeightT(m_height->GetComboBoxInputCtrl()->GetSelectedId());
  return true;
}
}

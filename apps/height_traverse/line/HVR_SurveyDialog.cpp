#include "line/HVR_SurveyDialog.h"

#include "HVR_Texts.h"
#include "gui/Message.h"

namespace HVR {
namespace {
enum LineIdT {
  L_BsPointId = 1,
  L_BsElevation,
  L_BsReflectorHeight,
  L_BsDiffFace1,
  L_BsDiffFace2,
  L_BsDiffMean,
  L_InstrumentElevation,
  L_FsPointId,
  L_FsReflectorHeight,
  L_FsDiffFace1,
  L_FsDiffFace2,
  L_FsDiffMean,
  L_FsElevation
};

constexpr TextTokenT BS_CAPTIONS[] = {P_HVR_BS_POINT_ID,         P_HVR_BS_ELEVATION,  P_HVR_BS_REFLECTOR_HEIGHT,
                                      P_HVR_BS_DIFF_FACE1,       P_HVR_BS_DIFF_FACE2, P_HVR_BS_DIFF_MEAN,
                                      P_HVR_INSTRUMENT_ELEVATION};
constexpr TextTokenT FS_CAPTIONS[] = {P_HVR_FS_POINT_ID,   P_HVR_FS_REFLECTOR_HEIGHT, P_HVR_FS_DIFF_FACE1,
                                      P_HVR_FS_DIFF_FACE2, P_HVR_FS_DIFF_MEAN,        P_HVR_FS_ELEVATION};
constexpr TextTokenT IS_CAPTIONS[] = {P_HVR_IS_POINT_ID,   P_HVR_IS_REFLECTOR_HEIGHT, P_HVR_IS_DIFF_FACE1,
                                      P_HVR_IS_DIFF_FACE2, P_HVR_IS_DIFF_MEAN,        P_HVR_IS_ELEVATION};
}

SurveyDialogC::SurveyDialogC(ModelC& model) : m_model(model) {
  constexpr double largest = 100;
  for (int id = L_BsPointId; id <= L_FsElevation; ++id) {
    const bool isId = id == L_BsPointId || id == L_FsPointId;
    const bool isReflector = id == L_BsReflectorHeight || id == L_FsReflectorHeight;
    LineT* line = AddLine(id, isId ? LineT::IC_String : LineT::IC_Distance, isReflector || id == L_FsPointId);
    if (isId) {
      line->GetStringInputCtrl()->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
      line->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
    }
    if (isReflector) QTN_ASSERT(line->GetValueInputCtrl()->SetRangeStd(-largest, largest));
    if (id < L_FsPointId) line->SetCaption(Text(BS_CAPTIONS[id - L_BsPointId]));
  }
  QTN_ASSERT(Group(L_BsPointId, L_InstrumentElevation) && Group(L_FsPointId, L_FsElevation));
}

SurveyDialogC::LineT* SurveyDialogC::AddLine(int id, int kind, bool isEditable) {
  LineT* line = AddCtrl(std::make_unique<LineT>(kind));
  line->SetId(id);
  if (isEditable)
    m_onEdited.Attach(line->GetSubject());
  else
    line->SetCtrlState(LineT::CS_FocusUnable);
  return line;
}

// ---- model to lines

void SurveyDialogC::ShowPoint(int firstDifference, SightTypeT type) {
  const LevelPointC& point = m_model.GetPoint(type);
  const auto show = [this](int id, double metres) { GetLine(id)->GetValueInputCtrl()->SetValue(metres); };
  for (const int face : {1, 2}) show(firstDifference + face - 1, -point.GetHeightDiff(face));
  const bool hasMean = type == ST_Intermediate ? point.IsMeasured() : point.IsComplete();
  show(firstDifference + 2, hasMean ? -point.GetHeightDiff() : NAN);
  if (type != ST_Backsight) show(L_FsElevation, hasMean ? m_model.GetElevation(type) : NAN);
}

void SurveyDialogC::RefreshControls() {
  const SightTypeT shown = m_model.GetForwardType();
  const bool isIntermediate = shown == ST_Intermediate;
  const LevelPointC &backsight = m_model.GetPoint(ST_Backsight), &point = m_model.GetPoint(shown);
  for (int id = L_FsPointId; id <= L_FsElevation; ++id)
    GetLine(id)->SetCaption(Text((isIntermediate ? IS_CAPTIONS : FS_CAPTIONS)[id - L_FsPointId]));
  for (const int id : {L_BsReflectorHeight, L_BsDiffFace1, L_BsDiffFace2})
    GetLine(id)->SetHidden(isIntermediate || m_model.HasOpenStation());
  GetLine(L_BsDiffMean)->SetHidden(m_model.HasOpenStation() && !backsight.IsComplete());

  GetLine(L_BsPointId)->GetStringInputCtrl()->SetString(backsight.m_strPointId);
  GetLine(L_BsElevation)->GetValueInputCtrl()->SetValue(backsight.m_dElevation);
  GetLine(L_BsReflectorHeight)->GetValueInputCtrl()->SetValue(backsight.GetReflectorHeight());
  const double axis = m_model.HasBacksight() ? m_model.GetInstrumentElevation() : NAN;
  GetLine(L_InstrumentElevation)->GetValueInputCtrl()->SetValue(axis);
  GetLine(L_FsPointId)->GetStringInputCtrl()->SetString(point.m_strPointId);
  GetLine(L_FsReflectorHeight)->GetValueInputCtrl()->SetValue(point.GetReflectorHeight());
  ShowPoint(L_BsDiffFace1, ST_Backsight);
  ShowPoint(L_FsDiffFace1, shown);
  StandardDialogC::RefreshControls();
}

void SurveyDialogC::ShowSights() {
  RefreshControls();
  GetLine(m_model.GetSightType() == ST_Backsight ? L_BsReflectorHeight : L_FsPointId)->SetFocus();
}
void SurveyDialogC::GoToForesight() {
  if (m_model.GetSightType() == ST_Backsight && !GetLine(L_BsReflectorHeight)->GetValueInputCtrl()->IsEditing())
    GetLine(L_FsReflectorHeight)->SetFocus();
}
void SurveyDialogC::OnShow() {
  StandardDialogC::OnShow();
  if (GetFocusedId() == 0) ShowSights();
}

// ---- lines to model

// Return would go on to the next line, and that belongs to the other sight.
bool SurveyDialogC::OnKeyPress(GUI::Key key) {
  constexpr GUI::Key keyReturn = 0x01000004, keyEnter = 0x01000005;
  const int id = GetFocusedId();
  if ((key != keyReturn && key != keyEnter) || (id != L_BsReflectorHeight && id != L_FsReflectorHeight))
    return StandardDialogC::OnKeyPress(key);
  GetLine(id)->FinishEdit();
  return false;
}

void SurveyDialogC::OnChildFocusGot(int ctrlId) {
  StandardDialogC::OnChildFocusGot(ctrlId);
  if (m_model.GetSightType() == ST_Intermediate) return;
  if (ctrlId == L_BsReflectorHeight) m_model.SetSightType(ST_Backsight);
  if (ctrlId == L_FsPointId || ctrlId == L_FsReflectorHeight) m_model.SetSightType(ST_Foresight);
}

void SurveyDialogC::OnEdited(int event, int id) {
  if (event != GUI::CE_EditEnd) return;
  LevelPointC& point = id == L_BsReflectorHeight ? m_model.GetPoint(ST_Backsight) : m_model.GetForwardPoint();
  if (id == L_FsPointId) {
    const StringC typed = GetLine(id)->GetStringInputCtrl()->GetString();
    if (typed != point.m_strPointId) m_model.SetPointId(typed, true);
    point.m_strPointId = typed;
  } else {
    const LineT& line = *GetLine(id);
    point.SetReflectorHeight(line.IsEmpty() ? NAN : GetLine(id)->GetValueInputCtrl()->GetValue());
  }
  RefreshControls();
}

bool SurveyDialogC::HasReflectorHeight(SightTypeT sight) {
  if (!std::isnan(m_model.GetPoint(sight).GetReflectorHeight())) return true;
  GetLine(sight == ST_Backsight ? L_BsReflectorHeight : L_FsReflectorHeight)->SetFocus();
  GUI::ShowInfo(Text(I_HVR_REFLECTOR_HEIGHT_MISSING));
  return false;
}
}

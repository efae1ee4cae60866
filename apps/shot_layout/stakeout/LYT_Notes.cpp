#include "stakeout/LYT_Notes.h"

#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "gui/ValueText.h"

namespace LYT {
namespace {
using LineT = GUI::ComboLineCtrlC;
enum ControlT { CTRL_First = 1, CTRL_UseCode, CTRL_Code };

StringC WithCode(const StringC& note, bool isUsed, const StringC& code) {
  return isUsed && !code.IsEmpty() ? note + L" " + code : note;
}
StringC WriteWidth(double width) { return GUI::Value2String(width, LineT::IC_Distance, true); }
}

StringC MakeOffsetNote(const ConfigModelC& c) {
  return WithCode(c.m_strOffsetAnnotation, c.m_bOffsetAnnotationSuffix, c.m_strOffsetAnnotationSuffix);
}
StringC MakeLineWidthNote(const ConfigModelC& c) {
  return WithCode(WriteWidth(c.m_dDefaultLineWidth), c.m_bLineWidthCode, c.m_strLineWidthCode);
}

NoteControllerC::NoteControllerC(TextTokenT title, ConfigModelC& config)
    : m_page(AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true)), m_config(config) {
  SetTitle(Text(title));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void NoteControllerC::AddCodeLines(bool isUsed, const StringC& code) {
  m_useCode = m_page->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  m_useCode->SetId(CTRL_UseCode);
  m_useCode->SetText(Text(P_LYT_WITH_CODE));
  m_useCode->SetChecked(isUsed);
  m_codes->SetCodeText(code);
  m_code = GUIEx::AddHostLine(*m_page, ABL::LINE_CODE, m_codes.Get());
  m_code->SetId(CTRL_Code);
  m_onToggled.Attach(m_useCode->GetSubject());
  OnCodeToggled(0, 0);
}
void NoteControllerC::OnCodeToggled(int, int) {
  m_code->SetCtrlState(HasCode() ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
}
StringC NoteControllerC::GetCode() const { return HasCode() ? m_codes->GetCodeText() : StringC(); }

void NoteControllerC::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  const StringC note = WithCode(GetNote(), HasCode(), GetCode());
  if (note.GetLength() > MAX_ANNOTATION) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, Text(M_LYT_NOTE_TOO_LONG, note, MAX_ANNOTATION));
    return;
  }
  UpdateConfig(m_config);
  Close(GUI::EC_KEY_CONT);
}

OffsettingAnnotationControllerC::OffsettingAnnotationControllerC(ConfigModelC& config)
    : NoteControllerC(T_LYT_OFFSET_NOTE, config), m_text(m_page->AddCtrl(std::make_unique<LineT>(LineT::IC_String))) {
  m_text->SetId(CTRL_First);
  m_text->SetCaption(Text(P_LYT_OFFSET_NOTE));
  m_text->GetStringInputCtrl()->SetCharsCountMax(MAX_ANNOTATION);
  m_text->GetStringInputCtrl()->SetString(config.m_strOffsetAnnotation);
  AddCodeLines(config.m_bOffsetAnnotationSuffix, config.m_strOffsetAnnotationSuffix);
}
StringC OffsettingAnnotationControllerC::GetNote() const { return m_text->GetStringInputCtrl()->GetString(); }
void OffsettingAnnotationControllerC::UpdateConfig(ConfigModelC& config) {
  config.m_strOffsetAnnotation = GetNote();
  config.m_bOffsetAnnotationSuffix = HasCode();
  config.m_strOffsetAnnotationSuffix = GetCode();
}

DefaultLineWidthControllerC::DefaultLineWidthControllerC(ConfigModelC& config)
    : NoteControllerC(T_LYT_LINE_WIDTH, config), m_width(m_page->AddCtrl(std::make_unique<LineT>(LineT::IC_Distance))) {
  m_width->SetId(CTRL_First);
  m_width->SetCaption(Text(P_LYT_LINE_WIDTH));
  m_width->GetValueInputCtrl()->SetRangeStd(0.1, 100);
  m_width->GetValueInputCtrl()->SetValue(config.m_dDefaultLineWidth);
  AddCodeLines(config.m_bLineWidthCode, config.m_strLineWidthCode);
}
StringC DefaultLineWidthControllerC::GetNote() const { return WriteWidth(m_width->GetValueInputCtrl()->GetValue()); }
void DefaultLineWidthControllerC::UpdateConfig(ConfigModelC& config) {
  config.m_dDefaultLineWidth = m_width->GetValueInputCtrl()->GetValue();
  config.m_bLineWidthCode = HasCode();
  config.m_strLineWidthCode = GetCode();
}

AzimuthCorrectionControllerC::AzimuthCorrectionControllerC(ShotLayoutModelC& model)
    : m_model(model),
      m_page(AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true)),
      m_azimuth(model.m_dTrackAzimuth) {
  SetTitle(Text(T_LYT_AZIMUTH_CORRECTION));
  m_page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_LYT_AZIMUTH_CORRECTION));
  const double correction = model.GetConfigModel()->m_dAzimuthCorrection;
  if (m_azimuth == model.m_correctedAzimuth) MAT::AdjustAngle(m_azimuth -= correction);
  AddAngle(1, P_LYT_AZIMUTH, LineT::IC_Azimuth, m_azimuth)->SetCtrlState(LineT::CS_Disabled);
  m_correction = AddAngle(2, P_LYT_CORRECTION, LineT::IC_Angle, correction);
  m_correction->GetValueInputCtrl()->SetRangeStd(-ZETA::PI, ZETA::PI);
  m_corrected = AddAngle(3, P_LYT_CORRECTED_AZIMUTH, LineT::IC_Azimuth, 0);
  m_corrected->SetCtrlState(LineT::CS_Disabled);
  m_page->Group(m_correction, m_corrected);
  SetFunctionKey(GUI::FK1, Text(K_LYT_APPLY), this);
  m_onEdited.Attach(m_correction->GetSubject());
  Recompute(0, 0);
}
GUI::ComboLineCtrlC* AzimuthCorrectionControllerC::AddAngle(int id, TextTokenT caption, int kind, double value) {
  LineT* line = m_page->AddCtrl(std::make_unique<LineT>(kind));
  line->SetId(id);
  line->SetCaption(Text(caption));
  line->GetValueInputCtrl()->SetValue(value);
  return line;
}
void AzimuthCorrectionControllerC::Recompute(int, int) {
  double azimuth = m_azimuth + m_correction->GetValueInputCtrl()->GetValue();
  if (MAT::AdjustAngle(azimuth)) m_corrected->GetValueInputCtrl()->SetValue(azimuth);
}
void AzimuthCorrectionControllerC::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  m_model.GetConfigModel()->m_dAzimuthCorrection = m_correction->GetValueInputCtrl()->GetValue();
  m_model.m_dTrackAzimuth = m_model.m_correctedAzimuth = m_corrected->GetValueInputCtrl()->GetValue();
  Close(GUI::EC_KEY_CONT);
}
}

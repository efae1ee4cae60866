#include "config/MIG_ReflectorHeight.h"

#include "base/HostTexts.h"

namespace MIG {
namespace {
constexpr const wchar_t* UNDERGROUND = L"(UM)";
constexpr double HIGHEST = 100, SAME = 0.000005;
constexpr int OWN_TARGET = 4;  // a reflector whose height is that of its target
}

MiningReflectorHeightCtrlC::MiningReflectorHeightCtrlC(TBL::SurveyModelC& survey, const ConfigModelC& config)
    : ComboLineCtrlC(IC_Distance), m_survey(&survey), m_config(config) {
  QTN_ASSERT(GetDistanceInputCtrl()->SetRangeStd(-HIGHEST, HIGHEST));
  OnSettings(ABL::SE_MeasConfig, 0);
  m_onSettings.Attach(survey.GetSubject());
  m_onTyped.Attach(GetSubject());
}

double MiningReflectorHeightCtrlC::GetSign() const {
  return m_config.ReflHeightMode == ConfigModelC::RH_UnderPeg ? -1 : 1;
}

void MiningReflectorHeightCtrlC::SetCaption(const StringC& text) {
  const bool isMarked = GetSign() > 0 || text.str().find(UNDERGROUND) != std::wstring::npos;
  ComboLineCtrlC::SetCaption(isMarked ? text : text + L" " + UNDERGROUND);
}

void MiningReflectorHeightCtrlC::OnSettings(int event, int) {
  if (event != ABL::SE_MeasConfig) return;
  const TPI::MeasConfigC& settings = m_survey->GetMeasConfig();
  SetCaption(HostText(settings.GetReflector().GetType() == OWN_TARGET ? HOST_TargetHeight : HOST_ReflectorHeight));
  const double height = GetSign() * double(settings.GetReflectorHeight());
  GUI::EditValueCtrlC& input = *GetDistanceInputCtrl();
  if (!(std::abs(input.GetValueStd() - height) <= SAME)) input.SetValueStd(height == 0 ? 0 : height);  // not -0
}

void MiningReflectorHeightCtrlC::OnTyped(int event, int) {
  if (event != GUI::CE_EditEnd) return;
  if (IsEmpty()) return OnSettings(ABL::SE_MeasConfig, 0);  // the height that counts comes back
  m_survey->SetReflectorHeight(float(GetSign() * GetDistanceInputCtrl()->GetValueStd()));
}
}

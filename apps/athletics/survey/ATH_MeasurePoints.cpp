#include "survey/ATH_MeasurePoints.h"

#include "ATH_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"

namespace ATH {
namespace {
constexpr int DLG_Points = 1;
}

MeasurePointsDialogC::MeasurePointsDialogC(TBL::SurveyModelC* survey, const StringC& info, bool withReflectorHeight) {
  enum LineT { ID_Point = 1, ID_Hz, ID_V, ID_Distance, ID_Info, ID_ReflectorHeight };
  const auto add = [&](LineT id, int kind, bool isInput) {
    auto* line = GUIEx::AddHostLine(*this, kind, survey);
    line->SetId(id);
    if (!isInput) line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  };
  add(ID_Point, ABL::LINE_POINT_ID, false);
  if (withReflectorHeight) add(ID_ReflectorHeight, ABL::LINE_REFLECTOR_HEIGHT, true);
  add(ID_Hz, ABL::LINE_HZ, false);
  add(ID_V, ABL::LINE_V, false);
  add(ID_Distance, ABL::LINE_SLOPE_DISTANCE, false);
  QTN_ASSERT(Group(ID_Hz, ID_Distance));
  auto* text = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  text->SetId(ID_Info);
  text->SetText(info);
}

MeasurePointsControllerC::MeasurePointsControllerC(AppModelC* model, const SeriesT& series)
    : MeasuringControllerC(model, L"1"), m_count(series.Count), m_seriesTitle(series.Title) {
  // The uprights and the ground at their feet are measured with the reflector on the ground.
  const bool withHeight = model->GetEvent() != EV_PoleVault;
  QTN_ASSERT(
      AddDialog(DLG_Points, std::make_unique<MeasurePointsDialogC>(GetSurveyModel(), series.Info, withHeight), true));
  SetFunctionKey(GUI::FK2, HostText(HOST_Distance), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK6, HostText(HOST_Back), this);
  ShowNumber();
}

void MeasurePointsControllerC::ShowNumber() {
  const StringC number(std::to_wstring(m_index + 1));
  GetSurveyModel()->SetPointId(number, false);
  GetDialog(DLG_Points)->SetTitle(m_seriesTitle + L" " + Text(O_ATH_POINT) + L" " + number);
}

bool MeasurePointsControllerC::Store() {
  const auto target = GetTarget();
  if (!target) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  GetAppModel().KeepStation();
  if (m_index < m_points.size())
    m_points[m_index] = *target;
  else
    m_points.push_back(*target);
  ForgetDistance();
  if (++m_index == m_count) return Close(GUI::EC_KEY_CONT);
  ShowNumber();
  return true;
}

void MeasurePointsControllerC::OnF6Pressed() {
  if (m_index == 0) {
    Close(GUI::EC_KEY_ESC);
    return;
  }
  --m_index;
  ShowNumber();
}
}

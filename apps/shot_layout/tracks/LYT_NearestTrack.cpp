#include "tracks/LYT_NearestTrack.h"

#include "LYT_Texts.h"
#include "gui/StandardDialog.h"

namespace LYT {
NearestTrackControllerC::NearestTrackControllerC(ShotLayoutModelC& model) : m_config(*model.GetConfigModel()) {
  SetTitle(Text(T_LYT_NEAREST_TRACK));
  auto* page = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_LYT_NEAREST_TRACK));
  const auto addLine = [&](int id, TextTokenT caption, const StringC& text) {
    auto* line = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
    line->SetId(id);
    line->SetCaption(Text(caption));
    line->GetStringInputCtrl()->SetString(text);
    return line;
  };
  const StringC &point = model.m_strNearestPointId, &number = m_config.m_strTrackNumber;
  const bool isPart = !number.IsEmpty() && number.GetLength() < point.GetLength();
  auto* nearest = addLine(1, P_LYT_NEAREST_POINT, point);
  nearest->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
  m_track = addLine(2, P_LYT_TRACK_NUMBER, isPart ? point.Left(number.GetLength()) : number);
  m_track->GetStringInputCtrl()->SetCharsCountMax(MAX_TRACK_NUMBER);
  page->Group(nearest, m_track);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void NearestTrackControllerC::OnF1Pressed() {
  if (!dynamic_cast<GUI::StandardDialogC&>(*GetActiveDialog()).ConfirmInput()) return;
  m_config.m_strTrackNumber = m_track->GetStringInputCtrl()->GetString();
  Close(GUI::EC_KEY_CONT);
}
}

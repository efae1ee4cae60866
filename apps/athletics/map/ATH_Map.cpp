#include "map/ATH_Map.h"

#include "ATH_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/JobHelper.h"
#include "base/Zeta.h"
#include "gui/ComboLine.h"
#include "gui/Menu.h"
#include "gui/ValueText.h"

namespace ATH {
namespace {
constexpr const char *SETUP = "#FF0000", *PENDING = "#000000", *VALID = "#78bf4d", *FOUL = "#FF0000", *POST = "black";
}

GsvCtrlC::GsvCtrlC(AppModelC* model) : m_model(model) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(*this, ABL::JobHelperRefC(job), {}));
  SetVisibleTypes({});
  m_pAppDataManager = GetViewAppDataManager(GSV::GSV_Plan);
  m_onState.Attach(model->GetSubject());
  if (QTN_ASSERT(m_pAppDataManager)) DrawSetup();
}

void GsvCtrlC::AddLine(const GMPEx::Point& from, const GMPEx::Point& to, const char* colour, const StringC& label) {
  const GMP::LineC line(from.ToGMP(), to.ToGMP());
  if (const int id = m_pAppDataManager->AddGeometry(line, GSV::LS_Solid, colour, label, GSV::ADF_None); id > 0)
    m_drawn.push_back(id);
}

void GsvCtrlC::DrawSetup() {
  const AppConfigModelC& config = m_model->GetConfig();
  const int event = m_model->GetEvent();
  if (event == EV_LongJump && config.HzJump.IsMeasured) {
    AddLine(config.HzJump.Start, config.HzJump.End, SETUP);
  } else if (event == EV_PoleVault && config.Pole.HasBasePoints()) {
    for (const GMPEx::Point& base : {config.Pole.Base1, config.Pole.Base2})
      m_pAppDataManager->AddPoint(base.ToGMP(), GSV::SYM_MeasuredPoint, {}, GSV::ADF_None);
  } else if (config.Throw.IsCentreMeasured(event)) {
    constexpr int corners = 72;
    const GMPEx::Point centre = config.Throw.GetCentre(event);
    std::vector<GSV::CoordPntC> rim;
    for (int i = 0; i <= corners; ++i)
      rim.emplace_back(centre.Polar(double(config.GetEventConfig(event).Radius), 2 * ZETA::PI * i / corners).ToGMP());
    m_pAppDataManager->AddLine({rim.begin(), rim.end()}, GSV::LS_Solid, SETUP, GSV::ADF_None);
  }
  m_drawn.clear();  // these stay
}

void GsvCtrlC::RemoveDrawnItems() {
  for (const int id : std::exchange(m_drawn, {})) m_pAppDataManager->RemoveAppData(id);
}

void GsvCtrlC::DrawMark(const AppModelC::MarkData& mark, const char* colour, const StringC& label) {
  RemoveDrawnItems();
  const double length = std::abs(mark.Mark);
  if (!IsMark(mark.Mark) || !IsMark(-length)) return;
  const AppConfigModelC& config = m_model->GetConfig();
  const GMPEx::Point place = m_model->GetPlace();
  if (m_model->GetEvent() == EV_LongJump) {
    GMPEx::Point foot = GMPEx::Line{config.HzJump.Start, config.HzJump.End}.Project2D(place);
    foot.z = config.HzJump.Start.z;
    AddLine(place, foot, colour, label);
  } else if (m_model->GetEvent() == EV_PoleVault) {
    std::array<GMPEx::Point, 2> tops = {config.Pole.Base1, config.Pole.Base2};
    for (GMPEx::Point& top : tops) {
      const GMPEx::Point base = top;
      top.z = config.Pole.GetGroundHeight() + length;
      AddLine(base, top, POST);
    }
    AddLine(tops[0], tops[1], colour, label);
  } else {
    const GMPEx::Point centre = config.Throw.GetCentre(m_model->GetEvent());
    GMPEx::Point rim = place.Polar(length, place.AzimuthTo(centre));
    rim.z = centre.z;
    AddLine(place, rim, colour, label);
  }
}

void GsvCtrlC::OnModelStateChanged(int, int state) {
  if (!m_pAppDataManager) return;
  const bool isSent = state == AppModelC::MS_Sent;
  const AppModelC::MarkData& mark = isSent ? m_model->GetSavedMark() : m_model->GetCurrentMark();
  const bool isFoul = state == AppModelC::MS_Foul || (isSent && !(mark.Mark > 0));
  BeginUpdate();
  ShowInfoText(isSent);
  ShowStatusIcon(isSent);
  if (state == AppModelC::MS_Measuring || state == AppModelC::MS_NoMark) {
    RemoveDrawnItems();
  } else {
    const int decimals = m_model->GetDecimals();
    const StringC label =
        isFoul ? StringC()
               : GUI::Value2String(TruncateMark(mark.Mark, decimals), GUI::ComboLineCtrlC::IC_Distance, true, decimals);
    SetInfoText(Text(isFoul ? I_ATH_FOUL_ALREADY_SENT : I_ATH_MEASURE_ALREADY_SENT));
    SetStatusIcon(
        GUI::GetAppResourceUrl(ATH_APP_ID, isFoul ? L"EventFoul_$SCALEFACTOR$.png" : L"EventValid_$SCALEFACTOR$.png"));
    DrawMark(mark, isFoul ? FOUL : state == AppModelC::MS_Ready ? PENDING : VALID, label);
    if (state == AppModelC::MS_Ready && m_model->GetEvent() != EV_PoleVault) ZoomToAppData();  // a bar follows the eye
  }
  EndUpdate();
}
}

#include "colours/SAU_ColorScaleCtrl.h"

#include "SAU_Texts.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Menu.h"
#include "gui/ValueText.h"

namespace SAU {
namespace {
enum PropertyT { P_Stops = 1, P_StopsTexts = 2, P_Histogram = 3 };
enum LyingPropertyT { P_Value = 2, P_ValueColor = 3 };
constexpr int DLG_Scale = 102, FILL = 5;

std::string JoinList(const std::vector<std::string>& items) {
  std::string text = "[";
  for (const auto& item : items) text += (text.size() > 1 ? "," : "") + item;
  return text + "]";
}
// From the highest: [position, "#colour"].
std::string GetStopsText(const ColorScale& scale) {
  std::vector<std::string> stops;
  for (auto stop = scale.GetStops().rbegin(); stop != scale.GetStops().rend(); ++stop)
    stops.push_back(
        StringC::Formatted(L"[%.6f,\"%s\"]", scale.GetScalePosition(stop->value), ColorToHtml(stop->color)).ToAscii());
  return JoinList(stops);
}
}

ColorScaleCtrl::ColorScaleCtrl() : DeclarativeCtrlC(GUI::GetAppResourceUrl(SAU_APP_ID, L"ColorScale.qml")) {
  RegisterProperty(P_Stops, "stops", std::string());
  RegisterProperty(P_StopsTexts, "stopsTexts", StringC());
  RegisterProperty(P_Histogram, "histogram", std::string());
  m_units.Attach(GUI::ConfigC::Instance()->GetSubject());
}
void ColorScaleCtrl::SetColorScale(const ColorScale& scale) {
  m_scale = scale;
  ShowTexts();
  SetProperty(P_Stops, GetStopsText(scale));
}
void ColorScaleCtrl::ShowTexts() {
  StringC texts;
  for (auto stop = m_scale.GetStops().rbegin(); stop != m_scale.GetStops().rend(); ++stop)
    texts += (texts.IsEmpty() ? StringC() : StringC(L"|")) +
             GUI::Value2String(stop->value, GUI::ComboLineCtrlC::IC_Distance, true);
  SetProperty(P_StopsTexts, texts);
}
void ColorScaleCtrl::SetHistogram(const Histogram& histogram) {
  std::vector<std::string> classes;
  for (size_t i = histogram.counts.size(); i-- > 0;) {
    const double middle = (histogram.limits[i] + histogram.limits[i + 1]) / 2;
    classes.push_back(
        StringC::Formatted(L"[%.2f,%u]", m_scale.GetScalePosition(middle), histogram.counts[i]).ToAscii());
  }
  SetProperty(P_Histogram, JoinList(classes));
}

ColorScaleHorizontalCtrl::ColorScaleHorizontalCtrl()
    : DeclarativeCtrlC(GUI::GetAppResourceUrl(SAU_APP_ID, L"ColorScaleHorizontal.qml")) {
  RegisterProperty(P_Stops, "stops", std::string());
  RegisterProperty(P_Value, "value", GMP::NaN());
  RegisterProperty(P_ValueColor, "valueColor", std::string());
}
void ColorScaleHorizontalCtrl::SetColorScale(const ColorScale& scale) {
  m_scale = scale;
  SetProperty(P_Stops, GetStopsText(scale));
}
void ColorScaleHorizontalCtrl::SetValue(double value) {
  SetProperty(P_Value, std::isnan(value) ? value : m_scale.GetScalePosition(value));
  if (!std::isnan(value)) SetProperty(P_ValueColor, ColorToHtml(m_scale.GetColor(value)).ToAscii());
}

ColorScalePage::ColorScalePage() {
  auto page = std::make_unique<GUI::DialogC>();
  m_scale = page->SetLayout(std::make_unique<GUI::LayoutC>(FILL))->Add(std::make_unique<ColorScaleCtrl>());
  AddDialog(DLG_Scale, std::move(page), true);
}
bool ColorScalePage::CanRun(WhereToRunFlagT where) const { return where == WTR_Tab; }
void ColorScalePage::Show(const ColorScale& scale, const Histogram& histogram) {
  m_scale->SetColorScale(scale);
  m_scale->SetHistogram(histogram);
}
}

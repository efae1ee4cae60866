#include "report/SAU_StatisticsController.h"

#include "SAU_Texts.h"
#include "colours/SAU_ColorScale.h"
#include "gui/ComboLine.h"
#include "gui/Menu.h"

namespace SAU {
namespace {
enum PropertyT { P_Bins = 1 };

template <class T, class PrintT>
std::string PrintList(const T& values, PrintT print) {
  std::string text = "[";
  for (const auto& value : values) text += (text.size() > 1 ? "," : "") + print(value);
  return text + "]";
}
}

HistogramCtrl::HistogramCtrl() : DeclarativeCtrlC(GUI::GetAppResourceUrl(SAU_APP_ID, L"Histogram.qml")) {
  RegisterProperty(P_Bins, "bins", std::string());
}

// Bars with the limits of their classes and colours; the line as places between the lowest stop at 0 and the highest.
void HistogramCtrl::Show(const ColorScale& scale, const Histogram& bars, const Histogram& line) {
  const auto number = [](double value) { return StrFormatA("%.4f", value); };
  const auto whole = [](uint32_t count) { return std::to_string(count); };
  std::vector<std::string> colours, points;
  for (size_t i = 0; i < bars.counts.size(); ++i) {
    const Rgb middle = scale.GetColor((bars.limits[i] + bars.limits[i + 1]) / 2);
    colours.push_back("\"" + ColorToHtml(middle).ToAscii() + "\"");
  }
  for (size_t i = 0; i < line.counts.size(); ++i) {
    const double place = 1 - scale.GetScalePosition((line.limits[i] + line.limits[i + 1]) / 2);
    points.push_back(StrFormatA("[%.3f,%u]", place, line.counts[i]));
  }
  const auto same = [](const std::string& text) { return text; };
  SetProperty(P_Bins, "{\"units\":\"mm\",\"frequencies\":" + PrintList(bars.counts, whole) +
                          ",\"intervals\":" + PrintList(bars.limits, number) +
                          ",\"colors\":" + PrintList(colours, same) + ",\"line\":" + PrintList(points, same) + "}");
}

StatisticsController::StatisticsController(AppModel& model) : m_model(model) {
  SetTitle(Text(T_SAU_STATISTICS));
  QTN_ASSERT(SetModel(&model));
  using LineC = GUI::ComboLineCtrlC;
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_page = page.get();
  const auto add = [&](int item, int kind, TextTokenT caption) {
    GUI::AddOutput(*page, kind, Text(caption))->SetId(item);
  };
  add(MI_ReferenceName, LineC::IC_String, P_SAU_STATS_REF_NAME);
  add(MI_ComparedName, LineC::IC_String, P_SAU_STATS_PC_NAME);
  m_histogram = page->AddCtrl(std::make_unique<HistogramCtrl>());
  add(MI_CalculatedPointCount, LineC::IC_Int, P_SAU_STATS_POINT_COUNT);
  add(MI_ExcludedPointCount, LineC::IC_Int, P_SAU_STATS_EXCLUDED_COUNT);
  add(MI_MinimumError, LineC::IC_Distance, P_SAU_STATS_ERROR_MIN);
  add(MI_MaximumError, LineC::IC_Distance, P_SAU_STATS_ERROR_MAX);
  add(MI_StdDeviation, LineC::IC_Distance, P_SAU_STATS_STD);
  add(MI_MinimumChainage, LineC::IC_Chainage, P_SAU_STATS_CH_MIN);
  add(MI_MaximumChainage, LineC::IC_Chainage, P_SAU_STATS_CH_MAX);
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void StatisticsController::OnShown() {
  for (int item = MI_MinimumError; item <= MI_MaximumChainage; ++item)
    m_page->GetCtrl(item)->SetHidden(m_model.IsItemEmpty(item));
  const ColorScale& scale = *m_model.GetConfigModel()->GetColorScale();
  const ScalarsT values = m_model.GetValues(ProjectionData::S_Distance);
  size_t count = 0;
  for (const auto& cloud : values) count += cloud.size();
  const std::vector<double> classes = scale.GetClasses();
  m_histogram->Show(scale, ComputeHistogram(values, classes),
                    ComputeHistogram(values, GetEqualClasses(classes.front(), classes.back(), count)));
}
void StatisticsController::OnF1Pressed() { Close(GUI::EC_KEY_CONT); }
}

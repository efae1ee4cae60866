#include "sections/SAU_SectionsAnalyser.h"

#include "SAU_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "calculation/SAU_CalculationCommand.h"
#include "config/SAU_ConfigController.h"
#include "gui/ComboLine.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"
#include "report/SAU_ReportController.h"
#include "report/SAU_ToolsController.h"
#include "results/SAU_MapCommands.h"
#include "results/SAU_ReferenceSurveyPage.h"
#include "sections/SAU_SectionsCommand.h"
#include "sections/SAU_SectionsList.h"

namespace SAU {
namespace {
using LineC = GUI::ComboLineCtrlC;
constexpr int MSG_Leave = 8002;
enum LayerT { LY_PlanLines, LY_Plan, LY_Outline, LY_Lines, LY_Reference, LY_Points, LY_Deviation, LY_Chosen };
constexpr const char* LAYERS[] = {"Lines", "Points", "Proj", "SecX_L", "SecX_R", "SecX_P", "SecX_D", "Point"};
constexpr uint32_t GREY = 0xFF909090;

// The values of the tapped point.
class ValuesPage : public GUI::GControllerC {
 public:
  explicit ValuesPage(SectionsModel& sections) {
    QTN_ASSERT(SetModel(&sections));
    auto page = std::make_unique<GUI::StandardDialogC>();
    const auto add = [&page](int item, int kind, TextTokenT caption) {
      GUI::AddOutput(*page, kind, Text(caption))->SetId(item);
    };
    if (sections.Line)
      add(MI_Chainage, LineC::IC_Chainage, P_SAU_PRJ_CHAINAGE);
    else
      add(MI_Chainage, LineC::IC_Distance, P_SAU_PRJ_DIST_ALONG_LINE);
    add(MI_DistDiff, LineC::IC_Distance, P_SAU_PRJ_DISTANCE);
    add(MI_OffsetHz, LineC::IC_Distance, P_SAU_PRJ_OFFSET_HZ);
    add(MI_OffsetVt, LineC::IC_Distance, P_SAU_PRJ_OFFSET_VT);
    page->Group(MI_OffsetHz, MI_OffsetVt);
    m_places.emplace(*page);
    AddDialog(1, std::move(page), true);
  }
  bool CanRun(WhereToRunFlagT where) const override { return where == WTR_Tab; }

 private:
  std::optional<PlaceLinesC> m_places;
};
}

SectionsAnalyserController::SectionsAnalyserController(AppModel& model, SectionsModel& sections)
    : m_model(model),
      m_sections(sections),
      m_map(GetTabbedDialog()->SetMapCtrl(std::make_unique<GSV::GeospatialViewCtrlC>())),
      m_canvas(m_map) {
  SetTitle(Text(T_SAU_SECTIONS_MODE));
  const auto icon = [](const wchar_t* name) { return GUI::GetAppResourceUrl(SAU_APP_ID, name); };
  AddPage(std::make_unique<ValuesPage>(sections), Text(P_SAU_PRJ_DISTANCE), icon(L"TabIcons/SurveyProjection.svg"));
  m_colours =
      AddPage(std::make_unique<ColorScalePage>(), Text(TT_SAU_CFG_COLOR_SCALE), icon(L"TabIcons/ColorScale.svg"));
  SetUpMap();
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, Text(K_SAU_SECTIONS), this);
  SetFunctionKey(GUI::FK5, Text(K_SAU_SCREEN_SHOT), this);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
  SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);
}

void SectionsAnalyserController::SetUpMap() {
  ABLEx::SurveyMapT options;
  options.Menu = 0;
  options.Selectable = GSV::ObjectTypeSetC{GSV::OT_AppData};
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*m_map, options));
  m_map->AddView(GSV::GSV_CrossSection);
  QTN_ASSERT(m_map->CreateAppDataManager(GSV::AppDataViewSetC{{GSV::GSV_CrossSection, false, false, false}}));
  m_map->GetSelection()->SetMultiSelectionMode(false);
  m_taps.Attach(m_map->GetSelection()->GetSubject());
  m_canvas.FitViews([](int view) { return view != GSV::GSV_CrossSection; });
  ABLEx::GsvTool menu(m_map);
  menu.AddContextMenuItem(ABL::CMD_TURN_TO_HERE, HostText(HOST_TurnToHere));
  AddTurnCommand(menu, [this]() -> std::optional<Point> {
    if (!m_point) return {};
    return m_sections.Sections[m_current]->cloud.GetPoints()[*m_point];
  });
  m_canvas.AddLayer(LAYERS[LY_PlanLines], GSV::GSV_Orbital, GSV::ADF_NotInExtents);  // the axis may be long
  for (const LayerT layer : {LY_Plan, LY_Outline, LY_Chosen})
    m_canvas.AddLayer(LAYERS[layer], GSV::GSV_Orbital, layer == LY_Plan ? GSV::ADF_Selectable : GSV::ADF_None);
  for (const LayerT layer : {LY_Lines, LY_Reference, LY_Points, LY_Deviation})
    m_canvas.AddLayer(LAYERS[layer], GSV::GSV_CrossSection, layer == LY_Points ? GSV::ADF_Selectable : GSV::ADF_None);
}

void SectionsAnalyserController::OnControllerActivated() {
  DrawAll();
  GetTabbedDialog()->ShowMap();
  TabbedControllerC::OnControllerActivated();
}

// Points may have been deleted or corrected, or the unit is another one.
void SectionsAnalyserController::OnReturned() {
  TabbedControllerC::OnReturned();
  m_model.FollowPoints();
  m_drawn == m_sections.Compared ? ShowSection(m_current) : Renew();
}

// All sections in the map: their points in one item, their lines in another.
void SectionsAnalyserController::DrawAll() {
  const auto scale = m_model.GetConfigModel()->GetColorScale();
  std::vector<Point> points, lines;
  std::vector<uint32_t> colours;
  m_places.clear();
  m_point.reset();
  m_drawn = m_sections.Compared;
  for (size_t s = 0; s < m_sections.Sections.size(); ++s) {
    const Section& section = *m_sections.Sections[s];
    const auto deviations = section.cloud.GetScalars(ProjectionData::S_Distance);
    for (size_t i = 0; i < deviations.size(); ++i) {
      points.push_back(section.cloud.GetPoints()[i]);
      colours.push_back(ToArgb(scale->GetColor(deviations[i])));
      m_places.push_back({s, i});
    }
    for (const auto& line : section.lines) {
      for (size_t i = 1; i < line.size(); ++i) lines.insert(lines.end(), {line[i - 1], line[i]});
    }
  }
  m_canvas.Options = GetDrawOptions(m_model);
  m_map->BeginUpdate();
  {
    const CanvasLayerC layer(m_canvas, LAYERS[LY_PlanLines]);
    m_canvas.DrawMany(2, lines, std::vector<uint32_t>(lines.size() / 2, GREY));
    m_canvas.SetStyle(GSV::LineStyleT(3), COLOUR_Reference);
    m_canvas.DrawLine(m_sections.GetAxis());
  }
  {
    const CanvasLayerC layer(m_canvas, LAYERS[LY_Plan]);
    m_canvas.DrawMany(1, points, std::move(colours));
  }
  ShowSection(std::min(m_current, m_sections.Sections.size() - 1));
  m_map->EndUpdate();
}

void SectionsAnalyserController::ShowSection(size_t index) {
  m_current = index;
  const Section& section = *m_sections.Sections[index];
  const auto scale = m_model.GetConfigModel()->GetColorScale();
  const auto deviations = section.cloud.GetScalars(ProjectionData::S_Distance);
  const auto setKey = [this](int key, unsigned text, bool isUsable) {
    SetFunctionKey(key, HostText(text), isUsable ? this : nullptr, isUsable);
  };
  setKey(GUI::FK2, HOST_Previous, index > 0);
  setKey(GUI::FK3, HOST_Next, index + 1 < m_sections.Sections.size());
  m_colours->Show(*scale, ComputeHistogram({deviations}, scale->GetClasses()));
  m_map->SetInfoText(GUI::Value2String(section.chainage, LineC::IC_Chainage, true));
  m_map->ShowInfoText(true);
  DrawOutline(section);
  {
    const ZETA::Matrix4C frame = section.GetTransformation();
    const CanvasLayerC layer(m_canvas, LAYERS[LY_Points], &frame);
    std::vector<uint32_t> colours;
    for (const double deviation : deviations) colours.push_back(ToArgb(scale->GetColor(deviation)));
    m_canvas.DrawMany(1, section.cloud.GetPoints(), std::move(colours));
  }
  if (deviations.empty()) m_point.reset();
  if (m_point) m_point = std::min(*m_point, deviations.size() - 1);
  ShowPoint();
}

// The reference and the compared surface where this plane cuts them, in both views.
void SectionsAnalyserController::DrawOutline(const Section& section) {
  const ZETA::Matrix4C frame = section.GetTransformation();
  const auto drawLines = [&] {
    m_canvas.SetStyle(GSV::LS_Solid, "#000000");
    for (const auto& line : section.lines) m_canvas.DrawLine(line);
  };
  const auto drawReference = [&] {
    if (section.reference) GetDrawer(*section.reference).DrawModel(m_canvas, *section.reference);
  };
  {
    const CanvasLayerC layer(m_canvas, LAYERS[LY_Outline]);
    drawLines();
    drawReference();
  }
  {
    const CanvasLayerC layer(m_canvas, LAYERS[LY_Lines], &frame);
    drawLines();
  }
  const CanvasLayerC layer(m_canvas, LAYERS[LY_Reference], &frame);
  drawReference();
  m_canvas.DrawSymbol(section.origin, GSV::SYM_NodeOpen);  // the axis
}

// --- the chosen point

void SectionsAnalyserController::ShowPoint() {
  const Section& section = *m_sections.Sections[m_current];
  const ZETA::Matrix4C frame = section.GetTransformation();
  Point point{GMP::NaN(), GMP::NaN(), GMP::NaN()};
  ProjectionData data;
  data[ProjectionData::S_Chainage] = section.chainage;
  if (m_point) point = section.cloud.GetPoints()[*m_point], data = section.cloud.GetProjection(*m_point);
  SetPointItems(m_sections, point, data);
  const Rgb colour = m_model.GetConfigModel()->GetColorScale()->GetColor(data[ProjectionData::S_Distance]);
  m_canvas.SetStyle(GSV::LS_Solid, ColorToHtml(colour).ToAscii().c_str());
  {
    const CanvasLayerC layer(m_canvas, LAYERS[LY_Chosen]);
    if (m_point) {
      m_canvas.DrawArrow(point, data.GetFoot());
      m_canvas.DrawSymbol(data.GetFoot(), GSV::SYM_NodeOpen);
    }
  }
  const CanvasLayerC layer(m_canvas, LAYERS[LY_Deviation], &frame);
  if (m_point) m_canvas.DrawLine(std::array{point, data.GetFoot()});
}

void SectionsAnalyserController::OnTapped(int item, int) {
  const bool isInSection = m_map->GetViewType() == GSV::GSV_CrossSection;
  const auto* drawn = m_map->GetViewAppDataManager(isInSection ? GSV::GSV_CrossSection : GSV::GSV_Orbital);
  const int element = drawn->GetTappedElement(item);
  if (m_map->GetSelection()->GetItemCount() == 0) {
    m_point.reset();
    ShowPoint();
  } else if (element >= 0 && isInSection) {
    m_point = size_t(element);
    ShowPoint();
  } else if (element >= 0) {
    m_point = m_places[size_t(element)].point;
    ShowSection(m_places[size_t(element)].section);
  }
}

// --- keys

bool SectionsAnalyserController::ConfirmClose(bool esc) {  // the app asks before the quit key ends it
  return (!esc || GUI::Ask(MSG_Leave, Text(M_SAU_CONFIRM_EXIT_SECTIONS))) && TabbedControllerC::ConfirmClose(esc);
}
void SectionsAnalyserController::OnF1Pressed() {
  if (GUI::Ask(MSG_Leave, Text(M_SAU_CONFIRM_EXIT_SECTIONS))) Close(GUI::EC_KEY_CONT);
}
void SectionsAnalyserController::OnF2Pressed() {
  if (m_current > 0) ShowSection(m_current - 1);
}
void SectionsAnalyserController::OnF3Pressed() {
  if (m_current + 1 < m_sections.Sections.size()) ShowSection(m_current + 1);
}
void SectionsAnalyserController::OnF4Pressed() {
  QTN_ASSERT(Run(CTL_List, [this] { return std::make_unique<SectionsListController>(m_sections, m_current); }));
}
void SectionsAnalyserController::OnF5Pressed() {
  ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_SCREENSHOT);
}
void SectionsAnalyserController::OnSHF1Pressed() {
  QTN_ASSERT(Run(CTL_Config, [this] {
    const unsigned design = m_sections.Line ? PG_Design : 0;
    return std::make_unique<AppConfigController>(m_model.GetConfigModel(), PG_Map | PG_Limits | PG_Colours | design);
  }));
}
void SectionsAnalyserController::OnSHF2Pressed() { m_map->OnSHF2Pressed(); }
void SectionsAnalyserController::OnSHF6Pressed() {
  QTN_ASSERT(Run(CTL_Report, [this]() -> std::unique_ptr<GUI::ControllerC> {
    if (m_model.GetConfigModel()->IsDebug()) return std::make_unique<ToolsController>(m_model);
    return std::make_unique<ReportController>(m_model);  // the only tool of all others
  }));
}

void SectionsAnalyserController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_List) {
    m_current = dynamic_cast<SectionsListController*>(GetController(id))->GetCurrent();
    DrawAll();
  }
  RemoveController(id);
  if (id == CTL_Config) TakeSettings();
}

// Limits, sign, meshing and design make other sections.
void SectionsAnalyserController::TakeSettings() {
  ApplySettings(m_model, true);
  Renew();
}
void SectionsAnalyserController::Renew() {
  const auto& sections = m_sections.Sections;
  const auto getDistance = [](const auto& section) { return section->distance; };
  const double shown = getDistance(sections[m_current]);
  if (!SectionsCommand(m_model, m_sections).Renew()) return static_cast<void>(Close(GUI::EC_KEY_ESC));
  m_current = size_t(std::ranges::lower_bound(sections, shown, {}, getDistance) - sections.begin());
  DrawAll();
}
}

#include "config/SAU_ConfigController.h"

#include "SAU_Texts.h"
#include "app/SettingsPage.h"
#include "colours/SAU_ColorTemplatesPage.h"
#include "gui/TabbedDialog.h"
#include "model/SAU_Messages.h"

namespace SAU {
namespace {
using ModelT = AppConfigModel;
using PageT = ABL::SettingsPageC;
constexpr int MSG_WrongLimits = 8004;
constexpr double CLOSEST = 0.001 - 1e-9;  // the two limits, as they are rounded

// The framework binds lines to items of the same number, and writes them while the user still types. These take their
// values when the page is confirmed.
constexpr int FIRST_LINE = 1000;

// Lines that show an item of the model and take it back.
GUI::CheckBoxCtrlC* AddFlag(PageT& page, ModelT& model, TextTokenT text, ModelT::ItemT item) {
  auto* line = page.AddCheck(
      Text(text), [&model, item] { return model.GetFlag(item); },
      [&model, item](bool value) { model.SetItemVal(item, value); });
  line->SetId(FIRST_LINE + item);
  return line;
}
GUI::ComboLineCtrlC* AddLength(PageT& page, ModelT& model, TextTokenT text, double low, double high,
                               ModelT::ItemT item) {
  auto* line = page.AddLength(
      Text(text), low, high, [&model, item] { return model.GetReal(item); },
      [&model, item](double value) { model.SetItemVal(item, value); });
  line->SetId(FIRST_LINE + item);
  return line;
}
void AddChoice(PageT& page, ModelT& model, const StringC& text, const PageT::ChoicesT& choices, ModelT::ItemT item) {
  const auto get = [&model, item] {
    int value = 0;
    model.GetItemVal(item, value);
    return value;
  };
  page.AddChoice(text, choices, get, [&model, item](int value) { model.SetItemVal(item, value); })
      ->SetId(FIRST_LINE + item);
}

std::unique_ptr<PageT> MakeMapPage(ModelT& model) {
  auto page = std::make_unique<PageT>();
  page->AddRemark(Text(P_SAU_CNF_MAP_INFO_PAGE));
  AddFlag(*page, model, P_SAU_CFG_SHOW_DTM_CONTOUR_LINES, ModelT::MI_ShowMeshContour);
  AddFlag(*page, model, P_SAU_CFG_SHOW_MESH_LINES, ModelT::MI_ShowMeshFaces);
  if (model.IsDebug()) {
    auto* normals = AddFlag(*page, model, P_SAU_CFG_SHOW_FACES_NORMALS, ModelT::MI_ShowMeshFacesNormals);
    auto* size = AddLength(*page, model, P_SAU_CFG_FACES_NORMALS_SIZE, 0.001, 100, ModelT::MI_MeshFacesNormalsSize);
    page->ShowWhile(size, [=] { return normals->IsChecked(); });
  }
  AddFlag(*page, model, P_SAU_CFG_SHOW_PRIMITIVES, ModelT::MI_ShowPrimitives);
  AddFlag(*page, model, P_SAU_CFG_SHOW_NORMAL_VECTORS, ModelT::MI_ShowNormalVector);
  AddChoice(*page, model, HostText(HOST_PointSize),
            {{ModelT::PCS_Small, HostText(HOST_Small)}, {ModelT::PCS_Large, HostText(HOST_Large)}},
            ModelT::MI_PointSize);
  return page;
}
std::unique_ptr<PageT> MakeLimitsPage(ModelT& model) {
  auto page = std::make_unique<PageT>();
  page->AddRemark(Text(P_SAU_CNF_FILTERING_INFO_PAGE));
  AddLength(*page, model, P_SAU_CFG_CALC_DISTANCE_MIN, -100, 100, ModelT::MI_CalcMinDist);
  AddLength(*page, model, P_SAU_CFG_CALC_DISTANCE_MAX, -100, 100, ModelT::MI_CalcMaxDist);
  AddFlag(*page, model, P_SAU_INVERSE_PROJECTION_SIGN, ModelT::MI_InvertProjectionSign);
  return page;
}
std::unique_ptr<PageT> MakeMeshingPage(ModelT& model) {
  static constexpr ModelT::ItemT methods[] = {ModelT::MI_MeshMethod1, ModelT::MI_MeshMethod2, ModelT::MI_MeshMethod3};
  auto page = std::make_unique<PageT>();
  const StringC allPoints =
      Text(P_SAU_CFG_MESH_NR_ALL_PTS) + L" " + Text(P_SAU_POINT_COUNT_LIMIT, MeshSettings::MOST_FOR_ALL);
  auto* method = page->AddChoice(
      Text(P_SAU_CFG_MESH_NR),
      {{0, Text(P_SAU_CFG_MESH_NR_BEST_PTS)}, {1, Text(P_SAU_CFG_MESH_NR_BEST_ALL_PTS)}, {2, allPoints}},
      [&model] {
        for (int i = 0; i < 3; ++i) {
          if (model.GetFlag(methods[i])) return i;
        }
        return 0;
      },
      [&model](int chosen) {
        for (int i = 0; i < 3; ++i) model.SetItemVal(methods[i], i == chosen);
      });
  method->SetId(FIRST_LINE + ModelT::MI_MeshMethod1);
  AddLength(*page, model, P_SAU_CFG_MESH_DEVIATION, 0, 10, ModelT::MI_MeshDeviationError);
  AddLength(*page, model, P_SAU_CFG_MAX_DIST_BETWEEN_PTS, 0.0001, 1000, ModelT::MI_FilterMinDistanceBetweenPoints);
  page->AddRemark(Text(H_SAU_CFG_MESH_HELP));
  return page;
}
std::unique_ptr<PageT> MakeReportPage(ModelT& model) {
  auto page = std::make_unique<PageT>();
  AddFlag(*page, model, P_SAU_REPORT_COPY_IMAGES, ModelT::MI_CopyImages);
  AddFlag(*page, model, P_SAU_CFG_EXPORT_POINTS, ModelT::MI_ExportPoints);
  page->AddRemark(Text(H_SAU_CFG_REPORT_HELP));
  return page;
}
std::unique_ptr<PageT> MakeDesignPage(ModelT& model) {
  auto page = std::make_unique<PageT>();
  AddLength(*page, model, P_SAU_WORKING_CORRIDOR, 0, 10000, ModelT::MI_WorkingCorridor);
  constexpr int textsOfRoads = 10040;
  enum RoadTextT { V_CWT_VERTICAL = 644, V_CWT_TITLED, P_CWT_PROFILE_DEFINITION = 735 };
  const auto roadText = [](RoadTextT text) { return StringC(textsOfRoads, text); };
  AddChoice(*page, model, roadText(P_CWT_PROFILE_DEFINITION),
            {{0, roadText(V_CWT_VERTICAL)}, {1, roadText(V_CWT_TITLED)}}, ModelT::MI_TunnelProfileType);
  auto* code = AddFlag(*page, model, P_SAU_CFG_IFC_AS_CODE, ModelT::MI_IfcDetailsAsCode);
  auto* guid = AddFlag(*page, model, P_SAU_CFG_IFC_GUID_AS_CODEINFO, ModelT::MI_IfcGuidAsCodeInfo);
  page->Group(code, guid);
  return page;
}

class KeyDialogC : public GUI::TabbedDialogC {
 public:
  explicit KeyDialogC(std::function<void(GUI::Key)> hear) : m_hear(std::move(hear)) {}
  bool OnKeyPress(GUI::Key key) override {
    m_hear(key);
    return TabbedDialogC::OnKeyPress(key);
  }

 private:
  std::function<void(GUI::Key)> m_hear;
};
}

AppConfigController::AppConfigController(AppConfigModel* config, unsigned pages, const StringC& title)
    : AppConfigControllerC(SAU_APP_ID), m_config(*config) {
  QTN_ASSERT(ReplaceTabbedDialog(std::make_unique<KeyDialogC>([this](GUI::Key key) { OnKey(key); })));
  if (Open(config, title)) AddPages(pages);
}

void AppConfigController::AddPages(unsigned pages) {
  GUI::TabbedDialogC& dialog = *GetTabbedDialog();
  const auto add = [&](ConfigPageT page, auto make, TextTokenT caption) {
    if (!(pages & page)) return;
    m_pages.push_back(page);
    dialog.AddPage(make(m_config), Text(caption));
  };
  add(PG_Meshing, MakeMeshingPage, TT_SAU_CFG_MESHING);
  add(PG_Limits, MakeLimitsPage, TT_SAU_CFG_CALC);
  if (pages & PG_Colours) {
    m_pages.push_back(PG_Colours);
    m_colours = AddPage(std::make_unique<ColorScaleTemplatesController>(m_config.GetColorScale()),
                        Text(TT_SAU_CFG_COLOR_SCALE));
  }
  add(PG_Map, MakeMapPage, TT_SAU_CNF_MAP);
  add(PG_Report, MakeReportPage, TT_SAU_CFG_REPORT);
  add(PG_Design, MakeDesignPage, TT_SAU_CFG_DESIGN);
  if (m_colours && m_config.IsDebug()) SetFunctionKey(GUI::FK6, L" ", this);
  if (const int last = FindTab(m_config.LastPage); last >= 0) dialog.SetActivePage(last);
}
int AppConfigController::FindTab(int page) const {
  const auto found = std::ranges::find(m_pages, page);
  return found == m_pages.end() ? -1 : int(found - m_pages.begin());
}

// While a template is edited its page keeps the front: F1 takes it.
void AppConfigController::OnTabChange(int newPage, int oldPage) {
  if (m_colours && m_colours->IsEditing()) return m_colours->OnF1Pressed();
  AppConfigControllerC::OnTabChange(newPage, oldPage);
}

// The pages write into the model when they are confirmed: what they hold is read here before.
bool AppConfigController::CheckLimits() {
  const int tab = FindTab(PG_Limits);
  if (tab < 0) return true;
  const auto* page = dynamic_cast<const GUI::DialogC*>(GetTabbedDialog()->GetPage(tab));
  const auto get = [&](int line) {
    return page->GetCtrlAs<GUI::ComboLineCtrlC>(line)->GetDistanceInputCtrl()->GetValueStd();
  };
  constexpr int lineLow = FIRST_LINE + ModelT::MI_CalcMinDist, lineHigh = FIRST_LINE + ModelT::MI_CalcMaxDist;
  if (std::isnan(get(lineLow)) || get(lineHigh) - get(lineLow) >= CLOSEST) return true;
  GetTabbedDialog()->SetActivePage(tab);
  Warn(MSG_WrongLimits, Text(M_SAU_WRONG_LIMITS));
  return false;
}

void AppConfigController::OnF1Pressed() {
  if (!CheckLimits()) return;
  const auto read = [this] {
    std::map<int, double> values;
    for (int item = ModelT::MI_CalcMinDist; item <= ModelT::MI_ApplicationMode; ++item) {
      bool flag = false;
      double value = 0;
      if (m_config.GetItemVal(item, flag) || m_config.GetItemVal(item, value)) values[item] = flag + value;
    }
    return values;
  };
  if (m_pages.size() > 1) m_config.LastPage = m_pages[size_t(GetTabbedDialog()->GetActivePage())];
  const auto before = read();
  ModelT::FormerT changed;
  if (m_colours) {
    if (!m_colours->GetColorScale()->IsEqual(*m_config.GetColorScale())) changed[ModelT::MI_ColorScaleChanged] = 0;
    m_config.SetColorScale(std::make_shared<ColorScale>(*m_colours->GetColorScale()));
  }
  AppConfigControllerC::OnF1Pressed();
  auto after = read();
  for (const auto& [item, value] : before) {
    if (after[item] != value) changed[item] = value;
  }
  m_config.AddChangedItems(changed);
}

void AppConfigController::OnF6Pressed() {
  if (m_colours && m_config.IsDebug()) m_colours->ShowSampleHistogram();
}

// "d", six times on the map page: for those who look after the app.
void AppConfigController::OnKey(GUI::Key key) {
  constexpr int needed = 6;
  m_debugKeys =
      (key == 'd' || key == 'D') && GetTabbedDialog()->GetActivePage() == FindTab(PG_Map) ? m_debugKeys + 1 : 0;
  if (m_debugKeys < needed) return;
  m_debugKeys = 0;
  m_config.SetItemVal(ModelT::MI_ApplicationMode, m_config.IsDebug() ? ModelT::AM_Normal : ModelT::AM_Debug);
  GUI::ShowInfo(m_config.IsDebug() ? L"Debug mode ON" : L"Debug mode OFF");
  StoreConfigData();
}
}

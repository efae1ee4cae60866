#include "sections/SAU_SectionsBuilder.h"

#include "SAU_Texts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "calculation/SAU_CalculationCommand.h"
#include "config/SAU_ConfigController.h"
#include "model/SAU_Messages.h"
#include "primitives/SAU_Axis.h"
#include "primitives/SAU_PrimitiveBuilder.h"
#include "sections/SAU_SectionsAnalyser.h"
#include "sections/SAU_SectionsCommand.h"

namespace SAU {
namespace {
using LineC = GUI::ComboLineCtrlC;
constexpr int DLG_Interval = 1;
constexpr unsigned ARCHIVE_Interval = 111, VERSION = 2;
constexpr double SHORTEST = 0.001;
constexpr uint32_t MANY = 5000;
enum MessageT { MSG_Many = 8022, MSG_WrongRange = 8023 };

const PrimitiveKindS AXIS{RS_Undefined,
                          T_SAU_DEFINE_AXIS,
                          L_SAU_CHOOSE_MEAS_AXIS,
                          T_SAU_DEFINE_AXIS,
                          M_SAU_NO_AXIS,
                          {{P_SAU_REF_PRIM_CYLINDER_PT1, P_SAU_REF_PRIM_PLANE_PT1, "PrimProfAxisPtA"},
                           {P_SAU_REF_PRIM_CYLINDER_PT2, P_SAU_REF_PRIM_PLANE_PT2, "PrimProfAxisPtB"}},
                          {},
                          []() -> std::shared_ptr<PrimitiveI> { return std::make_shared<Axis>(); }};

class AxisBuilderController : public PrimitiveBuilderController {
 public:
  AxisBuilderController(AppModel& model, SectionsModel& sections)
      : PrimitiveBuilderController(
            model, AXIS, [&sections](std::shared_ptr<PrimitiveI> axis) { sections.TakeAxis(std::move(axis)); }) {}
};

GUIEx::GModelPersistence GetInterval() {
  GUIEx::GModelPersistence items(SAU_APP_ID, ARCHIVE_Interval, GUIEx::GModelPersistence::InConfigurationSet);
  for (const int item : {MI_SecStartDist, MI_SecEndDist, MI_SecInterval, MI_SecRemoveEmpty}) items.AddItem(item);
  return items;
}
}

SectionsBuilderController::SectionsBuilderController(AppModel& model) : m_model(model) {
  SetTitle(Text(T_SAU_DEFINE_SECTIONS_INTERVAL));
  QTN_ASSERT(SetModel(m_sections.Get()));
  m_model.SetSectionsModel(m_sections.Get());
  GetInterval().Load(m_sections.Get(), VERSION);
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_page = page.get();
  const auto add = [&](int item, int kind, TextTokenT caption) {
    auto* line = page->AddCtrl(std::make_unique<LineC>(kind));
    line->SetId(item);
    line->SetCaption(Text(caption));
    return line;
  };
  const auto addName = [&](int item, TextTokenT caption, const StringC& name) {
    m_sections->SetItemVal(item, name);
    GUI::AddOutput(*page, LineC::IC_String, Text(caption))->SetId(item);
  };
  const auto reference = m_model.GetReference();
  // A pipe has sections across its own axis alone, whatever line the chainages are counted along.
  m_sections->Line = reference->GetAlignment();
  if (!m_sections->Line && !FindPipe(reference.get())) m_sections->Line = m_model.GetAlignment();
  const bool hasLine = m_sections->Line != nullptr;
  StringC layer;
  if (reference->GetAlignment() && m_model.GetItemVal(MI_ReferenceName, layer))
    addName(MI_SecLayer, P_SAU_REF_DESIGN_LAYER, layer);
  if (hasLine) addName(MI_SecCenterline, P_SAU_REF_DESIGN_LAYER_CL, m_sections->Line->GetName());
  const int kind = hasLine ? LineC::IC_Chainage : LineC::IC_Distance;
  add(MI_SecStartDist, kind, hasLine ? P_SAU_START_CH : P_SAU_START_DIST);
  add(MI_SecEndDist, kind, hasLine ? P_SAU_END_CH : P_SAU_END_DIST);
  add(MI_SecInterval, LineC::IC_Distance, P_SAU_SECTIONS_INTERVAL);
  auto* removeEmpty = page->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  removeEmpty->SetId(MI_SecRemoveEmpty);
  removeEmpty->SetText(Text(P_SAU_REMOVE_EMPTY_SECTIONS));
  page->Group(MI_SecStartDist, MI_SecEndDist);
  AddDialog(DLG_Interval, std::move(page));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  if (!hasLine) m_sections->TakeAxis(reference);
}
SectionsBuilderController::~SectionsBuilderController() { m_model.SetSectionsModel(nullptr); }

// The sections lie on the axis; what was chosen for another one is brought back to it.
void SectionsBuilderController::OnShown() {
  const auto limits = m_sections->HasAxis() ? m_sections->GetLimits() : std::nullopt;
  if (!limits) return;
  const auto [first, last, low, high] = *limits;
  const auto setRange = [&](int item, double from, double to) {
    LineC& line = *m_page->GetCtrlAs<LineC>(item);
    const bool isChainage = m_sections->Line && item != MI_SecInterval;
    (isChainage ? line.GetChainageInputCtrl() : line.GetDistanceInputCtrl())->SetRangeStd(from, to);
  };
  setRange(MI_SecStartDist, low, high);
  setRange(MI_SecEndDist, low, high);
  setRange(MI_SecInterval, SHORTEST, high - low);
  double start = first, end = last, interval = 0;
  m_sections->GetItemVal(MI_SecStartDist, start);
  m_sections->GetItemVal(MI_SecEndDist, end);
  m_sections->GetItemVal(MI_SecInterval, interval);
  if (!(start > low && start < high)) start = first;
  if (!(end > low && end < high)) end = last;
  if (!(interval >= SHORTEST && interval <= high - low)) interval = std::max(SHORTEST, 0.1 * std::abs(end - start));
  m_sections->SetItemVal(MI_SecStartDist, start);
  m_sections->SetItemVal(MI_SecEndDist, end);
  m_sections->SetItemVal(MI_SecInterval, interval);
}

void SectionsBuilderController::OnControllerActivated() {
  SetActiveDialog(DLG_Interval);
  GControllerC::OnControllerActivated();
  if (!m_sections->HasAxis())
    QTN_ASSERT(Run(CTL_Axis, [this] { return std::make_unique<AxisBuilderController>(m_model, *m_sections); }));
}

void SectionsBuilderController::OnActiveControllerClosed(int id, int result) {
  GControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_Config) ApplySettings(m_model, true);
  if (result == GUI::EC_KEY_QUIT) return static_cast<void>(Close(result));
  if ((id == CTL_Axis && !m_sections->HasAxis()) || (id == CTL_Results && result == GUI::EC_KEY_CONT))
    Close(GUI::EC_KEY_CONT);
}

void SectionsBuilderController::OnSHF1Pressed() {
  QTN_ASSERT(Run(CTL_Config, [this] {
    const unsigned design = m_model.GetReference()->GetAlignment() ? PG_Design : 0;
    return std::make_unique<AppConfigController>(m_model.GetConfigModel(),
                                                 PG_Map | PG_Limits | PG_Meshing | PG_Colours | design);
  }));
}

void SectionsBuilderController::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  double interval = 0;
  m_sections->GetItemVal(MI_SecInterval, interval);
  const auto range = m_sections->GetRange();
  if (!range) {
    Warn(MSG_WrongRange, Text(M_SAU_END_BEFORE_START));
    return;
  }
  const double count = (range->to - range->from) / interval + 1;
  if (count > MANY && !GUI::Ask(MSG_Many, Text(M_SAU_MANY_SECTIONS, uint32_t(count)))) return;
  GetInterval().Store(m_sections.Get(), VERSION);
  m_model.FollowPoints();
  m_sections->Deleted.clear();
  if (!SectionsCommand(m_model, *m_sections).Execute()) return;
  QTN_ASSERT(Run(CTL_Results, [this] { return std::make_unique<SectionsAnalyserController>(m_model, *m_sections); }));
}
}

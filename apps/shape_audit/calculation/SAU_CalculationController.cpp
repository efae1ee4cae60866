#include "calculation/SAU_CalculationController.h"

#include "SAU_Texts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "calculation/SAU_CalculationCommand.h"
#include "layers/SAU_DesignLayerPage.h"
#include "model/SAU_Messages.h"
#include "screens/Marks.h"

namespace SAU {
namespace {
using LineC = GUI::ComboLineCtrlC;
constexpr int DLG_Calculation = 1, CTL_Tunnel = 1;
constexpr int LN_UseOffset = 1000, LN_Offset = 1001;  // no items: the offset counts from F1 on
constexpr unsigned ARCHIVE_Design = 107, ARCHIVE_Offset = 109;
constexpr double LARGEST_OFFSET = 100;

GUIEx::GModelPersistence GetOffsetItems() {
  GUIEx::GModelPersistence items(SAU_APP_ID, ARCHIVE_Offset, GUIEx::GModelPersistence::InConfigurationSet);
  items.AddItem(MI_UseProjectionOffset).AddItem(MI_ProjectionOffset, -LARGEST_OFFSET, LARGEST_OFFSET);
  return items;
}
GUIEx::GModelPersistence GetDesignItems() {
  GUIEx::GModelPersistence items(SAU_APP_ID, ARCHIVE_Design, GUIEx::GModelPersistence::InConfigurationSet);
  return items.AddItem(MI_UseDesign).AddItem(MI_DesignType).AddItem(MI_DesignLayerName);
}
template <class CtrlT>
CtrlT* Bind(CtrlT* line, int item, const StringC& caption) {
  line->SetId(item);
  line->SetCaption(caption);
  return line;
}
}

CalculationController::CalculationController(AppModel& model) : m_model(model) {
  SetTitle(Text(L_SAU_CALCULATION_OVERVIEW));
  GetOffsetItems().Load(&model);
  QTN_ASSERT(SetModel(&model));
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_page = page.get();
  const auto addName = [&](int item, TextTokenT caption) {
    Bind(page->AddCtrl(std::make_unique<LineC>(LineC::IC_String)), item, Text(caption));
  };
  addName(MI_ReferenceName, P_SAU_CALC_REF);
  auto* useOffset = page->KeepCtrl(std::make_unique<GUIEx::CheckBoxContainerCtrl>());
  m_useOffset = useOffset;
  useOffset->SetId(LN_UseOffset);
  useOffset->SetText(Text(P_SAU_USE_PROJECTION_OFFSET));
  m_offsetLine =
      Bind(useOffset->AddChild(std::make_unique<LineC>(LineC::IC_Distance)), LN_Offset, Text(P_SAU_PROJECTION_OFFSET));
  m_offsetLine->GetDistanceInputCtrl()->SetRangeStd(-LARGEST_OFFSET, LARGEST_OFFSET);
  bool isUsed = false;
  double last = 0;
  model.GetItemVal(MI_UseProjectionOffset, isUsed);
  model.GetItemVal(MI_ProjectionOffset, last);
  m_offsetLine->GetDistanceInputCtrl()->SetValueStd(last);
  useOffset->SetChecked(isUsed);
  QTN_ASSERT(useOffset->AddToDialog(page.get()));
  GUI::AddOutput(*page, LineC::IC_Int, Text(P_SAU_CALC_POINTS))->SetId(MI_ReferenceTotalPoints);
  GUI::AddOutput(*page, LineC::IC_Int, Text(P_SAU_CALC_TRIANGLES))->SetId(MI_ReferenceTotalTriangles);
  addName(MI_ComparedName, P_SAU_CALC_CLOUD);
  GUI::AddOutput(*page, LineC::IC_Int, Text(P_SAU_CALC_POINTS))->SetId(MI_ComparedTotalPoints);
  page->Group(MI_ReferenceName, MI_ReferenceTotalTriangles);
  page->Group(MI_ComparedName, MI_ComparedTotalPoints);
  const auto reference = model.GetReference();
  const bool isOffered = IsDesignOffered(RS_RoadLayer) || IsDesignOffered(RS_TunnelLayer);
  if (isOffered && !(reference && reference->GetAlignment())) AddDesign(*page);
  AddDialog(DLG_Calculation, std::move(page));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void CalculationController::AddDesign(GUI::StandardDialogC& page) {
  GetDesignItems().Load(&m_model);
  m_useDesign = page.KeepCtrl(std::make_unique<GUIEx::CheckBoxContainerCtrl>());
  m_useDesign->SetId(MI_UseDesign);
  m_useDesign->SetText(Text(P_SAU_USE_DESIGN_DATA));
  m_design = std::make_unique<DesignLinesC>(
      m_model, RS_Undefined, [this](std::unique_ptr<LineC> line) { return m_useDesign->AddChild(std::move(line)); });
  QTN_ASSERT(m_useDesign->AddToDialog(&page));
  if (m_design->GetLayer().CentrelineName.IsEmpty()) m_model.SetItemVal(MI_UseDesign, false);
}

// Another one makes the next calculation begin anew.
bool CalculationController::TakeCentreLine() {
  constexpr int MSG_NoLayer = 8026;
  Ptr<RCL::StringlineC> line;
  if (m_useDesign && m_useDesign->IsChecked()) {
    line = LoadCentreLine(m_design->GetKind(), m_design->GetLayer().UniqueId);
    if (!line) {
      Warn(MSG_NoLayer, Text(M_SAU_LAYER_NOT_LOADED));
      return false;
    }
  }
  const auto former = m_model.GetAlignment();
  const bool isSame =
      line && former && former->GetUniqueId() == line->GetUniqueId() && former->GetDatabase() == line->GetDatabase();
  if (!isSame && line) ABL::TellOtherSystemOf(line->GetDatabase());
  if (!isSame) m_model.SetAlignment(line);
  if (m_useDesign && m_design->GetLayer().UniqueId > 0) {
    m_design->StoreChoice();
    GetDesignItems().Store(&m_model);
  }
  return true;
}

void CalculationController::ShowCounts() {
  for (const int item : {MI_ReferenceTotalPoints, MI_ReferenceTotalTriangles, MI_ComparedTotalPoints})
    m_page->GetCtrl(item)->SetHidden(m_model.IsItemEmpty(item));
}

void CalculationController::OnControllerActivated() {
  m_offset = m_model.GetRules().offset;
  ShowCounts();
  SetActiveDialog(DLG_Calculation);
  GControllerC::OnControllerActivated();
}

void CalculationController::OnF1Pressed() {
  if (!m_page->ConfirmInput() || !TakeCentreLine()) return;
  m_model.SetItemVal(MI_UseProjectionOffset, m_useOffset->IsChecked());
  m_model.SetItemVal(MI_ProjectionOffset, m_offsetLine->GetDistanceInputCtrl()->GetValueStd());
  GetOffsetItems().Store(&m_model);
  const double offset = m_model.GetRules().offset;
  if (offset != m_offset) m_model.ClearDeviations();
  m_offset = offset;
  CalculationCommand calculation(m_model);
  if (calculation.Execute()) return static_cast<void>(Close(GUI::EC_KEY_CONT));
  ShowCounts();
  if (calculation.IsTunnelTooLong())
    QTN_ASSERT(Run(CTL_Tunnel, [this] { return std::make_unique<DesignLayerController>(m_model, RS_TunnelLayer); }));
}

void CalculationController::OnActiveControllerClosed(int id, int result) {
  GControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id != CTL_Tunnel || result == GUI::EC_KEY_QUIT) return;
  if (result != GUI::EC_KEY_CONT) return static_cast<void>(Close(result));
  ShowCounts();
  OnF1Pressed();  // with the shorter part
}
}

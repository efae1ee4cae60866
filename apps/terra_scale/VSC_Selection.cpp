#include "VSC_Selection.h"

#include "VSC_GroundSystem.h"
#include "VSC_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Message.h"
#include "job/CoordSystem.h"

namespace VSC {
namespace {
constexpr int DLG_Selection = 1, L_System = 1, GEOID_File = 2;
enum MessageT { MSG_NoProjection = 9000, MSG_Part, MSG_GeoidKind, MSG_GeoidFile, MSG_Geoid, MSG_GeoidHeight };

StringC GetChosenName(const GUI::BaseDialogC* dialog) {
  auto* line = dynamic_cast<const GUI::StandardDialogC*>(dialog)->GetCtrlAs<GUI::ComboLineCtrlC>(L_System);
  auto* box = line->GetComboBoxDynInputCtrl();
  const StringC name = !box || box->IsNoneSelected() ? StringC() : box->GetSelectedStr();
  return name == HostText(HOST_None) ? StringC() : name;
}
}

CoordSystemSelectionControllerC::CoordSystemSelectionControllerC(TerraScaleModelC* model) : m_model(model) {
  SetTitle(Text(TXT_Selection));
  auto dialog = std::make_unique<GUI::StandardDialogC>();
  dialog->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(TXT_SelectionHelp));
  auto* line = GUIEx::AddHostLine(*dialog, ABL::LINE_COORDINATE_SYSTEM);
  line->SetId(L_System);
  const StringC last = model->GetText(TerraScaleModelC::MI_COORD_SYSTEM);
  const StringC ofJob = ABL::AppSystemInfoC::Instance()->GetCoordSystemName();
  auto* systems = line->GetComboBoxDynInputCtrl();
  if (QTN_ASSERT(systems) && (last.IsEmpty() || !systems->SetSelectedStr(last)) && !ofJob.IsEmpty())
    systems->SetSelectedStr(ofJob);
  AddDialog(DLG_Selection, std::move(dialog));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void CoordSystemSelectionControllerC::OnControllerActivated() {
  SetActiveDialog(DLG_Selection);
  ControllerC::OnControllerActivated();
}

void CoordSystemSelectionControllerC::OnF1Pressed() {
  const StringC name = GetChosenName(GetDialog(DLG_Selection));
  if (name.IsEmpty()) return GUI::ShowInfo(HostText(HOST_ValueMissing));
  try {
    if (!Load(name)) return;
  } catch (const ODM::DbErrorC& error) {
    GUI::ShowHostMessage(MESSAGE_DatabaseInfo, 0, error.GetText());
    return;
  }
  using M = TerraScaleModelC;
  if (name != m_model->GetText(M::MI_COORD_SYSTEM))  // the same places have other coordinates there
    for (const int item : {M::MI_EASTING, M::MI_NORTHING, M::MI_SITE_EASTING, M::MI_SITE_NORTHING})
      m_model->SetItemEmpty(item);
  m_model->SetItemVal(M::MI_COORD_SYSTEM, name);
  Close(GUI::EC_KEY_CONT);
}

bool CoordSystemSelectionControllerC::Load(const StringC& name) {
  ODM::DbDatabaseC* store = ABL::AppSystemInfoC::Instance()->GetCoordSystemStore();
  if (!QTN_ASSERT(store)) return false;
  const auto set = FindSystem(*store, name);
  if (!QTN_ASSERT(!set.IsNull())) return false;
  CVT::CoordSystemDefC system = set->GetDefinition();

  if (!system.projection) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NoProjection, Text(TXT_NoProjection));
    return false;
  }
  for (const auto& part : {system.projected ? std::optional(system.projected->name) : std::nullopt,
                           system.local ? std::optional(system.local->name) : std::nullopt,
                           system.gridShift ? std::optional(system.gridShift->name) : std::nullopt})
    if (part && !GUI::Ask(MSG_Part, Text(TXT_PartNotCarried, StringC(*part)))) return false;
  system.projected.reset();
  system.local.reset();
  system.gridShift.reset();
  system.kind = CVT::CoordSystemDefC::CST_Classic;
  m_model->heightOffsetAllowed = true;
  system.geoid.reset();
  m_model->system = system;
  const auto geoid = set->GetGeoidModel();
  return geoid.IsNull() || TakeGeoid(*geoid);
}

bool CoordSystemSelectionControllerC::TakeGeoid(const ODM::DbGeoidModelC& geoid) {
  if (geoid.GetGeoidKind() != GEOID_File) return GUI::Ask(MSG_GeoidKind, Text(TXT_GeoidNotUsable, geoid.GetName()));
  const auto file = CVT::FindGridFile(geoid.GetFileName().ToPath());
  if (file.empty()) return GUI::Ask(MSG_GeoidFile, Text(TXT_GeoidFileMissing, geoid.GetFileName(), geoid.GetName()));
  if (!GUI::Ask(MSG_Geoid, Text(TXT_TakeGeoid, geoid.GetName()))) return true;
  if (geoid.GetHeightStatus() == 0) {
    if (!GUI::Ask(MSG_GeoidHeight, Text(TXT_GeoidOtherHeight, geoid.GetName()))) return false;
    m_model->heightOffsetAllowed = false;
  }
  m_model->system.geoid = geoid.GetDefinition();
  m_model->system.geoid->file = file;
  return true;
}
}

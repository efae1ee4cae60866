#include "VSC_NewSystem.h"

#include "VSC_GroundSystem.h"
#include "VSC_Texts.h"
#include "app/AppSystemInfo.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace VSC {
namespace {
using M = TerraScaleModelC;
using enum GUI::MessageDialogC::MessageBoxResultT;
constexpr int DLG_NewSystem = 1, NAME_LENGTH = 16;
enum ShownT { SHOW_TRANSFORMATION = 17, SHOW_ELLIPSOID, SHOW_PROJECTION, SHOW_GEOID_MODEL };
enum MessageT { MSG_Replace = 9006, MSG_NotStored, MSG_UseInJob, MSG_JobKeeps = 9010 };

class NewCoordSystemDialogC : public GUI::StandardDialogC {
 public:
  NewCoordSystemDialogC() {
    AddLine(M::MI_NEW_COORD_SYSTEM, HOST_Name)->GetStringInputCtrl()->SetCharsCountMax(NAME_LENGTH);
    const std::pair<int, int> shown[] = {{SHOW_TRANSFORMATION, HOST_Transformation},
                                         {SHOW_ELLIPSOID, HOST_Ellipsoid},
                                         {SHOW_PROJECTION, HOST_Projection},
                                         {SHOW_GEOID_MODEL, HOST_GeoidModel}};
    for (const auto& [id, caption] : shown) AddLine(id, caption)->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    QTN_ASSERT(Group(SHOW_TRANSFORMATION, SHOW_GEOID_MODEL));
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(TXT_NewSystemHelp));
  }
  void Show(const CVT::CoordSystemDefC& system) {
    const auto set = [&](int id, const StringC& text) {
      GetCtrlAs<GUI::ComboLineCtrlC>(id)->GetStringInputCtrl()->SetString(text);
    };
    set(SHOW_TRANSFORMATION, HostText(HOST_ScaleAndShift));
    set(SHOW_ELLIPSOID, system.ellipsoid ? StringC(system.ellipsoid->name) : HostText(HOST_None));
    set(SHOW_PROJECTION, system.projection ? StringC(system.projection->name) : HostText(HOST_None));
    set(SHOW_GEOID_MODEL, system.geoid ? StringC(system.geoid->name) : HostText(HOST_None));
  }

 private:
  GUI::ComboLineCtrlC* AddLine(int id, int caption) {
    auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
    line->SetId(id);
    line->SetCaption(HostText(caption));
    return line;
  }
};

void Refuse(int number, TextTokenT reason, const StringC& name) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, number, VSC_APP_ID, reason, MBR_Ok, -1, name);
}

GroundShiftT GetShift(const M& model) {
  GroundShiftT shift{model.holdShiftEasting, model.holdShiftNorthing, 0};
  if (!model.IsOn(M::MI_SHIFT_GROUND_COORD)) return shift;
  shift.easting += model.GetReal(M::MI_EASTING_OFFSET);
  shift.northing += model.GetReal(M::MI_NORTHING_OFFSET);
  if (model.heightOffsetAllowed) shift.height = model.GetReal(M::MI_HEIGHT_OFFSET);
  return shift;
}
}

NewCoordSystemControllerC::NewCoordSystemControllerC(TerraScaleModelC* model) : m_model(model) {
  AddDialog(DLG_NewSystem, std::make_unique<NewCoordSystemDialogC>(), true);
  QTN_ASSERT(SetModel(model));
  SetTitle(Text(TXT_NewSystem));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
}

void NewCoordSystemControllerC::OnControllerActivated() {
  dynamic_cast<NewCoordSystemDialogC&>(*GetDialog(DLG_NewSystem)).Show(m_model->system);
  GControllerC::OnControllerActivated();
}

void NewCoordSystemControllerC::OnF1Pressed() {
  if (!dynamic_cast<GUI::StandardDialogC&>(*GetDialog(DLG_NewSystem)).ConfirmInput()) return;
  const StringC name = m_model->GetText(M::MI_NEW_COORD_SYSTEM);
  bool stored = false;
  try {
    stored = Store(name);
  } catch (const ODM::DbErrorC& error) {
    GUI::ShowHostMessage(MESSAGE_DatabaseInfo, 0, error.GetText());
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_NotStored, Text(TXT_NotStored));
  }
  if (stored) Close(GUI::EC_KEY_CONT);
}

bool NewCoordSystemControllerC::Store(const StringC& name) {
  auto* system = ABL::AppSystemInfoC::Instance();
  ODM::DbDatabaseC* store = system->GetCoordSystemStore();
  if (!QTN_ASSERT(store)) return false;
  const auto grid = FindSystem(*store, m_model->GetText(M::MI_COORD_SYSTEM));
  if (!QTN_ASSERT(!grid.IsNull())) return false;
  if (grid->GetName() == name) return Refuse(MSG_NotStored, TXT_NameOfSource, name), false;
  if (!FindSystem(*store, name).IsNull() && !GUI::Ask(MSG_Replace, Text(TXT_ReplaceSystem))) return false;
  const auto ground = StoreGroundSystem(*store, grid, name, m_model->GetReal(M::MI_GROUND_SCALE_FACTOR),
                                        GetShift(*m_model), m_model->system.geoid.has_value());
  if (ground.IsNull()) return Refuse(MSG_NotStored, TXT_NameTaken, name), false;
  const auto* job = system->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  if (job && GUI::Ask(MSG_UseInJob, Text(TXT_UseInJob, name, job->GetJobName())) &&
      !system->SetCoordSystem(ground, true))
    Refuse(MSG_JobKeeps, TXT_JobKeeps, job->GetJobName());
  return true;
}
}

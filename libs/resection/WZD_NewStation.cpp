#include "resection/WZD_NewStation.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "gui/Message.h"
#include "measure/IdGenerator.h"

namespace WZD {
namespace {
using LineC = GUI::ComboLineCtrlC;
using M = ResectionResultsModel;
enum { DLG_Page = 1, HELP = 330, SCALE_DECIMALS = 12 };
enum SubControllerT { CTL_Scale = 1, CTL_Atmosphere = 2 };
}

NewStationController::NewStationController(ResectionResultsModel& model) : m_model(model) {
  QTN_ASSERT(SetModel(&model));
}

void NewStationController::OnInitController() {
  auto* dialog = AddDialog(DLG_Page, std::make_unique<GUI::StandardDialogC>());
  dialog->SetContext(HELP);
  const auto add = [&](std::unique_ptr<LineC> line, int id) {
    line->SetId(id);
    return dialog->AddCtrl(std::move(line));
  };
  m_stationId = add(std::make_unique<LineC>(LineC::IC_String), M::MI_StationId);
  m_stationId->SetCaption(HostText(HOST_StationId));
  m_stationId->GetStringInputCtrl()->SetCharsCountMax(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE);
  m_stationId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  m_instrumentHeight =
      add(std::make_unique<TBLEx::InstrumentHeightCtrl>(dialog, int(GUI::FK3)), M::MI_InstrumentHeight);
  QTN_ASSERT(dialog->Group(m_stationId, m_instrumentHeight));
  m_code = add(ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_CODE, m_codes.p), M::LINE_Code);
  AddJobLines(*dialog);
  auto* scale = GUI::AddOutput(*dialog, LineC::IC_Float, HostText(HOST_CurrentScale));
  scale->SetId(M::MI_CurrentScale);
  scale->GetValueInputCtrl()->SetDecimalPlaces(SCALE_DECIMALS);
  QTN_ASSERT(SetActiveDialog(DLG_Page, false));

  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Scale), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Atmosphere), this);
  GControllerC::OnInitController();
}

// The page of the results may have another code by now.
void NewStationController::OnControllerActivated() {
  m_codes->SetCodeText(m_model.GetPointCode());
  m_codes->Notify(0);
  GControllerC::OnControllerActivated();
}

// The scale may have been corrected above the page.
void NewStationController::OnReturned() {
  m_model.UpdateCurrentScale();
  GControllerC::OnReturned();
}

void NewStationController::OnUserEvent(int event, int id) {
  if (id != M::LINE_Code) return GControllerC::OnUserEvent(event, id);
  if (event != GUI::CE_SelectionChanged && event != GUI::CE_EditEnd) return;
  const StringC code = m_code->GetShownText();
  m_model.SetPointCode(code == HostText(HOST_None) ? StringC() : code, event == GUI::CE_SelectionChanged);
}

bool NewStationController::MayUseStationId(const StringC& id) const { return ABL::CheckPointId(id, ABL::SI_Any); }

void NewStationController::OnF1Pressed() {
  const StringC id = m_model.GetStationId();
  if (id.IsEmpty()) {
    GUI::ShowHostMessage(MESSAGE_NoStationId);
    m_stationId->SetFocus();
    return;
  }
  if (m_instrumentHeight->IsEmpty()) {
    GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, m_instrumentHeight->GetCaption());
    m_instrumentHeight->SetFocus();
    return;
  }
  if (!MayUseStationId(id)) {
    m_stationId->SetFocus();
    return;
  }
  if (!TakeJob()) return;
  m_model.SetInstrumentHeight(m_instrumentHeight->GetValueInputCtrl()->GetValue());
  Close(GUI::EC_KEY_CONT);
}

void NewStationController::ShowScreen(int id, int hostController) {
  QTN_ASSERT(Run(id, [=] { return ABL::ControllerFactoryContainerC::Instance()->Create(hostController); }));
}
void NewStationController::OnF4Pressed() { ShowScreen(CTL_Scale, ABL::CTL_SCALE); }
void NewStationController::OnF5Pressed() { ShowScreen(CTL_Atmosphere, ABL::CTL_ATMOSPHERE); }

void NewStationController::OnActiveControllerClosed(int id, int result) {
  GControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) Close(result);
}
}

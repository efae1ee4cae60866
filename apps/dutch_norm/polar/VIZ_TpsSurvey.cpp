#include "VIZ_TpsSurvey.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SettingsPage.h"
#include "base/HostTexts.h"
#include "gui/ValueText.h"
#include "measure/Setup.h"

namespace VIZ::TPS {
namespace {
struct OffsetS {
  TextTokenT text;
  const wchar_t* letter;
  SDI::TargetOffsetC direction;
};
// By OffsetT, from OT_Farther on.
constexpr OffsetS OFFSETS[] = {{V_VIZ_EXC_LENGH_PLUS, L"+", {.along = 1}}, {V_VIZ_EXC_LENGH_MINUS, L"-", {.along = -1}},
                               {V_VIZ_EXC_LEFT, L"L", {.right = -1}},      {V_VIZ_EXC_RIGHT, L"R", {.right = 1}},
                               {V_VIZ_EXC_HEIGHT_PLUS, L"B", {.up = 1}},   {V_VIZ_EXC_HEIGHT_MINUS, L"O", {.up = -1}}};
const OffsetS& GetOffset(const BaseSurveyModelC& model) { return OFFSETS[model.GetOffsetType() - OT_Farther]; }

// Station, target and codes on top, below them what the instrument measures.
class SurveyPageC : public BaseSurveyDialogC {
 public:
  explicit SurveyPageC(BaseSurveyModelC* common) : BaseSurveyDialogC(common, common->GetTpsSurveyModel()) {
    GUI::LayoutC* const both = SetLayout(std::make_unique<GUI::LayoutC>(1));
    GUI::LayoutC *const left = both->Add(std::make_unique<GUI::LayoutC>(3)), *const right = both->Add(
                                                                                 std::make_unique<GUI::LayoutC>(3));
    left->Add(CreateOutput(CTRL_StationId, LineC::IC_String, HostText(HOST_StationId)));
    left->Add(CreateOutput(CTRL_Reflector, LineC::IC_String, Text(O_VIZ_REFLECTOR_TYPE)));
    left->Add(CreateCtrl(CTRL_ClassCode));
    for (const int line : {ABL::LINE_HZ, ABL::LINE_HORIZONTAL_DISTANCE, ABL::LINE_EASTING, ABL::LINE_NORTHING})
      left->Add(CreateHostCtrl(line, line));
    right->Add(CreateCtrl(CTRL_PointId));
    right->Add(CreateHostCtrl(CTRL_TargetHeight, ABL::LINE_REFLECTOR_HEIGHT));
    right->Add(CreateCtrl(CTRL_LineCode));
    right->Add(CreateHostCtrl(ABL::LINE_V, ABL::LINE_V));
    right->Add(CreateHostCtrl(ABL::LINE_SLOPE_DISTANCE, ABL::LINE_SLOPE_DISTANCE, Text(O_VIZ_SLOPE_DIST)));
    right->Add(CreateHostCtrl(ABL::LINE_HEIGHT, ABL::LINE_HEIGHT));
    right->Add(CreateOutput(CTRL_Offset, LineC::IC_String, Text(O_VIZ_EXCENTRICITY)));
  }

  void RefreshControls() override {
    BaseSurveyDialogC::RefreshControls();
    const BaseSurveyModelC& common = *GetCommonModel();
    const auto& survey = dynamic_cast<const TBL::SurveyModelC&>(*common.GetTpsSurveyModel());
    Show(CTRL_StationId, TBL::STP::SetupHelperC::GetStationId());
    Show(CTRL_Reflector, survey.GetMeasConfig().GetReflectorName());
    Show(CTRL_Offset, common.IsUseOffsets()
                          ? StringC::Formatted(L"%s %s", GetOffset(common).letter,
                                               GUI::Value2String(common.GetOffset(), LineC::IC_Distance, true))
                          : StringC(L"-----"));
    GetCtrlAs<LineC>(CTRL_PointId)
        ->SetCaption(Text(survey.GetPointIdMode() == ABL::PointIdModelC::PI_Individual ? O_VIZ_POINT_ID_INDIVIDUAL
                                                                                       : O_VIZ_POINT_ID));
  }

 protected:
  int GetCtrlAboveLineCode() const override { return CTRL_TargetHeight; }

 private:
  enum { CTRL_Reflector = 4, CTRL_TargetHeight, CTRL_StationId, CTRL_Offset = 14 };
  void Show(int id, const StringC& text) { GetCtrlAs<LineC>(id)->GetStringInputCtrl()->SetString(text); }
};

std::unique_ptr<ABL::SettingsPageC> CreateOffsetPage(BaseSurveyModelC& model) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->SetTitle(Text(T_VIZ_EXCENTRICITY_METHOD));
  GUI::CheckBoxCtrlC* const use = page->AddCheck(
      Text(P_VIZ_USE_EXCENTRICITY), [&model] { return model.IsUseOffsets(); },
      [&model](bool on) { model.SetUseOffsets(on); });
  ABL::SettingsPageC::ChoicesT choices;
  for (int type = OT_Farther; type <= OT_Below; ++type)
    choices.emplace_back(type, Text(OFFSETS[type - OT_Farther].text));
  GUI::CtrlC* const type = page->AddChoice(
      Text(P_VIZ_EXCENTRE_TYPE), choices, [&model] { return model.GetOffsetType(); },
      [&model](int chosen) { model.SetOffsetType(OffsetT(chosen)); });
  GUI::CtrlC* const offset = page->AddLength(
      Text(P_VIZ_EXCENTRE), 0, 20000000, [&model] { return model.GetOffset(); },
      [&model](double metres) { model.SetOffset(metres); });
  for (GUI::CtrlC* line : {type, offset})
    page->EnableWhile(static_cast<GUI::BaseCtrlC*>(line), [use] { return use->IsChecked(); });
  // Those of the survey would store the point as it was.
  for (int key = GUI::FK1; key < GUI::FK_COUNT; ++key) page->SetFunctionKey(key, StringC(), nullptr);
  page->SetFunctionKey(GUI::FK1, HostText(HOST_Ok), page.get());
  return page;
}
}

TpsSurveyControllerC::TpsSurveyControllerC(BaseSurveyModelC* common, bool isForHiddenPoint)
    : SurveyT(common, isForHiddenPoint, {1, 2, 3, TOOL_HiddenPoint}) {}

void TpsSurveyControllerC::OnControllerActivated() {
  SurveyT::OnControllerActivated();
  CodeStation();
}
void TpsSurveyControllerC::OnReturned() {
  SurveyT::OnReturned();
  CodeStation();
}

void TpsSurveyControllerC::CodeStation() const {
  const auto setup = TBL::STP::CurrentRecordsC::GetSetup();
  const auto station = setup.IsValid() ? setup->GetStationPoint() : ODM::DbTechnicalPointRefC();
  if (station.IsValid() && QvbCodesHelperC::GetPointCode(station).IsEmpty() &&
      !QvbCodesHelperC(GetCommon()).StorePointCode(VIZ_CODEGROUP_NAME, VIZ_DEFAULT_CODE, LC_Point, station))
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, Text(M_VIZ_STATION_CODE));
}

std::unique_ptr<BaseSurveyDialogC> TpsSurveyControllerC::CreatePage() {
  return std::make_unique<SurveyPageC>(GetCommon());
}

void TpsSurveyControllerC::RefreshSurveyScreen() {
  SurveyC::RefreshSurveyScreen();
  if (GetMeasState() == TBL::SS_Ready)
    SetFunctionKey(GUI::FK5,
                   TBL::STP::SetupHelperC::CanContinueOpenSetup() ? HostText(HOST_OpenSetup) : Text(K_VIZ_EXCENTRICITY),
                   this);
  else
    RemoveFunctionKey(GUI::FK5);
}

void TpsSurveyControllerC::OnF4Pressed() {
  if (!HasToWait()) SurveyT::OnF4Pressed();  // it keeps its code
}
void TpsSurveyControllerC::OnF5Pressed() {
  if (HasToWait()) return;  // it keeps its offset
  if (TBL::STP::SetupHelperC::CanContinueOpenSetup()) {
    QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_CONTINUE_OPEN_SETUP));
    return;
  }
  QTN_ASSERT(AddDialog(DLG_Offset, CreateOffsetPage(*GetCommon())) && SetActiveDialog(DLG_Offset, true));
}

void TpsSurveyControllerC::OnActiveDialogClosed(int id, int result) {
  SurveyT::OnActiveDialogClosed(id, result);
  if (id != DLG_Offset) return;
  RemoveDialog(id);
  if (result == GUI::EC_KEY_CONT) ApplyOffset();
  SurveyC::RefreshSurveyScreen();
}

void TpsSurveyControllerC::ApplyOffset() {
  SDI::TargetOffsetC offset;
  if (GetCommon()->IsUseOffsets()) {
    const SDI::TargetOffsetC& unit = VIZ::TPS::GetOffset(*GetCommon()).direction;
    const double length = GetCommon()->GetOffset();
    offset = {unit.along * length, unit.right * length, unit.up * length};
  }
  TBL::SurveyModelC& survey = *GetSurveyModel();
  survey.SetTargetOffset(offset);
  if (!IsDistanceMeasured()) return;
  TPI::MeasDataC data = survey.GetMeasData();
  data.SetOffsetLength(offset.along);
  data.SetOffsetRight(offset.right);
  data.SetOffsetUp(offset.up);
  data.SetValidFlags(GetCommon()->IsUseOffsets() ? data.GetValidFlags() | TPI::MeasDataC::V_Offsets
                                                 : data.GetValidFlags() & ~unsigned(TPI::MeasDataC::V_Offsets));
  SetMeasData(data);
}

void TpsSurveyControllerC::OnStored(ABL::MeasResultsC& results) {
  if (GetCommon()->IsUseOffsets()) {
    GetCommon()->SetUseOffsets(false);
    ApplyOffset();
  }
  SurveyT::OnStored(results);
}

bool TpsSurveyControllerC::OnReflectorChanged(int id, int type) {
  SurveyC::RefreshSurveyScreen();
  return SurveyT::OnReflectorChanged(id, type);
}
}

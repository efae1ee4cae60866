#include "survey/OBT_SurveyController.h"

#include "OBT_Texts.h"
#include "app/Points.h"
#include "app/SystemState.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "config/OBT_ConfigController.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "job/Codes.h"
#include "map/OBT_SurveyView.h"
#include "measure/Setup.h"
#include "survey/OBT_AuxiliaryRod.h"
#include "survey/OBT_SurveyDialogs.h"
#include "survey/OBT_ToolsMenu.h"

namespace OBT {
namespace {
enum SubControllerT { CTL_MeasStart = 0, CTL_Tools = 1, CTL_PositHzV = 2, CTL_AuxiliaryRod = 3 };
constexpr int MASK_PAGE = 1;
constexpr int EVENT_MasksChanged = 4000;
}

SurveyControllerC::SurveyControllerC(OBTModelC* poObtModel, ReflectorHeightC& height)
    : m_model(*poObtModel),
      m_reflectorHeight(height),
      m_keys(*this, *this),
      m_configEvents(this, &SurveyControllerC::OnConfigEvent),
      m_systemEvents(this, &SurveyControllerC::OnSystemEvent),
      m_quickCodes(this, &SurveyControllerC::OnQuickCode) {
  QTN_ASSERT(ModelHandlerC::SetModel(poObtModel));
  SetSurveyModel(poObtModel);
  m_configEvents.Attach(m_model.GetConfigModel().GetConfigSubject());
  m_systemEvents.Attach(ABL::SystemStateC::Instance()->GetSubject());
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController()));
}

SurveyControllerC::~SurveyControllerC() = default;

void SurveyControllerC::OnInitController() {
  auto dialog = std::make_unique<SurveyTabbedDlgC>(&m_model);
  m_quickCodes.Attach(dialog->GetNotifier());
  if (!QTN_ASSERT(ReplaceTabbedDialog(std::move(dialog)))) return;
  m_model.StartNextPoint();

  GUI::TabbedDialogC& tabs = *GetTabbedDialog();
  m_page = tabs.AddPage(std::make_unique<HptSurveyPageDialogC>(&m_model), Text(TT_OBT_HIDDENPT),
                        GUI::GetAppResourceUrl(OBT_APP_ID, L"TabIcons/HiddenPointMeas_$SCALEFACTOR$.png"));
  QTN_ASSERT(m_page);
  if (auto mask = CreateDisplayMaskPage()) {
    const StringC name = mask->GetMaskName(), icon = mask->GetImageUrl();
    tabs.AddPage(std::move(mask), name, icon);
  }
  tabs.SetMapCtrl(std::make_unique<SurveyViewCtrlC>(&m_model));
  TabbedControllerC::OnInitController();
}

void SurveyControllerC::OnControllerActivated() {
  if (m_model.application.IsNull()) QTN_ASSERT(CreateAppRecord());
  const Ptr<RodC> rod = m_model.GetRodContainer().GetCurrentRod();
  if (rod && rod->GetPointCount() > 1) GetIdGenerator()->StepBack();  // its last reflector is measured again
  ActivateMeasurement();
  RefreshView();
  UpdateDisplay(GetMeasState());
  TabbedControllerC::OnControllerActivated();
}

void SurveyControllerC::OnReturned() {
  TabbedControllerC::OnReturned();
  const Ptr<RodC> rod = m_model.GetRodContainer().GetCurrentRod();
  const size_t reflectors = m_model.GetConfigModel().reflectorCount;
  if (!rod || rod->GetPointCount() <= reflectors) return;
  rod->DeletePoint(reflectors);  // the settings want no third one any more
  GoOnAfterStore();
}

// A rod is measured from one station, with one orientation.
void SurveyControllerC::OnShown() {
  TabbedControllerC::OnShown();
  TPI::InstrumentSetupC now;
  now.Get();
  if (now.IsSameStation(std::exchange(m_station, now))) return;
  const Ptr<RodPointC> first = m_model.GetRodContainer().GetRod(0)->GetPoint(0);
  if (!first || !first->measurement.IsValid()) return;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 5314, Text(M_OBT_STATION_CHANGED));
  StartAgain();
}

void SurveyControllerC::OnControllerClosed(int result) {
  DeactivateMeasurement(result);
  TabbedControllerC::OnControllerClosed(result);
}

// ---- keys

void SurveyControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  m_keys.Layout(state);
  const bool ready = state == TBL::SS_Ready;
  if (m_model.method == METHOD_AuxiliaryRod)
    SetFunctionKey(GUI::FK5, Text(K_OBT_AUX_ROD), this);
  else
    SetFunctionKey(GUI::FK5, HostText(NO_TEXT), nullptr, false);
  if (ready)
    SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);
  else
    SetFunctionKey(GUI::SHFK6, HostText(NO_TEXT), nullptr, false);
  RefreshFunctionKeys();
}

bool SurveyControllerC::PrepareKey() {
  if (GetMeasState() != TBL::SS_Ready) return true;
  const ConfigModelC& config = m_model.GetConfigModel();
  if (const RodFaultT fault = CheckRod(config.reflectorCount, config.rod); fault != RodFaultT::None) {
    TellRodFault(fault);
    return false;
  }
  m_reflectorHeight.SetToZero();
  return true;
}

void SurveyControllerC::OnF1Pressed() {
  if (PrepareKey()) m_keys.PressF1();
}
void SurveyControllerC::OnF2Pressed() {
  if (PrepareKey()) m_keys.PressF2();
}
void SurveyControllerC::OnF3Pressed() {
  if (PrepareKey()) m_keys.PressF3();
}
void SurveyControllerC::OnF5Pressed() { OpenAuxiliaryRod(); }

void SurveyControllerC::OnSHF6Pressed() {
  QTN_ASSERT(Run(CTL_Tools, [this] { return std::make_unique<ToolsMenuControllerC>(&m_model); }));
}

void SurveyControllerC::OpenAuxiliaryRod() {
  QTN_ASSERT(Run(CTL_AuxiliaryRod, [this] { return std::make_unique<AuxiliaryRodControllerC>(&m_model); }));
}

// ---- measuring

void SurveyControllerC::OnOperationDistEvent(int event, int operation) {
  HiddenPtMeasurementC::OnOperationDistEvent(event, operation);
  if (event != ABL::OE_Success || !m_model.HasMeasData()) return;
  FillCurrentPoint();
  m_model.Recompute(false);
}

void SurveyControllerC::FillCurrentPoint() {
  const Ptr<RodC> spRod = m_model.GetRodContainer().GetCurrentRod();
  const Ptr<RodPointC> spPoint = spRod ? spRod->GetLastPoint() : nullptr;
  if (!QTN_ASSERT(spPoint)) return;
  const SDI::PositionC& position = m_model.GetPosition();
  const TPI::MeasDataC& measured = m_model.GetMeasData();
  if (position.GetNumOfDimensions() == 3)  // the reflector itself, whatever height was typed for it since
    spPoint->place = {position.GetOrd1(), position.GetOrd2(), position.GetOrd3() + measured.GetReflectorHeight()};
  else
    spPoint->place = {};
  spPoint->name = m_model.GetPointId();
  spPoint->polar = {measured.GetHzAngle(), measured.GetVAngle(), measured.GetHorizontalDist(), measured.GetSlopeDist(),
                    measured.GetHeightDiff()};
}

bool SurveyControllerC::Store() {
  m_stored = false;
  if (!ValidateMeasData() || !CheckBeforeMeas()) return false;  // without it the result page would not open
  FillCurrentPoint();
  const Ptr<RodPointC> current = m_model.GetRodContainer().GetLastMeasuredPoint();
  if (!current || !current->IsValid()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 5313, Text(M_OBT_NO_HEIGHT));
    return false;
  }
  if (const auto code = m_model.GetQuickCode(); code.IsValid()) {
    if (!m_model.nextCode) m_model.nextCode = m_model.GetCode();
    m_model.SetCode(code);
    m_model.SetQuickCode({});
  }
  if (!m_model.Recompute(true)) return false;  // the user measures this reflector again
  m_model.SetOptions(ABL::SO_NoCode);          // it is the hidden point's
  const bool isStored = HiddenPtMeasurementC::Store();
  m_model.SetOptions(0);
  if (!isStored) return false;
  current->measurement = GetMeasResults()->GetMeasRef();
  UpdateDisplay(GetMeasState());
  m_stored = true;
  return true;
}

void SurveyControllerC::OnTargetPointMeasFinished(int result) {
  if (result != TBL::MR_Ok && !IsDistanceMeasured()) m_model.SetQuickCode({});  // it was for this reflector alone
  HiddenPtMeasurementC::OnTargetPointMeasFinished(result);
  if (std::exchange(m_stored, false) && result == TBL::MR_Ok) GoOnAfterStore();
}

void SurveyControllerC::GoOnAfterStore() {
  RodContainerC& rods = m_model.GetRodContainer();
  Ptr<RodC> spRod = rods.GetCurrentRod();
  if (!QTN_ASSERT(spRod)) return;
  if (spRod->GetPointCount() == 3 && !QualityCheck()) return StartAgain();

  const size_t reflectors = m_model.GetConfigModel().reflectorCount;
  if (m_model.method == METHOD_AuxiliaryRod && rods.GetCurrentRodIndex() == 0 && spRod->GetPointCount() >= reflectors) {
    if (rods.GetRodCount() == 1) rods.AddRod(new RodC);
    rods.SetCurrentRodIndex(1);
    spRod = rods.GetCurrentRod();
    OpenAuxiliaryRod();
  }
  if (spRod->GetPointCount() >= reflectors) {
    if (GetMeasState() != TBL::SS_Ready) StopMeas();
    Close(GUI::EC_KEY_CONT);
    return;
  }
  AddReflector(*spRod);
}

void SurveyControllerC::AddReflector(RodC& rod) {
  rod.AddPoint(new RodPointC);
  RefreshView();
  const ConfigModelC& config = m_model.GetConfigModel();
  if (rod.GetPointCount() == 3 && config.motorised && config.autoPosition) TurnToThirdReflector();
}

bool SurveyControllerC::QualityCheck() {
  const RodResultC& result = m_model.GetRodContainer().GetCurrentRod()->result;
  if (std::hypot(result.qualityNorth, result.qualityEast, result.qualityHeight) <= m_model.GetConfigModel().tolerance)
    return true;
  const StringC strOk = HostText(HOST_Ok), strMeas = HostText(HOST_Measure);
  StringC strShowMessage = Text(M_OBT_ROD_COORD_OUT_TOLERANCE);
  QTN_ASSERT(strShowMessage.Format(strShowMessage, strOk, strMeas));
  GUI::MessageDialogC box;
  box.SetType(GUI::MessageDialogC::MT_Warning, 5306);
  box.SetText(strShowMessage);
  box.SetFunctionKey(GUI::FK4, strOk, nullptr);
  box.SetFunctionKey(GUI::FK6, strMeas, nullptr);
  return box.DoModal() == GUI::FK4;  // Escape measures again, too
}

void SurveyControllerC::StartAgain() {
  RodContainerC& rods = m_model.GetRodContainer();
  rods.DelAuxPointsFromDatabase();
  rods.Reset();
  m_model.GetRodSubject().Notify(MDL_RodsCleared);
  RefreshView();
}

void SurveyControllerC::TurnToThirdReflector() {
  const Ptr<RodC> rod = m_model.GetRodContainer().GetCurrentRod();
  const PlaceC r1 = rod->GetPoint(0)->place, r2 = rod->GetPoint(1)->place;
  const RodGeometryC& nominal = m_model.GetConfigModel().rod;
  const double k = nominal.r1r3 / nominal.r1r2;
  const PlaceC r3{r1.north + (r2.north - r1.north) * k, r1.east + (r2.east - r1.east) * k,
                  r1.height + (r2.height - r1.height) * k};
  const PolarC polar = m_model.CalcPolarFromStation(r3);
  Log().Write(LOG_LEVEL, "CalcPositTo3rdPoint");
  const auto log = [](const char* name, const PlaceC& place) {
    Log().Write(LOG_LEVEL, "%s X: %0.4lf", name, place.north);
    Log().Write(LOG_LEVEL, "%s Y: %0.4lf", name, place.east);
    Log().Write(LOG_LEVEL, "%s Z: %0.4lf", name, place.height);
  };
  log("Pt1", r1);
  log("Pt2", r2);
  log("Pt3 Calc", r3);
  Log().Write(LOG_LEVEL, "Pt3 Calc Hz: %0.4lf", polar.hz);
  Log().Write(LOG_LEVEL, "Pt3 Calc Vt: %0.4lf", polar.v);

  auto* pTelescopeCtl = dynamic_cast<TBL::PositTelescopeControllerC*>(GetController(CTL_PositHzV));
  if (!pTelescopeCtl)
    pTelescopeCtl = AddController(CTL_PositHzV, std::make_unique<TBL::PositTelescopeControllerC>(), false);
  if (!QTN_ASSERT(pTelescopeCtl)) return;
  double hz = polar.hz, v = polar.v;  // in the face of the other two: a mixture has the errors of the instrument
  TPI::SensorC::ConvertToFace(TPI::Sensor()->GetFace(), hz, v);
  pTelescopeCtl->SetAngles(hz, v);
  QTN_ASSERT(SetActiveController(CTL_PositHzV, true));
}

// ---- what the user sees

void SurveyControllerC::UpdateTitleAndPrompt() {
  const RodContainerC& rods = m_model.GetRodContainer();
  const Ptr<RodC> spRod = rods.GetCurrentRod();
  if (!QTN_ASSERT(spRod)) return;
  const size_t count = spRod->GetPointCount();
  if (!QTN_ASSERT(count >= 1 && count <= 3)) return;
  const TextTokenT first = m_model.method == METHOD_Rod     ? T_OBT_MEAS_REFLECTOR_1
                           : rods.GetCurrentRodIndex() == 0 ? T_OBT_MEAS_REFLECTOR_1_ROD_1
                                                            : T_OBT_MEAS_REFLECTOR_1_ROD_2;
  GetTabbedDialog()->SetTitle(Text(TextTokenT(first + count - 1)));
  GUI::ShowInfo(Text(TextTokenT(I_OBT_MEAS_1ST_REFLECTOR + count - 1)));
}

void SurveyControllerC::RefreshView() {
  UpdateTitleAndPrompt();
  if (QTN_ASSERT(m_page)) m_page->RefreshControls();
  m_model.GetRodSubject().Notify(MDL_RodsChanged);
}

std::unique_ptr<ABL::DisplayMaskDialogC> SurveyControllerC::CreateDisplayMaskPage() {
  const ConfigModelC& config = m_model.GetConfigModel();
  if (!config.showUserPage) return nullptr;
  const int index = ABL::DisplayMaskSettingsC::Find(config.GetDisplayMask(), ABL::SystemStateC::MS_Tps);
  if (index < 0) return nullptr;
  auto page = std::make_unique<ABL::DisplayMaskDialogC>(index, &m_model, ABL::SystemStateC::MS_Tps);
  page->SetId(2 + index);
  return page;
}

void SurveyControllerC::RenewMaskPage() {
  GUI::TabbedDialogC* tabs = GetTabbedDialog();
  if (!m_page || !tabs) return;  // no pages yet
  const int count = tabs->GetPageCount(), active = tabs->GetActivePage();
  if (count > 1) QTN_ASSERT(tabs->RemovePage(MASK_PAGE));
  if (auto page = CreateDisplayMaskPage()) {
    const StringC name = page->GetMaskName(), icon = page->GetImageUrl();
    tabs->AddPage(std::move(page), name, icon);
  }
  if (active > 0) tabs->SetActivePage(tabs->GetPageCount() == count ? active : 0);
}

void SurveyControllerC::OnConfigEvent(int event, int) {
  if (event != CFG_Confirmed || !m_page) return;
  const auto page = CreateDisplayMaskPage();
  const GUI::BaseDialogC* shown =
      GetTabbedDialog()->GetPageCount() > 1 ? GetTabbedDialog()->GetPage(MASK_PAGE) : nullptr;
  if ((page ? page->GetId() : 0) != (shown ? shown->GetId() : 0)) RenewMaskPage();
}

void SurveyControllerC::OnSystemEvent(int event, int) {
  if (event == EVENT_MasksChanged) RenewMaskPage();
}

void SurveyControllerC::OnQuickCode(int, int) {
  const ODM::DbCodeDescriptorRefC code = m_model.GetQuickCode();
  if (code.IsNull()) return;
  if (code->GetCodeKind() == ODM::DbCodeDescriptorC::CK_Line) {
    ABLEx::BeginLineOrArea(code);
    ABL::LinesAreasManagerC::Instance()->KeepOpenForApp(OBT_APP_ID);  // a survey above would take it
    m_model.SetQuickCode({});
    m_model.SetCode({});  // another code would keep the next points out of it
    m_model.nextCode.reset();
  } else if (PrepareKey()) {
    m_keys.MeasureOrStore();
  }
}

// ---- closing

void SurveyControllerC::OnActiveDialogClosed(int id, int result) {
  if (!m_keys.OnDialogClosed(id, result)) TabbedControllerC::OnActiveDialogClosed(id, result);
}

void SurveyControllerC::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_Tools && result == GUI::EC_KEY_CONT) {
    const auto* tools = dynamic_cast<ToolsMenuControllerC*>(GetController(CTL_Tools));
    if (tools && tools->GetChosen() == TOOL_ResetBacksight) TBL::STP::SetupHelperC::ResetBacksight();
    if (tools && tools->GetChosen() == TOOL_PointIdMode && TogglePointIdMode() && m_page) m_page->RefreshPointIdSoon();
  }
  if (id == CTL_AuxiliaryRod && result == GUI::EC_KEY_CONT) m_model.Recompute(false);
  RemoveController(id);
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (result != GUI::EC_KEY_QUIT) RefreshView();
}

bool SurveyControllerC::ConfirmClose(bool esc) {
  if (m_keys.StopOnBack()) return !esc;
  if (!esc) return true;
  RodContainerC& rods = m_model.GetRodContainer();
  Ptr<RodC> spRod = rods.GetCurrentRod();
  if (!QTN_ASSERT(spRod)) return false;
  if (spRod->GetPointCount() == 0) return true;

  spRod->DeletePoint(spRod->GetPointCount() - 1);  // the empty one that was to be measured
  const Ptr<RodPointC> spPoint = rods.GetLastMeasuredPoint();
  if (spPoint && !spPoint->measurement.IsNull()) QTN_ASSERT(spPoint->DeleteMeasurementFromDatabase());
  if (spRod->GetPointCount() == 0 && rods.GetCurrentRodIndex() == 0) {
    m_model.DeleteAppRecord();
    return true;
  }
  if (m_model.method == METHOD_AuxiliaryRod) rods.GetAuxiliaryRod().GetHiddenPoint().Reset();
  if (spPoint) {  // this reflector is measured again, under its id
    GetIdGenerator()->StepBack();
    spPoint->Reset();
  }
  if (spRod->GetPointCount() == 0) {
    rods.DeleteRod(1);
    rods.SetCurrentRodIndex(0);
  }
  rods.GetCurrentRod()->GetHiddenPoint().Reset();
  RefreshView();
  return false;
}
}

#include "setout/MIG_Survey.h"

#include "MIG_Texts.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/survey/instrument/TBLEx_AimLoop.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "config/MIG_InFront.h"
#include "config/MIG_ReflectorHeight.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "model/MIG_Records.h"
#include "setout/MIG_DriveMap.h"
#include "setout/MIG_OffsetsModel.h"
#include "setup/MIG_Traverse.h"

namespace MIG {
namespace {
using LineC = GUI::ComboLineCtrlC;
using MeasT = TPI::MeasDataC;
enum { CTL_MeasStart = 1, CTL_Tools = 2, CTL_Average = 3, DLG_Averaging = 2, MSG_Mining = 8000 };

ABLEx::SurveySetupT MakeSetup(WorkflowT workflow) {
  ABLEx::SurveySetupT setup{.AppId = MIG_APP_ID, .RecordName = DatabaseHelperC::GetApplicationName(workflow)};
  setup.ToolsId = CTL_Tools;
  setup.AverageId = CTL_Average;
  setup.Tools = {2, 1, 3};
  setup.TpsKeys.AveragingDialog = DLG_Averaging;
  setup.Masks = setup.CodingPage = workflow == WF_Offsets;
  return setup;
}

StringC GetIcon(const wchar_t* name) {
  return GUI::GetAppResourceUrl(MIG_APP_ID, StringC(L"TabIcons/") + name + L"_$SCALEFACTOR$.png");
}

// Lines of the host about the measurement, and values of a model that are only shown.
class ValuesPageC : public GUI::StandardDialogC {
 public:
  ValuesPageC(const GUI::GModelC& model, TBL::SurveyModelC& survey) : m_model(model), m_survey(survey) {}
  LineC* AddHost(int kind) { return AddCtrl(ABL::ControlFactoryContainerC::Instance()->Create(kind, &m_survey)); }
  LineC* AddValue(int item, const StringC& caption) {
    LineC* line = AddCtrl(std::make_unique<LineC>(LineC::IC_Distance));
    line->SetCaption(caption);
    line->SetCtrlState(LineC::CS_FocusUnable);
    m_values.emplace_back(line, item);
    return line;
  }
  void RefreshControls() override {
    for (const auto& [line, item] : m_values) {
      double value = GMP::NaN();
      m_model.GetItemVal(item, value);
      line->GetValueInputCtrl()->SetValue(value);
    }
  }

 private:
  const GUI::GModelC& m_model;
  TBL::SurveyModelC& m_survey;
  std::vector<std::pair<LineC*, int>> m_values;
};

// What both surveys have in common: the supervisor's rules and the map.
class MiningSurveyC : public TBLEx::TpsSurveyT<> {
 public:
  // edmKind: of the distances that the work needs. The user can change it on the screen.
  MiningSurveyC(ModelC& model, const UserRestrictModelC& allowed, WorkflowT workflow, int edmKind)
      : TpsSurveyT(MakeSetup(workflow)), m_model(model), m_allowed(allowed), m_edmKind(edmKind) {
    SetSurveyModel(m_survey);
    QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController()));
    AddActivateListener(
        std::make_unique<WhileInFrontC>([this] { TakeInstrument(); }, [this] { GiveInstrumentBack(); }));
  }
  void OnControllerActivated() override {
    m_allowed.CheckMeasSettings();  // another screen may have left a tracking running
    TpsSurveyT::OnControllerActivated();
  }
  bool CheckBeforeMeas() override {
    m_allowed.CheckMeasSettings();
    return TpsSurveyT::CheckBeforeMeas();
  }

 protected:
  // Heights count from the spot or the reflector itself. The user's settings come back when the screen goes.
  void TakeInstrument() {
    TPI::MeasConfigC config;
    if (!m_settings.Keep() || !config.Get()) return;
    const TPI::MeasConfigC before = config;
    config.SetEDMKind(m_edmKind);
    config.SetReflectorHeight(0);
    if (!(config == before)) QTN_ASSERT(config.Activate());
  }
  virtual void GiveInstrumentBack() {
    TPI::MeasConfigC config;
    if (config.Get()) m_edmKind = config.GetEDMKind();
    m_settings.Restore();
  }
  static bool IsReflectorless() {
    TPI::MeasConfigC config;
    return config.Get() && config.GetEDMKind() == MeasT::EK_RL;
  }
  std::unique_ptr<GSV::GeospatialViewCtrlC> MakeMap(const GradeModelC* grade) {
    auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
    QTN_ASSERT(ABLEx::SetUpSurveyMap(*map));
    m_map = std::make_unique<DriveMapC>(m_model, *map, grade);
    if (const SetupT* setup = m_model.GetSetup().GetStored()) m_map->DrawLine(*setup);
    return map;
  }

  ModelC& m_model;
  const UserRestrictModelC& m_allowed;
  const Ptr<TBL::SurveyModelC> m_survey{new TBL::SurveyModelC};
  std::unique_ptr<DriveMapC> m_map;

 private:
  int m_edmKind;
  TBLEx::MeasConfigGuardC m_settings;
};

// ---- the slope of the drive

class GradesSurveyC final : public MiningSurveyC {
  using M = GradeModelC;

 public:
  GradesSurveyC(ModelC& model, const UserRestrictModelC& allowed, Ptr<GradeModelC> grade)
      : MiningSurveyC(model, allowed, WF_Grades, MeasT::EK_RL),
        m_grade(std::move(grade)),
        m_aim(*this, {.Target = [this](int, SDI::PositionC& target) { return GetNextAim(target); },
                      .IsOnTarget =
                          [this] {
                            Take(m_survey->GetPosition());
                            return m_grade->GetDistanceToGoal() < m_model.GetConfig().PositionLimit;
                          },
                      .Ended = [this](TBLEx::AimLoopC::ResultT result) { OnAimed(result); }}) {}

  void OnInitController() override {
    SetTitle(Text(T_MIG_MINING_MAKE_GRADELINE));
    m_onSettings.Attach(m_survey->GetSubject());
    MiningSurveyC::OnInitController();
  }
  void GiveInstrumentBack() override {
    m_aim.End();
    MiningSurveyC::GiveInstrumentBack();
  }
  bool ConfirmClose(bool esc) override {
    if (!esc || !m_aim.IsRunning()) return MiningSurveyC::ConfirmClose(esc);
    m_aim.Stop();
    return false;
  }
  void OnF4Pressed() override { MoveChainage(1); }
  void OnSHF4Pressed() override { MoveChainage(-1); }
  void OnF5Pressed() override {
    if (m_aim.IsRunning())
      m_aim.Stop();
    else if (IsReflectorless() && !IsMeasuring())
      Aim(true);
  }
  void OnTargetPointMeasFinished(int result) override {
    if (!m_aim.OnFinished(result)) MiningSurveyC::OnTargetPointMeasFinished(result);
  }

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override { return MakeMap(m_grade.p); }

  void AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) override {
    auto survey = std::make_unique<ValuesPageC>(*m_grade, *m_survey);
    survey->AddHost(ABL::LINE_POINT_ID);
    auto* height = survey->AddCtrl(std::make_unique<MiningReflectorHeightCtrlC>(*m_survey, m_model.GetConfig()));
    QTN_ASSERT(survey->Group(height, survey->AddValue(M::MI_ActHgtDif, Text(P_MIG_HEIGHT_DIF))));
    auto info = std::make_unique<ValuesPageC>(*m_grade, *m_survey);
    auto* first = info->AddValue(M::MI_ActHgtDif, Text(P_MIG_HEIGHT_DIF));
    info->AddValue(M::MI_ActChainage, Text(P_MIG_DIST_DIF_ALONG_LINE));
    QTN_ASSERT(info->Group(first, info->AddValue(M::MI_ActOffset, Text(P_MIG_LINE_OFFSET))));
    if (m_grade->IsOn(M::MI_DefUseDefChainage)) {
      first = info->AddValue(M::MI_ActDeltaChainage, Text(P_MIG_DELTA_CHAINAGE));
      QTN_ASSERT(info->Group(first, info->AddValue(M::MI_DefChainage, Text(P_MIG_DEFINED_CHAINAGE))));
    }
    first = info->AddHost(ABL::LINE_HZ);
    QTN_ASSERT(info->Group(first, info->AddHost(ABL::LINE_HORIZONTAL_DISTANCE)));
    first = info->AddHost(ABL::LINE_EASTING);
    info->AddHost(ABL::LINE_NORTHING);
    QTN_ASSERT(info->Group(first, info->AddHost(ABL::LINE_HEIGHT)));
    m_pages = {dialog.AddPage(std::move(survey), Text(TT_MIG_SURVEY), GetIcon(L"Survey")),
               dialog.AddPage(std::move(info), Text(TT_MIG_INFO), GetIcon(L"info"))};
  }

  void TakeReference(const ODM::DbApplicationRefC& run) override {
    ABL::WriteToJob(m_model.GetJob(), [&] {
      ApplicationResultsAccessorC fields;
      if (!fields.AttachResults(run)) return false;
      const double none = GMP::NaN(), grade = m_grade->GetSignedGrade();
      fields.SetDefinedGrade(m_grade->GetShift(), m_grade->IsOn(M::MI_DefUseManualGrade) ? std::abs(grade) : none,
                             grade >= 0,
                             m_grade->IsOn(M::MI_DefUseDefChainage) ? m_grade->GetNumber(M::MI_DefChainage) : none);
      return true;
    });
  }

  void RefreshSurveyScreen() override {
    const bool hasChainage = m_grade->IsOn(M::MI_DefUseDefChainage);
    const auto lay = [this](int key, TextTokenT text, bool offered) {
      offered ? SetFunctionKey(key, Text(text), this) : RemoveFunctionKey(key);
    };
    lay(GUI::FK4, K_MIG_CHAINAGE_INCREMENT, hasChainage);
    lay(GUI::SHFK4, K_MIG_CHAINAGE_DECREMENT, hasChainage);
    lay(GUI::FK5, m_aim.IsRunning() ? K_MIG_STOP : K_MIG_POSIT, IsReflectorless());
    for (ValuesPageC* page : m_pages) page->RefreshControls();
  }

  void UpdateCurrentPoint(const SDI::PositionC& position, bool) override { Take(position); }

  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbApplicationRefC& run) override {
    const auto record = DatabaseHelperC::GetPointRecord(point, run);
    PointResultsAccessorC(&*record).SetGrade(
        m_grade->GetNumber(M::MI_ActHgtDif), m_grade->GetNumber(M::MI_ActChainage),
        m_grade->GetNumber(M::MI_ActDeltaChainage), m_grade->GetNumber(M::MI_ActGradeHgt),
        m_grade->GetNumber(M::MI_ActGradeAngle), m_grade->GetNumber(M::MI_ActGradeVH));
    return true;
  }

 private:
  void Take(const SDI::PositionC& position) {
    GMP::Point3DC here;
    if (position.GetNumOfDimensions() < 3 || !ABL::DBCommonFunctionsC::MapPosition2GeoPoint(position, here))
      m_grade->Reset(true);
    else
      m_grade->Calculate(here);
    Show(here);
  }
  void Show(const GMP::Point3DC& here) {
    for (ValuesPageC* page : m_pages) page->RefreshControls();
    if (m_map) m_map->DrawShot(here);
  }
  void MoveChainage(int steps) {
    if (!m_grade->IsOn(M::MI_DefUseDefChainage)) return;
    m_grade->MoveChainage(steps);
    Take(m_survey->GetPosition());
  }

  // ---- Aiming

  bool GetNextAim(SDI::PositionC& target) {
    GMP::Point3DC place;
    if (!m_grade->GetNextAim(place)) return false;
    target = GetGridPosition(place);
    return true;
  }
  void Aim(bool fromHere) {
    if (m_aim.Begin(true) && m_aim.Aim(m_model.GetConfig().MaxIterations, true, fromHere))
      RefreshKeys();
    else
      m_aim.End();
  }
  void OnAimed(TBLEx::AimLoopC::ResultT result) {
    using LoopT = TBLEx::AimLoopC;
    if (result == LoopT::Missed) {
      GUI::MessageDialogC box;
      StringC text;
      text.Format(Text(M_MIG_ITERATIONS_EXCCEDED), m_model.GetConfig().MaxIterations, HostText(HOST_Repeat));
      box.SetType(GUI::MessageDialogC::MT_Question, MSG_Mining);
      box.SetText(text);
      box.SetFunctionKey(GUI::FK5, HostText(HOST_Repeat), nullptr);
      box.SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), nullptr);
      if (box.DoModal() == GUI::FK5) return Aim(false);
    }
    if (result == LoopT::OnTarget) GUI::ShowInfo(Text(I_MIG_POSITIONING_FINISHED));
    m_aim.End();
    RefreshKeys();
  }
  void RefreshKeys() {
    RefreshSurveyScreen();
    RefreshFunctionKeys();
  }

  const Ptr<GradeModelC> m_grade;
  std::vector<ValuesPageC*> m_pages;
  OBS::ObserverC m_onSettings{[this](int event, int) {  // aiming goes without a reflector
    if (event == ABL::SE_MeasConfig) RefreshKeys();
  }};
  TBLEx::AimLoopC m_aim;
};

// ---- points at an offset

class OffsetsPageC : public GUI::StandardDialogC {
  using M = OffsetsModelC;

 public:
  OffsetsPageC(M& offsets, TBL::SurveyModelC& survey, bool hasDrive, std::function<void()> changed)
      : m_offsets(offsets), m_changed(std::move(changed)) {
    const auto addHost = [&](int kind) { AddCtrl(ABL::ControlFactoryContainerC::Instance()->Create(kind, &survey)); };
    addHost(ABL::LINE_POINT_ID);
    m_offset = AddCtrl(std::make_unique<LineC>(LineC::IC_Distance));
    m_offset->SetCaption(Text(P_MIG_OFFSET_VALUE));
    QTN_ASSERT(m_offset->GetValueInputCtrl()->SetRangeStd(0, 10000));
    m_direction = AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
    m_direction->SetCaption(Text(P_MIG_OFFSET_DIRECTION));
    auto* directions = m_direction->GetComboBoxInputCtrl();
    if (hasDrive) {
      directions->AddItem(Text(V_MIG_OFFSET_LEFT), M::OD_Left);
      directions->AddItem(Text(V_MIG_OFFSET_RIGHT), M::OD_Right);
    }
    directions->AddItem(Text(V_MIG_OFFSET_DOWN), M::OD_Down);
    directions->AddItem(Text(V_MIG_OFFSET_UP), M::OD_Up);
    QTN_ASSERT(Group(m_offset, m_direction));
    if (!ABL::CodingSettingsC::IsOn()) addHost(ABL::LINE_CODE);
    m_onOffset.Attach(m_offset->GetSubject());
    m_onDirection.Attach(m_direction->GetSubject());
  }
  void RefreshControls() override {
    m_offset->GetValueInputCtrl()->SetValue(m_offsets.GetOffset());
    m_direction->GetComboBoxInputCtrl()->SetSelectedId(m_offsets.GetDirection());
  }

 private:
  void OnOffset(int event, int) {
    if (event != GUI::CE_EditEnd) return;
    const double typed = m_offset->GetValueInputCtrl()->GetValue();
    TPI::MeasConfigC config;
    m_offsets.TakeOffset(std::isnan(typed) ? 0 : typed, config.Get() && config.GetEDMKind() == MeasT::EK_RL);
    m_changed();
  }
  void OnDirection(int event, int) {
    if (event != GUI::CE_SelectionChanged && event != GUI::CE_SelectionTaken) return;
    m_offsets.SetItemVal(M::MI_DefOffsetDir, m_direction->GetComboBoxInputCtrl()->GetSelectedId());
    m_changed();
  }
  M& m_offsets;
  const std::function<void()> m_changed;
  LineC *m_offset, *m_direction;
  OBS::ObserverC m_onOffset{this, &OffsetsPageC::OnOffset}, m_onDirection{this, &OffsetsPageC::OnDirection};
};

class OffsetsSurveyC final : public MiningSurveyC {
  using M = OffsetsModelC;

 public:
  OffsetsSurveyC(ModelC& model, const UserRestrictModelC& allowed)
      : MiningSurveyC(model, allowed, WF_Offsets, MeasT::EK_IR) {
    if (const SetupT* setup = model.GetSetup().GetStored()) m_azimuth = setup->ForesightAzimuth;
    m_onSettings.Attach(m_survey->GetSubject());
  }

  // The offset takes the place of the reflector height.
  void OnInitController() override {
    SetTitle(Text(T_MIG_MINING_OFFSETS));
    TPI::MeasConfigC config;
    m_offsets->Begin(config.Get() ? double(config.GetReflectorHeight()) : 0);
    MiningSurveyC::OnInitController();
  }
  bool CheckBeforeMeas() override {
    TPI::MeasConfigC config;  // the user can type one on another page
    if (config.Get() && config.GetReflectorHeight() != 0) {
      config.SetReflectorHeight(0);
      QTN_ASSERT(config.Activate());
    }
    return MiningSurveyC::CheckBeforeMeas();
  }

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override { return MakeMap(nullptr); }

  void AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) override {
    m_page = dialog.AddPage(
        std::make_unique<OffsetsPageC>(*m_offsets, *m_survey, !std::isnan(m_azimuth), [this] { Show(m_measured); }),
        Text(TT_MIG_SURVEY), GetIcon(L"Survey"));
    auto info = std::make_unique<ValuesPageC>(*m_offsets, *m_survey);
    auto* first = info->AddHost(ABL::LINE_HZ);
    QTN_ASSERT(info->Group(first, info->AddHost(ABL::LINE_HORIZONTAL_DISTANCE)));
    first = info->AddValue(M::MI_Easting, HostText(HOST_Easting));
    info->AddValue(M::MI_Northing, HostText(HOST_Northing));
    QTN_ASSERT(info->Group(first, info->AddValue(M::MI_Height, HostText(HOST_Height))));
    m_info = dialog.AddPage(std::move(info), Text(TT_MIG_INFO), GetIcon(L"info"));
  }

  void UpdateCurrentPoint(const SDI::PositionC& position, bool) override {
    m_measured.SetEmpty();
    if (position.GetNumOfDimensions() >= 2) ABL::DBCommonFunctionsC::MapPosition2GeoPoint(position, m_measured);
    Show(m_measured);
  }

  bool OnStorePrepared(ABL::MeasResultsC&) override {
    const GMP::Point3DC point = m_offsets->Calculate(m_measured, m_azimuth);
    if (point.IsEmpty()) return false;
    SDI::PositionC position = m_survey->GetPosition();
    m_position = position;
    position.SetCoordinates({point.GetY(), point.GetX(), std::isfinite(point.GetZ()) ? point.GetZ() : SDI::NO_HEIGHT});
    m_survey->SetPosition(position);
    return true;
  }
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbApplicationRefC& run) override {
    const auto record = DatabaseHelperC::GetPointRecord(point, run);
    PointResultsAccessorC(&*record).SetOffset(m_offsets->GetDirection(), m_offsets->GetOffset());
    return true;
  }
  // While distances keep coming the next store begins with the reflector again.
  void OnStored(ABL::MeasResultsC&) override {
    if (GetMeasState() == TBL::SS_Tracking) m_survey->SetPosition(m_position);
  }

 private:
  void Show(const GMP::Point3DC& measured) {
    const GMP::Point3DC point = measured.IsEmpty() ? GMP::Point3DC() : m_offsets->Calculate(measured, m_azimuth);
    if (measured.IsEmpty()) m_offsets->ForgetPoint();
    if (m_info) m_info->RefreshControls();
    if (m_map) m_map->DrawOffset(measured, point);
  }
  void OnSettings(int event, int) {
    if (event != ABL::SE_MeasConfig || m_isReflectorless == IsReflectorless()) return;
    m_isReflectorless = !m_isReflectorless;
    m_offsets->UseOffsetOf(m_isReflectorless);
    if (m_page) m_page->RefreshControls();
    Show(m_measured);
  }

  const Ptr<M> m_offsets{new M};
  double m_azimuth = GMP::NaN();
  GMP::Point3DC m_measured;
  SDI::PositionC m_position;
  OffsetsPageC* m_page = nullptr;
  ValuesPageC* m_info = nullptr;
  bool m_isReflectorless = false;
  OBS::ObserverC m_onSettings{this, &OffsetsSurveyC::OnSettings};
};
}

std::unique_ptr<GUI::ControllerC> MakeGradesSurvey(ModelC& model, const UserRestrictModelC& allowed,
                                                   Ptr<GradeModelC> grade) {
  return std::make_unique<GradesSurveyC>(model, allowed, std::move(grade));
}
std::unique_ptr<GUI::ControllerC> MakeOffsetsSurvey(ModelC& model, const UserRestrictModelC& allowed) {
  return std::make_unique<OffsetsSurveyC>(model, allowed);
}
}

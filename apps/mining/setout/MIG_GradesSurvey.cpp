#include "MIG_Texts.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "brannlib/survey/instrument/TBLEx_AimLoop.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "config/MIG_ReflectorHeight.h"
#include "gui/Config.h"
#include "model/MIG_Messages.h"
#include "model/MIG_Records.h"
#include "setout/MIG_MiningSurvey.h"
#include "setout/MIG_Survey.h"
#include "setup/MIG_Traverse.h"

namespace MIG {
namespace {
class GradesSurveyC final : public MiningSurveyC {
  using M = GradeModelC;

 public:
  GradesSurveyC(ModelC& model, const UserRestrictModelC& allowed, Ptr<GradeModelC> grade)
      : MiningSurveyC(model, allowed, WF_Grades),
        m_grade(std::move(grade)),
        m_aim(*this, {.Target = [this](int, SDI::PositionC& target) { return GetNextAim(target); },
                      .IsOnTarget =
                          [this] {
                            Take(m_survey->GetPosition());
                            return m_grade->GetDistanceToGoal() < m_model.GetConfig().PositionLimit;
                          },
                      .Ended = [this](TBLEx::AimLoopC::ResultT result) { OnAimed(result); }}) {
    AddActivateListener(std::make_unique<TBLEx::OwnMeasConfigC>(TBLEx::MeasConfigGuardC::Measuring,
                                                                [] { CountFromTarget(TPI::MeasDataC::EK_RL); }));
  }

  void OnInitController() override {
    SetTitle(Text(T_MIG_MINING_MAKE_GRADELINE));
    m_onSettings.Attach(m_survey->GetSubject());
    MiningSurveyC::OnInitController();
  }
  bool ConfirmClose(bool esc) override {
    if (!esc || !m_aim.IsRunning()) return MiningSurveyC::ConfirmClose(esc);
    m_aim.Stop();
    return false;
  }
  void OnF4Pressed() override {
    ForNextPoint([this] { MoveChainage(1); });
  }
  void OnSHF4Pressed() override {
    ForNextPoint([this] { MoveChainage(-1); });
  }
  void OnF5Pressed() override {
    if (m_aim.IsRunning()) return m_aim.Stop();
    if (!IsReflectorless()) return;
    m_aimsNext = GetMeasState() != TBL::SS_Ready;
    if (m_aimsNext)
      StopMeas();  // continuous distances would keep the telescope where it is
    else if (!IsMeasuring())
      Aim(true);
  }
  void OnTargetPointMeasFinished(int result) override {
    if (m_aim.OnFinished(result)) return;
    MiningSurveyC::OnTargetPointMeasFinished(result);
    if (std::exchange(m_aimsNext, false)) Aim(true);
  }

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override { return MakeMap(m_grade.p); }

  void AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) override {
    auto survey = std::make_unique<ValuesPageC>(*m_grade, *m_survey);
    survey->AddHost(ABL::LINE_POINT_ID);
    survey->AddHost(ABL::LINE_REFLECTOR);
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
    const auto [coordinate, other] = GUI::InPlanOrder(ABL::LINE_EASTING, ABL::LINE_NORTHING);
    first = info->AddHost(coordinate);
    info->AddHost(other);
    QTN_ASSERT(info->Group(first, info->AddHost(ABL::LINE_HEIGHT)));
    m_pages = {dialog.AddPage(std::move(survey), Text(TT_MIG_SURVEY), GetIcon(L"Survey")),
               dialog.AddPage(std::move(info), Text(TT_MIG_INFO), GetIcon(L"info"))};
  }

  void TakeReference(const ODM::DbApplicationRefC& run) override {
    ABL::WriteToJob(run->GetDatabase(), [&] {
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
    target = GMP::ToPosition(place);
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
      const StringC text = Text(M_MIG_ITERATIONS_EXCCEDED, m_model.GetConfig().MaxIterations, HostText(HOST_Repeat));
      box.SetType(GUI::MessageDialogC::MT_Question, MSG_Mining);
      box.SetText(text);
      box.SetFunctionKey(GUI::FK5, HostText(HOST_Repeat), nullptr);
      box.SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), nullptr);
      if (box.DoModal() == GUI::FK5) return Aim(false);
    }
    if (result == LoopT::OnTarget) GUI::ShowInfo(Text(I_MIG_POSITIONING_FINISHED));
    m_aim.End();
    RefreshKeys();
    if (result == LoopT::Failed) Warn(Text(M_MIG_AIMING_FAILED));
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
  bool m_aimsNext = false;
  TBLEx::AimLoopC m_aim;
};
}

std::unique_ptr<GUI::ControllerC> MakeGradesSurvey(ModelC& model, const UserRestrictModelC& allowed,
                                                   Ptr<GradeModelC> grade) {
  return std::make_unique<GradesSurveyC>(model, allowed, std::move(grade));
}
}

#include "check/PLS_PileSurvey.h"

#include "PLS_Texts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "model/PLS_DatabaseHelper.h"

namespace PLS {
namespace {
// With corners out of reach: a hand-held prism that is 10 mm off tilts the four points of a narrow pile by 8 degrees.
constexpr double DEGREE = std::numbers::pi / 180, TILT_LIMIT = 3 * DEGREE, TILT_LIMIT_OF_SIDES = 10 * DEGREE;

ABLEx::SurveySetupT MakeSetup() {
  ABLEx::SurveySetupT setup{.AppId = PLS_APP_ID, .RecordName = L"Piles"};
  setup.Tools = {1, 2, 3};
  return setup;
}
}

SurveyPileControllerC::SurveyPileControllerC(CheckRunS& run, PileEndT end)
    : TpsSurveyT(MakeSetup()), m_run(run), m_end(end), m_pile(end == END_Top ? run.check.Top : run.check.Base) {
  run.survey->Reset();
  SetSurveyModel(run.survey);
  const DesignPileSize& size = run.model.GetDesignPileSize();
  m_pile.SetLengths(size.LengthSideA, size.LengthSideB);
}

std::unique_ptr<GSV::GeospatialViewCtrlC> SurveyPileControllerC::CreateMap() {
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*map));
  if (m_end != END_BasePoint) map->AddView(GSV::GSV_Navigation);
  m_map = std::make_unique<PilesGsvHelperC>(m_run.model, *map, PilesGsvHelperC::SHOW_CurrentPile);
  return map;
}

// ---- the screen

StringC SurveyPileControllerC::MakeTitle() const {
  if (m_end == END_BasePoint) return Text(T_PLS_BOTTOM_PILE_POINT);
  const size_t next = m_pile.GetPoints().size() + 1;
  const bool isTop = m_end == END_Top, isSideB = next >= 3;
  TextTokenT text = isTop ? O_PLS_TOP_PILE_POINTS : O_PLS_BOTTOM_PILE_PONTS;
  if (m_pile.GetMethod() == PM_NoCorners)
    text = isTop ? (isSideB ? O_PLS_TOP_PILE_PONTS_SIDE_B : O_PLS_TOP_PILE_PONTS_SIDE_A)
                 : (isSideB ? O_PLS_BOTTOM_PILE_PONTS_SIDE_B : O_PLS_BOTTOM_PILE_PONTS_SIDE_A);
  return Text(text, StringC(std::to_wstring(next)));
}

void SurveyPileControllerC::RefreshSurveyScreen() {
  SetTitle(MakeTitle());
  if (m_end == END_BasePoint) return;
  if (m_end == END_Base) m_run.PlaceDesignPile();
  SetFunctionKey(GUI::FK4, HostText(HOST_Finish), this, m_pile.HasEnoughPoints());
  PileC stored = m_pile;
  stored.Calculate();
  Draw(stored);
}

void SurveyPileControllerC::Draw(const PileC& pile) {
  if (!m_map) return;
  const bool isTop = m_end == END_Top;
  m_map->DrawSection(pile, !isTop);
  if (isTop) m_map->DrawSection(m_run.check.Base, true);
  SectionResultsC differences;
  const bool hasDesign = isTop || m_run.GetSettings().DesignPosKnown;  // else it stands where this section will be
  if (hasDesign) CalculateAxisDeviation(pile.GetCentrePt(), m_run.model.GetDesignPile(), differences);
  m_map->ShowDifferences(differences, pile.GetCentrePt().GetZ());
}

// ---- points

void SurveyPileControllerC::UpdateCurrentPoint(const SDI::PositionC& position, bool storing) {
  MeasuredPointC shot;
  if (storing || m_end == END_BasePoint || m_pile.IsComplete() ||
      !ABL::DBCommonFunctionsC::MapPosition2GeoPoint(position, shot.Position))
    return;
  PileC withShot = m_pile;
  withShot.GetPoints().push_back(shot);
  withShot.Calculate();
  Draw(withShot);
}

// A pile that has its points takes no more; one that was wrong has to go first.
bool SurveyPileControllerC::CheckStore() {
  if (m_end == END_BasePoint || !m_pile.IsComplete()) return true;
  Finish();
  return false;
}

bool SurveyPileControllerC::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point,
                                               const ODM::DbApplicationRefC& application) {
  const char* type = m_end == END_BasePoint              ? "BasePoint"
                     : m_pile.GetMethod() == PM_Circular ? "ArcPoint"
                                                         : "CornerPoint";
  DatabaseHelperC::StoreMeasuredPoint(point, application, type);
  return true;
}

void SurveyPileControllerC::OnStored(ABL::MeasResultsC& results) {
  MeasuredPointC measured{.Position = {}, .DbPoint = results.GetTechPointRef()};
  const auto& point = measured.DbPoint.Get();
  if (!QTN_ASSERT(ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(point, measured.Position))) return;
  const auto isFormer = [&](const MeasuredPointC& other) {
    return !other.DbPoint.Get().IsInDB() || other.DbPoint.Get()->GetAbstractPoint() == point->GetAbstractPoint();
  };
  // What the other end had under this id lies here now.
  CheckC& check = m_run.check;
  if (isFormer(check.BasePoint)) check.BasePoint = {};
  for (MeasuredPointC& other : (m_end == END_Top ? check.Base : check.Top).GetPoints())
    if (isFormer(other)) other = {};
  if (m_end == END_BasePoint) {
    check.BasePoint = measured;
  } else {
    auto& points = m_pile.GetPoints();
    const auto former = std::ranges::find_if(points, isFormer);
    former == points.end() ? points.push_back(measured) : void(*former = measured);  // overwritten, or once more
  }
  m_run.FollowPoints();
  if (m_end != END_BasePoint) WarnOfTilt();
}

bool SurveyPileControllerC::Store() {
  if (!TpsSurveyT::Store()) return false;
  m_isPointDone = true;
  GoOn();
  return true;
}

void SurveyPileControllerC::OnActiveControllerClosed(int id, int result) {
  TpsSurveyT::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  m_run.FollowPoints();  // the mean may have been edited
  GoOn();
}

void SurveyPileControllerC::GoOn() {
  if (GetActiveController() || !std::exchange(m_isPointDone, false)) return;
  if (m_end == END_BasePoint) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, Text(M_PLS_AIM_SAME_POINT_AT_TOP));
    Close(GUI::EC_KEY_CONT);
  } else if (m_pile.IsComplete()) {
    Finish();
  }
}

void SurveyPileControllerC::WarnOfTilt() {
  const DesignPileC& design = m_run.model.GetDesignPile();
  const double tilt = m_pile.GetTilt(design.ZenithAngle, design.Direction);
  if (!(tilt > (m_pile.GetMethod() == PM_NoCorners ? TILT_LIMIT_OF_SIDES : TILT_LIMIT))) return;
  GUI::ShowInfo(Text(I_PLS_SECTION_ASKEW, GUI::Value2String(tilt, GUI::ComboLineCtrlC::IC_Angle, true, 1)));
}

bool SurveyPileControllerC::OnBack() {
  auto& points = m_pile.GetPoints();
  if (m_end == END_BasePoint || points.empty()) return true;
  points.pop_back();
  m_pile.Calculate();
  RefreshSurveyScreen();
  RefreshFunctionKeys();
  return false;
}

// Only stored points count, whatever the screen shows.
void SurveyPileControllerC::Finish() {
  const PileC::CalcResultT result = m_pile.Calculate();
  if (result == PileC::PCR_Ok) {
    if (m_end == END_Base) m_run.PlaceDesignPile();
    Close(GUI::EC_KEY_CONT);
    return;
  }
  const bool hasHeights = std::ranges::none_of(
      m_pile.GetPoints(), [](const MeasuredPointC& point) { return std::isnan(point.Position.GetZ()); });
  const TextTokenT why = !hasHeights                         ? M_PLS_CHECK_NO_HEIGHT
                         : m_pile.IsComplete()               ? M_PLS_LAST_POINT_WRONG  // it takes no more
                         : result == PileC::PCR_TooFewPoints ? M_PLS_CREATING_PLANE_MIN_3_POINTS
                                                             : M_PLS_CREATING_PLANE_FAILS;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(why));
}
void SurveyPileControllerC::OnF4Pressed() {
  if (!HasToWait()) Finish();  // it counts, too
}
}

#include "check/PLS_CheckController.h"

#include "PLS_Texts.h"
#include "check/PLS_DesignSteps.h"
#include "check/PLS_PileSurvey.h"
#include "check/PLS_Results.h"
#include "screens/Marks.h"

namespace PLS {
namespace {
enum { DLG_Menu = 1, KEY_Method = 105 };

// Descriptions: top alone, top and bottom, bottom as one point.
struct MethodS {
  PileMethodT method;
  TextTokenT name;
  const char* picture;
  std::array<TextTokenT, 3> descriptions;
};
constexpr std::array<MethodS, 4> METHODS = {
    {{PM_Circular,
      V_PLS_CHECK_CIRCULAR_PILE,
      "Circular",
      {L_PLS_CHECK_CIRCULAR_PILE_DES, L_PLS_CHECK_CIRCULAR_PILE_MEAS_BASE_DES,
       L_PLS_CHECK_CIRCULAR_PILE_MEAS_BASE_1PT_DES}},
     {PM_Rectangular,
      V_PLS_CHECK_RECTANGULAR_PILE,
      "Rectangular",
      {L_PLS_CHECK_RECTANGULAR_PILE_DES, L_PLS_CHECK_RECTANGULAR_PILE_MEAS_BASE_DES,
       L_PLS_CHECK_RECTANGULAR_PILE_MEAS_BASE_1PT_DES}},
     {PM_Square,
      V_PLS_CHECK_SQUARE_PILE,
      "Square",
      {L_PLS_CHECK_SQUARE_PILE_DES, L_PLS_CHECK_SQUARE_PILE_MEAS_BASE_DES, L_PLS_CHECK_SQUARE_PILE_MEAS_BASE_1PT_DES}},
     {PM_NoCorners,
      V_PLS_CHECK_NO_CORNERS_KNOWN_DIMENSIONS,
      "RectangularNoCorners",
      {L_PLS_CHECK_NO_CORNERS_KNOWN_DIMENSIONS_DES, L_PLS_CHECK_NO_CORNERS_KNOWN_DIMENSIONS_MEAS_BASE_DES,
       L_PLS_CHECK_NO_CORNERS_KNOWN_DIMENSIONS_MEAS_BASE_DES}}}};
}

void CheckRunS::PlaceDesignPile() {
  if (GetSettings().DesignPosKnown) return;
  const GMP::Point3DC& base = check.Base.GetCentrePt();
  DesignPileC pile = model.GetDesignPile();
  std::tie(pile.X, pile.Y, pile.Z) = std::tuple(base.GetX(), base.GetY(), base.GetZ());
  pile.PointId = ODM::NULL_ID;  // no longer the one of the job
  model.SetDesignPile(pile);
}

void CheckRunS::FollowPoints() {
  const auto follow = [](MeasuredPointC& point) {
    const auto& now = point.DbPoint.Find(SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Averaged);
    if (!now.IsInDB() || !ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(now, point.Position)) point.Position = {};
  };
  const auto isGone = [](const MeasuredPointC& point) { return !point.DbPoint.Get().IsInDB(); };
  follow(check.BasePoint);
  for (PileC* pile : {&check.Base, &check.Top}) {
    auto& points = pile->GetPoints();
    std::ranges::for_each(points, follow);
    // Just the first one at the top stands above the point at the bottom, and side B comes behind side A.
    const auto gone = std::find_if(points.begin(), points.end(), isGone);
    const bool isFirst = gone == points.begin() && check.BasePoint.DbPoint.Get().IsValid();
    points.erase(isFirst || pile->GetMethod() == PM_NoCorners ? gone : std::remove_if(gone, points.end(), isGone),
                 points.end());
    pile->Calculate();
  }
}

SelectPileMethodControllerC::SelectPileMethodControllerC(ModelC& model, PileCatalogueC& catalogue)
    : CheckStepT(m_check), m_check{model, catalogue}, m_method(KEY_Method, PM_Circular, PM_NoCorners) {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  m_onModel.Attach(model.GetSubject());
  ShowMenu(m_method.Value);
}

// Pictures and descriptions follow the settings.
void SelectPileMethodControllerC::ShowMenu(int selected) {
  auto menu = std::make_unique<GUI::BitmapTextSelectDialogC>(1, Text(P_PLS_CHECK_PILE_METHOD));
  menu->SetTitle(Text(T_PLS_CHECK_PILE_METHOD));
  for (const MethodS& entry : METHODS) {
    const BottomT bottom = GetBottom(m_check.GetSettings(), entry.method);
    static constexpr const char* PICTURES[] = {"", "OnePoint", "Base"};
    static constexpr int DESCRIPTIONS[] = {0, 2, 1};
    const auto file = std::string("PileMethods/") + entry.picture + PICTURES[bottom] + ".svg";
    menu->AddItem(Text(entry.name), Text(entry.descriptions[size_t(DESCRIPTIONS[bottom])]),
                  GUI::GetAppResourceUrl(PLS_APP_ID, StringC::FromUtf8(file)), entry.method);
  }
  menu->SetSelectedId(selected);
  RemoveDialog(DLG_Menu);
  m_menu = AddDialog(DLG_Menu, std::move(menu));
  SetActiveDialog(DLG_Menu, IsActive());
}
void SelectPileMethodControllerC::OnSettingsChanged() { ShowMenu(m_menu->GetSelectedId()); }

void SelectPileMethodControllerC::OnF1Pressed() {
  m_method.Value = m_menu->GetSelectedId();
  QTN_ASSERT(m_method.Store());
  m_check.check.Begin(PileMethodT(m_method.Value));
  if (m_check.GetSettings().DesignPosKnown) ABL::TellOtherSystemOf(m_check.model.GetDesignJob());
  Show(STEP_Design);
}

// ---- the steps

bool SelectPileMethodControllerC::HasPoints() const {
  const CheckC& check = m_check.check;
  return check.BasePoint.DbPoint.Get().IsValid() || !check.Base.GetPoints().empty() || !check.Top.GetPoints().empty();
}
bool SelectPileMethodControllerC::IsBaseMeasured() const {
  return GetBottom(m_check.GetSettings(), m_check.check.GetMethod()) != BOTTOM_Design;
}

// The settings may ask for it when the top is measured already.
bool SelectPileMethodControllerC::IsBaseMissing() const {
  const CheckC& check = m_check.check;
  const BottomT bottom = GetBottom(m_check.GetSettings(), check.GetMethod());
  return bottom == BOTTOM_Point ? !check.BasePoint.DbPoint.Get().IsValid()
                                : bottom == BOTTOM_Section && !check.Base.HasEnoughPoints();
}

void SelectPileMethodControllerC::Show(StepT step) {
  RemoveController(step);
  QTN_ASSERT(Run(step, [=, this] { return Create(step); }));
}

std::unique_ptr<GUI::ControllerC> SelectPileMethodControllerC::Create(StepT step) {
  switch (step) {
    case STEP_Design:
      return MakeDesignStep(m_check);
    case STEP_Base: {
      const bool isPoint = GetBottom(m_check.GetSettings(), m_check.check.GetMethod()) == BOTTOM_Point;
      return std::make_unique<SurveyPileControllerC>(m_check, isPoint ? END_BasePoint : END_Base);
    }
    case STEP_Top:
      return std::make_unique<SurveyPileControllerC>(m_check, END_Top);
    default:
      return std::make_unique<PileResultsControllerC>(m_check);
  }
}

void SelectPileMethodControllerC::OnActiveControllerClosed(int id, int result) {
  CheckStepT::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool goesOn = result == GUI::EC_KEY_CONT;
  switch (id) {
    case STEP_Design:
      if (result == EC_DESIGN_MODE_CHANGED) return Show(STEP_Design);
      if (goesOn) return Show(IsBaseMeasured() ? STEP_Base : STEP_Top);
      return RemoveController(id);  // back to the menu
    case STEP_Base:
      return Show(goesOn ? STEP_Top : STEP_Design);
    case STEP_Top:
      if (goesOn) return Show(STEP_Results);
      return Show(IsBaseMeasured() ? STEP_Base : STEP_Design);
    case STEP_Results:
      if (!goesOn) return Show(IsBaseMissing() ? STEP_Base : STEP_Top);
      m_check.check.Begin(m_check.check.GetMethod());
      return Show(STEP_Design);
  }
}
}

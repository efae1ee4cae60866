#include "check/PLS_Results.h"

#include "PLS_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/SettingsPage.h"
#include "base/Rsc.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "check/PLS_CheckRecords.h"
#include "check/PLS_DesignSteps.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"
#include "map/PLS_PilesGsvHelper.h"
#include "measure/IdGenerator.h"

namespace PLS {
namespace {
using PageT = ABL::SettingsPageC;
using LineT = GUI::ComboLineCtrlC;
enum { CTL_Design = 1, KEY_Page = 109, PAGE_COUNT = 3 };

StringC Show(double value, int kind) { return std::isnan(value) ? StringC() : GUI::Value2String(value, kind, true); }

bool IsBaseShown(const CheckRunS& run) {
  return run.GetSettings().DesignPosKnown && GetBottom(run.GetSettings(), run.check.GetMethod()) == BOTTOM_Section;
}

// Lines that only show: they follow the check and its settings.
class ShowPageC : public PageT {
 public:
  explicit ShowPageC(const CheckRunS& run) : m_run(run) {}
  LineT* Add(TextTokenT caption, std::function<StringC(const CheckRunS&)> get) {
    return GUIEx::AddOutput(*this, Text(caption), [this, get = std::move(get)] { return get(m_run); });
  }
  LineT* AddValue(TextTokenT caption, int kind, std::function<double(const CheckC&)> get) {
    return GUIEx::AddOutput(*this, kind, Text(caption), [this, get = std::move(get)] { return get(m_run.check); });
  }
  void ShowWithBase(LineT* line) {
    ShowWhile(line, [this] { return IsBaseShown(m_run); });
  }

 private:
  const CheckRunS& m_run;
};

void AddPlace(ShowPageC& page, std::array<TextTokenT, 3> captions, PileC CheckC::*pile) {
  using GetT = double (GMP::VertexC::*)() const;
  std::array<GetT, 3> get = {&GMP::VertexC::GetX, &GMP::VertexC::GetY, &GMP::VertexC::GetZ};
  std::tie(captions[0], captions[1]) = GUI::InPlanOrder(captions[0], captions[1]);
  std::tie(get[0], get[1]) = GUI::InPlanOrder(get[0], get[1]);
  std::array<LineT*, 3> lines;
  for (size_t i = 0; i < lines.size(); ++i) {
    lines[i] = page.AddValue(captions[i], LineT::IC_Distance, [pile, part = get[i]](const CheckC& check) {
      return ((check.*pile).GetCentrePt().*part)();
    });
    if (pile == &CheckC::Base) page.ShowWithBase(lines[i]);
  }
  page.Group(lines.front(), lines.back());
}

std::unique_ptr<PageT> MakeResultsPage(const CheckRunS& run, StringC& id) {
  auto page = std::make_unique<ShowPageC>(run);
  page->AddText(Text(P_PLS_RESULT_ID), CheckRecordsC::LONGEST_ID, id)
      ->GetStringInputCtrl()
      ->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  auto* first =
      page->AddValue(P_PLS_INCLINATION, LineT::IC_Angle, [](const CheckC& c) { return c.Results.ZenithAngle; });
  page->Group(first,
              page->AddValue(P_PLS_DIRECTION, LineT::IC_Azimuth, [](const CheckC& c) { return c.Results.Direction; }));
  page->AddValue(P_PLS_PILE_LENGTH, LineT::IC_Distance, [](const CheckC& c) { return c.Results.Length; });
  if (run.check.GetMethod() == PM_Circular) {
    const auto add = [&](TextTokenT caption, PileC CheckC::*pile, bool besideOther) {
      auto* line =
          page->AddValue(caption, LineT::IC_Distance, [=](const CheckC& c) { return 2 * (c.*pile).GetRadius(); });
      page->ShowWhile(
          line, [=, &run] { return besideOther == (GetBottom(run.GetSettings(), PM_Circular) == BOTTOM_Section); });
      return line;
    };
    add(P_PLS_DIAMETER, &CheckC::Top, false);
    auto* top = add(P_PLS_DIAMETER_AT_TOP, &CheckC::Top, true);
    page->Group(top, add(P_PLS_DIAMETER_AT_BOTTOM, &CheckC::Base, true));
  }
  AddPlace(*page, {P_PLS_EASTING_AT_TOP, P_PLS_NORTHING_AT_TOP, P_PLS_HEIGHT_AT_TOP}, &CheckC::Top);
  AddPlace(*page, {P_PLS_EASTING_AT_BOTTOM, P_PLS_NORTHING_AT_BOTTOM, P_PLS_HEIGHT_AT_BOTTOM}, &CheckC::Base);
  return page;
}

std::unique_ptr<PageT> MakeQualityPage(const CheckRunS& run) {
  auto page = std::make_unique<ShowPageC>(run);
  const auto add = [&](TextTokenT caption, SectionResultsC PileResultsC::*section, double SectionResultsC::*value) {
    auto* line =
        page->AddValue(caption, LineT::IC_Distance, [=](const CheckC& c) { return c.Results.*section.*value; });
    if (section == &PileResultsC::BaseSection) page->ShowWithBase(line);
    return line;
  };
  const auto addInPlan = [&](TextTokenT along, TextTokenT across, SectionResultsC PileResultsC::*section) {
    auto* first = add(along, section, &SectionResultsC::LongitudinalDisplacement);
    page->Group(first, add(across, section, &SectionResultsC::TransverseDisplacement));
  };
  const auto addDifference = [&](TextTokenT caption, double PileResultsC::*value) {
    return page->Add(caption, [=](const CheckRunS& r) {
      const double difference = r.check.Results.*value;
      return std::isnan(difference) ? Text(V_PLS_NOT_CHECKED) : Show(difference, LineT::IC_Angle);
    });
  };
  const auto addCount = [&](TextTokenT caption, PileC CheckC::*pile) {
    return page->Add(caption,
                     [=](const CheckRunS& r) { return StringC(std::to_wstring((r.check.*pile).GetPoints().size())); });
  };
  addInPlan(P_PLS_DISPLACEMENT_LONGT_AT_TOP, P_PLS_DISPLACEMENT_TRANSV_AT_TOP, &PileResultsC::TopSection);
  addInPlan(P_PLS_DISPLACEMENT_LONGT_AT_BOT, P_PLS_DISPLACEMENT_TRANSV_AT_BOT, &PileResultsC::BaseSection);
  auto* inclination = addDifference(P_PLS_DISPLACEMENT_INCLINATION, &PileResultsC::InclinationDifference);
  page->Group(inclination, addDifference(P_PLS_DISPLACEMENT_DIRECTION, &PileResultsC::DirectionDifference));
  auto* height = add(P_PLS_DISPLACEMENT_HGT_AT_TOP, &PileResultsC::TopSection, &SectionResultsC::HeightDisplacement);
  page->Group(height,
              add(P_PLS_DISPLACEMENT_HGT_AT_BOT, &PileResultsC::BaseSection, &SectionResultsC::HeightDisplacement));
  addCount(P_PLS_MEASURED_POINTS_AT_TOP, &CheckC::Top);
  page->ShowWithBase(addCount(P_PLS_MEASURED_POINTS_AT_BOTTOM, &CheckC::Base));
  return page;
}
}

// The results on a map: those of the top, or of the bottom after F3.
class ResultsMapDialogC : public GSV::GeospatialViewDialogC {
 public:
  explicit ResultsMapDialogC(CheckRunS& run)
      : m_run(run), m_piles(run.model, *GetGsvCtrl(), PilesGsvHelperC::SHOW_NoOtherPoints) {
    SetUpPilesMap(*GetGsvCtrl(), run.model, true);
    GetGsvCtrl()->AddView(GSV::GSV_Navigation);
    Draw();
  }
  void Draw() {
    m_ofBase = m_ofBase && IsBaseShown(m_run);
    if (IsBaseShown(m_run))
      SetFunctionKey(GUI::FK3, Text(m_ofBase ? K_PLS_TOP : K_PLS_BOTTOM), this);
    else
      RemoveFunctionKey(GUI::FK3);  // the settings have changed
    m_piles.DrawSection(m_run.check.Base, true);
    m_piles.DrawSection(m_run.check.Top, false);
    m_piles.DrawResults(m_run.check, m_ofBase);
  }
  void OnF3Pressed() override {
    m_ofBase = !m_ofBase;
    Draw();
    RefreshFunctionKeys();
  }

 private:
  CheckRunS& m_run;
  PilesGsvHelperC m_piles;
  bool m_ofBase = false;
};

PileResultsControllerC::PileResultsControllerC(CheckRunS& run) : CheckStepT(run), m_page(KEY_Page, 0, PAGE_COUNT - 1) {
  run.PlaceDesignPile();  // the bottom may have been measured anew since
  CalculatePileResults(run.model.GetDesignPile(), run.GetSettings(), run.check);
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (job) m_id = CheckRecordsC::LoadNextResultId(*job);
  if (m_id.IsEmpty()) m_id = L"Res0001";
  for (StringC next; job && CheckRecordsC::IsTaken(*job, GetResultsId()) && ABL::IdGeneratorC::Increment(m_id, next) &&
                     next.GetLength() <= CheckRecordsC::LONGEST_ID;)
    m_id = next;
  SetTitle(Text(T_PLS_PILE_RESULTS));
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  pages.AddPage(MakeResultsPage(run, m_id), Text(TT_PLS_RESULTS));
  pages.AddPage(MakeQualityPage(run), Text(TT_PLS_QUALITY));
  m_map = pages.AddPage(std::make_unique<ResultsMapDialogC>(run), HostText(HOST_Map));
  pages.SetActivePage(m_page.Value);
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK5, Text(K_PLS_DEFINE), this);
}
PileResultsControllerC::~PileResultsControllerC() = default;

void PileResultsControllerC::OnReturned() {
  CheckStepT::OnReturned();
  Recalculate();
}

void PileResultsControllerC::OnControllerClosed(int result) {
  m_page.Value = GetTabbedDialog()->GetActivePage();
  QTN_ASSERT(m_page.Store());
  CheckStepT::OnControllerClosed(result);
}

// ---- another design pile, other settings

void PileResultsControllerC::OnF5Pressed() {
  m_former = m_run.model.GetDesignPoint();
  QTN_ASSERT(Run(CTL_Design, [this] { return MakeDesignStep(m_run); }));
}
void PileResultsControllerC::OnActiveControllerClosed(int id, int result) {
  CheckStepT::OnActiveControllerClosed(id, result);
  if (id != CTL_Design) return;
  RemoveController(id);
  if (result == GUI::EC_KEY_ESC) m_run.model.TakeDesignPoint(m_former.Find());
}

void PileResultsControllerC::Recalculate() {
  const DesignPileSize& size = m_run.model.GetDesignPileSize();
  for (PileC* pile : {&m_run.check.Base, &m_run.check.Top}) {
    pile->SetLengths(size.LengthSideA, size.LengthSideB);
    pile->Calculate();
  }
  GetTabbedDialog()->UpdateData();  // the id that was typed
  m_run.PlaceDesignPile();
  CalculatePileResults(m_run.model.GetDesignPile(), m_run.GetSettings(), m_run.check);
  GetTabbedDialog()->RefreshControls();
  m_map->Draw();
}

// ---- storing

StringC PileResultsControllerC::GetResultsId() const {
  return CheckRecordsC::BuildResultsId(m_id, m_run.model.GetDesignPile().Name, m_run.GetSettings().StoreResultsIdMode);
}

// Beside a long id the name is cut, and that of another pile may end up as the same.
bool PileResultsControllerC::AskAboutName(const StringC& id) const {
  const StringC& name = m_run.model.GetDesignPile().Name;
  const auto mode = m_run.GetSettings().StoreResultsIdMode;
  const bool isWhole = m_id.GetLength() + name.GetLength() <= CheckRecordsC::LONGEST_ID;
  if (mode == PilesConfigModelC::SRM_PointId || isWhole) return true;
  for (const DesignPileC& other : m_run.model.GetDesignPiles().GetAll())
    if (other.Name != name && CheckRecordsC::BuildResultsId(m_id, other.Name, mode) == id)
      return GUI::Ask(0, Text(M_PLS_SAME_RESULT_ID, id, other.Name));
  return true;
}

bool PileResultsControllerC::AskAboutLimits() const {
  const auto exceeded = FindExceeded(m_run.model.GetDesignPile(), m_run.check.Results, m_run.GetSettings());
  if (exceeded.empty()) return true;
  StringC question = Text(M_PLS_OUT_OF_TOLERANCE);
  for (const ExceededS& one : exceeded) {
    static constexpr TextTokenT NAMES[] = {V_PLS_POSITION_DIFFERENCE, V_PLS_INCLINATION_DIFFERENCE,
                                           V_PLS_DIRECTION_DIFFERENCE};
    const int kind = one.what == ExceededS::EX_Position ? LineT::IC_Distance : LineT::IC_Angle;
    question += L"\n" + Text(NAMES[one.what]) + L": " +
                (std::isnan(one.difference) ? Text(V_PLS_NOT_CHECKED) : Show(one.difference, kind));
  }
  return GUI::Ask(0, question);
}

void PileResultsControllerC::OnF1Pressed() {
  GetTabbedDialog()->UpdateData();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const DesignPileC& design = m_run.model.GetDesignPile();
  // The settings have changed meanwhile, or it was deleted.
  if (m_run.GetSettings().DesignPosKnown ? !design.IsValid() : design.Name.IsEmpty()) {
    GUI::ShowHostMessage(HOST_EnterValueFor, 0, Text(P_PLS_PILE));
    return;
  }
  if (m_run.check.Results.Top.IsEmpty()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_PLS_CREATING_PLANE_FAILS));
    return;
  }
  if (m_id.IsEmpty()) {
    GUI::ShowHostMessage(HOST_EnterValueFor, 0, Text(P_PLS_RESULT_ID));
    return;
  }
  const StringC id = GetResultsId();
  if (job && CheckRecordsC::IsTaken(*job, id)) {
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, id);
    return;
  }
  if (!AskAboutName(id) || !AskAboutLimits()) return;
  StringC next;
  if (!ABL::IdGeneratorC::Increment(m_id, next) || next.GetLength() > CheckRecordsC::LONGEST_ID) next.Empty();
  const bool isStored = ABL::WriteToJob(job, [&] {
    CheckRecordsC::Store(*job, id, m_run.check, design, m_run.model.GetDesignPileSize(), m_run.GetSettings());
    CheckRecordsC::StoreNextResultId(*job, next);
    return true;
  });
  if (!isStored) return;
  const StringC text = Text(I_PLS_RESULTS_STORED_WITH_ID, id);
  constexpr int category = 6;
  RSC::Announce(category, "POINT_STORED", text);
  GUI::ShowInfo(text);
  Close(GUI::EC_KEY_CONT);
}
}

#include "results/WPX_ResultsManage.h"

#include <unordered_set>

#include "WPX_Texts.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "measure/IdGenerator.h"
#include "report/WPX_ReportController.h"
#include "screens/Marks.h"

namespace WPX {
namespace {
using BoxT = GUI::MessageDialogC;
using LineC = GUI::ComboLineCtrlC;
enum { CTL_Reporter = 1, CTL_StorePoints = 2, ENTRY_Exit = 3 };
enum { AFFIX_Prefix = 1, AFFIX_Suffix = 2 };
constexpr int MSG_Stored = 9999, MSG_SameName = 9998, LONGEST_ID = ODM::DbAbstractPointC::MAX_POINT_ID_SIZE;
constexpr unsigned ARCHIVE_Choice = 58;
constexpr const wchar_t* APPLICATION_Results = L"WP_Results";

// former: what it replaces. A mean without a height leaves that one's.
SDI::PositionC MakePosition(const PositionResults& results, const GMPEx::Point& former = {}) {
  GMPEx::Point place = results.StaCoord.Avg;
  if (std::isnan(place.z)) place.z = former.z;
  auto position = GMP::ToPosition(place.ToGMP());
  position.SetCoordinateClass(SDI::PositionC::CC_Control);
  position.SetCoordinateSubClass(SDI::PositionC::CSC_User);
  position.SetCoordinateSourcePos(SDI::PositionC::CSRC_Computed);
  position.SetCoordinateSourceHgt(SDI::PositionC::CSRC_Computed);
  if (results.StaCoord.Count < 2) return position;  // one measurement does not tell how good it is
  const GMPEx::Point& std = results.StaCoord.Std;
  const bool hasHeight = !std::isnan(std.z);
  SDI::QualityC quality;  // in the order of the coordinates: northing, easting, height
  quality.SetCovariance(
      {std.y * std.y, 0, 0, std.x * std.x, 0, hasHeight ? std.z * std.z : 0},
      SDI::QualityC::QV_First | SDI::QualityC::QV_Second | (hasHeight ? SDI::QualityC::QV_Height : 0));
  position.SetQuality(quality);
  return position;
}

ODM::DbTechnicalPointRefC FindPoint(ODM::DbDatabaseC& job, const StringC& name) {
  return job.FindTechnicalPoint(name, SDI::PositionC::CCF_Control);
}

// Measured elsewhere. The cycles themselves and former means are none.
bool IsSurveyed(ODM::DbDatabaseC& job, const StringC& name) {
  const auto point = job.FindTechnicalPoint(name, SDI::PositionC::CCF_All);
  return point.IsValid() &&
         !(point->GetApplication().IsValid() && point->GetApplication()->GetApplType() == WPX_APP_ID);
}
}

// ---- The choice

ResultsManageController::ResultsManageController(AppModel& model, std::shared_ptr<const ResultsModel> results,
                                                 const TickedS& ticked, std::function<void()> onStored)
    : m_model(model), m_results(std::move(results)), m_ticked(ticked), m_onStored(std::move(onStored)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_MANAGE_RESULTS));
  auto* menu = AddDialog(1, std::make_unique<GUIEx::RadioButtonMenuDialog>(), true);
  menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_RESULTS_MENU_HELP));
  menu->AddItem(Text(P_WPX_GENERATE_REPORT), CTL_Reporter);
  menu->AddItem(Text(P_WPX_STORE_AVERAGES), CTL_StorePoints);
  menu->AddItem(Text(P_WPX_EXIT_RESULTS), ENTRY_Exit);
  menu->SelectItem(CTL_Reporter);
  menu->RememberChoice(WPX_APP_ID, ARCHIVE_Choice, ENTRY_Exit);
  m_onMenu.Attach(menu->GetSubject());
}

void ResultsManageController::OnMenu(int event, int entry) {
  if (event != GUIEx::MENU_Confirmed) return;
  if (entry == ENTRY_Exit) return void(Close(GUI::EC_KEY_CONT));
  QTN_ASSERT(Run(entry, [&]() -> std::unique_ptr<GUI::ControllerC> {
    if (entry == CTL_Reporter) return std::make_unique<ReportController>(m_model, m_results, m_ticked);
    return std::make_unique<ResultsOutputToDbController>(m_results, m_ticked);
  }));
}

void ResultsManageController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_StorePoints && result == GUI::EC_KEY_CONT) m_onStored();
}

// ---- Means as points

ResultsOutputToDbController::ResultsOutputToDbController(std::shared_ptr<const ResultsModel> results,
                                                         const TickedS& ticked)
    : m_results(std::move(results)), m_ticked(ticked) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_STORE_PTS));
  m_page = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
  const auto add = [&](int kind, const StringC& caption) {
    LineC* line = m_page->AddCtrl(std::make_unique<LineC>(kind));
    line->SetCaption(caption);
    return line;
  };
  GUI::AddOutput(*m_page, LineC::IC_Int, Text(P_WPX_SELECTED_PTS_COUNT))
      ->GetValueInputCtrl()
      ->SetValue(double(m_ticked.Positions.size()));
  GUI::AddOutput(*m_page, LineC::IC_String, Text(P_WPX_SET_ID))
      ->GetStringInputCtrl()
      ->SetString(m_results->GetSet()->Name);
  m_job = m_page->AddCtrl(std::make_unique<ABL::JobComboLineC>());
  m_job->SetCaption(HostText(HOST_Job));
  m_job->GetJobBox()->SelectJobInUse(ABL::AppSystemInfoC::JM_MeasJob);
  m_affixKind = add(LineC::IC_ComboBox, Text(P_WPX_STORE_PT_AFFIX));
  m_affixKind->GetComboBoxInputCtrl()->AddItem(Text(V_WPX_PREFIX), AFFIX_Prefix);
  m_affixKind->GetComboBoxInputCtrl()->AddItem(Text(V_WPX_SUFFIX), AFFIX_Suffix);
  m_affixKind->GetComboBoxInputCtrl()->SetSelectedId(AFFIX_Prefix);
  m_affix = add(LineC::IC_String, Text(P_WPX_PREFIX_SUFFIX));
  m_affix->SetEmptyAllowed(true);
  m_affix->GetStringInputCtrl()->SetCharsCountMax(LONGEST_ID - 1);
  m_affix->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  m_affix->GetStringInputCtrl()->SetKeepsBlanks();
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
}

std::vector<ResultsOutputToDbController::MeanS> ResultsOutputToDbController::GetMeans() const {
  const bool isPrefix = m_affixKind->GetComboBoxInputCtrl()->GetSelectedId() == AFFIX_Prefix;
  std::vector<MeanS> means;
  for (const size_t i : m_ticked.Positions) {
    const PositionResults& results = m_results->GetPositionResults()[i];
    means.push_back(
        {ABL::JoinPointId(results.Design->Name, m_affix->GetStringInputCtrl()->GetString(), isPrefix), &results});
  }
  return means;
}

void ResultsOutputToDbController::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  const auto* box = m_job->GetJobBox();
  ABL::JobHelperC target;
  ODM::DbDatabaseC* job =
      box->GetSelectedDbInfo() ? target.Open(*box->GetSelectedDbInfo(), box->GetSelectedDevice()) : nullptr;
  if (!job || !ABL::MayUsePlacesOf(*job)) return;
  std::vector<MeanS> means = GetMeans();
  std::unordered_set<StringC> names;
  for (const MeanS& mean : means)
    if (!names.insert(mean.Name).second) {
      GUI::ShowMessage(BoxT::MT_Warning, MSG_SameName, WPX_APP_ID, M_SAME_NAME, BoxT::MBR_Ok, -1, mean.Name);
      return;
    }

  // All questions first: nobody can measure while a job is being written.
  GUIEx::OverwriteQuestionC question;
  std::erase_if(means, [&](const MeanS& mean) {
    const auto point = FindPoint(*job, mean.Name);
    if (point.IsNull() && !IsSurveyed(*job, mean.Name)) return false;
    const bool isWatched = m_results->GetSet()->Positions.FindByPoint(point) != nullptr;
    return !question.Ask(Text(isWatched ? M_OVERWRITE_WATCHED : M_WPX_OVERWRITE_PT, mean.Name));
  });

  GUIEx::ProgressDialog progress;
  progress.SetCaption(Text(L_WPX_STORING_PTS));
  const bool isWritten = means.empty() || ABL::CorrectPoints(job, [&] {
                           const auto application = ABLEx::CreateApplicationEntry(*job, APPLICATION_Results);
                           const double now = application->GetTime();
                           for (const MeanS& mean : means) {
                             auto point = FindPoint(*job, mean.Name);
                             if (point.IsNull()) {
                               job->StoreMeasuredPoint({.pointId = mean.Name,
                                                        .position = MakePosition(*mean.Results),
                                                        .time = now,
                                                        .application = application});
                               continue;
                             }
                             ABL::MovePoint(point, MakePosition(*mean.Results, GMPEx::Point(point->GetPosition())));
                             point->SetApplication(application);
                             point->SetTime(now);
                           }
                           return true;
                         });
  if (!isWritten) return;  // the user knows why
  GUI::ShowMessage(BoxT::MT_Info, MSG_Stored, WPX_APP_ID, M_WPX_POINTS_STORED, BoxT::MBR_Ok, -1, int(means.size()));
  if (!means.empty()) Close(GUI::EC_KEY_CONT);
}
}

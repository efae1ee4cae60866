#include "survey/CDT_Survey.h"

#include "ATY_Texts.h"
#include "CDT_Help.h"
#include "CDT_Messages.h"
#include "app/Helpers.h"
#include "brannlib/survey/screen/ABLEx_SurveyTabbedDialog.h"
#include "item/CDT_Item.h"
#include "job/Filters.h"
#include "measure/IdGenerator.h"
#include "survey/CDT_PipeMap.h"

namespace CDT {
namespace {
void Show(GUI::ComboLineCtrlC* line, double value) {
  if (line) line->GetValueInputCtrl()->SetValue(value);
}
}

SurveyControllerC::SurveyControllerC(PipelineModelC& model) : ItemSurveyC(&model, L"Pipeline"), m_model(model) {}
SurveyControllerC::~SurveyControllerC() = default;

// ---- pages

void SurveyControllerC::AddOwnLines(GUI::StandardDialogC& page) {
  m_depth = GUI::AddOutput(page, GUI::ComboLineCtrlC::IC_Distance, Text(P_CDT_DEPTH_OF_COVER));
  m_depth->SetHidden(!m_model.GetConfigModel().ComputeDepthOfCover);
}

void SurveyControllerC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  ItemSurveyC::AddOwnPages(dialog);
  if (!m_model.GetGtkModel().GetReferenceGeometry()) return;
  using LineCtrlT = GUI::ComboLineCtrlC;
  auto page = std::make_unique<GUI::StandardDialogC>();
  SetHelp(*page, HELP_Offset);
  m_chainage = GUI::AddOutput(*page, LineCtrlT::IC_Chainage, HostText(HOST_Chainage));
  m_offset = GUI::AddOutput(*page, LineCtrlT::IC_Distance, HostText(HOST_Offset));
  m_heightDiff = GUI::AddOutput(*page, LineCtrlT::IC_Distance, HostText(HOST_HeightDifference));
  const ReferenceC& reference = m_model.GetReference();
  if (reference.heightSource == ReferenceC::HS_UserEntered) {
    m_designHeight = page->AddCtrl(std::make_unique<LineCtrlT>(LineCtrlT::IC_Distance));
    m_designHeight->SetCaption(Text(P_CDT_DESIGN_HEIGHT));
    m_designHeight->SetEmptyAllowed(true);
    Show(m_designHeight, reference.userHeight);
    m_onHeight.Attach(m_designHeight->GetSubject());
  }
  QTN_ASSERT(dialog.AddPage(std::move(page), Text(TT_CDT_OFFSET)));
}

std::unique_ptr<GSV::GeospatialViewCtrlC> SurveyControllerC::CreateMap() {
  auto map = ItemSurveyC::CreateMap();
  m_pipes = PipeMapC::AddTo(*map, m_model, [this](const StringC& itemId) { ShowItemDetails(this, m_model, itemId); });
  return map;
}

void SurveyControllerC::OnHeight(int event, int) {
  if (event != GUI::CE_EditEnd && event != GUI::CE_ValueStepped) return;
  m_model.GetReference().userHeight = m_designHeight->GetValueInputCtrl()->GetValue();
  if (m_position.GetNumOfDimensions() >= 2) UpdateCurrentPoint(m_position, false);
}

void SurveyControllerC::RefreshSurveyScreen() {
  ItemSurveyC::RefreshSurveyScreen();
  const StringC& bend = m_model.GetBends().GetCurrentId();
  const bool isReady = GetSurveyModel()->GetMeasState() == TBL::SS_Ready, isBend = !bend.IsEmpty();
  if (isBend) RemoveFunctionKey(GUI::SHFK4);
  if (isReady && m_model.settings.useItemId && (!isBend || m_model.GetBends().isSeries))
    SetFunctionKey(GUI::FK4, isBend ? HostText(HOST_Finish) : Text(K_CDT_BEND), this);
  else
    RemoveFunctionKey(GUI::FK4);
  StringC title = ATY::Text(ATY::T_ATY_TPS_SURVEY);
  if (isBend) title.Format(Text(T_CDT_BEND_SURVEY), bend);
  GetSurveyDialog()->SetTitle(title);
  const bool isGnss = dynamic_cast<GBL::SurveyModelC*>(GetSurveyModel());
  SetHelp(*GetSurveyDialog(), isBend   ? (isGnss ? HELP_GpsBend : HELP_TpsBend)
                              : isGnss ? HELP_GpsSurvey
                                       : HELP_TpsSurvey);
  if (m_depth) m_depth->SetHidden(!m_model.GetConfigModel().ComputeDepthOfCover);
}

void SurveyControllerC::OnControllerActivated() {
  ItemSurveyC::OnControllerActivated();
  SkipRestIds();
}

// The rest of a cut pipe has the id of its pipe and a suffix. The survey goes on from the points that were measured.
void SurveyControllerC::SkipRestIds() {
  ODM::DbDatabaseC* job = m_model.GetDatabase();
  if (!job) return;
  ODM::DbTechPointCoordinateClassFilterC measured(SDI::PositionC::CCF_Measured);
  const ODM::DbTechnicalPointFilterListC filters{&measured};
  const ODM::DbTechnicalPointSortCriterionC newestFirst(true);
  ODM::DbTechnicalPointIteratorC points;
  ODM::DbTechnicalPointExtentC(*job).Select(points, &filters, &newestFirst);
  const auto isRest = [&] {
    const auto record = points.GetCurrent()->GetApplication();
    return m_model.mapping.Is(CMI_PUP, ATY::ReadItem(points.GetCurrent()).code) && record.IsValid() &&
           record->GetApplType() != CDT_APP_ID;
  };
  if (!points.First() || !isRest()) return;
  while (points.Next())
    if (!isRest()) break;
  if (points.IsAtEnd()) return;
  ABL::IdGeneratorC ids(ABL::IdGeneratorC::GK_Measured, nullptr, job);
  ids.StartFrom(points.GetCurrent()->GetPointId());
  StringC next;
  if (ids.GetNextPointId(next)) GetSurveyModel()->SetPointId(next);
}

// The settings may have changed meanwhile, and points of the jobs too.
void SurveyControllerC::OnReturned() {
  ItemSurveyC::OnReturned();
  if (m_position.GetNumOfDimensions() >= 2) UpdateCurrentPoint(m_position, false);
}

// ---- what is known of a position

PointResultS SurveyControllerC::Evaluate(const SDI::PositionC& grid, bool isAgain, const PointT& measured) const {
  PointResultS result;
  m_model.GetReference().Compute(grid, result);
  if (!HasHeight(grid)) return result;
  const CoverC::CoverS cover = m_model.GetCover().Find(grid, isAgain, measured);
  if (std::isnan(cover.height)) return result;
  result.coverPoint = cover.point;
  result.coverHeight = cover.height;
  result.depthOfCover = cover.height - grid.GetOrd3();
  return result;
}

void SurveyControllerC::ShowResults(const PointResultS& result) {
  Show(m_depth, result.depthOfCover);
  Show(m_chainage, result.chainage);
  Show(m_offset, result.offset);
  Show(m_heightDiff, result.heightDiff);
}

// Once, while the user moves. Before a store he is asked.
void SurveyControllerC::TellLostCover(const PointResultS& result) {
  const ConfigModelC& config = m_model.GetConfigModel();
  const bool had = std::exchange(m_hasCover, std::isfinite(result.coverHeight));
  if (!had || m_hasCover || !config.ComputeDepthOfCover) return;
  if (m_model.GetCover().Find(m_position).point.IsValid()) return;  // it is near, but has no height
  GUI::ShowInfo(Text(config.CoverReference == ConfigModelC::CR_Dtm ? L_CDT_OUTSIDE_TERRAIN : L_CDT_COVER_LOST));
}

void SurveyControllerC::UpdateCurrentPoint(const SDI::PositionC& position, bool storing) {
  m_position = position;
  if (!ToGrid(m_position)) {
    m_position = {};
    ShowResults({});
    if (m_pipes) m_pipes->HideFoot();
    return;
  }
  const PointResultS result = Evaluate(m_position);
  ShowResults(result);
  if (!storing && HasHeight(m_position)) TellLostCover(result);
  if (std::isnan(result.chainage)) return;
  if (m_pipes) m_pipes->ShowFoot(m_position, result);
  const bool wasOutside = std::exchange(m_isOutside, result.isOutside);
  if (m_isOutside && !wasOutside) GUI::ShowInfo(Text(L_CDT_OUTSIDE_LINE));
}

// ---- store

void SurveyControllerC::TakeReference(const ODM::DbApplicationRefC&) { m_isNewRun = true; }
bool SurveyControllerC::CheckStore() {
  if (!ItemSurveyC::CheckStore()) return false;
  BendsC& bends = m_model.GetBends();  // a point that is measured again stays in its bend, and a weld a weld
  m_bend = {bends.GetCurrentId(), {}};
  if (m_bend.itemId.IsEmpty()) m_bend = bends.FindBend(GetSurveyModel()->GetPointId());
  const StringC& reused = m_model.GetReusedItemId();
  if (!reused.IsEmpty() && !ATY::IsSame(reused, m_bend.GetId())) m_bend = {};
  m_isRefused = m_position.GetNumOfDimensions() >= 2 && !m_model.GetCover().Ask(m_position, m_isAgain);
  return !m_isRefused;
}

void SurveyControllerC::StoreResult(const PointT& point, const ODM::DbApplicationRefC& record) const {
  SDI::PositionC grid;
  const bool hasPlace = ToGrid(point, grid);
  if (!hasPlace && m_bend.itemId.IsEmpty()) return;
  PointResultS result = hasPlace ? Evaluate(grid, m_isAgain, point) : PointResultS();
  result.bend = m_bend;
  PointResultS::Delete(point);  // of a former measurement
  result.Write(point, record);
  const StringC annotation = MakeAnnotation(result);
  if (!annotation.IsEmpty())
    ODM::DbTechnicalPointGenResultAccessorC(point).SetComputedAnnotation(0, annotation.c_str());
}

// A mean has results of its own: those of its own place.
void SurveyControllerC::StoreMeanResult(const PointT& measured, const ODM::DbApplicationRefC& record) const {
  const PointT mean = ATY::GetItemPoint(measured);
  if (!(mean == measured)) StoreResult(mean, record);
}
bool SurveyControllerC::StoreMeasuredPoint(const PointT& point, const ODM::DbApplicationRefC& record) {
  if (m_isNewRun) StoreRunSettings(m_model, record);
  StoreResult(point, record);
  StoreMeanResult(point, record);
  return true;
}

void SurveyControllerC::OnStored(ABL::MeasResultsC& results) {
  m_isNewRun = false;
  if (m_isAgain) m_model.GetCover().Renew(results.GetTechPointRef());
  ItemSurveyC::OnStored(results);
  const bool wasOutside = std::exchange(m_isStoredOutside, m_isOutside);
  if (m_isOutside && !wasOutside) GUI::ShowInfo(Text(L_CDT_OUTSIDE_LINE));  // the store has covered it
}

// The only point of a bend gets its item at once.
std::unique_ptr<ATY::ItemControllerC> SurveyControllerC::CreateItemController(const PointT& point) {
  const BendsC& bends = m_model.GetBends();
  if (!bends.GetCurrentId().IsEmpty() && !bends.isSeries)
    if (auto item = CreateBendItem(m_model, GetSurveyModel(), false)) return item;
  return std::make_unique<ItemControllerC>(m_model, ATY::IU_AfterStore, point, GetSurveyModel());
}

void SurveyControllerC::OnItemClosed(const ATY::ItemControllerC& item, int result) {
  const bool isBend = !m_model.GetBends().GetCurrentId().IsEmpty(), isStored = result == GUI::EC_KEY_CONT;
  const bool isPoint = dynamic_cast<const ItemControllerC*>(&item);  // else the bend's own item
  const bool isDeleted = !isStored && !item.GetPoint().IsValid();    // in front: the bend goes on without that point
  if (isBend && !isDeleted && !(isPoint && isStored)) EndBend(isStored);
  if (m_pipes) m_pipes->Update();
}

// ---- bends

void SurveyControllerC::OnF4Pressed() {
  if (m_model.GetBends().GetCurrentId().IsEmpty()) {
    BeginBend();
    return;
  }
  auto item = m_model.GetBends().isSeries ? CreateBendItem(m_model, GetSurveyModel(), true) : nullptr;
  if (item) OpenItem(std::move(item));
}

void SurveyControllerC::BeginBend() {
  const CodeMappingC& mapping = m_model.mapping;
  if (!mapping.IsDefined(CMI_JOINT) || !mapping.IsDefined(CMI_FIELD_BEND) ||
      !mapping.IsDefined(CMI_MANUFACTURED_BEND)) {
    Warn(8536, M_CDT_BENDS_NOT_MAPPED, Text(P_CDT_JOINT), Text(P_CDT_FIELD_BEND), Text(P_CDT_MANUFACTURED_BEND));
    return;
  }
  QTN_ASSERT(Run(CTL_BendItemID, [this] { return CreateBendItemId(m_model, *GetSurveyModel()); }));
}

void SurveyControllerC::EndBend(bool isStored) {
  if (isStored)
    m_model.GetBends().End();
  else if (!m_model.GetBends().Abort())
    return;
  RefreshSurveyScreen();
  RefreshFunctionKeys();
}

void SurveyControllerC::OnActiveControllerClosed(int id, int result) {
  ItemSurveyC::OnActiveControllerClosed(id, result);
  if (id == CTL_Average)  // the user may have left out a measurement
    ABL::WriteToJob(m_model.GetDatabase(), [this] {
      const PointT last = FindLastPoint();
      if (!last.IsValid()) return true;
      StoreMeanResult(last, last->GetApplication());
      m_model.GetCover().Renew(last);
      return true;
    });
  if (id != CTL_BendItemID) return;
  RemoveController(id);
  if (result != GUI::EC_KEY_CONT) return;
  m_model.GetBends().isSeries = Ask(8537, M_CDT_ASK_SEVERAL_POINTS);
  if (m_model.GetBends().isSeries) GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 8538, Text(M_CDT_HOW_TO_END_BEND));
  RefreshSurveyScreen();
  RefreshFunctionKeys();
}

// Back leaves the bend first, and the survey only then.
bool SurveyControllerC::OnBack() {
  BendsC& bends = m_model.GetBends();
  if (bends.GetCurrentId().IsEmpty()) return true;
  if (bends.GetCurrentPoints().empty() || Ask(8545, M_CDT_ABORT_BEND, bends.GetCurrentId())) {
    EndBend(false);
    if (m_pipes) m_pipes->Update();
  }
  return false;
}
}

#include "measure/IdGenerator.h"

#include "AtLoad.h"
#include "MeasBase.h"
#include "Texts.h"
#include "app/AppSystemInfo.h"
#include "base/HostTexts.h"
#include "base/Txt.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "measure/Backsight.h"
#include "measure/KnownPoint.h"
#include "measure/Setup.h"

namespace ABL {
namespace {
using enum IdGeneratorC::KindT;
constexpr int LONGEST_SEARCH = 100000;  // many designs number their points from 1

// Free stations, centres and other results have names of their own.
unsigned ClassesOf(int kind) {
  using P = SDI::PositionC;
  return kind == GK_Design ? P::CCF_Control : P::CCF_Measured | P::CCF_Navigated | P::CCF_Estimated;
}
unsigned FeaturesOf(int kind) { return kind == GK_Lines ? ODM::DbFeatureC::LINES : ODM::DbFeatureC::AREAS; }

// Lines are numbered from L1, areas from A1. Others have their names from a code, or from the user.
StringC FindNewestFeature(ODM::DbDatabaseC& job, int kind) {
  const auto isNumbered = [&](const std::wstring& name) {
    return name.size() > 1 && name[0] == (kind == GK_Lines ? L'L' : L'A') &&
           name.find_first_not_of(L"0123456789", 1) == std::wstring::npos;
  };
  ODM::DbFeatureKindFilterC kinds(FeaturesOf(kind));
  ODM::DbFeatureFilterListC filters{&kinds};
  ODM::DbFeatureSortCriterionC newest(true, 0);
  ODM::DbFeatureIteratorC it;
  ODM::DbFeatureExtentC(job).Select(it, &filters, &newest);
  bool more = it.First();
  while (more && !isNumbered(it.GetCurrent()->GetName().str())) more = it.Next();
  return more ? it.GetCurrent()->GetName() : StringC();
}

enum class MadeByT { Anyone, Nobody, Survey };  // Nobody: no app. Survey: an app, but no setup and no levelling line

bool IsMadeBy(MadeByT maker, const ODM::DbTechnicalPointRefC& point) {
  if (maker == MadeByT::Anyone) return true;
  const ODM::DbApplicationRefC application = point->GetApplication();
  if (maker == MadeByT::Nobody) return application.IsNull();
  return application.IsValid() && application->GetInstrumentSetup().IsNull() &&
         point->GetPosition().GetNumOfDimensions() > 1;
}

StringC FindNewestPoint(ODM::DbDatabaseC& job, int kind, MadeByT maker = MadeByT::Anyone) {
  ODM::DbTechPointCoordinateClassFilterC classes(ClassesOf(kind));
  ODM::DbTechPointStatusFilterC present(0, ODM::DbTechnicalPointC::TS_Deleted);
  const ODM::DbTechnicalPointFilterListC filters{&classes, &present};
  ODM::DbTechnicalPointSortCriterionC newest(true, 0);
  ODM::DbTechnicalPointIteratorC it;
  ODM::DbTechnicalPointExtentC(job).Select(it, &filters, &newest);
  bool more = it.First();
  while (more && !IsMadeBy(maker, it.GetCurrent())) more = it.Next();
  return more ? it.GetCurrent()->GetPointId() : StringC();
}

constexpr const char* RUNNING_ID = "RunningPointId";
constexpr const wchar_t* BEFORE_FIRST = L"0";

// In a job that was emptied they begin again.
StringC GetRunningId(ODM::DbDatabaseC& job) {
  const StringC kept = job.GetProperty(RUNNING_ID);
  const bool hasPoints =
      kept == BEFORE_FIRST || job.FindPoint(kept).IsValid() || !FindNewestPoint(job, GK_Measured).IsEmpty();
  if (!kept.IsEmpty() && hasPoints) return kept;
  // An older job, or a new one. Stations, levelling lines and their like name points in their own way.
  StringC newest = FindNewestPoint(job, GK_Measured, MadeByT::Nobody);
  if (newest.IsEmpty()) newest = FindNewestPoint(job, GK_Measured, MadeByT::Survey);
  return newest.IsEmpty() ? StringC(BEFORE_FIRST) : newest;
}

// Of the point that was stored last, when the user had typed it to measure a known point again.
struct KnownIdS {
  StringC id;
};
StringC& TypedKnownId() { return TheOnly<KnownIdS>().id; }

// The id is the last running one, or the next that is free.
bool GoesOn(ODM::DbDatabaseC& job, const StringC& running, const StringC& id) {
  StringC next = running;
  for (int i = 0; next != id; ++i)
    if (i == LONGEST_SEARCH || (i > 0 && job.FindPoint(next).IsNull()) || !IdGeneratorC::Increment(next, next))
      return false;
  return true;
}
}

IdGeneratorC::IdGeneratorC(KindT kind, PointIdModelC* model, ODM::DbDatabaseC* job)
    : m_kind(kind), m_model(model), m_job(job) {}

bool IdGeneratorC::Increment(const StringC& id, StringC& next) {
  std::wstring text = id.str();
  const size_t end = text.find_last_of(L"0123456789");
  if (end == std::wstring::npos) {
    text += L'1';
  } else {
    size_t at = end;
    for (; text[at] == L'9'; --at) {
      text[at] = L'0';
      if (at == 0 || !std::iswdigit(text[at - 1])) {  // the group grows by a digit
        text.insert(at, L"0");
        break;
      }
    }
    ++text[at];
  }
  if (text.size() > size_t(PointIdModelC::MAX_ID)) return false;
  next = StringC(text);
  return true;
}

ODM::DbDatabaseC* IdGeneratorC::GetJob() const { return m_job ? m_job : GetMeasJob(); }

bool IdGeneratorC::IsUsed(const StringC& id) const {
  ODM::DbDatabaseC* job = GetJob();
  if (!job) return false;
  return m_kind == GK_Lines || m_kind == GK_Areas ? !job->FindFeature(id, FeaturesOf(m_kind)).IsNull()
                                                  : !job->FindPoint(id).IsNull();
}

bool IdGeneratorC::FindFree(const StringC& after, StringC& out) const {
  StringC id = after;
  for (int i = 0; i < LONGEST_SEARCH; ++i) {
    if (!Increment(id, id)) return false;
    if (IsUsed(id)) continue;
    out = id;
    return true;
  }
  return false;
}

void IdGeneratorC::SetNaming(std::function<StringC()> naming) { m_naming = std::move(naming); }

void IdGeneratorC::Show() {
  const StringC name = m_naming ? m_naming() : StringC();
  if (!m_model || (name.IsEmpty() && m_model->GetPointIdMode() == PointIdModelC::PI_ByCaller)) return;
  const StringC& id = name.IsEmpty() ? m_proposal : name;
  if (m_model->GetPointId() != id || m_model->m_idByUser) m_model->SetPointId(id, false);
  m_model->m_isProposed = true;
}

void IdGeneratorC::Propose(const StringC& running) {
  m_proposal = running;
  if (const ODM::DbDatabaseC* job = GetJob()) m_proposedFor = job->GetInfo();
  Show();
}

void IdGeneratorC::Init() {
  m_history.clear();
  m_last.Empty();
  const bool features = m_kind == GK_Lines || m_kind == GK_Areas;
  if (ODM::DbDatabaseC* job = GetJob())
    m_last = features                ? FindNewestFeature(*job, m_kind)
             : m_kind == GK_Measured ? GetRunningId(*job)
                                     : FindNewestPoint(*job, m_kind);
  const StringC first = m_kind == GK_Lines ? L"L0" : m_kind == GK_Areas ? L"A0" : BEFORE_FIRST;
  if (m_last.IsEmpty()) m_last = first;
  StringC id = m_last;
  const bool wasDeleted = m_last != first && !IsUsed(m_last);
  if (wasDeleted || FindFree(m_last, id)) Propose(id);
}

void IdGeneratorC::Renew() {
  if (!m_model || m_model->GetPointIdMode() == PointIdModelC::PI_Individual) return;
  const bool isEmpty = m_model->GetPointId().IsEmpty();
  if (!m_model->m_isProposed && !isEmpty) return;
  const ODM::DbDatabaseC* job = GetJob();
  const bool isGood =
      !isEmpty && !m_proposal.IsEmpty() && !IsUsed(m_proposal) && (!job || job->GetInfo() == m_proposedFor);
  isGood ? Show() : Init();
}

void IdGeneratorC::KeepRunningId(ODM::DbDatabaseC& job, const PointIdModelC& point) {
  const bool isTyped = point.GetPointIdMode() == PointIdModelC::PI_Running && point.m_idByUser;
  const bool isKnown = isTyped && job.FindPoint(point.GetPointId()).IsValid();
  TypedKnownId() = isKnown ? point.GetPointId() : StringC();
  const bool isIndividual = isKnown || point.GetPointIdMode() != PointIdModelC::PI_Running;
  if (isIndividual && !job.GetProperty(RUNNING_ID).IsEmpty()) return;
  const StringC running = GetRunningId(job), &id = point.GetPointId();
  const bool isRunning = !isIndividual && (point.m_idByUser || GoesOn(job, running, id));
  job.SetProperty(RUNNING_ID, (isRunning ? id : running).ToUtf8().c_str());
}

void IdGeneratorC::StartFrom(const StringC& id) {
  m_history.clear();
  m_last.Empty();
  if (m_model) m_model->SetPointIdMode(PointIdModelC::PI_Running);
  Propose(id);
}

bool IdGeneratorC::GetNextPointId(StringC& out, bool bTake) {
  StringC next = m_proposal;  // one that nobody used comes first
  if (next.IsEmpty() || IsUsed(next)) {
    ODM::DbDatabaseC* job = m_kind == GK_Measured ? GetJob() : nullptr;
    const StringC first = job ? GetRunningId(*job) : StringC(BEFORE_FIRST);  // the other instrument may have begun
    const StringC after = !next.IsEmpty() ? next : !m_last.IsEmpty() ? m_last : first;
    if (!FindFree(after, next)) return false;
  }
  if (bTake) {
    m_last = next;
    m_proposal.Empty();
  }
  out = next;
  return true;
}

bool IdGeneratorC::GenerateNextPointIdAfterStore() {
  if (!m_model) return false;
  const StringC stored = m_model->GetPointId();
  const int mode = m_model->GetPointIdMode();
  m_history.push_back({m_last, m_proposal, stored, mode, m_model->m_idByUser, m_model->m_isProposed});
  if (mode == PointIdModelC::PI_ByCaller) return true;
  m_model->SetPointIdMode(PointIdModelC::PI_Running);
  const bool isKnown = !stored.IsEmpty() && stored == TypedKnownId();
  const bool isNamed = m_model->m_isProposed && stored != m_proposal;
  const bool wasForOnePoint = mode == PointIdModelC::PI_Individual || isKnown || isNamed;
  if (!wasForOnePoint) m_last = stored;
  StringC next;
  const bool isFound = wasForOnePoint ? GetNextPointId(next, false) : FindFree(stored, next);
  Propose(next);
  return isFound;
}

bool IdGeneratorC::StepBack() {
  if (m_history.empty()) return false;
  const StepS step = m_history.back();
  m_history.pop_back();
  m_last = step.last, m_proposal = step.proposal;
  m_model->SetPointIdMode(step.mode);
  m_model->SetPointId(step.stored, step.isByUser);
  m_model->m_isProposed = step.isProposed || IsUsed(step.stored);  // a point measured once more is still there
  return true;
}

int IdGeneratorC::GetPointIdMode() const {
  return m_model && m_model->GetPointIdMode() == PointIdModelC::PI_Individual ? 1 : 0;
}

bool IdGeneratorC::TogglePointIdMode() {
  if (!m_model || m_model->GetPointIdMode() == PointIdModelC::PI_ByCaller) return false;
  if (m_model->GetPointIdMode() == PointIdModelC::PI_Individual) {
    m_model->SetPointIdMode(PointIdModelC::PI_Running);
    StringC running;
    if (GetNextPointId(running, false)) Propose(running);
    return true;
  }
  if (m_model->m_idByUser && !m_model->GetPointId().IsEmpty()) m_proposal = m_model->GetPointId();
  m_model->SetPointIdMode(PointIdModelC::PI_Individual);
  m_model->SetPointId(StringC(), false);
  return true;
}

StringC MakePointId(const StringC& text) {
  GUI::EditStringCtrlC input;
  QTN_ASSERT(input.SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId));
  std::wstring allowed = text.str();
  std::erase_if(allowed, [&](wchar_t c) { return !input.SetString(StringC(std::wstring(1, c))); });
  StringC id(allowed);
  id.Trim();
  id = id.Left(PointIdModelC::MAX_ID);
  id.Trim();
  return id;
}

StringC JoinPointId(const StringC& id, const StringC& affix, bool isPrefix) {
  if (affix.IsEmpty()) return id;
  const StringC kept = id.Right(std::max(PointIdModelC::MAX_ID - affix.GetLength(), 0));
  StringC joined = isPrefix ? affix + kept : kept + affix;
  joined.Trim();  // "P1M " would be another point than P1M
  return joined;
}

// ---- may an id be used?

namespace {
struct AnswerS {
  StringC id;
  const ODM::DbDatabaseC* job = nullptr;
  ExistingT answer = ExistingT::Ask;
};
AnswerS& LastAnswer() { return TheOnly<AnswerS>(); }

int AskAboutExisting(const StringC& id, std::initializer_list<std::pair<GUI::FncKeys, unsigned>> keys) {
  StringC text;
  RSC::TxtC::LoadMessage(MESSAGE_ExistsAlready, text);
  text.Format(text, id);
  GUI::MessageDialogC box;
  box.SetType(GUI::MessageDialogC::MT_Question, 65);
  box.SetText(text);
  for (const auto& [key, token] : keys) box.SetFunctionKey(key, Text(token), nullptr);
  return box.DoModal();
}
}

ExistingT TakeAnswer(const StringC& id, const ODM::DbDatabaseC* job) {
  const AnswerS answer = std::exchange(LastAnswer(), {});
  return answer.id == id && answer.job == job ? answer.answer : ExistingT::Ask;
}
void KeepAnswer(const StringC& id, const ODM::DbDatabaseC* job, ExistingT answer) { LastAnswer() = {id, job, answer}; }

bool CheckPointId(const StringC& id, SameIdT same, ODM::DbDatabaseC* job) {
  if (id.IsEmpty() || id.GetLength() > PointIdModelC::MAX_ID) return false;
  if (!job) job = GetMeasJob();
  if (!job) return true;
  if (same == SI_Any) {
    if (job->FindPoint(id).IsNull()) return true;
    return AskAboutExisting(id, {{GUI::FK4, HOST_Use}, {GUI::FK6, HOST_Cancel}}) == GUI::FK4;
  }
  if (job->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured).IsNull()) {
    KeepAnswer(id, job, ExistingT::Ask);
    return true;
  }
  if (const AnswerS& last = LastAnswer(); last.id == id && last.job == job && last.answer != ExistingT::Ask)
    return true;
  switch (AskAboutExisting(id, {{GUI::FK2, HOST_Add}, {GUI::FK4, T_Overwrite}, {GUI::FK6, HOST_Cancel}})) {
    case GUI::FK2:
      KeepAnswer(id, job, ExistingT::Average);
      return true;
    case GUI::FK4:
      KeepAnswer(id, job, ExistingT::Overwrite);
      return true;
    default:
      return false;
  }
}

bool CheckKnownPoint(const StringC& id, const SDI::PositionC& here) {
  ODM::DbDatabaseC* job = GetMeasJob();
  if (!job) return true;
  using P = SDI::PositionC;
  const auto point = job->FindTechnicalPoint(id, P::CCF_Control | P::CCF_Adjusted | P::CCF_Reference);
  if (point.IsNull()) return true;
  // Measured before: CheckPointId has asked. Who overwrites that expects the point here, but the known one stays.
  const AnswerS& last = LastAnswer();
  const bool isReplaced = last.id == id && last.job == job && last.answer == ExistingT::Overwrite;
  if (!isReplaced && !job->FindTechnicalPoint(id, P::CCF_Measured).IsNull()) return true;
  SDI::PositionC known;  // a benchmark has no plan, and gets it now
  if (!CVT::TryToLocalGrid(point->GetPosition(), known) || known.GetNumOfDimensions() < 2) return true;
  StringC question = Text(T_SightOfKnownPoint, id);
  if (here.GetNumOfDimensions() >= 2) {  // more than a direction
    const double distance = MAT::GetPlanDistance(known, here);
    double planLimit = 0, heightLimit = 0;
    AppSystemInfoC::Instance()->GetAverageLimits(planLimit, heightLimit);
    if (!(distance > planLimit)) return true;
    question = Text(T_OffKnownPoint, id, GUI::Value2String(distance, GUI::ComboLineCtrlC::IC_Distance, true));
  }
  if (GUI::Ask(T_OffKnownPoint, question)) return true;
  LastAnswer() = {};
  return false;
}

namespace {
bool CheckKnownPoint(const SurveyModelC& model) {
  if (model.GetPointIdMode() == PointIdModelC::PI_ByCaller) return true;  // it knows which place belongs to its id
  const auto* positioned = dynamic_cast<const SurveyModelPositionI*>(&model);
  SDI::PositionC here;
  if (!positioned || !CVT::TryToLocalGrid(positioned->GetPosition(), here)) return true;
  const StringC id = model.GetPointId();
  ODM::DbDatabaseC* job = GetMeasJob();
  const auto known = job ? job->FindTechnicalPoint(id, SDI::PositionC::CCF_All) : ODM::DbTechnicalPointRefC();
  const bool isByTps = here.GetInstrumentGroup() == SDI::PositionC::IG_TPS;
  if (isByTps && known.IsValid() &&
      TBL::STP::FindBacksight(TBL::STP::SetupHelperC::GetStationPoint(), known).GetNumOfDimensions() == 0)
    here = {};  // a new station has coordinates of its own: no distance leads from there to the map
  return ABL::CheckKnownPoint(id, here);
}
}

bool CheckPointId(const SurveyModelC& model) {
  const StringC id = model.GetPointId();
  // An app that asked for the id itself, as a stake-out does, knows which place belongs to it.
  const bool isAsked = LastAnswer().id == id && LastAnswer().job == GetMeasJob();
  if (CheckPointId(id) && (isAsked || CheckKnownPoint(model))) return true;
  LastAnswer() = {};
  return false;
}

bool GridConverterC::IsReady() const { return !CVT::GetActiveDefinition()->IsEmpty(); }
bool GridConverterC::SetUp(const SDI::PositionC& sample) {
  SDI::PositionC out;
  return Convert(sample, out);
}
bool GridConverterC::Convert(const SDI::PositionC& in, SDI::PositionC& out) { return CVT::TryToLocalGrid(in, out); }
}

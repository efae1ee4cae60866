#include "PLS_Survey.h"

#include "PLS_Event.h"
#include "PLS_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Dependents.h"
#include "app/HostNumbers.h"
#include "base/Queue.h"
#include "base/Zeta.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Message.h"

namespace PLS {
namespace {
constexpr int CTL_PointEdit = 2, CTL_Event = 3, CTL_ToolsMenu = 4, KIND_Result = 130;
constexpr const char *ROLE_Survey = "Survey", *ROLE_Event = "Event";
// The time of a signal is the same at any height.
const bool s_areKnown = ABL::AddPointResultKind({.role = ROLE_Survey}) && ABL::AddPointResultKind({.role = ROLE_Event});

class DbPointResultAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "DaderDbPointResult"; }
};

int GetLeapSeconds() {
  int seconds = ZETA::GPS_LEAP_SECONDS;
  ABL::GetMeasJob()->GetJob()->GetLeapSeconds(seconds);
  return seconds;
}

// The id itself or the next one that neither a point has nor one that is measured now; empty when there is none.
StringC FindFreeId(StringC id, const std::vector<StringC>& taken) {
  if (id.IsEmpty()) id = L"1";
  while (std::ranges::find(taken, id) != taken.end() || !ABL::GetMeasJob()->FindPoint(id).IsNull())
    if (!ABL::IdGeneratorC::Increment(id, id)) return {};
  return id;
}

class SurveyPageDialogC : public GUI::StandardDialogC {
 public:
  explicit SurveyPageDialogC(DaderModelC* model) {
    for (const int kind :
         {ABL::LINE_POINT_ID, ABL::LINE_ANTENNA_HEIGHT, ABL::LINE_POSITIONS_TAKEN, ABL::LINE_QUALITY_3D})
      if (auto* line = GUIEx::AddHostLine(*this, kind, model); QTN_ASSERT(line)) line->SetId(kind);
    QTN_ASSERT(Group(ABL::LINE_POINT_ID, ABL::LINE_ANTENNA_HEIGHT));
    QTN_ASSERT(Group(ABL::LINE_POSITIONS_TAKEN, ABL::LINE_QUALITY_3D));
  }
};
}

SurveyControllerC::SurveyControllerC(DaderModelC* model)
    : GpsSurveyT({.AppId = PLS_APP_ID,
                  .RecordName = L"Dader",
                  .ResultKind = KIND_Result,
                  .ToolsId = CTL_ToolsMenu,
                  .AverageId = CTL_PointEdit,
                  .Masks = false,
                  .CodingPage = false,
                  .GnssKeys = {.PointIdKey = true}}),
      m_model(model) {
  SetSurveyModel(m_model);
  SetTitle(Text(TXT_Survey));
  auto role = std::make_unique<ODM::DbPointResultC>();
  role->SetRoleName(ROLE_Survey);
  m_model->SetPointResult(std::move(role));
}
SurveyControllerC::~SurveyControllerC() = default;

void SurveyControllerC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  dialog.AddPage(std::make_unique<SurveyPageDialogC>(m_model.Get()), Text(TXT_SurveyPage));
}

// ---- storing

bool SurveyControllerC::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) {
  return WritePointResult();
}
void SurveyControllerC::OnStored(ABL::MeasResultsC& results) { m_toEdit.push_back(results.GetTechPointRef()); }

bool SurveyControllerC::Store() {
  if (!GpsSurveyT::Store()) return false;
  ShowNextPoint();
  return true;
}

bool SurveyControllerC::WritePointResult() {
  const auto result = GetMeasResults()->GetPointResultRef();
  DbPointResultAccessorC record;
  return QTN_ASSERT(!result.IsNull()) && record.Attach(result) &&
         record.StoreValue("#ptResultRole", ODM::DbVariantC(result->GetRoleName().c_str())) &&
         record.StoreValue("#ptResultTP", ODM::DbVariantC(result->GetTechnicalPoint()));
}

// ---- events

void SurveyControllerC::OnEventReceived(int kind, int channel) {
  GpsSurveyT::OnEventReceived(kind, channel);
  if (!StoreEvent(m_model->GetEvent(channel))) {
    ++m_refused;
    BSS::EventQueueC::Ui().Post([this, alive = std::weak_ptr(m_alive)] {
      if (!alive.expired()) TellRefusedEvents();
    });
  }
  ShowNextPoint();
}

// An occupation that runs meanwhile keeps its epochs and its id.
bool SurveyControllerC::StoreEvent(const GBL::SurveyModelC::EventC& event) {
  if (!ABL::GetMeasJob() || m_model->GetPosition().GetNumOfDimensions() < 3) return false;
  const StringC idBefore = m_model->GetPointId();
  const bool isOccupying = GetMeasState() != GBL::SS_Ready;
  std::vector<StringC> taken;
  if (isOccupying) taken.push_back(idBefore);
  if (const auto* front = ABL::SurveyModelC::GetActive(); front && front != m_model.Get())
    taken.push_back(front->GetPointId());
  const StringC id = FindFreeId(idBefore, taken);
  if (id.IsEmpty()) return false;

  ABLEx::StoreStepsT steps{.ResultKind = KIND_Result, .KeepOccupation = true, .Quiet = true};
  steps.Write = [&](ABL::MeasResultsC& results) {
    ODM::DbTechnicalPointGenResultAccessorC notes(results.GetTechPointRef());
    const StringC count = StringC::Formatted(L"%u", unsigned(event.count));
    const StringC time = event.count ? FormatEventTime(event, GetLeapSeconds()) : StringC();
    return notes.SetPointAnnotation(AN_EventCount, count.c_str()) == 0 &&
           notes.SetPointAnnotation(AN_EventTime, time.c_str()) == 0 && WritePointResult();
  };
  steps.Stored = [this](ABL::MeasResultsC& results) {
    results.ShowPointStoreMessage();
    OnStored(results);
  };
  m_model->SetPointId(id, false);
  m_model->GetPointResult()->SetRoleName(ROLE_Event);
  SetUnattended(true);
  const bool isStored = GBLEx::StorePoint(*this, steps);
  SetUnattended(false);
  m_model->GetPointResult()->SetRoleName(ROLE_Survey);
  if (isOccupying || !isStored) m_model->SetPointId(idBefore, false);
  return isStored;
}

// One box for all that came while it was open.
void SurveyControllerC::TellRefusedEvents() {
  if (std::exchange(m_isTelling, true)) return;
  const std::weak_ptr alive(m_alive);
  while (m_refused > 0) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, PLS_APP_ID, TXT_NotStored, GUI::MessageDialogC::MBR_Ok, -1,
                     std::exchange(m_refused, 0));
    if (alive.expired()) return;
  }
  m_isTelling = false;
}

// ---- codes and annotations

void SurveyControllerC::ShowNextPoint() {
  std::erase_if(m_toEdit, [](const auto& point) { return !point.IsValid(); });  // deleted while they waited
  if (m_toEdit.empty() || GetActiveController()) return;
  m_model->SetEventPoint(m_toEdit.front());
  m_toEdit.pop_front();
  if (QTN_ASSERT(AddController(CTL_Event, std::make_unique<EventControllerC>(m_model.Get()))))
    QTN_ASSERT(SetActiveController(CTL_Event, IsActive()));
  if (m_toEdit.empty()) return;
  GUI::ShowInfo(Text(TXT_MoreEvents, int(m_toEdit.size())));
}

void SurveyControllerC::OnActiveControllerClosed(int id, int result) {
  GpsSurveyT::OnActiveControllerClosed(id, result);
  if (id == CTL_Event) {
    RemoveController(CTL_Event);
    if (result != GUI::EC_KEY_CONT) m_toEdit.clear();
  }
  if (result == GUI::EC_KEY_QUIT)
    Close(GUI::EC_KEY_QUIT);
  else
    ShowNextPoint();
}
}

#include "stakeout/KNM_StakeoutModel.h"

#include "brannlib/survey/points/ABLEx_ItemId.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "job/Transaction.h"
#include "stakeout/Controller.h"

namespace KNM {
struct StakeoutModelC::DataS {
  Ptr<SwiftMarkModelC> model;
  bool hasProposed = false;
  StringC proposedId;
  ABL::DoubleValueC DesignHeight, MeasHeight, DeltaOffset, DeltaChainage, MeasOffset, MeasChainage, DistanceAlongLine;
};

StakeoutModelC::StakeoutModelC(SwiftMarkModelC* model) : m(std::make_unique<DataS>()) { m->model = model; }
StakeoutModelC::~StakeoutModelC() = default;
SwiftMarkModelC* StakeoutModelC::GetSwiftMarkModel() const { return m->model.Get(); }

#define KNM_VALUE(Name)                                                   \
  ABL::DoubleValueC StakeoutModelC::Get##Name() const { return m->Name; } \
  void StakeoutModelC::Set##Name(const ABL::DoubleValueC& value) { m->Name = value; }
KNM_VALUE(DesignHeight)
KNM_VALUE(MeasHeight)
KNM_VALUE(DeltaOffset)
KNM_VALUE(DeltaChainage)
KNM_VALUE(MeasOffset)
KNM_VALUE(MeasChainage)
KNM_VALUE(DistanceAlongLine)
#undef KNM_VALUE

void StakeoutModelC::ClearLineResults() {
  for (ABL::DoubleValueC* value :
       {&m->DeltaOffset, &m->DeltaChainage, &m->MeasOffset, &m->MeasChainage, &m->DistanceAlongLine})
    *value = {};
}

// ---- point ids

bool StakeoutModelC::HasDesignId() const {
  return !IsLineReference(m->model->GetReferenceType()) && !m->model->GetPointByDirection();
}

bool StakeoutModelC::IsInJob(const StringC& id) const {
  ODM::DbDatabaseC* job = m->model->GetMeasJobHelper().GetDatabase();
  return job && job->FindTechnicalPoint(id, SDI::PositionC::CCF_All).IsValid();
}

// The id that this app stored last in the job.
StringC StakeoutModelC::FindLastId() const {
  ODM::DbDatabaseC* job = m->model->GetMeasJobHelper().GetDatabase();
  if (!job) return {};
  ODM::DbApplicationTypeFilterC ofThisApp({ODM::DbApplicationC::AT_SwiftMark});
  ODM::DbApplicationFilterListC filter{&ofThisApp};
  const ODM::DbApplicationSortCriterionC newestFirst(true, 0);
  for (const auto& run : ODM::DbApplicationExtentC(*job).Select(&filter, &newestFirst)) {
    ODM::DbTechnicalPointIteratorC points;
    run->GetTechnicalPoints().Select(points);
    if (points.Last() && points.GetCurrent().IsValid()) return points.GetCurrent()->GetPointId();
  }
  return {};
}

StringC StakeoutModelC::GetNextId(StringC id, bool isDown) const {
  if (id.IsEmpty()) return {};
  const StringC from = id;
  do {
    id = isDown ? ABLEx::ItemIdGeneratorC::GetNextDecreasing(id)
                : ABLEx::ItemIdGeneratorC::GetNextIncreasing(id, MAX_POINT_ID);
  } while (!id.IsEmpty() && IsInJob(id));
  if (id.IsEmpty()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9306, Text(M_KNM_NO_NEXT_ID, from));
  }
  return id;
}

void StakeoutModelC::GeneratePointId() {
  auto* host = dynamic_cast<STO::StakeoutModelC*>(this);
  const ConfigModelC* config = m->model->GetConfigModel();
  if (!QTN_ASSERT(host && config)) return;
  const StringC design = HasDesignId() ? m->model->GetPointIdDefinition() : StringC();
  host->SetStakePtId(design);
  ABL::SurveyModelDelegatorC& survey = *host->GetSurveyModel();
  StringC id = STO::StakeoutControllerC::GetPegId(*host->GetConfigModel(), host->GetStakePt(), design);
  if (id.IsEmpty()) {
    const TYPE_IncrementModeT way = config->GetStorePointIncrementMode();
    if (way == IM_None) return;
    try {
      const StringC typed = std::exchange(m->hasProposed, true) ? GetTypedId() : StringC();
      if (!typed.IsEmpty() && !IsInJob(typed)) return;  // it stays until it is stored
      id = GetNextId(FindLastId(), way == IM_Previous);
    } catch (const ODM::DbErrorC& error) {
      ABL::TransactionManagerC().HandleError(error);  // no id is better than one in use
    }
  }
  survey.SetPointId(id, false);
  m->proposedId = id;
}

StringC StakeoutModelC::GetTypedId() {
  const StringC id = dynamic_cast<STO::StakeoutModelC*>(this)->GetSurveyModel()->GetPointId();
  return id == m->proposedId ? StringC() : id;
}
void StakeoutModelC::RenewPointId() {
  const StringC design = HasDesignId() ? m->model->GetPointIdDefinition() : StringC();
  const bool isRenamed = dynamic_cast<STO::StakeoutModelC*>(this)->GetStakePtId() != design;
  if (GetTypedId().IsEmpty() && (isRenamed || IsInJob(m->proposedId))) GeneratePointId();
}

void StakeoutModelC::GenerateMultiHeightPointId(const StringC& first, int index) {
  auto* host = dynamic_cast<STO::StakeoutModelC*>(this);
  if (!QTN_ASSERT(host && !first.IsEmpty())) return;
  StringC id;
  if (!HasDesignId() || host->GetConfigModel()->GetStorePtIDMethod() == STO::SPM_Running) {
    id = GetNextId(first, m->model->GetConfigModel()->GetStorePointIncrementMode() == IM_Previous);
  } else {
    do {
      const StringC suffix = StringC::Formatted(L"_%d", index++);
      id = first.Right(MAX_POINT_ID - suffix.GetLength()) + suffix;
    } while (IsInJob(id));
  }
  host->GetSurveyModel()->SetPointId(id, false);
}
}

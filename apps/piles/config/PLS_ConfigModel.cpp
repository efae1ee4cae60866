#include "config/PLS_ConfigModel.h"

namespace PLS {
namespace {
enum ArchiveT : unsigned { KEY_Stakeout = 1, KEY_Check = 2, VERSION_Stakeout = 2, VERSION_Check = 3 };
constexpr int CHECK_CHANGED = 2000;

class KeptCheckC : public ABL::AppConfigModelC {
 public:
  explicit KeptCheckC(PilesConfigModelC::CheckT& check) {
    using ModelT = PilesConfigModelC;
    SetApplicationId(PLS_APP_ID);
    SetArchiveKey(KEY_Check);
    SetArchiveVersion(VERSION_Check);
    for (bool* tick :
         {&check.DesignPosKnown, &check.MeasureBottomPos, &check.MeasureOnePointBottomPos, &check.CheckQuality})
      Keep(*tick);
    Keep(check.DiffToCheck, ModelT::DTC_Position, ModelT::DTC_Direction);
    for (double* limit : {&check.PositionLimit, &check.DirectionLimit, &check.InclinationLimit}) Keep(*limit);
    Keep(check.StoreResultsIdMode, ModelT::SRM_PointId, ModelT::SRM_DesignSuffix);
  }
};
}

PilesConfigModelC::PilesConfigModelC() {
  SetApplicationId(PLS_APP_ID);
  SetArchiveKey(KEY_Stakeout);
  SetArchiveVersion(VERSION_Stakeout);
  Keep([this](CPI::ArchiveC* stored) { m_orientation = stored ? m_orientation : STO::OR_App; }, [](CPI::ArchiveC&) {});
  KeptCheckC(m_check).Load();
}

const PilesConfigModelC::CheckT& PilesConfigModelC::GetCheck() const { return m_check; }
OBS::SubjectC& PilesConfigModelC::GetCheckSubject() { return m_checkSubject; }

void PilesConfigModelC::SetCheck(const CheckT& check) {
  m_check = check;
  KeptCheckC(m_check).Store();
  m_checkSubject.Notify(CHECK_CHANGED, 0);
}
}

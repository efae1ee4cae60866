#include "survey/OBT_Measurement.h"

#include "OBT_Texts.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "gui/Message.h"

namespace OBT {
namespace {
constexpr int RESULT_HiddenPoint = 100;
}

LOG::ChannelC& Log() { return LOG::ChannelC::Get("OBT_VeiledPoint"); }

OBTModelC* HiddenPtMeasurementC::GetObtModel() const { return dynamic_cast<OBTModelC*>(GetSurveyModel()); }

bool HiddenPtMeasurementC::IsMeasuring() const { return m_storing || MeasurementC::IsMeasuring(); }

bool HiddenPtMeasurementC::ValidateMeasData() {
  if (MeasurementC::ValidateMeasData()) return true;
  GUI::ShowHostMessage(MESSAGE_MeasureFirst);
  return false;
}

bool HiddenPtMeasurementC::CreateAppRecord() {
  OBTModelC* model = GetObtModel();
  if (!QTN_ASSERT(model)) return false;
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(OBT_APP_ID, version));
  try {
    model->application =
        CreateApplication(L"ObscuredTarget", ODM::DbApplicationC::AK_TPS, OBT_APP_ID, int(version.GetNumber()));
    if (model->application.IsNull()) return false;
    ODM::DbTransactionC transaction(model->application->GetDatabase());
    transaction.Begin();
    model->application->SetTime(BSS::ClockC::Instance().Now());
    transaction.Commit();
    return true;
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC().HandleError(error);
    return false;
  }
}

void HiddenPtMeasurementC::ArmResults() {
  ABL::MeasResultsC& results = *GetMeasResults();
  results.SetResultKind(RESULT_HiddenPoint);
  results.SetApplication(GetObtModel()->application);
  results.SetTime(BSS::ClockC::Instance().Now());
}

bool HiddenPtMeasurementC::Store() {
  Log().Write(LOG_LEVEL, "HiddenPtMeasurementC::Store\n");
  OBTModelC* model = GetObtModel();
  if (!QTN_ASSERT(model)) return false;
  Log().Write(LOG_LEVEL, "storing point %s\n", model->GetPointId());
  if (!PrepareStore()) return false;
  const StoringC storing(*this);
  ArmResults();
  if (!GetMeasResults()->Store() || !GetMeasResults()->IsStored()) {
    Log().Write(LOG_LEVEL, "poMeasResult->Store() failed\n");
    return false;
  }
  GetMeasResults()->ShowPointStoreMessage();
  EndStore();
  return true;
}

void HiddenPtMeasurementC::EndStore() {
  GetMeasResults()->Finish();
  if (GetMeasState() != TBL::SS_Tracking) TPI::Sensor()->ResetDistance();
  FinishMeas();
  GetIdGenerator()->GenerateNextPointIdAfterStore();
}
}

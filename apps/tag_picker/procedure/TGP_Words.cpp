#include "procedure/TGP_Words.h"

#include "app/Helpers.h"
#include "app/SystemState.h"
#include "gui/Config.h"
#include "job/Measurement.h"
#include "measure/IdGenerator.h"
#include "measure/Setup.h"
#include "procedure/TGP_Rec.h"

namespace TGP {
namespace {
enum WordT { W_PointId = 11, W_Easting = 84, W_Northing, W_Height, W_ReflectorHeight, W_InstrumentHeight };
constexpr int NO_DECIMALS = 99, MAX_DECIMALS = 15;
bool IsCodeWord(int word) { return (word >= 41 && word <= 49) || (word >= 71 && word <= 79); }

ABL::SurveyModelC* GetSurvey() {
  const auto surveys = GetSurveys();
  return surveys.empty() ? nullptr : surveys.front();
}

StringC FormatReal(double value, const ParameterC& decimals) {
  const double wanted = decimals.dataType == DT_Real ? decimals.real : NO_DECIMALS;
  const bool given = std::abs(wanted) < NO_DECIMALS;
  const int count = given ? int(std::abs(wanted)) : GUI::ConfigC::Instance()->GetDecimalPlacesDistance();
  StringC text;
  text.Format(L"%.*lf", std::min(count, MAX_DECIMALS), value);
  if (wanted < 0) text.Replace(L".", L"");
  return text;
}

StringC GetWord(const TGPModelC& model, int word) {
  if (word == W_PointId) return GetSurvey() ? GetSurvey()->GetPointId() : StringC();
  const auto it = model.words.find(word);
  return it == model.words.end() ? StringC() : it->second;
}

// The station in force, in the instrument and in the job.
void MoveStation(int word, double value) {
  TPI::InstrumentSetupC setup;
  if (!QTN_ASSERT(setup.Get())) return;
  SDI::PositionC& station = setup.GetStationPosition();
  std::array place{station.GetOrd1(), station.GetOrd2(), station.GetOrd3()};
  place[word == W_Northing ? 0 : word == W_Easting ? 1 : 2] = value;
  station.SetCoordinates({place[0], place[1], place[2]});
  ABL::TransactionManagerC guard;
  try {
    guard.Begin();
    const auto record = TBL::STP::CurrentRecordsC::GetSetup();
    const auto point = record.IsValid() ? record->GetStationPoint() : ODM::DbTechnicalPointRefC();
    if (point.IsValid()) {
      SDI::PositionC stored = point->GetPosition();
      stored.GetCRS() = station.GetCRS();  // it may have been measured with satellites
      stored.SetCoordinates(station.GetCoordinates());
      point->SetPosition(stored);
    }
    guard.Commit();
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
    return;
  }
  QTN_ASSERT(setup.Activate());
  TBL::STP::CurrentRecordsC::GetSetup();  // without that record a survey below takes it for a station of another job
}

void SetInstrumentValue(int word, double value) {
  if (!ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps) || !std::isfinite(value)) return;
  if (word <= W_Height) return MoveStation(word, value);
  if (word == W_ReflectorHeight) {
    TPI::MeasConfigC config;
    if (!QTN_ASSERT(config.Get())) return;
    config.SetReflectorHeight(float(value));
    QTN_ASSERT(config.Activate());
    if (auto* survey = dynamic_cast<TBL::SurveyModelC*>(GetSurvey()))  // a distance that it holds is to that pole, too
      survey->SetReflectorHeight(float(value));
  } else {
    TPI::InstrumentSetupC setup;
    if (!QTN_ASSERT(setup.Get())) return;
    setup.SetInstrumentHeight(float(value));
    QTN_ASSERT(setup.Activate());
  }
}
}

void ExecPut(TGPModelC& model, const CommandC& command) {
  const ParameterC& source = command.Get(2);
  const int target = command.GetNumber(1);
  std::optional<double> value;
  StringC text;
  switch (source.dataType) {
    case DT_StringVar:
      text = model.codeFile.GetStringVar(source.position);
      break;
    case DT_RealVar:
    case DT_Real:
      value = source.dataType == DT_Real ? source.real : model.codeFile.GetRealVar(source.position);
      text = FormatReal(*value, command.Get(3));
      break;
    case DT_Text:
      text = source.text;
      break;
    case DT_Word:
      text = GetWord(model, command.GetNumber(2));
      break;
  }
  if (target == W_PointId) {
    if (GetSurvey()) GetSurvey()->SetPointId(ABL::MakePointId(text));
  } else if (IsCodeWord(target)) {
    model.words[target] = text;
  } else if (value && target >= W_Easting && target <= W_InstrumentHeight) {
    SetInstrumentValue(target, *value);
  }
}
}

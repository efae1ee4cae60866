#include "measure/MeasResults.h"

#include "Camera.h"
#include "Instrument.h"
#include "MeasBase.h"
#include "Receiver.h"
#include "Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Controls.h"
#include "app/Deletion.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "base/Rsc.h"
#include "geometry/Rlx.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "job/Codes.h"
#include "job/Measurement.h"
#include "job/SightedPoint.h"
#include "job/Values.h"
#include "measure/IdGenerator.h"
#include "measure/RlxRecord.h"
#include "measure/Setup.h"

namespace ABL {
MeasResultsC::~MeasResultsC() = default;
void MeasResultsC::SetResultKind(int kind) { m_kind = kind; }
void MeasResultsC::SetApplication(const ODM::DbApplicationRefC& application) {
  m_application = application;
  if (application.IsValid()) m_jobOfApplication = application->GetDatabase()->GetInfo();
}
ODM::DbApplicationRefC MeasResultsC::GetApplication() const { return m_application; }
void MeasResultsC::SetTime(double time) { m_time = time; }
void MeasResultsC::SetRepeat(bool on) {
  if (std::exchange(m_repeat, on) == on) return;
  auto written = std::tie(m_last, m_lastId, m_whatStays);
  if (on) {
    m_first = written;
  } else {
    written = m_first;
    TellModel();
  }
}
void MeasResultsC::SetAveraging(bool on) { m_averages = on; }
void MeasResultsC::SetReplacing(bool on) { m_replaces = on; }
void MeasResultsC::SetHasStation(bool on) { m_hasStation = on; }
bool MeasResultsC::IsStored() const { return m_stored; }
bool MeasResultsC::IsNull() const { return !m_source && !m_stored; }
ODM::DbTechnicalPointRefC MeasResultsC::GetTechPointRef() const { return m_last.point; }
ODM::DbPointResultRefC MeasResultsC::GetPointResultRef() const { return m_last.result; }
ODM::DbTPSMeasurementRefC MeasResultsC::GetMeasRef() const { return m_last.measurement; }
bool MeasResultsC::IsAveraged() const { return m_isAveraged; }
int MeasResultsC::GetAveragingMode() const { return m_average.GetMode(); }
AverageHelperC* MeasResultsC::GetAverageHelper() const { return const_cast<AverageHelperC*>(&m_average); }
void MeasResultsC::OnStored(const ODM::MeasuredPointS&) {}

namespace {
// When that point is overwritten.
std::vector<ODM::DbFeatureRefC> AskLinesToLeave(ODM::DbDatabaseC& job, const SurveyModelC& model) {
  const auto known = job.FindTechnicalPoint(model.GetPointId(), SDI::PositionC::CCF_Measured);
  const auto code = model.GetCode();
  const bool isShown = !model.GetQuickCode().IsValid() && !(model.GetOptions() & SO_NoCode);
  if (!known.IsValid() || !code.IsValid() || !isShown) return {};
  return ABL::AskLinesToLeave(known, QVB::ReadCode(known).name, code->GetName());
}
}

void MeasBaseC::Arm(MeasResultsC& results, SurveyModelC& model) {
  ODM::DbDatabaseC* job = GetMeasJob();
  results.m_existing = int(TakeAnswer(model.GetPointId(), job));
  const bool overwrites = job && ExistingT(results.m_existing) == ExistingT::Overwrite;
  results.m_left = overwrites ? AskLinesToLeave(*job, model) : std::vector<ODM::DbFeatureRefC>();
  job = GetMeasJob();  // it may have changed meanwhile
  if (results.m_replaces) results.m_existing = int(ExistingT::Overwrite);
  results.m_stored = results.m_isAveraged = false;
  results.m_source = &model;
  results.m_last = {};
  results.m_whatStays = {};
  if (!job) return;
  results.m_last.point = job->Reserve<ODM::DbTechnicalPointC>();
  results.m_last.result = job->Reserve<ODM::DbPointResultC>();
  if (dynamic_cast<TBL::SurveyModelC*>(&model)) results.m_last.measurement = job->Reserve<ODM::DbTPSMeasurementC>();
}

namespace {
// What the point has with this code since it was last measured.
std::vector<QVB::AttributeT> FindFormerValues(ODM::DbDatabaseC& job, const StringC& pointId,
                                              const ODM::DbCodeDescriptorRefC& code) {
  const auto known = job.FindPoint(pointId);
  ODM::DbTechnicalPointIteratorC positions;  // they share their codes
  if (known.IsNull() || code->GetAttributeDescriptors().Count() == 0) return {};
  known->GetTechnicalPoints().Select(positions);
  if (!positions.First()) return {};
  const std::vector<QVB::CodeT> codes = QVB::ReadCodes(positions.GetCurrent());
  const auto newest = std::find_if(codes.rbegin(), codes.rend(),
                                   [&](const QVB::CodeT& one) { return one.instance->GetCodeDescriptor() == code; });
  return newest == codes.rend() ? std::vector<QVB::AttributeT>() : newest->attributes;
}

// A point that is measured again keeps the values that nobody has seen. A quick code shows none, and fills gaps with
// its defaults.
void AddCode(ODM::DbDatabaseC& job, const SurveyModelC& model, ODM::MeasuredPointS& point) {
  const bool quick = model.GetQuickCode().IsValid();
  const auto code = quick ? model.GetQuickCode() : model.GetCode();
  if (!code.IsValid()) return;
  point.codes.push_back(code);
  const std::vector<QVB::AttributeT> former = FindFormerValues(job, point.pointId, code),
                                     chosen = model.GetCodeValues();
  for (const auto& attribute : code->GetAttributeDescriptors().Select()) {
    const auto known = std::ranges::find(former, attribute->GetName(), &QVB::AttributeT::name);
    const bool isKept =
        known != former.end() && (quick ? !known->value.IsEmpty() : !model.IsAttributeSeen(attribute->GetName()));
    const size_t i = point.attributes.size();
    point.attributes.push_back(isKept ? known->value : quick ? attribute->GetDefaultValue() : chosen[i].value);
  }
}
}

bool MeasResultsC::Store() {
  if (!m_source) return false;
  if (m_stored && !m_repeat) return true;
  ODM::DbDatabaseC* job = GetMeasJob();
  SurveyModelC& model = *m_source;
  auto& code = model.m_code;
  const auto* positioned = dynamic_cast<SurveyModelPositionI*>(&model);
  if (!positioned) return false;
  if (!job) {
    GUI::ShowHostMessage(MESSAGE_JobNotValid);
    return false;
  }

  ODM::MeasuredPointS point;
  point.pointId = model.GetPointId();
  point.position = positioned->GetPosition();
  point.time = m_time > 0 ? m_time : BSS::ClockC::Instance().Now();
  if (!(m_jobOfApplication == job->GetInfo())) m_application.Reset();  // the user has chosen another job since
  if (!m_application.IsNull() && !m_application.IsValid())  // the job was closed meanwhile, and is open again
    m_application = job->Get<ODM::DbApplicationC>(m_application.GetUniqueId());
  point.application = m_application;
  auto* tps = dynamic_cast<TBL::SurveyModelC*>(&model);
  auto* gnss = dynamic_cast<GBL::SurveyModelC*>(&model);
  const int kind = m_kind ? m_kind : tps ? 80 : gnss && gnss->IsFixed() ? 51 : 50;
  if (point.position.GetNumOfDimensions() > 0) {
    point.position.SetCoordinateSourcePos(kind);
    if (point.position.GetNumOfDimensions() != 2) point.position.SetCoordinateSourceHgt(kind);
  }
  if (tps) point.tps = tps->GetMeasData();
  if (gnss) point.gps = gnss->GetEpoch();
  if (!m_stored) point.reserved = m_last;

  const bool isInner = TransactionManagerC::Current();
  TransactionManagerC guard;
  try {
    guard.Begin();
    const bool isNew = code.origin != code.OfPoint || model.m_quickCode.IsValid();
    if (isNew && !(model.GetOptions() & SO_NoCode)) AddCode(*job, model, point);
    point.annotations = model.m_notes;
    if (const auto* role = model.m_pointResult.get()) {
      point.role = role->GetRoleName();
      point.section = role->GetSection();
    }
    IdGeneratorC::KeepRunningId(*job, model);
    Write(*job, point);
    guard.Commit();
  } catch (const ODM::DbErrorC& error) {
    if (isInner) throw;
    guard.HandleError(error);
    return false;
  }
  m_stored = true;
  m_lastId = point.pointId;
  code.isForNextPoint = false;
  model.ReleaseCode();
  TellModel();
  OnStored(point);
  return true;
}

void MeasResultsC::TellModel() {
  if (!m_source) return;
  m_source->m_storedPoint = m_last.point;
  if (auto* tps = dynamic_cast<TBL::SurveyModelC*>(m_source.Get())) tps->m_storedMeasurement = m_last.measurement;
}

namespace {
// Of an offset an app notes its kind and its size.
bool HasOffset(const ODM::DbTechnicalPointRefC& point) {
  for (const auto& sight : ODM::GetSights(point))
    if (const auto& data = sight->GetMeasData(); data.GetOffsetLength() != 0 || data.GetOffsetRight() != 0) return true;
  return false;
}

// What is known of the thing itself stays, like its code, when the point is measured anew: the user's notes, and texts
// with @, which are an app's names for it.
void KeepNotes(const std::vector<ODM::DbTechnicalPointRefC>& former, ODM::MeasuredPointS& point) {
  std::vector newestFirst(former.rbegin(), former.rend());
  std::stable_partition(newestFirst.begin(), newestFirst.end(),
                        [](const auto& one) { return one->GetCoordinateClass() == SDI::PositionC::CC_Averaged; });
  for (const auto& one : newestFirst) {
    const ODM::DbTechnicalPointGenResultAccessorC notes(one);
    const size_t ofOffset = HasOffset(one) ? 2 : 0;
    for (size_t i = 0; i < point.annotations.size(); ++i) {
      StringC text;
      notes.GetPointAnnotation(int(i), text);
      const bool isOfThing = i >= ofOffset && !notes.IsComputed(int(i));
      if (point.annotations[i].IsEmpty() && (isOfThing || text.Left(1) == L"@")) point.annotations[i] = text;
    }
  }
}

// Whoever corrects a code by measuring again has that one alone. What the point got otherwise stays.
void RemoveCodesOf(const std::vector<ODM::DbTechnicalPointRefC>& former) {
  if (former.empty()) return;
  for (auto code : former.front()->GetCodeInstances().Select())
    if (std::ranges::any_of(former, [&](const auto& one) { return one->GetTime() == code->GetTime(); })) code.Delete();
}

// What a new measurement of the point makes a mean with, or replaces.
std::vector<ODM::DbTechnicalPointRefC> FindFormer(const ODM::DbAbstractPointRefC& known, bool overwrites) {
  std::vector<ODM::DbTechnicalPointRefC> former;
  if (!known.IsValid()) return former;
  for (const auto& one : known->GetTechnicalPoints().Select()) {
    const int cls = one->GetCoordinateClass();
    const bool isMeasured = cls == SDI::PositionC::CC_Measured || cls == SDI::PositionC::CC_Averaged;
    if (isMeasured && !StandsByItself(one) && !(overwrites && StaysWhenOverwritten(one))) former.push_back(one);
  }
  return former;
}
}

void MeasResultsC::Write(ODM::DbDatabaseC& job, ODM::MeasuredPointS point) {
  if (point.tps) {
    if (m_hasStation) point.setup = TBL::STP::CurrentRecordsC::GetSetup();
    point.correction = TBL::STP::CurrentRecordsC::GetCorrection();
    point.calibration = TBL::STP::CurrentRecordsC::GetCalibration();
  }
  if (point.gps) {
    TBL::STP::CurrentRecordsC::GetReceiver();  // no other record leads to it
    GBL::ReceiverC::Instance().StoreReference(job, *point.gps, point.pointId, point.time);
  }

  const bool overwrites = ExistingT(m_existing) == ExistingT::Overwrite;
  const auto known = overwrites || m_averages ? job.FindPoint(point.pointId) : ODM::DbAbstractPointRefC();
  CorrectionC correction(known);
  const auto former = FindFormer(known, overwrites);
  if (overwrites) KeepNotes(former, point);
  if (overwrites && !point.codes.empty()) RemoveCodesOf(FindFormer(known, false));
  m_last = job.StoreMeasuredPoint(point);

  bool isOutOfLimit = false;
  if (overwrites) {
    Replace(former, m_last.point);
    LeaveLines(m_last.point, m_left);
    m_existing = int(ExistingT::Average);  // a repeated store adds to what stands now
  } else if (!former.empty()) {
    m_average = {};
    m_average.SetPointId(point.pointId);
    m_average.SetDatabase(&job);
    m_average.SetNewPoint(m_last.point);
    m_isAveraged = m_average.CalculateAverage(isOutOfLimit);
  }
  m_isAveraged && !isOutOfLimit ? correction.GoAlong() : correction.Follow(!isOutOfLimit);
  m_whatStays = correction.DescribeWhatStays();
}

namespace {
void TellLast(const StringC& text) {  // so that it can be read
  BSS::EventQueueC::Ui().Post([text] { GUI::ShowInfo(text); });
}
// Empty: it is good to the centimetre, or from the total station.
StringC DescribeFix(const ODM::DbTechnicalPointRefC& point) {
  SDI::GPSMeasDataC epoch;
  double quality = 0;
  if (!point.IsValid() || !point->GetGpsMeasData(epoch) || GBL::IsFixed(epoch) ||
      !point->GetPosition().GetQuality().GetCQ(3, quality))
    return {};
  return L" " + Text(T_NotFixed, GUI::Value2String(quality, GUI::ComboLineCtrlC::IC_Distance, true));
}
}

bool MeasResultsC::ShowPointStoreMessage() {
  if (!m_stored) return false;
  const StringC stored = Text(HOST_PointStored, m_lastId), fix = DescribeFix(m_last.point);
  RSC::Announce(6, "POINT_STORED", stored);
  if (!(fix + m_whatStays).IsEmpty()) TellLast(stored + fix);
  const int late = m_last.measurement.IsValid() ? TPI::InstrumentC::Instance().TakeLate() : 0;
  if (late == 0) return true;
  StringC what;
  if (late & TPI::InstrumentC::LATE_Height) {
    const double height = m_last.measurement->GetMeasData().GetReflectorHeight();
    what = Text(T_ItsReflectorHeight, GUI::Value2String(height, 9, true));
  }
  if (late & TPI::InstrumentC::LATE_Code) {
    const auto codes = QVB::ReadCodes(m_last.point);
    what += (what.IsEmpty() ? L"" : L", ") + Text(T_ItsCode, codes.empty() ? Text(HOST_None) : codes.back().name);
  }
  TellLast(Text(T_StoredWith, m_lastId, what));
  return true;
}

void MeasResultsC::TellResult(const StringC& caption, double metres) const {
  if (!m_stored || std::isnan(metres)) return;
  const StringC value = GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance, true);
  const StringC text = Text(HOST_PointStored, m_lastId) + L" " + caption + L": " + value;
  const StringC fix = DescribeFix(m_last.point);
  (fix + m_whatStays).IsEmpty() ? GUI::ShowInfo(text) : TellLast(fix.IsEmpty() ? text : text + L"." + fix);
}

void MeasResultsC::TellLast(const StringC& text) const {
  ABL::TellLast(text.IsEmpty() || m_whatStays.IsEmpty() ? text + m_whatStays : text + L"\n" + m_whatStays);
}

void MeasResultsC::Finish() {
  m_time = 0;
  if (!m_whatStays.IsEmpty()) TellLast({});
  if (const Ptr<SurveyModelC> model = std::exchange(m_source, nullptr)) model->Notify(SE_State);
}
}

namespace TBL {
namespace {
constexpr unsigned ARCHIVE_KEY = 2305;
}

bool RlxOutputS::Load() {
  CPI::SystemArchiveC archive(0, ARCHIVE_KEY);
  unsigned long version = 0;
  int count = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != 1) return false;
  if (!archive.Read(on) || !archive.Read(port) || !archive.Read(wide) || !archive.Read(count)) return false;
  std::vector<int> read;
  for (int word = 0; int(read.size()) < count && archive.Read(word);) read.push_back(word);
  if (!read.empty()) words = read;
  return true;
}
bool RlxOutputS::Store() const {
  CPI::SystemArchiveC archive(0, ARCHIVE_KEY);
  archive.SetVersionNumber(1);
  archive.Write(on);
  archive.Write(port);
  archive.Write(wide);
  archive.Write(int(words.size()));
  for (int word : words) archive.Write(word);
  return archive.Store();
}

bool MeasResultsC::IsRlxOutputOn() const {
  RlxOutputS output;
  return output.Load() && output.on;
}

RLX::MeasurementS GetRlxMeasurement(const StringC& pointId, const TPI::MeasDataC& data,
                                    const SDI::PositionC& position) {
  const bool plan = position.GetNumOfDimensions() >= 2, high = position.GetNumOfDimensions() == 3;
  RLX::MeasurementS m{};
  m.point = pointId;
  m.hz = data.GetHzAngle();
  m.v = data.GetVAngle();
  m.slope = data.IsSlopeDistValid() ? data.GetSlopeDist() : NAN;
  m.easting = plan ? position.GetOrd2() : NAN;
  m.northing = plan ? position.GetOrd1() : NAN;
  m.height = high ? position.GetOrd3() : NAN;
  m.reflectorHeight = data.GetReflectorHeight();
  TPI::CorrectionsC corrections;
  m.ppm = corrections.Get() ? corrections.GetPpmAtmospheric() + corrections.GetPpmProjection() +
                                  corrections.GetPpmHeight() + corrections.GetPpmIndividual()
                            : 0;
  m.constantMm = int(std::lround(data.GetReflectorConstant() * 1000));
  return m;
}

bool FormatRlxOutput(const RlxOutputS& output, const RLX::MeasurementS& measurement, StringC& line) {
  RLX::StreamFormatS format;
  format.words = output.words;
  format.wide = output.wide;
  if (RLX::FormatMeasurement(measurement, format, line)) return true;
  format.wide = true;
  return RLX::FormatMeasurement(measurement, format, line);
}

bool MeasResultsC::WriteRlxOutput(const TPI::MeasDataC& data) {
  RlxOutputS output;
  if (!output.Load() || !output.on) return false;
  const auto* model = dynamic_cast<SurveyModelC*>(GetModel());
  if (!model) return false;
  const auto fail = [model] {
    ABL::TellLast(Text(T_NotSentOut, model->GetPointId()));
    return false;
  };
  StringC line;
  if (!FormatRlxOutput(output, GetRlxMeasurement(model->GetPointId(), data, model->GetPosition()), line)) return fail();
  const std::string bytes = line.ToAscii() + "\r\n";
  ABL::ApplRemoteInterfaceC port(512);
  return (port.AttachToInterface(ABL::ApplRemoteInterfaceC::ApplInterfaceT(output.port)) &&
          port.Send(bytes.data(), uint16_t(bytes.size()))) ||
         fail();
}

void MeasResultsC::OnStored(const ODM::MeasuredPointS& point) {
  if (m_camera)
    TPI::StorePicture(TPI::HasCamera(CFA::CT_Telescope) ? CFA::CT_Telescope : CFA::CT_Overview, GetTechPointRef());
  if (!point.tps || !m_hasRlxOutput || !IsRlxOutputOn()) return;
  if (!WriteRlxOutput(*point.tps))
    LOG::ChannelC::Get("Measure").Write(LOG::Warning, "no serial output for the stored point");
}
}

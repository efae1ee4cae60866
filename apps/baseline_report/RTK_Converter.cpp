#include "RTK_Converter.h"

#include "RTK_CoordSystem.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Cvt.h"
#include "gui/ComboLine.h"
#include "job/Measurement.h"
#include "job/Transaction.h"

namespace RTK {
namespace {
LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }

// The receiver; a total station when it carried the antenna.
SDI::InstrumentInfoC FindInstrument(ODM::DbDatabaseC& job) {
  enum { K_TotalStation = 1, K_Receiver = 3, K_SmartAntenna = 6 };
  SDI::InstrumentInfoC found;
  for (const auto& instrument : ODM::DbInstrumentExtentC(job).Select()) {
    const SDI::InstrumentInfoC& info = instrument->GetData();
    if (info.GetKind() == K_Receiver || info.GetKind() == K_SmartAntenna) return info;
    if (info.GetKind() == K_TotalStation && found.GetKind() == 0) found = info;
  }
  return found;
}

// Without projection or with a geoid model that is missing no point would have coordinates.
bool HasLocalGrid() {
  try {
    CVT::ConverterC(SDI::CrsC(SDI::CrsC::CS_Geodetic, SDI::CrsC::GD_WGS84, SDI::CrsC::HK_Ellipsoidal));
    return true;
  } catch (const CVT::ErrorC& error) {
    error.Report();
    return false;
  }
}

void WriteAbbreviations(WriterI& report) {
  static constexpr std::pair<TextTokenT, TextTokenT> LINES[] = {{M_RTK_C_CTRL_PT, M_RTK_V_CTRL_PT},
                                                                {M_RTK_C_START_TIME, M_RTK_V_START_TIME},
                                                                {M_RTK_C_AMBIGUITY, M_RTK_V_AMBIGUITY},
                                                                {M_RTK_C_COORD_DIF, M_RTK_V_COORD_DIF},
                                                                {M_RTK_C_COORD, M_RTK_V_COORD},
                                                                {M_RTK_C_COORD_H, M_RTK_V_COORD_H},
                                                                {M_RTK_C_H_ANT, M_RTK_V_H_ANT},
                                                                {M_RTK_C_EPOCH, M_RTK_V_EPOCH},
                                                                {M_RTK_C_SAT, M_RTK_V_SAT},
                                                                {M_RTK_C_PDOP, M_RTK_V_PDOP},
                                                                {M_RTK_C_RMS2D, M_RTK_V_RMS2D},
                                                                {M_RTK_C_RMS1D, M_RTK_V_RMS1D}};
  const StringC unit = GUI::GetUnitText(GUI::ComboLineCtrlC::IC_Distance);
  report.WriteText({});
  report.WriteText(Text(M_RTK_C_FOOTER));
  for (const auto& [column, explanation] : LINES) {
    const StringC text = Text(explanation, unit);  // those of lengths name it
    report.WriteText(Text(column) + L" - " + text);
  }
}
}

ReportConverterC::ReportConverterC(ReportModelC& model) : BaseConverterC(model.m_ExportConfig), m_model(model) {}

void ReportConverterC::Reset() {
  BaseConverterC::Reset();
  m_points.reset();
}

StringC ReportConverterC::GetClosingText() {
  const unsigned points = m_roExportConfig.GetDataInfo().GetPoints();
  return Text(M_EXP_IMPORT_COMPLETE, points, m_surveyed - points);
}

EXP::ResultT ReportConverterC::CountElements() {
  constexpr int SURVEYED = SDI::PositionC::CCF_Adjusted | SDI::PositionC::CCF_Averaged | SDI::PositionC::CCF_Measured |
                           SDI::PositionC::CCF_Navigated;
  ABL::DMPointFilterSettingC filter = *m_model.GetConfigModel()->GetPointFilterSetting();
  filter.SetPointMode(ABL::PM_All);
  filter.SetSort(ABL::PS_OldestFirst);
  filter.SetClassMask(filter.GetClassMask() & SURVEYED);
  m_points = std::make_unique<ABL::PointListIteratorC>(nullptr, filter);
  if (!m_points->SetDatabase(m_roExportConfig.GetJobDataBase())) return EXP::RC_Database;
  m_roExportConfig.GetDataInfo().SetMaxElements(unsigned(m_points->GetItemCount()));
  m_surveyed = CountEveryPoint(SURVEYED, ABL::PM_All);
  return EXP::RC_Ok;
}
EXP::ResultT ReportConverterC::SetupGeometryUnits() { return EXP::RC_Ok; }  // the extent doesn't matter here

bool ReportConverterC::WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) { return true; }
bool ReportConverterC::WriteLine(const ODM::DbFeatureRefC&) { return true; }
bool ReportConverterC::WriteArea(const ODM::DbFeatureRefC&) { return true; }

// ---------------------------------------------------------------- report

EXP::ResultT ReportConverterC::ExportPoints() {
  const ReportConfigModelC& config = *m_model.GetReportConfig();
  ODM::DbDatabaseC& job = *m_roExportConfig.GetJobDataBase();
  ODM::DbTransactionC transaction(&job);
  transaction.Begin(false);
  ODM::DbTransformationSetIteratorC systems;
  ODM::DbTransformationSetExtentC(job).Select(systems);
  if (!systems.First() || !HasLocalGrid()) return EXP::RC_NoCoordSystem;

  WriterCollectionC report;
  SetupWriters(report);
  WriteEquipment(report);
  Log().Write(LOG::Detail, "Exporting Measurement parameters...\n");
  WriteCoordSystem(report, *systems.GetCurrent());
  report.WriteField(Text(M_RTK_C_RTK_INTERVAL), config.GetObsInterval());
  report.WriteInputField(Text(M_RTK_C_CUT_ANGLE), L"10\u00BA");
  report.WriteText({});
  report.WritePageBreak();
  if (const EXP::ResultT result = WriteTopographicParameters(report); result != EXP::RC_Ok) return result;
  WriteAbbreviations(report);
  report.Close();
  return EXP::RC_Ok;
}

void ReportConverterC::SetupWriters(WriterCollectionC& report) {
  const unsigned formats = m_model.GetReportConfig()->GetFormats();
  if (formats & ReportConfigModelC::F_Ascii) report.Add(std::make_unique<AsciiWriterC>(StringC::FromPath(NewFile())));
  if (formats & ReportConfigModelC::F_Html) {
    const StringC target =
        formats & ReportConfigModelC::F_Ascii ? m_model.ComposePathHtmlFile() : m_model.GetOutputPathPlusFileName();
    auto writer = std::make_unique<HtmlWriterC>(StringC::FromPath(NewFile(target.ToPath())));
    writer->WriteDocumentHead();
    report.Add(std::move(writer));
  }
}

void ReportConverterC::WriteEquipment(WriterI& report) {
  const ReportConfigModelC& config = *m_model.GetReportConfig();
  const SDI::InstrumentInfoC instrument = FindInstrument(*m_roExportConfig.GetJobDataBase());
  Log().Write(LOG::Detail, "Instrument Serial: %s...\n", instrument.GetSerialNumber());
  report.WriteHeading1(Text(M_RTK_TITLE1));
  report.WriteField(Text(M_RTK_C_PRODUCER), StringC::Formatted(L"Orrin %s", instrument.GetName()));
  report.WriteField(Text(M_RTK_C_SERIAL), instrument.GetSerialNumber());
  report.WriteField(Text(M_RTK_C_ANTENNA), config.GetAntenna());
  report.WriteField(Text(M_RTK_C_ANTENNA_SERIAL), config.GetAntennaSerial());
  report.WriteText({});
  report.WriteInputField(Text(M_RTK_C_USING), {});
  report.WriteField(Text(M_RTK_C_USER), config.GetUser());
  report.WriteInputField(Text(M_RTK_C_RAW_LOG), L"NIE");
}

EXP::ResultT ReportConverterC::WriteTopographicParameters(WriterCollectionC& report) {
  Log().Write(LOG::Detail, "Exporting Topographic parameters...\n");
  const ReportConfigModelC& config = *m_model.GetReportConfig();
  ODM::DbDatabaseC& job = *m_roExportConfig.GetJobDataBase();
  report.WriteHeading1(Text(M_RTK_TITLE4));
  if (const double created = job.GetJob()->GetCreated(); created > 0)
    report.WriteField(Text(M_RTK_C_MEAS_DATE), FormatTime(created));
  report.WriteField(Text(M_RTK_C_OBS_INTERVAL), config.GetObsInterval());
  report.WriteInputField(Text(M_RTK_C_PLACE), {});
  report.WriteField(Text(M_RTK_C_SUVEYOR), config.GetSurveyor());

  EXP::BaseDataInfoC& info = m_roExportConfig.GetDataInfo();
  ReferenceStationsC stations(job, report);
  HiddenTablesC hidden(report);
  m_points->Reset();
  for (bool more = m_points->GetItemCount() > 0; more; more = m_points->Advance()) {
    if (const EXP::ResultT result = CheckProgress(); result != EXP::RC_Ok) return result;
    const ODM::DbTechnicalPointRefC ref = m_points->GetPointRef();
    if (!ref.IsValid()) continue;
    const TechPointT point(ref);
    if (point.gnss) stations.WritePoint(point);
    if (point.gnss || hidden.WriteRow(point))
      info.AddPoint();
    else
      info.AddUnknown();
  }

  stations.MergeInto(report);
  report.WriteText({});
  hidden.MergeInto(report);
  return EXP::RC_Ok;
}
}

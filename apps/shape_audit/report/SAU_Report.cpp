#include "report/SAU_Report.h"

#include "SAU_Texts.h"
#include "app/SystemState.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/GUIEx_Util.h"
#include "colours/SAU_ColorScale.h"
#include "gui/Config.h"
#include "job/Measurement.h"
#include "measure/Setup.h"
#include "sections/SAU_Section.h"

namespace SAU {
namespace {
using WriterC = IO::XmlStreamWriterC;
constexpr char NAMESPACE[] = "urn:ShapeAudit-3.00", VERSION[] = "3.00";

const char* GetUnitName(int unit) {
  switch (unit) {
    case 0:
      return "meter";
    case 1:
    case 2:
    case 7:
    case 8:
    case 9:
    case 10:
    case 11:
    case 17:
      return "intFoot";
    case 3:
    case 4:
    case 12:
    case 13:
    case 14:
    case 15:
    case 16:
    case 18:
      return "usFoot";
    case 5:
      return "kilometer";
    case 6:
      return "usMile";
    default:
      return "";
  }
}
const char* GetSourceName(int source) {
  switch (source) {
    case PCS_Scan:
    case PCS_ScanMeas:
    case PCS_Scans:
      return "scan";
    case PCS_Survey:
      return "survey";
    case PCS_JobPoints:
      return "qvbPoints";
    case PCS_Grid:
      return "devGrid";
    case PCS_File:
      return "file";
    default:
      return "";
  }
}
template <class T>
void WriteItem(WriterC& xml, const char* name, const AppModel& model, int item) {
  T value{};
  if (model.GetItemVal(item, value)) xml.WriteAttribute(name, value);
}
void WriteNumber(WriterC& xml, const char* name, double value) {
  if (!std::isnan(value)) xml.WriteAttribute(name, value);
}
void WritePlace(WriterC& xml, const Point& place) {
  xml.WriteAttribute("x", place.x).WriteAttribute("y", place.y).WriteAttribute("z", place.z);
}
}

Report::Report(const AppModel& model, std::vector<PictureS> pictures, StringC pictureFolder)
    : m_model(model),
      m_config(*model.GetConfigModel()),
      m_pictures(std::move(pictures)),
      m_pictureFolder(std::move(pictureFolder)) {}

uint64_t Report::EstimateSize() const {
  constexpr uint64_t frame = 669, perStop = 55, perPoint = 180, perAxisValue = 27, perChainage = 67;
  uint64_t size = frame + perStop * m_config.GetColorScale()->GetStops().size();
  if (const SectionsModel* sections = m_model.GetSectionsModel()) {
    constexpr uint64_t perSectionPoint = 220 + perChainage;
    for (const auto& section : sections->Sections) size += perSectionPoint * (section->cloud.GetPointCount() + 1);
    return size;
  }
  if (!m_config.GetFlag(AppConfigModel::MI_ExportPoints)) return size;
  const auto count = [&](ProjectionData::ScalarT scalar) {
    uint64_t values = 0;
    for (const auto& cloud : m_model.GetValues(scalar)) values += cloud.size();
    return values;
  };
  return size + perPoint * (count(ProjectionData::S_Distance) + 1) +
         perAxisValue * count(ProjectionData::S_DistAlongLine) + perChainage * count(ProjectionData::S_Chainage);
}

void Report::Write(const StringC& path, GUIEx::ProgressI* dialog) const {
  SDI::VersionC version;
  ABL::AppConfigModelC::ReadAppVersion(SAU_APP_ID, version);
  WriterC xml(path);
  xml.WriteHeader();
  xml.StartElement("ShapeAudit").WriteAttribute("xmlns", NAMESPACE).WriteAttribute("xmlVersion", VERSION);
  xml.WriteAttribute("appVersion", version.GetText(5));
  WriteInstrument(xml);
  WriteReference(xml);
  WriteCentreLine(xml);
  WritePointInfo(xml);
  if (const SectionsModel* sections = m_model.GetSectionsModel()) {
    WritePictures(xml);
    WriteSections(xml, *sections);
    return xml.Close();
  }
  WriteStatistics(xml);
  WriteHistogram(xml);
  WritePictures(xml);
  if (m_config.GetFlag(AppConfigModel::MI_ExportPoints)) {
    const VectorPointCloud &survey = m_model.GetSurveyCloud(), &compared = m_model.GetComparedCloud();
    GUIEx::ProgressManager progress(dialog);
    progress.SetMaximum(survey.GetPointCount() + compared.GetPointCount());
    WriteCloud(xml, "SurveyCloud", survey, progress);
    WriteCloud(xml, "PointCloud", compared, progress);
  }
  xml.Close();
}

void Report::WriteInstrument(WriterC& xml) const {
  const GUI::ConfigC& format = *GUI::ConfigC::Instance();
  xml.StartElement("Instrument");
  if (const auto instrument = ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps)
                                  ? TBL::STP::CurrentRecordsC::GetInstrument()
                                  : TBL::STP::CurrentRecordsC::GetReceiver();
      instrument.IsValid()) {
    const SDI::InstrumentInfoC& data = instrument->GetData();
    xml.WriteAttribute("name", data.GetName()).WriteAttribute("serial", data.GetSerialNumber());
    xml.WriteAttribute("family", data.GetFamily()).WriteAttribute("type", data.GetType());
  }
  const auto pick = [](int index, std::initializer_list<const char*> names) {
    return index >= 0 && size_t(index) < names.size() ? names.begin()[index] : "";
  };
  xml.StartElement("Units").WriteAttribute("dist", GetUnitName(format.GetDistanceUnit()));
  xml.WriteAttribute("distDecimalPlaces", format.GetDecimalPlacesDistance());
  xml.WriteAttribute("distFootInchFraction", format.GetInchFraction());
  xml.WriteAttribute("flipEasting", format.GetFlipEasting()).WriteAttribute("flipNorthing", format.GetFlipNorthing());
  xml.WriteAttribute("dateFormat", pick(format.GetDateFormat(), {"DD.MM.YY", "MM/DD/AA", "YY/MM/DD"}));
  xml.WriteAttribute("timeFormat", pick(format.GetTimeFormat(), {"HH:mm:ss", "hh:mm:ss a"})).EndElement();
  xml.StartElement("DateTime").WriteAttribute("timeStamp", GUIEx::TimeToIsoString(GUI::GetActualTime())).EndElement();
  xml.EndElement();
}

void Report::WriteReference(WriterC& xml) const {
  xml.StartElement("ReferenceInfo");
  WriteItem<StringC>(xml, "name", m_model, MI_ReferenceName);
  m_model.GetReference()->WriteXml(xml);
  xml.EndElement();
}

void Report::WriteCentreLine(WriterC& xml) const {
  const auto line = m_model.GetAlignment();
  if (!line) return;
  xml.StartElement("Alignment").WriteAttribute("name", line->GetName());
  xml.WriteAttribute("qvbJobName", m_model.GetAlignmentJob()).EndElement();
}

void Report::WritePointInfo(WriterC& xml) const {
  int source = 0;
  bool useOffset = false;
  m_model.GetItemVal(MI_PointCloudSource, source);
  m_model.GetItemVal(MI_UseProjectionOffset, useOffset);
  xml.StartElement("PointCloudInfo");
  WriteItem<StringC>(xml, "name", m_model, MI_ComparedName);
  xml.WriteAttribute("source", GetSourceName(source));
  WriteItem<uint32_t>(xml, "pointCount", m_model, MI_ComparedTotalPoints);
  if (useOffset) WriteItem<double>(xml, "projectionOffset", m_model, MI_ProjectionOffset);
  xml.EndElement();
}

void Report::WriteStatistics(WriterC& xml) const {
  uint32_t count = 0, excluded = 0;
  m_model.GetItemVal(MI_CalculatedPointCount, count);
  m_model.GetItemVal(MI_ExcludedPointCount, excluded);
  xml.StartElement("Statistics").WriteAttribute("calculatedPointCount", count);
  xml.WriteAttribute("excludedPointCount", excluded);
  WriteItem<double>(xml, "errorMin", m_model, MI_MinimumError);
  WriteItem<double>(xml, "errorMax", m_model, MI_MaximumError);
  WriteItem<double>(xml, "standardDeviation", m_model, MI_StdDeviation);
  WriteItem<double>(xml, "chainageMin", m_model, MI_MinimumChainage);
  WriteItem<double>(xml, "chainageMax", m_model, MI_MaximumChainage);
  xml.EndElement();
}

void Report::WriteHistogram(WriterC& xml) const {
  constexpr int decimals = 4;
  const ColorScale& scale = *m_config.GetColorScale();
  const Histogram histogram = ComputeHistogram(m_model.GetValues(ProjectionData::S_Distance), scale.GetClasses());
  xml.StartElement("Histogram");
  for (size_t i = 0; i < histogram.counts.size(); ++i) {
    const double low = histogram.limits[i], high = histogram.limits[i + 1];
    xml.StartElement("Bin").WriteAttribute("low", low, decimals).WriteAttribute("high", high, decimals);
    xml.WriteAttribute("count", histogram.counts[i]);
    xml.WriteAttribute("color", ColorToHtml(scale.GetColor((low + high) / 2))).EndElement();
  }
  xml.EndElement();
}

void Report::WritePictures(WriterC& xml) const {
  if (m_pictures.empty()) return;
  xml.StartElement("Images").WriteAttribute("folder", m_pictureFolder);
  for (const PictureS& picture : m_pictures) {
    xml.StartElement("Image").WriteAttribute("filename", IO::Path::GetFileName(picture.path));
    if (picture.width > 0) xml.WriteAttribute("width", picture.width).WriteAttribute("height", picture.height);
    if (!picture.description.IsEmpty()) xml.WriteAttribute("desc", picture.description);
    xml.EndElement();
  }
  xml.EndElement();
}

void Report::WriteCloud(WriterC& xml, const char* element, const VectorPointCloud& cloud,
                        GUIEx::ProgressManager& progress) const {
  if (!cloud.IsCalculated()) return;
  const auto rules = m_model.GetRules();
  xml.StartElement(element).StartElement("Points");
  for (size_t i = 0; i < cloud.GetPointCount(); ++i) {
    progress.Increment();
    const ProjectionData data = cloud.GetProjection(i);
    const double distance = data[ProjectionData::S_Distance];
    if (!(distance >= rules.low && distance <= rules.high)) continue;
    xml.StartElement("Point");
    if (cloud.HasJobPoints()) xml.WriteAttribute("name", cloud.GetSource(i).GetId());
    WritePlace(xml, cloud.GetPoints()[i]);
    StartProjection(xml, data);
    xml.EndElement().EndElement();
  }
  xml.EndElement().EndElement();
}

void Report::WriteSections(WriterC& xml, const SectionsModel& sections) const {
  xml.StartElement("Sections");
  WriteCentreLine(xml);
  for (const auto& section : sections.Sections) {
    const ZETA::Matrix4C frame = section->GetTransformation();
    const auto writeOffsets = [&](const Point& point) {
      const Point local = frame.Apply(point);
      xml.WriteAttribute("offsetX", local.x).WriteAttribute("offsetY", local.z);
    };
    xml.StartElement("Section").WriteAttribute("chainage", section->chainage);
    xml.StartElement("Center");
    WritePlace(xml, section->origin);
    xml.EndElement().StartElement("Normal");
    WritePlace(xml, section->normal);
    xml.EndElement();
    if (section->reference) {
      xml.StartElement("Profile");
      section->reference->WriteXml(xml);
      xml.EndElement().StartElement("Points");
      for (size_t i = 0; i < section->cloud.GetPointCount(); ++i) {
        const ProjectionData data = section->cloud.GetProjection(i);
        xml.StartElement("Point");
        WritePlace(xml, section->cloud.GetPoints()[i]);
        writeOffsets(section->cloud.GetPoints()[i]);
        StartProjection(xml, data);
        writeOffsets(data.GetFoot());
        xml.EndElement().EndElement();
      }
      xml.EndElement();
    }
    xml.EndElement();
  }
  xml.EndElement();
}

void Report::StartProjection(WriterC& xml, const ProjectionData& data) const {
  constexpr std::pair<const char*, ProjectionData::ScalarT> values[] = {
      {"distAlongLine", ProjectionData::S_DistAlongLine},
      {"distA", ProjectionData::S_DistA},
      {"distB", ProjectionData::S_DistB},
      {"distC", ProjectionData::S_DistC},
      {"chainage", ProjectionData::S_Chainage},
      {"offsetHz", ProjectionData::S_OffsetHz},
      {"offsetVt", ProjectionData::S_OffsetVt}};
  const double distance = data[ProjectionData::S_Distance], member = data[ProjectionData::S_Member];
  xml.StartElement("Projection");
  WritePlace(xml, data.GetFoot());
  xml.WriteAttribute("dist", distance)
      .WriteAttribute("color", ColorToHtml(m_config.GetColorScale()->GetColor(distance)));
  for (const auto& [name, scalar] : values) WriteNumber(xml, name, data[scalar]);
  if (!std::isnan(member)) xml.WriteAttribute("refId", uint32_t(member) + 1);
}
}

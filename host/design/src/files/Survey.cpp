#include <deque>

#include "files/Heights.h"
#include "files/LandXmlFile.h"
#include "job/Points.h"

namespace RCL {
namespace {
// What was surveyed: points and lines, wherever they stand
class SurveyFileC : LandXmlFileC {
 public:
  SurveyFileC(const std::filesystem::path& path, SurveyS& survey) : LandXmlFileC(path), m_survey(survey) {}

  void Read() {
    for (const char* tag : {"P", "F", "CrossSect"}) m_reader.TakeEach(tag, [](const ElementT&, std::any&) {});
    const auto root = Open();
    ForEach(root, {"CoordinateSystem"}, [this](const ElementT& e) { m_survey.coordSystem = GetName(e, L""); });
    if (m_survey.coordSystem == L"None") m_survey.coordSystem = {};  // so a job without one says it
    ReadJobPart(root);
    ReadSurvey(root);
    std::vector<GMP::GeometryC*> shapes;
    for (auto& point : m_survey.points) shapes.push_back(&point.place);
    for (const auto& line : m_survey.lines) shapes.push_back(line.line.Get());
    if (!m_isJob) DropZeros(shapes);
    const auto tell = [this](int count, const char* what) {
      if (count > 0) m_survey.warnings.push_back(std::to_string(count) + what);
    };
    int shapeless = 0;
    for (const auto& [name, codes] : m_lineCodes) shapeless += int(codes.size());
    tell(shapeless, " lines and areas have no shape in the file and are left out");
    std::erase_if(m_unplaced, [this](const StringC& name) { return m_taken.contains(name); });
    tell(int(m_unplaced.size()), " points have no coordinates in the grid and are left out");
    tell(m_nameless, " points have no name and are left out");
    tell(m_longNames, " points are left out: their names have more than 16 characters");
    constexpr size_t longest = 100;
    std::string twins;
    for (const StringC& name : m_twins)
      if (twins.size() < longest) twins += (twins.empty() ? ": " : ", ") + name.ToUtf8();
    tell(int(m_twins.size()), (" names stand for several points, of which the last one counts" + twins).c_str());
    if (m_hasDesign && !(m_survey.points.empty() && m_survey.lines.empty()))
      m_survey.warnings.emplace_back("Roads and surfaces are left out. \"Import design\" takes them");
  }

 private:
  static constexpr char JOB_PART[] = "TesselLandXML";  // tells more about points and lines that stand above it
  static constexpr char LINE[] = "PlanFeature", AREA[] = "Parcel";

  void ReadSurvey(const ElementT& parent) {
    for (const CgPointS& point : GetList<CgPointS>(parent)) AddPoint(point);
    ForEach(parent, [&](const ElementT& e) {
      const std::string tag = e->GetTag();
      if (tag == LINE || tag == AREA)
        AddFeature(e);
      else if (tag == "Alignments" || tag == "Surfaces")
        ForEach(e, [this](const ElementT&) { m_hasDesign = true; });
      else if (tag != "Survey" && tag != JOB_PART)
        ReadSurvey(e);
    });
  }
  void ReadJobPart(const ElementT& root) {
    ForEach(root, {JOB_PART}, [&](const ElementT& part) {
      m_isJob = true;
      ForEach(part, [&](const ElementT& e) {
        if (e->GetTag() == "Point") ReadPointOfJob(e);
        if (e->GetTag() == LINE || e->GetTag() == AREA) m_lineCodes[GetKey(e)].push_back(ReadCode(e));
      });
    });
  }
  // A job writes a height alone as a point at 0/0, and tells here which points these are.
  void ReadPointOfJob(const ElementT& element) {
    JobPointS& point = m_jobPoints[GetAttribute(element, "uniqueID")];
    const std::string kind = GetAttribute(element, "class");
    point.isRough = kind == "navigated" || kind == "estimated";
    point.isComputed = kind == "adjusted";
    point.code = ReadCode(element);
    ForEach(element, [&](const ElementT& e) {
      if (GetAttribute(e, "originalCoordSysKind") == "Vertical") point.hasHeightAlone = true;
      if (e->GetTag() != "Annotations") return;
      for (size_t i = 0; i < point.annotations.size(); ++i)
        point.annotations[i] = StringC::FromUtf8(GetAttribute(e, ("annotation" + std::to_string(i + 1)).c_str()));
    });
  }
  SurveyS::CodeS ReadCode(const ElementT& owner) {
    SurveyS::CodeS code;
    ForEach(owner, [&](const ElementT& e) {
      const std::string tag = e->GetTag();
      if (tag != "PointCode" && tag != "LineCode" && tag != "AreaCode") return;
      const auto get = [](const ElementT& from, const char* name) {
        return StringC::FromUtf8(GetAttribute(from, name));
      };
      code = {get(e, "code"), get(e, "codeDesc"), get(e, "codeGroup"), {}, ReadDisplay(e)};
      ForEach(e, {"Attribute"},
              [&](const ElementT& value) { code.values.emplace_back(get(value, "name"), get(value, "value")); });
    });
    return code;
  }
  static SDI::DisplayAttributesC ReadDisplay(const ElementT& code) {
    const auto& styles = SDI::DisplayAttributesC::LINE_STYLES;
    const auto style = std::ranges::find(styles, GetAttribute(code, "style"));
    SDI::DisplayAttributesC display;
    display.SetColour(std::strtoul(GetAttribute(code, "color").c_str(), nullptr, 16) & 0xFFFFFF);
    if (style != std::end(styles)) display.SetLineStyle(int(style - styles));
    return display;
  }
  static std::string GetKey(const ElementT& feature) { return feature->GetTag() + ' ' + GetAttribute(feature, "name"); }
  void AddPoint(const CgPointS& e) {
    if (e.name.IsEmpty()) return ++m_nameless, void();
    if (!e.place.HasPlan()) return m_unplaced.insert(e.name.Left(e.length)), void();
    if (e.length > ODM::DbAbstractPointC::MAX_POINT_ID_SIZE) return ++m_longNames, void();
    const std::string id = e.name.ToUtf8();
    const auto found = m_jobPoints.find(id);
    const JobPointS job = found == m_jobPoints.end() ? JobPointS() : found->second;
    SurveyS::PointS point{e.name.Left(e.length), {e.code, {}, {}, {}}, e.place, job.annotations};
    if (job.code.name == e.code) point.code = job.code;
    const bool isLevelStation = job.isComputed && point.place.GetY() == 0;  // it lies on a map of its own
    if (isLevelStation || job.hasHeightAlone) point.place = GMP::Point3DC(GMP::NaN(), GMP::NaN(), point.place.GetZ());
    auto& points = m_survey.points;
    constexpr int last = 4;
    const TakenS taken{points.size(), job.isRough ? last : e.rank, e.length != e.name.GetLength()};
    const auto [known, isNew] = m_taken.try_emplace(point.name, taken);
    TakenS& former = known->second;
    m_numbers[id] = int(former.index) + 1;
    const bool isTwin = !isNew && !taken.isNumbered && !former.isNumbered;
    if (isTwin) NoteTwin(point, points[former.index].place);
    if (isNew || isTwin) return points.push_back(point), void();
    SurveyS::PointS& kept = points[former.index];
    if (taken.rank <= former.rank) std::swap(kept, point), former.rank = taken.rank;
    for (size_t i = 0; i < kept.annotations.size(); ++i)  // a note is of the point, wherever it was written
      if (kept.annotations[i].IsEmpty()) kept.annotations[i] = point.annotations[i];
  }
  void NoteTwin(const SurveyS::PointS& point, const GMP::Point3DC& former) {
    const bool isElsewhere =
        MAT::GetPlanDistance(former, point.place) > ROUNDING || std::abs(former.GetZ() - point.place.GetZ()) > ROUNDING;
    if (isElsewhere) m_twins.insert(point.name);
  }
  void AddFeature(const ElementT& element) {
    PlanS::LineS line{GetName(element, L"Line"), MakePtr<GMP::Polyline3DC>(), {}};
    m_leftOut.clear();
    ForEach(element, {"CoordGeom"}, [&](const ElementT& e) { ReadGeometry(e, line); });
    if (m_leftOut.empty() && line.line->IsEmpty()) m_leftOut = "it has no geometry";
    if (!m_isJob) Straighten(*line.line);
    const SurveyS::CodeS code = TakeCode(element);
    if (m_leftOut.empty())
      m_survey.lines.push_back({line.name, element->GetTag() == AREA, code, line.line});
    else
      m_survey.warnings.push_back(line.name.ToUtf8() + " is left out: " + m_leftOut);
  }

  // An irregular line leads straight from point to point. In the file of a job it is a bend.
  static void Straighten(GMP::Polyline3DC& line) {
    const GMP::Polyline3DC read = line;
    line.SetEmpty();
    for (int i = 0; i < read.GetSegmentCount(); ++i) {
      Ptr<GMP::SegmentC> segment;
      read.GetSegment(i, segment);
      const auto* irregular = dynamic_cast<const GMP::MultipointCurveC*>(segment.Get());
      if (!irregular) {
        line.AddSegment(*segment);
        continue;
      }
      GMP::Point3DC from = *irregular->GetFromPoint(), to;
      for (int k = 0; irregular->GetPoint(k, to) == 0; from = to, ++k) line.AddSegment(GMP::LineC(from, to));
      line.AddSegment(GMP::LineC(from, *irregular->GetToPoint()));
    }
  }

  SurveyS::CodeS TakeCode(const ElementT& feature) {  // those of one name stand in the same order in both parts
    auto& codes = m_lineCodes[GetKey(feature)];
    if (codes.empty()) return {};
    const SurveyS::CodeS code = codes.front();
    codes.pop_front();
    return code;
  }
  // Not where the corner is another position of the point than the one that is taken.
  int GetNumber(const std::string& point, const GMP::Point3DC& corner) const {
    const auto found = m_numbers.find(point);
    if (found == m_numbers.end()) return 0;
    const auto& taken = m_survey.points[size_t(found->second) - 1].place;
    return taken.GetX() == corner.GetX() && taken.GetY() == corner.GetY() ? found->second : 0;
  }

  GMP::Point3DC MakeEnd(const GMP::Point3DC& place, const std::string& point) const override {
    GMP::Point3DC end = place;
    if (!point.empty()) end.SetID(GetNumber(point, place));
    return end;
  }

  SurveyS& m_survey;
  struct TakenS {
    size_t index;
    int rank;
    bool isNumbered;  // "name@number"
  };
  std::map<StringC, TakenS> m_taken;  // points of the survey
  struct JobPointS {
    bool isRough = false, isComputed = false, hasHeightAlone = false;
    SurveyS::CodeS code;
    std::array<StringC, 4> annotations;
  };
  std::map<std::string, JobPointS> m_jobPoints;                   // by their name in the file
  std::map<std::string, int> m_numbers;                           // likewise
  std::map<std::string, std::deque<SurveyS::CodeS>> m_lineCodes;  // by GetKey
  std::set<StringC> m_unplaced;  // also of points whose other positions have coordinates
  bool m_isJob = false, m_hasDesign = false;
  int m_nameless = 0, m_longNames = 0;
  std::set<StringC> m_twins;  // of points at several places
};
}

bool ReadSurvey(const std::filesystem::path& path, SurveyS& survey) {
  try {
    survey = {};
    SurveyFileC(path, survey).Read();
    if (!survey.points.empty() || !survey.lines.empty()) return true;
    if (survey.warnings.empty())
      survey.warnings.emplace_back("The file has neither points nor lines. \"Import design\" takes roads and surfaces");
  } catch (const BadFileS& bad) {
    survey.warnings.push_back(bad.reason);
  }
  return false;
}
}

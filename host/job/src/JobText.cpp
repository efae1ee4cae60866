#include "job/JobText.h"

#include <charconv>

#include "Sqlite.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "job/Codes.h"
#include "job/CoordSystem.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "job/Transaction.h"

namespace ODM {
void FailNext(int errorCode, int afterWrites) { SqliteC::FailNext(errorCode, afterWrites); }

namespace {
// ---------------------------------------------------------------- the text form: a tree of lines

struct LineS {
  std::string word, name;
  std::vector<std::pair<std::string, std::string>> values;  // as written, texts with their quotation marks
  bool areFields = false;                                   // values stand on lines of their own
  std::vector<LineS> children;
  int number = 0;

  const std::string* Find(const std::string& key) const {
    for (const auto& [k, v] : values)
      if (k == key) return &v;
    return nullptr;
  }
  LineS& Set(const char* key, const std::string& value) {
    values.emplace_back(key, value);
    return *this;
  }
};

std::string Number(double v) {
  char buffer[40];
  return std::isnan(v) ? "nan" : std::string(buffer, std::to_chars(buffer, std::end(buffer), v).ptr);
}
std::string Quoted(const std::string& text) {
  std::string quoted = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') quoted += '\\';
    quoted += c == '\n' ? std::string("\\n") : std::string(1, c);
  }
  return quoted + '"';
}
std::string Name(const StringC& name) {  // bare where it can be
  const std::string text = name.ToUtf8();
  const bool isPlain = !text.empty() && text.find_first_of(" \t\n\"\\=,@") == std::string::npos;
  return isPlain ? text : Quoted(text);
}
std::string Unquoted(const std::string& text) {
  if (text.empty() || text[0] != '"') return text;
  std::string plain;
  for (size_t i = 1; i + 1 < text.size(); ++i) {
    if (text[i] == '\\' && i + 2 < text.size())
      plain += text[++i] == 'n' ? '\n' : text[i];
    else
      plain += text[i];
  }
  return plain;
}

void Print(std::ostream& out, const LineS& line, int depth) {
  const std::string indent(size_t(depth) * 2, ' ');
  out << indent << line.word;
  if (!line.name.empty()) out << ' ' << line.name;
  if (!line.areFields)
    for (const auto& [key, value] : line.values) out << ' ' << key << '=' << value;
  out << '\n';
  if (line.areFields)
    for (const auto& [key, value] : line.values) out << indent << "  " << key << '=' << value << '\n';
  for (const LineS& child : line.children) Print(out, child, depth + 1);
}

[[noreturn]] void Refuse(const LineS& line, const std::string& why) {
  throw DbErrorC(DbErrorC::EC_Constraint, ("line " + std::to_string(line.number) + ": " + why).c_str());
}

// Not inside quotation marks. Empty parts are dropped.
std::vector<std::string> Split(const std::string& text, char by) {
  std::vector<std::string> parts(1);
  bool isQuoted = false;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\\' && isQuoted && i + 1 < text.size()) {
      parts.back() += text[i++];
    } else if (text[i] == '"') {
      isQuoted = !isQuoted;
    } else if (text[i] == by && !isQuoted) {
      if (!parts.back().empty()) parts.emplace_back();
      continue;
    }
    parts.back() += text[i];
  }
  if (parts.back().empty()) parts.pop_back();
  return parts;
}

LineS Parse(std::istream& in) {
  LineS root;
  std::vector<std::pair<int, LineS*>> open{{-1, &root}};
  std::string text;
  for (int number = 1; std::getline(in, text); ++number) {
    const size_t start = text.find_first_not_of(" \r");
    if (start == std::string::npos || text[start] == '#') continue;
    while (open.back().first >= int(start)) open.pop_back();
    LineS& parent = *open.back().second;
    LineS line;
    line.number = number;
    for (const std::string& token : Split(text.substr(start) + ' ', ' ')) {
      if (token.back() == ' ') Refuse(line, "a quotation mark is missing");  // it has taken the end along
      const size_t equals = token[0] == '"' ? std::string::npos : token.find('=');
      if (equals != std::string::npos)
        (line.word.empty() ? parent : line).values.emplace_back(token.substr(0, equals), token.substr(equals + 1));
      else if (line.word.empty())
        line.word = token;
      else if (line.name.empty())
        line.name = token;
      else
        Refuse(line, "one name too many: " + token);
    }
    if (line.word.empty()) continue;  // fields of the line above
    parent.children.push_back(std::move(line));
    open.emplace_back(int(start), &parent.children.back());
  }
  return root;
}

// ---------------------------------------------------------------- a job into lines

template <class T>
std::vector<RefC<T>> All(const ExtentC<T>& extent) {
  std::vector<RefC<T>> records;
  for (const auto& record : extent.Select()) records.push_back(record);
  return records;
}

std::string FieldText(const DbVariantC& v) {
  using V = DbVariantC;
  switch (v.GetValueType()) {
    case V::VT_None:
      return "none";
    case V::VT_WString:
    case V::VT_ASCIIString:
      return Quoted(v.GetString().ToUtf8());
    case V::VT_Boolean:
      return v.GetBoolean() ? "true" : "false";
    case V::VT_TechPointRef: {
      const DbTechnicalPointRefC point = v.GetTechPointRef();
      return "@" + (point.IsNull() ? std::string() : Name(point->GetPointId()));
    }
    case V::VT_Float:
    case V::VT_Real: {
      const std::string text = Number(v.GetReal());
      return text.find_first_of(".en") == std::string::npos ? text + ".0" : text;
    }
    default:
      return std::to_string(v.GetLong());
  }
}

void AddFields(LineS& line, const DbGenericResultC& record) {
  line.areFields = true;
  std::string name;
  DbVariantC value;
  for (bool more = record.First(name, value); more; more = record.Next(name, value))
    line.values.emplace_back(name, FieldText(value));
}

void AddRecords(LineS& line, const DbObjectC& owner) {  // the named ones
  for (const auto& record : All(SetC<DbGenericResultC>(owner, "t.place=0 AND t.owner=?1"))) {
    LineS& child = line.children.emplace_back(
        LineS{"record", record->GetTypeName().empty() ? "\"\"" : Name(StringC(record->GetTypeName())), {}});
    AddFields(child, *record);
  }
}

class DumperC {
 public:
  DumperC(DbDatabaseC& job, unsigned what) : m_job(job), m_what(what) {}

  LineS Read() {
    LineS root;
    const auto add = [&](unsigned what, auto read) {
      if (!(m_what & what)) return;
      std::vector<LineS> lines = read();
      std::stable_sort(lines.begin(), lines.end(), [](const LineS& a, const LineS& b) {
        return std::tie(a.word, a.name) < std::tie(b.word, b.name);
      });
      for (LineS& line : lines) root.children.push_back(std::move(line));
    };
    add(DJ_Applications, [&] { return Lines<DbApplicationC>(&DumperC::ReadApplication); });
    add(DJ_Codes, [&] { return Lines<DbCodeDescriptorC>(&DumperC::ReadCode); });
    add(DJ_Lines, [&] { return Lines<DbFeatureC>(&DumperC::ReadFeature); });
    add(DJ_Points, [&] { return Lines<DbAbstractPointC>(&DumperC::ReadPoint); });
    add(DJ_Setups, [&] { return Lines<DbTPSInstrumentSetupC>(&DumperC::ReadSetup); });
    add(DJ_System, [&] { return Lines<DbTransformationSetC>(&DumperC::ReadSystem); });
    return root;
  }

 private:
  template <class T>
  std::vector<LineS> Lines(LineS (DumperC::*read)(const T&)) {
    std::vector<LineS> lines;
    for (const RefC<T>& record : All(ExtentC<T>(m_job))) lines.push_back((this->*read)(*record));
    return lines;
  }
  void AddTime(LineS& line, double time) {
    if (m_what & DJ_Times) line.Set("time", Number(time));
  }
  static void AddApplication(LineS& line, const DbApplicationRefC& application) {
    if (!application.IsNull()) line.Set("app", Name(application->GetName()));
  }

  LineS ReadApplication(const DbApplicationC& a) {
    LineS line{"application", Name(a.GetName()), {}};
    line.Set("kind", std::to_string(a.GetKind())).Set("type", std::to_string(a.GetApplType()));
    AddTime(line, a.GetTime());
    auto& record = const_cast<DbApplicationC&>(a);
    if (const DbGenericResultC* settings = record.GetSettings())
      AddFields(line.children.emplace_back(LineS{"settings", "", {}}), *settings);
    if (const DbGenericResultC* results = record.GetResults())
      AddFields(line.children.emplace_back(LineS{"results", "", {}}), *results);
    for (const DbPointResultRefC& result : All(a.GetPointResults())) {
      LineS role{"role", Name(StringC(result->GetRoleName())), {}};
      const DbTechnicalPointRefC point = result->GetTechnicalPoint();
      if (!point.IsNull()) role.Set("point", Name(point->GetPointId()));
      role.Set("section", std::to_string(result->GetSection()));
      AddRecords(role, *result);
      line.children.push_back(std::move(role));
    }
    return line;
  }

  LineS ReadCode(const DbCodeDescriptorC& code) {
    LineS line{"code", Name(code.GetName()), {}};
    line.Set("kind", std::to_string(code.GetCodeKind()));
    if (code.GetLineWork() == DbCodeDescriptorC::LW_Area) line.Set("area", "true");
    if (!code.GetDescription().IsEmpty()) line.Set("text", Quoted(code.GetDescription().ToUtf8()));
    if (const auto group = code.GetCodeGroup(); !group.IsNull()) line.Set("group", Name(group->GetName()));
    for (const auto& attribute : All(code.GetAttributeDescriptors())) {
      LineS& child = line.children.emplace_back(LineS{"attribute", Name(attribute->GetName()), {}});
      child.Set("default", FieldText(attribute->GetDefaultValue()));
      if (attribute->GetStatus() & DbCodeAttributeDescriptorC::CAS_Mandatory) child.Set("mandatory", "true");
      std::string choices;
      DbVariantC choice;
      for (bool more = attribute->GetFirstChoice(choice); more; more = attribute->GetNextChoice(choice))
        choices += (choices.empty() ? "" : ",") + choice.GetString().ToUtf8();
      if (!choices.empty()) child.Set("choices", Quoted(choices));
    }
    return line;
  }

  static void AddCodes(LineS& line, const SetC<DbCodeInstanceC>& codes) {
    for (const DbCodeInstanceRefC& code : All(codes)) {
      const DbCodeDescriptorRefC descriptor = code->GetCodeDescriptor();
      LineS child{"code", descriptor.IsNull() ? "\"\"" : Name(descriptor->GetName()), {}};
      for (const auto& value : All(*code->GetAttributeInstances()))
        if (const auto attribute = value->GetDescriptor(); !attribute.IsNull())
          child.Set(Name(attribute->GetName()).c_str(), FieldText(value->GetValue()));
      line.children.push_back(std::move(child));
    }
  }

  LineS ReadFeature(const DbFeatureC& feature) {
    LineS line{feature.GetFeatureKind() >= DbFeatureC::FK_Area ? "area" : "line", Name(feature.GetName()), {}};
    if (feature.GetFeatureKind() != DbFeatureC::FK_Line && feature.GetFeatureKind() != DbFeatureC::FK_Area)
      line.Set("kind", std::to_string(feature.GetFeatureKind()));
    std::string points;
    const auto geometry = feature.GetGeometry();
    const auto add = [&](const GMP::Point3DC& vertex) {
      const DbTechnicalPointRefC point = m_job.Get<DbTechnicalPointC>(uint32_t(std::max(vertex.GetID(), 0)));
      const std::string name =
          point.IsNull() ? Number(vertex.GetY()) + ":" + Number(vertex.GetX()) : Name(point->GetPointId());
      points += (points.empty() ? "" : ",") + name;
    };
    if (const auto* curve = dynamic_cast<const GMP::PolycurveC*>(geometry.Get()); curve && !curve->IsEmpty()) {
      add(*curve->GetFromPoint());
      for (int i = 0; i < curve->GetSegmentCount(); ++i)
        if (Ptr<GMP::SegmentC> segment; curve->GetSegment(i, segment) >= 0) add(*segment->GetToPoint());
    }
    if (!points.empty()) line.Set("points", points);
    AddApplication(line, feature.GetApplication());
    AddRecords(line, feature);
    AddCodes(line, feature.GetCodeInstances());
    return line;
  }

  LineS ReadPoint(const DbAbstractPointC& point) {
    LineS line{"point", Name(point.GetPointId()), {}};
    auto positions = All(point.GetTechnicalPoints());
    std::stable_sort(positions.begin(), positions.end(),
                     [](const auto& a, const auto& b) { return a->GetCoordinateClass() < b->GetCoordinateClass(); });
    for (const DbTechnicalPointRefC& one : positions) line.children.push_back(ReadPosition(*one));
    AddCodes(line, point.GetCodeInstances());
    return line;
  }

  LineS ReadPosition(const DbTechnicalPointC& point) {
    const SDI::PositionC& position = point.GetPosition();
    const SDI::CrsC& crs = position.GetCRS();
    LineS line{"position", "", {}};
    line.Set("class", std::to_string(point.GetCoordinateClass()));
    if (position.GetNumOfDimensions() >= 2)
      line.Set("north", Number(position.GetOrd1())).Set("east", Number(position.GetOrd2()));
    if (position.GetOrd3() > SDI::NO_HEIGHT) line.Set("height", Number(position.GetOrd3()));
    if (!(crs == SDI::CrsC(3, 1, 2)))
      line.Set("crs",
               StrFormatA("%d,%d,%d", int(crs.GetSystemKind()), int(crs.GetDatumKind()), int(crs.GetHeightKind())));
    if (position.GetCoordinateSubClass()) line.Set("subclass", std::to_string(position.GetCoordinateSubClass()));
    if (point.GetStatus()) line.Set("status", std::to_string(point.GetStatus()));
    AddApplication(line, point.GetApplication());
    AddTime(line, point.GetTime());
    AddRecords(line, point);
    for (const DbTPSMeasurementRefC& measurement : All(SetC<DbTPSMeasurementC>(point, "t.tech_point=?1"))) {
      const SDI::TPSMeasDataC& data = measurement->GetMeasData();
      LineS& tps = line.children.emplace_back(LineS{"tps", "", {}});
      tps.Set("hz", Number(data.GetHzAngle()))
          .Set("v", Number(data.GetVAngle()))
          .Set("slope", Number(data.GetSlopeDist()));
      tps.Set("height", Number(data.GetReflectorHeight()));
      if (const auto setup = measurement->GetInstrumentSetup(); !setup.IsNull())
        tps.Set("setup", Name(setup->GetSetupData().GetStationId()));
    }
    return line;
  }

  LineS ReadSetup(const DbTPSInstrumentSetupC& setup) {
    const SDI::TPSSetupDataC& data = setup.GetSetupData();
    LineS line{"setup", Name(data.GetStationId()), {}};
    line.Set("method", std::to_string(data.GetSetupMethod())).Set("height", Number(data.GetInstrumentHeight()));
    line.Set("orientation", Number(data.GetHzOrientationCorr()));
    for (const DbApplicationRefC& application : All(SetC<DbApplicationC>(setup, "t.setup=?1")))
      AddApplication(line, application);
    AddTime(line, setup.GetTime());
    return line;
  }

  LineS ReadSystem(const DbTransformationSetC& system) {
    const CVT::CoordSystemDefC d = system.GetDefinition();
    LineS line{"system", Name(d.name), {}};
    line.Set("type", std::to_string(d.kind));
    if (d.ellipsoid)
      line.children.emplace_back(LineS{"ellipsoid", Name(d.ellipsoid->name), {}})
          .Set("a", Number(d.ellipsoid->a))
          .Set("f", Number(d.ellipsoid->f));
    const auto add = [](LineS& to, const char* word, const auto& part) {
      std::string values;
      for (const double v : part.values) values += (values.empty() ? "" : ",") + Number(v);
      return &to.children.emplace_back(LineS{word, Name(part.name), {}})
                  .Set("kind", std::to_string(part.kind))
                  .Set("values", values);
    };
    if (d.projection) add(line, "projection", *d.projection);
    for (const auto& [word, part] :
         {std::pair("datum", &d.datum), std::pair("projected", &d.projected), std::pair("local", &d.local)})
      if (*part) {
        LineS* child = add(line, word, **part);
        for (const auto& half : (*part)->parts) add(*child, "part", half);
      }
    return line;
  }

  DbDatabaseC& m_job;
  unsigned m_what;
};

// ---------------------------------------------------------------- lines into a job

class FillerC {
 public:
  explicit FillerC(DbDatabaseC& job) : m_job(job) {}

  void Fill(const LineS& root) {
    using MakeT = void (FillerC::*)(const LineS&);
    // what others refer to comes first, whatever the order of the lines
    const std::pair<const char*, MakeT> steps[] = {{"application", &FillerC::MakeApplication},
                                                   {"code", &FillerC::MakeCode},
                                                   {"setup", &FillerC::MakeSetup},
                                                   {"point", &FillerC::MakePoint},
                                                   {"line", &FillerC::MakeFeature},
                                                   {"area", &FillerC::MakeFeature},
                                                   {"system", &FillerC::MakeSystem}};
    for (const LineS& line : root.children)
      if (std::none_of(std::begin(steps), std::end(steps), [&](const auto& step) { return line.word == step.first; }))
        Refuse(line, "unknown record " + line.word);
    for (const auto& [word, make] : steps)
      for (const LineS& line : root.children)
        if (line.word == word) (this->*make)(line);
    for (const auto& later : m_later) later();
  }

 private:
  static StringC NameOf(const LineS& line) { return StringC::FromUtf8(Unquoted(line.name)); }
  static StringC TextOf(const LineS& line, const char* key) {
    const std::string* value = line.Find(key);
    return value ? StringC::FromUtf8(Unquoted(*value)) : StringC();
  }
  static double ToNumber(const LineS& line, const std::string& text) {
    double value;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), value);
    if (end.ec != std::errc() || end.ptr != text.data() + text.size()) Refuse(line, "no number: " + text);
    return value;
  }
  static double NumberOf(const LineS& line, const char* key, double otherwise = 0) {
    const std::string* value = line.Find(key);
    return value ? ToNumber(line, *value) : otherwise;
  }
  static std::vector<double> NumbersOf(const LineS& line, const char* key) {
    std::vector<double> numbers;
    if (const std::string* value = line.Find(key))
      for (const std::string& part : Split(*value, ',')) numbers.push_back(ToNumber(line, part));
    return numbers;
  }
  DbTechnicalPointRefC PointOf(const LineS& line, const std::string& name) {
    const DbTechnicalPointRefC point = m_job.FindTechnicalPoint(StringC::FromUtf8(Unquoted(name)), 0xFFFF, true);
    if (point.IsNull()) Refuse(line, "there is no point " + name);
    return point;
  }

  DbVariantC ValueOf(const LineS& line, const std::string& text) {
    using V = DbVariantC;
    if (text.empty() || text == "none") return V();
    if (text[0] == '"') return V(StringC::FromUtf8(Unquoted(text)));
    if (text == "true" || text == "false") return V(text == "true");
    if (text == "@") return V(DbTechnicalPointRefC());
    if (text[0] == '@') return V(PointOf(line, text.substr(1)));
    const double number = ToNumber(line, text);
    return text.find_first_of(".en") == std::string::npos ? V(V::VT_Long, long(number)) : V(V::VT_Real, number);
  }
  void TakeFields(const LineS& line, DbGenericResultC* record) {
    m_later.push_back(
        [this, &line, record = m_job.Get<DbGenericResultC>(record->GetUniqueId())] {  // they may name points
          for (const auto& [key, value] : line.values) record->SetField(key.c_str(), ValueOf(line, value));
        });
  }
  template <class T>
  void TakeRecords(const LineS& line, const RefC<T>& owner) {
    for (const LineS& child : line.children)
      if (child.word == "record") TakeFields(child, owner->GetGenericResult(NameOf(child).ToAscii().c_str(), true));
  }
  template <class T>
  void TakeApplication(const LineS& line, const RefC<T>& record) {
    const std::string* name = line.Find("app");
    if (!name) return;
    const auto found = m_applications.find(Unquoted(*name));
    if (found == m_applications.end()) Refuse(line, "there is no application " + *name);
    record->SetApplication(found->second);
  }

  void MakeApplication(const LineS& line) {
    DbApplicationC record(NameOf(line).c_str(), int(NumberOf(line, "kind", 1)), uint32_t(NumberOf(line, "type")));
    record.SetTime(NumberOf(line, "time"));
    const DbApplicationRefC application = m_job.Add(record);
    m_applications[Unquoted(line.name)] = application;
    for (const LineS& child : line.children) {
      if (child.word == "settings")
        TakeFields(child, application->GetSettings(true));
      else if (child.word == "results")
        TakeFields(child, application->GetResults(true));
      else if (child.word == "role") {
        const DbPointResultRefC result = m_job.Create<DbPointResultC>();
        result->SetRoleName(NameOf(child).ToAscii());
        result->SetSection(int(NumberOf(child, "section")));
        result->SetApplication(application);
        TakeRecords(child, result);
        if (const std::string* point = child.Find("point"))
          m_later.push_back([this, result, &child, point] { result->SetTechnicalPoint(PointOf(child, *point)); });
      } else
        Refuse(child, "unknown part " + child.word);
    }
  }

  // What the job has already follows the text.
  template <class T>
  RefC<T> Take(auto isIt) {
    const auto known = All(ExtentC<T>(m_job));
    const auto found = std::ranges::find_if(known, isIt);
    return found == known.end() ? m_job.Create<T>() : *found;
  }

  static void CheckKeys(const LineS& line, const std::set<std::string>& known) {
    if (line.name.empty()) Refuse(line, "a name is missing");
    for (const auto& [key, value] : line.values)
      if (!known.contains(key)) Refuse(line, "unknown word: " + key);
  }
  static bool IsTrue(const LineS& line, const char* key) {
    const StringC value = TextOf(line, key);
    if (!value.IsEmpty() && value != L"true" && value != L"false")
      Refuse(line, "neither true nor false: " + value.ToUtf8());
    return value == L"true";
  }

  void MakeCode(const LineS& line) {
    CheckKeys(line, {"kind", "area", "text", "group"});
    const int kind = int(std::clamp(NumberOf(line, "kind", 3), 0.0, 9.0));
    if (kind < DbCodeDescriptorC::CK_Free || kind > DbCodeDescriptorC::CK_Line) Refuse(line, "unknown kind");
    const auto isKnown = [&](const auto& one) { return one->GetCodeKind() == kind && one->GetName() == NameOf(line); };
    const DbCodeDescriptorRefC code = Take<DbCodeDescriptorC>(isKnown);
    code->SetName(NameOf(line));
    code->SetCodeKind(kind);
    code->SetDescription(TextOf(line, "text"));
    code->SetLineWork(IsTrue(line, "area") ? DbCodeDescriptorC::LW_Area : DbCodeDescriptorC::LW_None);
    m_codes[Unquoted(line.name)] = code;
    if (const StringC name = TextOf(line, "group"); !name.IsEmpty()) {
      const auto group = Take<DbCodeGroupC>([&](const auto& one) { return one->GetName() == name; });
      group->SetName(name);
      code->SetCodeGroup(group);
    }
    const auto formers = All(code->GetAttributeDescriptors());
    for (const LineS& child : line.children) {
      if (child.word != "attribute") Refuse(child, "no attribute: " + child.word);
      if (!child.children.empty()) Refuse(child.children.front(), "too far in");
      CheckKeys(child, {"default", "mandatory", "choices"});
      const auto attribute = m_job.Create<DbCodeAttributeDescriptorC>();
      // In the order of the text, which rules depend on. Pages that are open hold the former one.
      for (const auto& former : All(code->GetAttributeDescriptors())) {
        if (former->GetName() != NameOf(child)) continue;
        if (former->GetDefaultValue().IsEmpty()) attribute->SetValueType(former->GetValueType());
        Replace(former, attribute);
      }
      attribute->SetCodeDescriptor(code);
      attribute->SetName(NameOf(child));
      if (const std::string* value = child.Find("default")) attribute->SetDefaultValue(ValueOf(child, *value));
      if (IsTrue(child, "mandatory")) attribute->SetStatus(DbCodeAttributeDescriptorC::CAS_Mandatory);
      std::istringstream choices(TextOf(child, "choices").ToUtf8());
      for (std::string text; std::getline(choices, text, ',');) {
        StringC choice = StringC::FromUtf8(text);
        choice.Trim();
        if (choice.IsEmpty()) continue;
        long whole;
        double real;
        const bool isWhole = attribute->GetValueType() == DbVariantC::VT_Long;
        if (!(isWhole ? choice.ToLong(whole) : choice.ToDouble(real))) {
          attribute->SetValueType(DbVariantC::VT_WString);
          if (!attribute->GetDefaultValue().IsEmpty())  // its type counts
            attribute->SetDefaultValue(TextOf(child, "default"));
        }
        attribute->AddChoice(choice);
      }
    }
    // One that the text has no more stays behind them, for the points that have a value of it.
    for (const auto& former : formers) {
      if (former->GetCodeDescriptor().IsNull()) continue;
      DbCodeAttributeDescriptorC last(*former);
      last.SetStatus(0, DbCodeAttributeDescriptorC::CAS_Mandatory);
      Replace(former, m_job.Add(last));
    }
  }
  static void Replace(const DbCodeAttributeDescriptorRefC& former, const DbCodeAttributeDescriptorRefC& attribute) {
    for (const auto& value : All(SetC<DbCodeAttributeInstanceC>(*former, "t.attribute=?1")))
      value->SetDescriptor(attribute);
    former->SetCodeDescriptor({});
  }

  template <class T>
  void TakeCodes(const LineS& line, const RefC<T>& owner) {
    for (const LineS& child : line.children) {
      if (child.word != "code") continue;
      const auto found = m_codes.find(Unquoted(child.name));
      if (found == m_codes.end()) Refuse(child, "there is no code " + child.name);
      const DbCodeInstanceRefC instance = m_job.Add(DbCodeInstanceC(found->second));
      instance->SetOwner(owner);
      for (const auto& value : All(*instance->GetAttributeInstances()))
        if (const std::string* text = child.Find(Name(value->GetDescriptor()->GetName())))
          value->SetValue(ValueOf(child, *text));
    }
  }

  void MakeSetup(const LineS& line) {
    const DbTPSInstrumentSetupRefC setup = m_job.Create<DbTPSInstrumentSetupC>();
    SDI::TPSSetupDataC data;
    data.SetStationId(NameOf(line));
    data.SetSetupMethod(int(NumberOf(line, "method")));
    data.SetInstrumentHeight(float(NumberOf(line, "height")));
    data.SetHzOrientationCorr(NumberOf(line, "orientation"));
    setup->SetSetupData(data);
    setup->SetTime(NumberOf(line, "time"));
    m_setups[Unquoted(line.name)] = setup;
    if (const std::string* name = line.Find("app"); name && m_applications.count(Unquoted(*name)))
      m_applications[Unquoted(*name)]->SetInstrumentSetup(setup);
    m_later.push_back([this, setup, &line] { setup->SetStationPoint(m_job.FindTechnicalPoint(NameOf(line), 0xFFFF)); });
  }

  void MakePoint(const LineS& line) {
    const DbAbstractPointRefC point = m_job.Create<DbAbstractPointC>();
    point->SetPointId(NameOf(line));
    for (const LineS& child : line.children)
      if (child.word == "position") MakePosition(child, point);
    TakeCodes(line, point);
  }

  void MakePosition(const LineS& line, const DbAbstractPointRefC& point) {
    const DbTechnicalPointRefC record = m_job.Create<DbTechnicalPointC>();
    SDI::PositionC position;
    const bool hasPlan = line.Find("north") && line.Find("east");
    position.GetCRS() = hasPlan ? SDI::CrsC(3, 1, 2) : SDI::CrsC(4, 1, 2);
    if (const std::vector<double> crs = NumbersOf(line, "crs"); crs.size() == 3)
      position.GetCRS() = SDI::CrsC(int(crs[0]), int(crs[1]), int(crs[2]));
    position.SetCoordinates(
        {NumberOf(line, "north"), NumberOf(line, "east"), NumberOf(line, "height", SDI::NO_HEIGHT)});
    position.SetCoordinateClass(int(NumberOf(line, "class", SDI::PositionC::CC_Control)));
    position.SetCoordinateSubClass(int(NumberOf(line, "subclass")));
    record->SetPosition(position);
    record->SetAbstractPoint(point);
    record->SetStatus(unsigned(NumberOf(line, "status")));
    record->SetTime(NumberOf(line, "time"));
    TakeApplication(line, record);
    TakeRecords(line, record);
    for (const LineS& child : line.children)
      if (child.word == "tps") {
        const DbTPSMeasurementRefC measurement = m_job.Create<DbTPSMeasurementC>();
        SDI::TPSMeasDataC data;
        data.SetHzAngle(NumberOf(child, "hz"));
        data.SetVAngle(NumberOf(child, "v"));
        data.SetSlopeDist(NumberOf(child, "slope"));
        data.SetReflectorHeight(float(NumberOf(child, "height")));
        data.SetEDMKind(SDI::TPSMeasDataC::EK_IR);
        data.SetValidFlags(SDI::TPSMeasDataC::V_HzAngle | SDI::TPSMeasDataC::V_VAngle | SDI::TPSMeasDataC::V_SlopeDist);
        measurement->SetMeasData(data);
        measurement->SetResultTechPoint(record);
        if (const std::string* setup = child.Find("setup"); setup && m_setups.count(Unquoted(*setup)))
          measurement->SetInstrumentSetup(m_setups[Unquoted(*setup)]);
      }
  }

  void MakeFeature(const LineS& line) {
    const bool isArea = line.word == "area";
    const DbFeatureRefC feature = m_job.Create<DbFeatureC>();
    feature->SetName(NameOf(line));
    feature->SetFeatureKind(int(NumberOf(line, "kind", isArea ? DbFeatureC::FK_Area : DbFeatureC::FK_Line)));
    std::vector<GMP::Point3DC> vertices;
    for (const std::string& name :
         line.Find("points") ? Split(*line.Find("points"), ',') : std::vector<std::string>()) {
      const DbTechnicalPointRefC point = PointOf(line, name);
      GMP::Point3DC vertex = GMP::ToPoint(point->GetPosition());
      vertex.SetID(int(point.GetUniqueId()));
      vertices.push_back(vertex);
    }
    const Ptr<GMP::Polyline2DC> geometry(isArea ? new GMP::Area2DC : new GMP::Polyline2DC);
    for (size_t i = 1; i < vertices.size(); ++i) geometry->AddSegment(GMP::LineC(vertices[i - 1], vertices[i]));
    if (vertices.size() > 1) feature->SetGeometry(geometry);
    TakeApplication(line, feature);
    TakeRecords(line, feature);
    TakeCodes(line, feature);
  }

  void MakeSystem(const LineS& line) {
    CVT::CoordSystemDefC d{};
    d.name = NameOf(line).str();
    d.kind = CVT::CoordSystemDefC::KindT(int(NumberOf(line, "type", 1)));
    const auto read = [](const LineS& from, auto part) {
      part.name = NameOf(from).str();
      part.kind = int(NumberOf(from, "kind"));
      part.values = NumbersOf(from, "values");
      return part;
    };
    for (const LineS& child : line.children) {
      if (child.word == "ellipsoid")
        d.ellipsoid = {NameOf(child).str(), NumberOf(child, "a"), NumberOf(child, "f")};
      else if (child.word == "projection")
        d.projection = read(child, CVT::ProjectionC());
      else if (child.word == "datum" || child.word == "projected" || child.word == "local") {
        CVT::TransformationC part = read(child, CVT::TransformationC());
        for (const LineS& half : child.children) part.parts.push_back(read(half, CVT::TransformationC()));
        (child.word == "datum" ? d.datum : child.word == "projected" ? d.projected : d.local) = part;
      } else
        Refuse(child, "unknown part " + child.word);
    }
    m_job.Create<DbTransformationSetC>()->SetDefinition(d);
  }

  DbDatabaseC& m_job;
  std::map<std::string, DbApplicationRefC> m_applications;
  std::map<std::string, DbCodeDescriptorRefC> m_codes;
  std::map<std::string, DbTPSInstrumentSetupRefC> m_setups;
  std::vector<std::function<void()>> m_later;
};
}

void DumpJob(DbDatabaseC& job, std::ostream& out, unsigned what) {
  for (const LineS& line : DumperC(job, what).Read().children) Print(out, line, 0);
}

void FillJob(DbDatabaseC& job, std::istream& in, unsigned what) {
  const LineS root = Parse(in);
  if (what == DJ_Codes && root.children.empty()) throw DbErrorC(DbErrorC::EC_Constraint, "There is no code in it.");
  for (const LineS& line : root.children)
    if (what == DJ_Codes && line.word != "code") Refuse(line, "no code: " + line.word);
  DbTransactionC guard(&job);
  guard.Begin();
  FillerC(job).Fill(root);
  guard.Commit();
}

StringC GetJobValue(DbDatabaseC& job, const std::string& path) {
  const LineS root = DumperC(job, DJ_All | DJ_Times).Read();
  const LineS* line = &root;
  std::vector<std::string> steps = Split(path, '/');
  for (size_t i = 0; i < steps.size(); ++i) {
    const std::string& step = steps[i];
    if (i + 1 == steps.size())
      if (const std::string* value = line->Find(step)) return StringC::FromUtf8(Unquoted(*value));
    const size_t equals = step.find('=');
    const std::string next = i + 1 < steps.size() ? steps[i + 1] : "";
    const LineS* found = nullptr;
    bool isNamed = false;
    for (const LineS& child : line->children) {
      const std::string* value = equals == std::string::npos ? nullptr : child.Find(step.substr(0, equals));
      if (found || (value ? *value != step.substr(equals + 1) : child.word != step)) continue;
      isNamed = !value && !child.name.empty();
      if (!isNamed || Unquoted(child.name) == next) found = &child;
    }
    if (!found) return StringC();
    if (isNamed) ++i;
    line = found;
  }
  return StringC();
}
}

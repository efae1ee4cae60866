#pragma once
#include "base/Xml.h"
#include "files/Plan.h"

namespace RCL {
constexpr double ROUNDING = 5e-3;  // ends in a file meet as well as its decimals allow

// What all LandXML files have in common: elements, units, points and the geometry of lines.
class LandXmlFileC {
 public:
  using ElementT = Ptr<XML::XMLDocObjectC>;
  explicit LandXmlFileC(const std::filesystem::path& path)
      : m_reader(StringC::FromPath(path)), m_unit(FindUnit(path)) {}
  virtual ~LandXmlFileC() = default;

 protected:
  ElementT Open();  // the root of the file, once its points are read

  using TakeT = std::function<void(const ElementT&)>;
  void ForEach(const ElementT& parent, const TakeT&);  // child
  // What a way of tags leads to: {"Profile", "ProfAlign"}
  void ForEach(const ElementT& parent, const std::vector<std::string_view>& way, const TakeT&);
  static std::string GetAttribute(const ElementT&, const char* name);
  static StringC GetName(const ElementT&, const wchar_t* otherwise);
  // In metres
  double GetLength(const ElementT&, const char* name, double missing) const;
  std::vector<double> GetNumbers(const ElementT&, size_t least) const;  // between an element's tags

  // What makes a file large is kept as numbers while it is read: `take` adds each element of that tag to the list of
  // the element around it, and GetList gives that.
  template <class T>
  void Collect(const char* tag, const std::function<void(const ElementT&, std::vector<T>&)>& take) {
    m_reader.TakeEach(tag, [take](const ElementT& element, std::any& kept) {
      ListS<T>& list = In<T>(kept);
      try {
        take(element, list.all);
      } catch (const BadFileS& bad) {
        if (list.fault.empty()) list.fault = bad.reason;
      }
    });
  }
  template <class T>
  std::vector<T>& GetList(const ElementT& around) {
    ListS<T>& list = In<T>(m_reader.GetKept(*around));
    if (!list.fault.empty()) throw BadFileS{list.fault};
    return list.all;
  }

  struct CgPointS {
    StringC name, code;
    int length;          // of the point's own name in it: "name@number" is a further position
    int rank;            // the position that counts comes first, as in a job
    GMP::VertexC place;  // empty: the file has none
  };

  void ReadGeometry(const ElementT& geometry, PlanS::LineS&);
  // An end of a line's element. Point: the name of the one that it stands on, or empty
  virtual GMP::Point3DC MakeEnd(const GMP::Point3DC& place, const std::string&) const { return place; }

  XML::ReaderC m_reader;
  std::string m_leftOut;  // why the present line can't be taken

 private:
  template <class T>
  struct ListS {
    std::vector<T> all;
    std::string fault;  // the first one: told if the list is used
  };
  template <class T>
  static ListS<T>& In(std::any& kept) {
    if (!kept.has_value()) kept.emplace<ListS<T>>();
    if (auto* list = std::any_cast<ListS<T>>(&kept)) return *list;
    throw BadFileS{"An element holds lists of two kinds"};
  }

  static double FindUnit(const std::filesystem::path&);
  void TakePoint(const ElementT&, std::vector<CgPointS>&) const;
  void ReadPoints(const ElementT&);
  GMP::Point3DC ReadPoint(const ElementT&) const;
  std::vector<GMP::Point3DC> ReadList(const ElementT&, size_t size) const;
  Ptr<GMP::SegmentC> MakeSegment(const ElementT&, const GMP::Point3DC& from, const GMP::Point3DC& to,
                                 const GMP::Point3DC& centre, const std::vector<GMP::Point3DC>& inner);
  Ptr<GMP::SegmentC> MakeSpiral(const ElementT&, const GMP::Point3DC& from, const GMP::Point3DC& to, bool isClockwise);

  const double m_unit;  // metres
  std::map<std::string, GMP::Point3DC> m_points;
  std::set<std::string> m_ambiguous;  // names of points at several places: a line's own coordinates tell which is meant
};
}

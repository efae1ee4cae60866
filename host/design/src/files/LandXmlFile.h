#pragma once
#include "base/Xml.h"
#include "files/Plan.h"

namespace RCL {
constexpr double SHORTEST = 1e-3;  // metres: what is below is joined to its neighbour
constexpr double ROUNDING = 5e-3;  // ends in a file meet as well as its decimals allow

inline double GetSpan(const GMP::Point3DC& a, const GMP::Point3DC& b) {  // in plan
  return std::hypot(a.GetX() - b.GetX(), a.GetY() - b.GetY());
}

struct BadFileS {
  std::string reason;
};

// What all LandXML files have in common: elements, units, points and the geometry of lines.
class LandXmlFileC {
 public:
  using ElementT = Ptr<XML::XMLDocObjectC>;
  explicit LandXmlFileC(const std::filesystem::path& path) : m_reader(StringC::FromPath(path)) {}
  virtual ~LandXmlFileC() = default;

 protected:
  ElementT Open();  // the root of the file, once its units and points are read

  void ForEach(const ElementT& parent, const std::function<void(const ElementT&)>& take);
  static std::string GetAttribute(const ElementT&, const char* name);
  static StringC GetName(const ElementT&, const wchar_t* otherwise);
  static double GetPlainLength(const ElementT&, const char* name, double missing);
  double GetLength(const ElementT&, const char* name, double missing) const;  // in metres, as `missing`
  // Numbers between an element's tags, as they stand
  static std::vector<double> GetPlainNumbers(const ElementT&, size_t least);
  double InMetres(double number, std::string_view tag) const;
  std::vector<double> GetNumbers(const ElementT&, size_t least) const;  // in metres

  // What makes a file large is kept as numbers while it is read, since its units may stand behind it
  template <class T>
  static T& In(std::any& kept) {
    if (!kept.has_value()) kept.emplace<T>();
    if (T* list = std::any_cast<T>(&kept)) return *list;
    throw BadFileS{"An element holds lists of two kinds"};
  }
  template <class T>
  T Release(const ElementT& list) {
    std::any& kept = m_reader.GetKept(*list);
    T all = std::move(In<T>(kept));
    kept.reset();
    return all;
  }

  struct CgPointsS {
    struct PointS {
      StringC name, code;
      int length;  // of the point's own name in it: "name@number" is a further position
      int rank;    // the position that counts comes first, as in a job
      std::array<double, 3> place;
      int numbers;  // of the place; 0: none
    };
    std::vector<PointS> all;
    int nameless = 0;
    std::string fault;
  };
  GMP::Point3DC GetPlace(const CgPointsS::PointS&) const;

  void ReadGeometry(const ElementT& geometry, PlanS::LineS&);
  // An end of a line's element. Point: the name of the one that it stands on, or empty
  virtual GMP::Point3DC MakeEnd(const GMP::Point3DC& place, const std::string&) const { return place; }

  XML::ReaderC m_reader;
  double m_unit = 0;      // metres
  std::string m_leftOut;  // why the present line can't be taken

 private:
  static void TakePoint(const ElementT&, CgPointsS&);
  void ReadUnits(const ElementT&);
  void ReadPoints(const ElementT&);
  GMP::Point3DC ReadPoint(const ElementT&) const;
  std::vector<GMP::Point3DC> ReadList(const ElementT&, size_t size) const;
  Ptr<GMP::SegmentC> MakeSegment(const ElementT&, const GMP::Point3DC& from, const GMP::Point3DC& to,
                                 const GMP::Point3DC& centre, const std::vector<GMP::Point3DC>& inner);
  Ptr<GMP::SegmentC> MakeSpiral(const ElementT&, const GMP::Point3DC& from, const GMP::Point3DC& to, bool isClockwise);

  std::map<std::string, GMP::Point3DC> m_points;
  std::set<std::string> m_ambiguous;  // names of points at several places: a line's own coordinates tell which is meant
};
}

#pragma once
#include <fstream>

#include "geometry/Cvt.h"

struct PlaceT {
  double north, east, height;
};

// A survey file as the office reads it: coordinates in the grid of the job from nothing but the measurements.
class SurveyFileC {
 public:
  std::vector<std::vector<std::string>> records;  // type and fields
  std::map<std::string, PlaceT> points;

  // `known`: control points that stations may stand on
  SurveyFileC(const std::filesystem::path& path, const CVT::CoordSystemDefC& system,
              std::map<std::string, PlaceT> known = {})
      : points(std::move(known)) {
    m_converter.SetDefinition(system);
    std::ifstream file(path, std::ios::binary);
    for (std::string line; std::getline(file, line);) {
      if (!line.ends_with("|\r")) throw std::runtime_error("no record: " + line);
      std::istringstream fields(line.substr(0, line.size() - 1));
      records.emplace_back();
      for (std::string field; std::getline(fields, field, '|');) records.back().push_back(field);
      Read(records.back());
    }
  }
  std::string GetTypes() const {  // of the records in their order
    std::string types;
    for (const auto& record : records) types += record[0];
    return types;
  }
  const std::vector<std::string>& Find(const std::string& type, const std::string& name) const {
    for (const auto& record : records)
      if (record[0] == type && record.at(1) == name) return record;
    throw std::runtime_error("no record " + type + " of " + name);
  }

 private:
  using RecordT = std::vector<std::string>;
  using VectorT = std::array<double, 3>;
  static VectorT ToVector(const std::string& text) {
    VectorT v{};
    if (std::sscanf(text.c_str(), "%lf,%lf,%lf", &v[0], &v[1], &v[2]) != 3) throw std::runtime_error(text);
    return v;
  }
  static double Gon(const std::string& text) { return std::stod(text) * std::numbers::pi / 200; }
  static bool IsVector(const std::string& text) { return text.find(',') != std::string::npos; }
  PlaceT FromCartesian(const VectorT& v) const {
    SDI::PositionC position;
    position.SetCoordinates({v[0], v[1], v[2]});
    position.GetCRS() = SDI::CrsC(1, 0, 1);
    m_converter.ToLocalGrid(position);
    return {position.GetOrd1(), position.GetOrd2(), position.GetOrd3()};
  }

  void Read(const RecordT& r) {
    if (r[0] == "1" && IsVector(r.at(2))) {
      m_reference = ToVector(r[2]);
      points[r[1]] = FromCartesian(m_reference);
    } else if (r[0] == "1") {
      m_station = points.at(r[1]);
      m_station.height += std::stod(r.at(2));
    } else if (r[0] == "2" && IsVector(r.at(2))) {
      const VectorT v = ToVector(r[2]);
      points[r[1]] = FromCartesian({m_reference[0] + v[0], m_reference[1] + v[1], m_reference[2] + v[2]});
    } else if (r[0] == "2") {
      const double hz = Gon(r.at(2)), vt = Gon(r.at(3)), slope = std::stod(r.at(4)), flat = slope * std::sin(vt);
      if (slope == 0) return;  // a direction alone
      points[r[1]] = {m_station.north + flat * std::cos(hz), m_station.east + flat * std::sin(hz),
                      m_station.height + slope * std::cos(vt) - std::stod(r.at(5))};
    } else if (r[0] == "4" && r.size() == 5) {
      m_alignment = r;
    } else if (r[0] == "5" && r.size() == 5) {
      ReadOffset(r[1], std::stod(r[2]), std::stod(r[3]));
    } else if (r[0] == "4") {
      m_staff = points.at(r.at(1)).height + std::stod(r.at(2));
    } else if (r[0] == "5") {
      points.at(r.at(1)).height = m_staff - std::stod(r.at(2));
    }
  }
  void ReadOffset(const std::string& name, double along, double across) {
    const double side = std::stod(m_alignment[3]);
    if (side != 0) {  // the first of two distances
      m_first = {m_alignment[1], along, side};
      return;
    }
    const bool isSecond = m_alignment[2] == name;
    const PlaceT a = points.at(isSecond ? m_first.from : m_alignment[1]), b = points.at(m_alignment[isSecond ? 1 : 2]);
    const double length = std::hypot(b.north - a.north, b.east - a.east);
    const double north = (b.north - a.north) / length, east = (b.east - a.east) / length;
    if (isSecond) {
      const double distance = along;
      along = (m_first.distance * m_first.distance - distance * distance + length * length) / (2 * length);
      across = std::copysign(std::sqrt(m_first.distance * m_first.distance - along * along), m_first.side);
    }
    points[name] = {a.north + along * north - across * east, a.east + along * east + across * north, 0};
  }

  CVT::ConverterC m_converter;
  VectorT m_reference{};
  PlaceT m_station{};
  RecordT m_alignment;
  struct {
    std::string from;
    double distance, side;
  } m_first{};
  double m_staff = 0;
};

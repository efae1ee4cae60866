#pragma once
#include "PRE_Config.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "records/Tps.h"

namespace PRE {
struct BaselineT {
  std::array<double, 3> vector;      // metres, earth-centred axes
  std::array<double, 6> covariance;  // xx, xy, xz, yy, yz, zz
};

// The survey file: a record a line, its type and its fields each closed by "|", ended by CR LF, in Windows-1252. Metres
// and gon. What would end a field or a record within a text becomes a blank. Every operation throws IO::IOException
// when the file cannot take the record.
class ParcelWriterC {
 public:
  explicit ParcelWriterC(const std::filesystem::path&);  // makes the file
  void Close();
  void WriteSurveyHeader(const SurveyInfo&, const JobInfo&, double today);

  struct PointT {
    StringC name, code;
  };
  void WriteTpsStation(const PointT&, float instrumentHeight);
  // A reading is a bearing in the grid already: the orientation of its station is in it.
  void WriteTpsObservation(const PointT&, const SDI::TPSMeasDataC&);

  void WriteGpsStation(const PointT&, const SDI::PositionC& cartesian, double pdop, float antennaHeight, double from,
                       double to);
  void WriteGpsBaseline(const PointT&, const BaselineT&, double pdop, float antennaHeight);

  // The chainage counts from a towards b, the offset to the right of that line.
  void WriteChainageOffset(const PointT& a, const PointT& b, const PointT& hidden, double chainage, double offset);
  // The sign of the angle in radians tells the side: positive to the right of the line from a to b.
  void WriteDoubleDistance(const PointT& a, const PointT& b, const PointT& hidden, double distanceA, double distanceB,
                           double angle);
  // Staff readings: the lower one belongs to the higher point.
  void WriteLevelling(const PointT& reference, const PointT& hidden, double reading);

 private:
  class RecordC;
  void WriteAlignment(const PointT& a, const PointT& b, double angle);
  void WriteOffset(const PointT&, double along, double across);
  IO::StreamWriterC m_file;
};
}

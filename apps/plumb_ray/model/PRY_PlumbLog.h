#pragma once
#include "app/Controls.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/math/GMPEx_Point.h"
#include "records/Tps.h"

namespace PRY {
struct PrismCalcResult {
  bool valid = false;
  SDI::TPSMeasDataC measurement;
  GMPEx::Point place;
  double deltaX = 0, deltaY = 0, deltaZ = 0;  // prism minus reference, metres; deltaZ undefined without a height
};

// One row of the log: angles in gon, day/month/year and the time to a tenth of a second, no line end.
StringC FormatLogLine(const StringC& station, const StringC& pointId, const PrismCalcResult&, double tiltingAxisError);

// Where the rows go. The port stays open between two rows, the file does not: somebody may fetch it during a run. Each
// operation is false when the row did not get there.
class PlumbLogC {
 public:
  bool WriteLine(const StringC& folder, const StringC& name, const StringC& line);  // a name without extension: .log
  bool SendLine(int port, const StringC& line);                                     // ABL::ApplRemoteInterfaceC's
  void Close();                                                                     // the port, until the next row
  void Stop();  // no more rows in the file as long as this object lives
  bool IsStopped() const { return m_stopped; }

 private:
  std::unique_ptr<ABL::ApplRemoteInterfaceC> m_device;
  int m_port = 0;
  bool m_stopped = false;
};
}

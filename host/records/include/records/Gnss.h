#pragma once
#include "base/Std.h"
#include "records/Position.h"

namespace SDI {
class GPSMeasDataC {  // What a GNSS point carries beside its position; also the receiver's current epoch
 public:
  double GetTime() const;  int GetSolutionType() const;                   // as in PositionC
  void SetTime(double);  void SetSolutionType(int);
  struct DopsT { double hdop, gdop, pdop, vdop, tdop; };
  bool GetDOPs(DopsT&) const;                  // false when absent
  void SetDOPs(const DopsT&);
  bool GetSatInfo(unsigned& available, unsigned& used) const;             // totals
  enum SystemT { GPS, GLONASS, Galileo };
  bool GetSatInfo(SystemT, uint8_t& available, uint8_t& used) const;      // false when the system is absent
  bool GetAntennaHeight(double&) const;
  void SetAntennaHeight(double);
  double GetStartEpoch() const, GetObservationSpan() const;  unsigned GetEpochCount() const;  bool HasEpochCount() const;
  void SetStartEpoch(double);  void SetObservationSpan(double);  void SetEpochCount(unsigned);
  unsigned GetReferenceCount() const;          // reference-station handles; apps use handle 0
  void SetReferenceCount(unsigned);
  bool GetReference(unsigned i, uint16_t& refId, uint32_t& recordId) const;
  bool IsNetworkRtk() const;  int GetCorrectionKind() const;  StringC GetCorrectionText() const;
  void SetCorrectionKind(int);  void SetCorrectionText(const StringC&);
  struct RtkInfoT { int networkType /* 0 none, 1 VRS, 2 FKP, 4 "q-SUM", 5 MAC */, dataFormat /* 0..9 */, port, stationsUsed, positionsUsed;
                    StringC ipAddress, mountPoint, gpuid;  bool insideNetwork; };
  const RtkInfoT* GetRtkInfo() const;          // null unless measured in RTK
  void SetRtkInfo(const RtkInfoT*);
};

struct AntennaC { StringC name;  float reading = 0, typeOffset = 0;  double GetHeight() const; };   // height above the mark = reading + offset of the type
}

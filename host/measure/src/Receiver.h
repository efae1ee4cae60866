#pragma once
#include "Scene.h"
#include "job/Database.h"
#include "records/Gnss.h"

namespace GBL {
// Fixed phase solutions alone are good to the centimetre.
inline bool IsFixed(const SDI::GPSMeasDataC& epoch) {
  return epoch.GetSolutionType() == 4 || epoch.GetSolutionType() == 11;
}

// The one simulated GNSS receiver: an epoch each second while somebody uses it.
class ReceiverC {
 public:
  static ReceiverC& Instance();
  void Reset();
  void Use(bool on);  // counted

  struct EpochS {
    uint16_t number = 0;      // 0: none yet
    SDI::PositionC position;  // WGS84 geodetic, reduced to the mark by the antenna height in force
    SDI::GPSMeasDataC data;
    SDI::AntennaC antenna;
    SDI::PositionC antennaPosition;
  };
  const EpochS& GetEpoch() const { return m_epoch; }
  OBS::SubjectC& GetSubject() { return m_subject; }  // (number of the epoch, 0)

  struct SatelliteS {
    double azimuth = 0, elevation = 0;
    bool used = false;
  };
  std::vector<SatelliteS> GetSatellites() const;  // in the sky at this moment

  struct PulseS {
    int channel = 0;
    double time = 0;  // UTC, days
    SDI::PositionC position;
  };
  void Pulse(int channel);
  const std::vector<PulseS>& GetPulses() const { return m_pulses; }  // those that came with the last epoch

  SDI::AntennaC& Antenna();
  void StoreAntenna();
  bool IsCorrected() const { return m_corrected; }  // the real-time correction link
  void SetCorrected(bool);

  // Names the reference station of a measurement in the job, which gets a record of it with the first such point.
  // Inside the transaction of the point, which keeps its id for itself.
  void StoreReference(ODM::DbDatabaseC&, SDI::GPSMeasDataC&, const StringC& pointId, double time) const;

 private:
  ReceiverC();
  void OnSecond(int, int);
  void TakeCorrections(SDI::GPSMeasDataC&, const CVT::ConverterC&);

  struct ReferenceS {
    SDI::PositionC position;  // WGS84 geodetic, of the mark
    double antennaHeight = 0;
  };
  std::map<int, ReferenceS> m_references;  // heard so far, by their numbers
  std::optional<SIM::PlaceC> m_nearStation;

  EpochS m_epoch;
  SDI::AntennaC m_antenna;
  bool m_loaded = false, m_corrected = true;
  int m_users = 0;
  std::vector<PulseS> m_waiting, m_pulses;
  double m_lastUtc = 0;
  OBS::SubjectC m_subject;
  BSS::TimerC m_timer;
  OBS::ObserverC m_onSecond;
};
}

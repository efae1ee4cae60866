#pragma once
#include "QRB_Config.h"
#include "job/KeptPoint.h"

namespace QRB {
enum MeasStatusT { MS_Mic1, MS_Mic2, MS_Mic3, MS_Met, MS_Count };  // in the order of measuring
inline constexpr std::array POINT_IDS{L"MIC1", L"MIC2", L"MIC3", L"MET"};

struct MeasuredPointC {  // NaN: unknown
  SDI::PositionC position;
  double quality = NAN;                                               // 3D, metres
  double azimuth = NAN, slopeDistance = NAN, heightDifference = NAN;  // from MIC1; radians, metres
};
struct CoronaModelDataC {
  std::array<MeasuredPointC, MS_Count> points;
  double internalAngle = NAN;  // at MIC1, between MIC2 and MIC3
};

class CoronaModelC : public GUI::ModelC {  // tells its observers each new status
 public:
  enum class VerdictT { Accepted, Again, AgainFromMic2 };
  CoronaModelC();
  ~CoronaModelC() override;

  ConfigModelC& GetConfigModel() const { return *m_config; }
  const CoronaModelDataC& GetData() const { return m_data; }
  void Reset();

  MeasStatusT GetMeasStatus() const { return m_status; }  // the point that is measured next
  bool NextMeasStatus();                                  // false: the array is complete
  bool PrevMeasStatus();
  bool IsComplete() const { return FindNext(MS_Count) == MS_Count; }
  bool HasPoints() const;

  // Tests the position against the tolerance, computes how it lies to MIC1 and tests the angle. Asks and tells the
  // user.
  VerdictT HandleMeasuredPoint(const SDI::PositionC&);
  void TakeMeasuredPoint(const ODM::DbTechnicalPointRefC&);  // the one that was accepted last is in the job now
  void ReadPoints();                                         // as they lie in the job by now
  void MeasureMissing();                                     // one that was deleted there is the next

  const StringC& GetDefaultCoordSystem() const { return m_coordSystem; }
  void SetDefaultCoordSystem(const StringC& name) { m_coordSystem = name; }

 private:
  bool IsQualityAccepted(double quality) const;
  MeasStatusT FindNext(MeasStatusT reached) const;
  void SetStatus(MeasStatusT);

  Ptr<ConfigModelC> m_config;
  CoronaModelDataC m_data;
  std::array<ODM::KeptPointC, MS_Count> m_points;
  MeasStatusT m_status = MS_Mic1, m_reached = MS_Mic1;  // all before m_reached were measured
  StringC m_coordSystem;
};
}

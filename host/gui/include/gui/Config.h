#pragma once
#include "base/Obs.h"
#include "base/Std.h"

namespace GUI {
// how the user wants to see values. Each setter stores, redraws the numeric inputs, then the subject notifies
// (116, 0)
class ConfigC {
 public:
  static ConfigC* Instance();
  int GetDistanceUnit() const;  // 0..21                                                           start 0
  void SetDistanceUnit(int);
  int GetDecimalPlacesDistance() const;  // 3
  void SetDecimalPlacesDistance(int);
  int GetInchFraction() const;  // denominator 2, 4 ... 64; 0 = decimal inches                           0
  void SetInchFraction(int);
  int GetAngleUnit() const;  // 0 gon, 1 degree-minute-second, 2 decimal degree, 3 mil 6400, 4 mil 6000   0
  void SetAngleUnit(int);
  int GetDecimalPlacesAngle() const;  // 4
  void SetDecimalPlacesAngle(int);
  int GetDirectionFormat() const;  // 0 azimuth from north, 3 and 4 quadrant bearing                        0
  void SetDirectionFormat(int);
  int GetVerticalFormat() const;  // 0 zenith angle, 1 elevation angle, 2 percent                          0
  void SetVerticalFormat(int);
  int GetCoordinateOrder() const;  // 0 easting first, 1 northing first                                     0
  void SetCoordinateOrder(int);
  // only written into reports
  bool GetFlipEasting() const;
  bool GetFlipNorthing() const;
  void SetFlipEasting(bool);
  void SetFlipNorthing(bool);
  int GetDateFormat() const;  // 0 DD.MM.YY, 1 MM/DD/YY, 2 YY/MM/DD                                    0
  void SetDateFormat(int);
  int GetTimeFormat() const;  // 0 24 hours, 1 12 hours                                                0
  void SetTimeFormat(int);
  int GetTemperatureUnit() const;  // 0 Celsius, 1 Fahrenheit                                               0
  void SetTemperatureUnit(int);
  OBS::SubjectC& GetSubject();

 private:
  enum FieldT {
    DistanceUnit,
    DistanceDecimals,
    InchFraction,
    AngleUnit,
    AngleDecimals,
    DirectionFormat,
    VerticalFormat,
    CoordinateOrder,
    FlipEasting,
    FlipNorthing,
    DateFormat,
    TimeFormat,
    TemperatureUnit,
    FieldCount
  };

  ConfigC() = default;
  int Get(FieldT) const;
  void Set(FieldT, int);
  void Load() const;
  mutable std::array<int, FieldCount> m_values{};
  mutable bool m_loaded = false;
  OBS::SubjectC m_subject;
};
}

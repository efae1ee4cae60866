#pragma once
#include "base/Obs.h"
#include "base/Std.h"

namespace GUI {
// How the user wants to see values. Each setter stores at once and redraws the numeric inputs. All start with 0 except
// where another number stands.
class ConfigC {
 public:
  static ConfigC* Instance();
  OBS::SubjectC& GetSubject();  // (116, 0) after each change

  // ---- Lengths

  // 0 metres, 1 feet, 3 US survey feet, 5 kilometres, 6 miles, 19 US inches, 20 inches, 21 millimetres. The others up
  // to 21 are feet and inches; 4, 12 to 16 and 18 of the US survey measure.
  int GetDistanceUnit() const;
  void SetDistanceUnit(int);
  int GetDecimalPlacesDistance() const;  // start 3
  void SetDecimalPlacesDistance(int);
  int GetInchFraction() const;  // denominator 2, 4 ... 64; 0: decimal inches
  void SetInchFraction(int);

  // ---- Angles and directions

  int GetAngleUnit() const;  // 0 gon, 1 degree-minute-second, 2 decimal degree, 3 mil 6400, 4 mil 6000
  void SetAngleUnit(int);
  int GetDecimalPlacesAngle() const;  // start 4
  void SetDecimalPlacesAngle(int);
  int GetDirectionFormat() const;  // 0 azimuth from north, 3 and 4 quadrant bearing
  void SetDirectionFormat(int);
  int GetVerticalFormat() const;  // 0 zenith angle, 1 elevation angle, 2 percent
  void SetVerticalFormat(int);

  // ---- Coordinates

  int GetCoordinateOrder() const;  // 0 easting first, 1 northing first
  void SetCoordinateOrder(int);
  // Signs as reports write them; nothing else follows.
  bool GetFlipEasting() const;
  void SetFlipEasting(bool);
  bool GetFlipNorthing() const;

  // ---- Date, time, temperature

  int GetDateFormat() const;  // 0 DD.MM.YY, 1 MM/DD/YY, 2 YY/MM/DD
  void SetDateFormat(int);
  int GetTimeFormat() const;  // 0 24 hours, 1 12 hours
  void SetTimeFormat(int);
  int GetTemperatureUnit() const;  // 0 Celsius, 1 Fahrenheit
  void SetTemperatureUnit(int);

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

// What stands for easting and northing, in the user's order of coordinates.
template <class T>
std::pair<T, T> InPlanOrder(const T& easting, const T& northing) {
  return ConfigC::Instance()->GetCoordinateOrder() == 1 ? std::pair(northing, easting) : std::pair(easting, northing);
}
}

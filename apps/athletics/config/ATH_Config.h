#pragma once
#include "app/AppConfig.h"
#include "brannlib/math/GMPEx_Point.h"

namespace ATH {
enum EventT { EV_Discus = 1, EV_Hammer, EV_ShotPut, EV_Javelin, EV_LongJump, EV_PoleVault };
constexpr int THROWS = EV_Javelin;  // events 1 to 4
constexpr int RADIUS_DECIMALS = 4;  // a circle has 1.0675 m

enum ConnectionT { CT_Interface = 1, CT_DeviceByName = 2 };
enum MessageFormatT { MF_Scoreboard = 0, MF_ResultSentence = 1 };

// What was measured of the sports ground. It outlives the app.
struct HzJumpConfigModelC {
  bool IsMeasured = false;
  GMPEx::Point Start, End;  // of the foul line
};

class ThrowConfigModelC {
 public:
  void SetCentre(int event, const GMPEx::Point&);
  GMPEx::Point GetCentre(int event) const;  // undefined before it is measured
  bool IsCentreMeasured(int event) const;

 private:
  friend class AppConfigModelC;
  struct CentreS {
    bool isMeasured = false;
    GMPEx::Point place;
  };
  std::array<CentreS, THROWS> m_centres;
};

struct PoleConfigModelC {
  bool IsMeasured = false;          // the ground
  double GroundZ = 1, GroundD = 0;  // GroundZ * height + GroundD = 0
  GMPEx::Point Base1, Base2;        // the feet of the uprights; undefined before they are measured
  double BarOffset = 0;             // behind them; until the app ends
  double GetGroundHeight() const { return -GroundD / GroundZ; }
  bool HasBasePoints() const;
};

struct EventConfigT {
  float Radius;  // of the throwing circle or arc, metres
  uint8_t Decimals;
};

class AppConfigModelC : public ABL::AppConfigModelC {
 public:
  AppConfigModelC();

  StringC LogFileName = L"Athletics.log";  // without a folder
  bool IsLogWritten = true;
  int EventChoice = EV_PoleVault;
  bool IsSending = true;
  int Format = MF_Scoreboard, Connection = CT_Interface, Interface = 1;
  StringC DeviceName = L"RS232";
  HzJumpConfigModelC HzJump;
  ThrowConfigModelC Throw;
  PoleConfigModelC Pole;

  const EventConfigT& GetEventConfig(int event) const;
  void SetEventConfig(int event, float radius, int decimals);  // 0 leaves the value as it is
  StringC GetLogFilePath() const;

  // The sports ground was measured from the present station, with the present distance factor.
  void TakeStation();
  // Another factor since then holds for the sports ground, too. True when that has moved.
  bool FollowDistanceFactor();

  // The event that was opened last, also in another set of settings.
  void LoadLastEvent();
  void StoreLastEvent() const;

 protected:
  bool CanRead(unsigned version) const override;

 private:
  void KeepPlace(GMPEx::Point&);
  void Stretch(double factor);
  GMPEx::Point m_station;
  double m_groundScale = 0;  // 0: unknown
  std::array<EventConfigT, EV_PoleVault> m_events;
};

std::unique_ptr<GUI::ControllerC> CreateConfigController(AppConfigModelC*);
}

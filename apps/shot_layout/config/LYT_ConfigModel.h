#pragma once
#include "stakeout/Config.h"
#include "stakeout/ConfigController.h"

namespace LYT {
enum ConfigEventT { CE_Zones = 5100 };  // how zones are tested and shown

enum PointOrderT { PO_Rising = 0, PO_Falling = 1 };  // of the ids of a track
constexpr int MAX_TRACK_NUMBER = 8;                  // characters
enum ReminderT { LWR_Points = 0, LWR_Distance = 1 };

class ConfigModelC : public STO::GPS::StoGpsConfigModelC {
 public:
  ConfigModelC();

  // A point further from its place than the limit of the position gets a note that says why. No at start.
  STO::YesNoT GetDelta2DCheck() const { return m_eDelta2DCheck; }
  void SetDelta2DCheck(STO::YesNoT value) { m_eDelta2DCheck = value; }

  // ---- Settings

  bool m_bInnerPolygonZones = false;      // also the outlines before they were widened are shown
  bool m_bControlTest = true;             // the point to stake is tested
  bool m_bNavigationTest = true;          // where the user stands is tested
  bool m_bNavigationTestMessage = true;   // and the zone is named
  double m_dNavigationTestRadius = 3000;  // zones so near are held; metres
  unsigned m_unNavigationTestMaxZones = 300;

  // ---- State of the run, kept for the next one

  bool LoadState();
  bool StoreState() const;
  StringC m_strZoneName;  // of the source: file without extension, or database
  unsigned m_unZoneDevice = 1;
  int m_eZoneFileType = 1;
  bool m_bTrackNumberActive = false;
  StringC m_strTrackNumber;  // with which the ids of a track begin
  unsigned m_unTrackPointOrder = PO_Rising;
  bool m_bLineWidthReminder = false;
  unsigned m_unLineWidthReminderBy = LWR_Points;
  double m_dLineWidthReminderDistance = 30;
  uint16_t m_usLineWidthReminderPoints = 2;
  double m_dDefaultLineWidth = 2;
  bool m_bLineWidthCode = false;
  StringC m_strLineWidthCode;
  StringC m_strOffsetAnnotation = L"OFFSET";
  bool m_bOffsetAnnotationSuffix = false;
  StringC m_strOffsetAnnotationSuffix;
  double m_dAzimuthCorrection = 0;

 private:
  template <class SelfT, class FnT>
  static bool VisitState(SelfT&, FnT&&);
  STO::YesNoT m_eDelta2DCheck = STO::No;
};

// The host's pages, with one for zones in front.
class ConfigControllerC : public STO::GPS::GpsConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);
  void OnInitController() override;

 protected:
  std::vector<int> GetOrientations() const override;
  StringC GetAppOrientation() const override;  // the track
  StringC GetAppReference() const override;
  void AddCheckLines(ABL::SettingsPageC&, std::function<bool()> isPositionChecked) override;
};
}

#pragma once
#include "geometry/Types.h"
#include "gui/Model.h"
#include "measure/SurveyModel.h"
#include "panel/TBU_Config.h"

namespace TBU {
class CommunicatorC;

// What the links tell the screens: (event, ABL::SystemStateC::MeasSysT of the instrument that is meant, or 0).
enum LinkEventT {
  LE_ToFront = 2,
  LE_Close,

  // ---- Requests for the total station
  LE_MeasureHz = 1000,
  LE_MeasureV,
  LE_MeasureVDistance,
  LE_MeasureHzV,
  LE_MeasureHzVDistance,
  LE_TrackingOn,
  LE_TrackingOff,
  LE_OtherFace,
  LE_FaceI,
  LE_FaceII,
  LE_PictureOverview,
  LE_PictureTelescope,
  LE_Joystick,
  LE_Level,
  LE_LaserPointer,
  LE_GuideLight,
  LE_Search,
  LE_SearchLeft,
  LE_SearchParameter,
  LE_Position,
  LE_Follow,
  LE_FineAim,

  // ---- Requests for the receiver
  LE_PositionsOn = 2000,
  LE_PositionsOff,
  LE_StartOccupation,
  LE_EndOccupation,
  LE_SkyPlot,

  // ---- Notices of the project
  LE_Program = 3001,     // a program of Tabuloplan wants that instrument
  LE_Store = 3003,       // the last measurement is a point
  LE_Connection = 3005,  // it was one for the station, and no point
  LE_Station = 3008,     // a new station waits in the model
  LE_ShowPoint = 3010,
  LE_SelectPoint,
  LE_Axis,
  LE_OtherProject,  // what is measured now belongs to another project than that of the job

  // ---- The link itself
  LE_Connected = 4001,
  LE_Lost
};

// A point as a notice has brought it. What it did not bring is NaN, or no text.
struct PointInfoC {
  StringC m_strName;
  double X = GMP::NaN(), Y = GMP::NaN(), Z = GMP::NaN();  // northing, easting with the zone in front, height
  std::optional<StringC> m_strCode, m_strAttibute1, m_strAttibute2;
  bool HasPlan() const { return std::isfinite(X) && std::isfinite(Y); }
  bool HasCoordinates() const { return HasPlan() || std::isfinite(Z); }
};

struct SetupInfoC {
  StringC StationId;
  double InstrumentHeight = 0;
  double Orientation = GMP::NaN();  // of the circle's zero; NaN: the circle stays as it is turned
  bool IsWaiting = false;           // not in force yet
};

struct ProjectInfoC {
  StringC PositionSystem, HeightSystem;  // as Tabuloplan names them
  StringC JobName;                       // whose project is open; empty: none
  std::optional<std::pair<GMP::Point3DC, GMP::Point3DC>> Axis;
};

// What the links and the screens share.
class DeskLinkModelC : public GUI::ModelC {
 public:
  DeskLinkModelC();
  ~DeskLinkModelC() override;
  ConfigModelC& GetConfig() const { return *m_config; }
  CommunicatorC& GetCommunicator() const { return *m_communicator; }
  TBL::SurveyModelC* GetTpsSurveyModel() const { return m_tps.Get(); }
  GBL::SurveyModelC* GetGpsSurveyModel() const { return m_gps.Get(); }
  const SetupInfoC& GetSetupInfo() const { return m_setup; }
  SetupInfoC& GetSetupInfo() { return m_setup; }
  ProjectInfoC& GetProjectInfo() { return m_project; }

  double TargetHz = GMP::NaN(), TargetV = GMP::NaN();  // radians; Hz of the bare circle
  double HeightToStore = GMP::NaN();                   // of reflector or antenna, for the point that is stored next
  bool IsReflectorChosen = false;                      // by Tabuloplan
  StringC PictureFolder;                               // where the next pictures go
  StringC ShownPoint;
  bool IsPointWanted = false;  // the next one that the user taps in the map

  // ---- What the total station does, for its state line

  enum StatusT { TS_Search = 1, TS_Acquired = 2, TS_Laser = 4, TS_GuideLight = 8, TS_Tracking = 16 };
  void SetTpsStatus(int status, bool on, bool tells = true);  // tells Tabuloplan of a change
  StringC BuildTpsState() const;

 private:
  Ptr<ConfigModelC> m_config{new ConfigModelC};
  Ptr<TBL::SurveyModelC> m_tps{new TBL::SurveyModelC};
  Ptr<GBL::SurveyModelC> m_gps{new GBL::SurveyModelC};
  SetupInfoC m_setup;
  ProjectInfoC m_project;
  int m_status = 0;
  std::unique_ptr<CommunicatorC> m_communicator;
};
}
